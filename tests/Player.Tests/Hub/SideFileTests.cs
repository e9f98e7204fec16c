using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Missions;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

/// <summary>A lesson of a server with or without a side file, as its server or the network speaks of that.</summary>
public sealed class SideFileTests : HubTest
{
    private readonly FileServer server;

    public SideFileTests()
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        var place = Path.Combine(folder, "a[iani]", $"{SystemSetting.curOSNum}");
        Directory.CreateDirectory(place);
        QuizListTests.Write(Path.Combine(place, "a.iani"), ("bundle.xml", "<Bundle> <Asset path=\"a.xml\" /> </Bundle>"), ("a.xml", """
            <Object name="Lesson"> <InterAniSrcBody /> <CommonMissionSrc /> <Object name="Steps"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object>
              <Object name="Device"> <CommonFarweaveStep responseBehaviourWhenTrigger="." /> <CommonResponseBehaviour behaviourTime="0.1" /> </Object> </Object>
            """));
        server = new(folder);
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }

    /// <returns>Why it does not open; empty if it does.</returns>
    private string OpenLesson()
    {
        var entry = Entry($"<src name='a' url='{server.Root}a[iani]'/>");
        Show(entry);
        var reason = entry.LoadedFail ? Tip : "";
        GoBack();
        return reason;
    }

    /// <param name="gateway">It tells why the server behind it is away, as if all were well.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void AKeptLessonOpensWithoutItsServer(bool hasSideFile, bool gateway)
    {
        if (hasSideFile) Disk.Write(Path.Combine(Folders.Persistent, "server/a[iani]/a.xml"), "<Root/>");
        Assert.Equal("", OpenLesson());
        if (!gateway) server.Dispose();
        else server.Between = (context, _) =>
        {
            context.Response.ContentType = "application/json";
            return context.Response.WriteAsync(Gateway);
        };
        Assert.Equal("", OpenLesson());
        // The points that the teacher has set.
        Assert.Equal(hasSideFile ? "<Root/>" : "", Disk.ReadText(SideFilePlace.Kept(server.Root + "a[iani]/a.xml")!));
    }

    /// <summary>A whole class opens it at once, and what stands before the server refuses some questions. All are judged by the points that the teacher has set.</summary>
    [Fact]
    public void ASideFileThatAGatewayHasRefusedIsAskedForAgain()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "server/a[iani]/a.xml"), "<Root/>");
        var refusals = 2;
        server.Between = (context, usual) =>
        {
            if (!context.Request.Path.Value!.EndsWith("a.xml", StringComparison.Ordinal) || --refusals < 0) return usual(context);
            context.Response.ContentType = "application/json";
            return context.Response.WriteAsync(Gateway);
        };
        Assert.Equal("", OpenLesson());
        Assert.Equal("<Root/>", Disk.ReadText(SideFilePlace.Kept(server.Root + "a[iani]/a.xml")!));
    }

    /// <summary>Earlier versions did not note that there is none.</summary>
    [Fact]
    public void ALessonThatAnEarlierVersionKeptOpensWithoutItsServer()
    {
        Assert.Equal("", OpenLesson());
        File.Delete(SideFilePlace.Kept(server.Root + "a[iani]/a.xml")!);
        server.Dispose();
        Assert.Equal("", OpenLesson());
    }

    /// <summary>Behind a network that swallows everything each question costs seconds.</summary>
    [Fact]
    public void ALessonAndItsSideFileAreAskedForAtOnce()
    {
        Assert.Equal("", OpenLesson());
        var (sideFile, isTogether) = (new TaskCompletionSource(), false);
        server.Between = async (context, usual) =>
        {
            if (context.Request.Path.Value!.EndsWith("a.xml", StringComparison.Ordinal)) sideFile.TrySetResult();
            else
            {
                await sideFile.Task.WaitAsync(context.RequestAborted);
                isTogether = true;
            }
            await usual(context);
        };
        Assert.Equal("", OpenLesson());
        Assert.True(isTogether);
    }

    /// <summary>Servers made safe by the book answer to GET only.</summary>
    /// <param name="page">Comes in the place of what is not there, as if all were well.</param>
    [Theory]
    [InlineData("film.mp4", "a[iani]/film.mp4")]
    [InlineData("other.mp4", "other.mp4")]
    [InlineData("other.mp4", "other.mp4", Page)]
    public void AFilmIsFoundInTheLessonsFolderOrBesideIt(string film, string place, string page = "")
    {
        Disk.Write(Path.Combine(Folders.Persistent, "server/a[iani]/film.mp4"), "film");
        server.Between = async (context, usual) =>
        {
            if (context.Request.Method != "GET") context.Response.StatusCode = 403;
            else if (page.Length == 0) await usual(context);
            else
            {
                context.Response.ContentType = "text/html";
                await context.Response.WriteAsync(page);
            }
        };
        var found = "";
        ResManager.Instance.StartRoutine(FilmBeside.Find(server.Root + "a[iani]", film, address => found = address));
        Until(() => found.Length > 0);
        Assert.Equal(server.Root + place, found);
    }

    /// <summary>Nothing else tells him that he has pressed its button.</summary>
    [Fact]
    public void WhoeverWaitsForAFilmReadsThatItIsOnItsWay()
    {
        var (gate, found) = (new TaskCompletionSource(), false);
        server.Between = (_, _) => gate.Task;
        ResManager.Instance.StartRoutine(FilmBeside.Find(server.Root + "a[iani]", "film.mp4", _ => found = true));
        Seconds(1.2);
        Assert.Equal("正在打开视频，请稍候", Tip);
        gate.SetResult();
        Until(() => found);
    }

    /// <summary>In trains and hostels, say. It was looked for beside the lesson, where it never was.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AFilmThatWasKeptOutOfTheLessonsFolderIsFoundWithoutItsServer(bool network)
    {
        var film = server.Root + "a[iani]/film.mp4";
        Disk.Write(SideFilePlace.KeptAt(film, own: true), "film");
        if (!network) server.Dispose();
        else server.Between = (context, _) =>
        {
            context.Response.ContentType = "text/html";
            return context.Response.WriteAsync(Page);
        };
        var found = "";
        ResManager.Instance.StartRoutine(FilmBeside.Find(server.Root + "a[iani]", "film.mp4", address => found = address));
        Until(() => found.Length > 0);
        Assert.Equal(film, found);
    }

    /// <summary>Slides, say, that the lesson itself opens while its side file is on its way.</summary>
    [Fact]
    public void ALessonThatIsCoveredWhileItArrivesCanBeBegun()
    {
        WhileItArrives(() =>
        {
            Hub.OpenSrcCell(Text("说明"));
            Seconds(0.5);
        });
        GoBack();
        Assert.NotNull(World.First<CommonStepsViewer>());
    }

    /// <summary>Its learner could no longer choose the test.</summary>
    [Fact]
    public void ADeviceBeginsNothingWhileItsLessonArrives()
    {
        static void Send()
        {
            World.First<CommonFarweaveStep>()!.DriveFinishStepByFloatEvent(3);
            Seconds(0.5);
        }
        WhileItArrives(Send);
        var mission = World.First<CommonMissionSrc>()!;
        Assert.Equal((false, true, false), (mission.Started, mission.MayChooseMode, World.First<CommonFarweaveStep>()!.IsFinished));
        mission.myCommonStepViewer!.StartOrContinueMission();
        Send();
        Until(() => World.First<CommonFarweaveStep>()!.IsFinished);
    }

    /// <summary>Opens the lesson, whose side file comes only after something else has happened.</summary>
    private void WhileItArrives(Action happens)
    {
        var sideFile = new TaskCompletionSource();
        server.Between = async (context, usual) =>
        {
            if (context.Request.Path.Value!.EndsWith("a.xml", StringComparison.Ordinal)) await sideFile.Task;
            await usual(context);
        };
        var lesson = Entry($"<src name='a' url='{server.Root}a[iani]'/>");
        Hub.OpenSrcCell(lesson);
        Until(() => World.First<CommonMissionSrc>() != null);
        Frames(5);
        happens();
        sideFile.SetResult();
        Until(() => lesson.Loaded);
    }

    private const string Page = "<!DOCTYPE html><html><body>页面不存在，或者请先登录</body></html>", Gateway = """{"code":503,"msg":"服务未找到"}""";

    /// <param name="network">The network answers in the server's place, whatever is asked for.</param>
    [Theory]
    [InlineData(403, false, "")] // Stores that may be read and not listed.
    [InlineData(200, false, "")]
    [InlineData(503, false, "加载失败。服务器出错")]
    [InlineData(200, true, "加载失败。网络需要先登录：请打开浏览器")]
    [InlineData(200, true, "", Gateway)] // As when nobody answers: it opens as it was built.
    [InlineData(200, false, "", Gateway)]
    public void OnlyAServerThatHandsOutTheLessonCanSayThatItHasNoSideFile(int status, bool network, string reason, string answer = Page)
    {
        // The lesson came earlier, and nothing is known of a side file.
        Assert.Equal("", OpenLesson());
        File.Delete(SideFilePlace.Kept(server.Root + "a[iani]/a.xml")!);
        server.Between = async (context, usual) =>
        {
            if (!network && !context.Request.Path.Value!.EndsWith("a.xml", StringComparison.Ordinal))
            {
                await usual(context);
                return;
            }
            (context.Response.StatusCode, context.Response.ContentType) = (status, answer == Page ? "text/html; charset=utf-8" : "application/json");
            await context.Response.WriteAsync(answer);
        };
        Assert.Equal(reason, OpenLesson());
    }
}
