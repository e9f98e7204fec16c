using System.Globalization;
using System.Numerics;
using System.Reflection;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Video;
using Engine.Video;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Media;
using Player.Missions;
using Player.Quizzes;
using Player.Shell;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

/// <summary>
/// A learner who opens, works, goes back, signs out and shuts down in any order, before servers that fall silent: no test is
/// lost that he was not asked about, and nothing is left over.
/// </summary>
public sealed class AnyOrderTests : PlayerTest, IClassFixture<Film>
{
    private const string Mission = """
        <CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" />
        <Object name="Weight" active="false" /> <Object name="Pan" active="false" />
        <Object name="Steps">
          <Object name="A"> <CommonActiveLogicStatusStep gameObjectsDrivingStep="../../Weight" /> </Object>
          <Object name="B"> <CommonActiveLogicStatusStep gameObjectsDrivingStep="../../Pan" /> </Object>
        </Object>
        """;

    private static readonly string[] Things = ["lesson[iani]", "lesson[iani]", "other[iani]", "room[cuss]", "room[cuss]", "hall[cuss]", "tour.pano", "quiz.qzx", "quiz.qzx", "text.txt", "film.mp4"];

    private readonly SamplePlatform platform = new(0, Path.Combine(AppContext.BaseDirectory, "server"));
    private readonly FileServer files;

    /// <summary>Tests of which a record could be handed in, with what they are called and when they began.</summary>
    private readonly Dictionary<Visit, (string Name, long Begun)> tests = [];
    private readonly List<string> story = [];
    private readonly Dictionary<string, QVSrcCell> entries = [];

    /// <summary>How many tests he has agreed to lose, beside kept ones that he has thrown away.</summary>
    private int givenUp;
    private readonly HashSet<long> thrownAway = [];
    private Random chance = new(0);
    private TaskCompletionSource speaks = new();
    private bool refuses;

    public AnyOrderTests(Film film)
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        foreach (var name in (string[])["lesson", "other"]) Pack(folder, name, "iani", "Asset", $"""<Object name="{name}"> <InterAniSrcBody /> {Mission} </Object>""");
        foreach (var (name, eye, more) in new[] { ("home", 2, ""), ("room", 5, Mission), ("hall", 9, "") })
            Pack(folder, name, "cuss", "Scene", $"""<Scene> <Object name="{name}"> <CustomSceneSrc /> {more} <Object name="Cam" tag="MainCamera" at="{eye} 1 0"> <Camera/> </Object> </Object> </Scene>""");
        Disk.Write(Path.Combine(folder, "tour.pano"), """{ "name": "tour", "panoGroups": [ { "panoNodes": [ { "id": "a", "name": "a", "url": "a.png" } ] } ] }""");
        Disk.Write(Path.Combine(folder, "tour_PanoSrc", "a.png"), new Picture(64, 32, [.. Enumerable.Repeat((byte)40, 64 * 32 * 4)]).EncodePng());
        Disk.Write(Path.Combine(folder, "quiz.qzx"), "<Quiz> <Page correctAnswer=\"A\"> <question>问</question> <select>对</select> <select>错</select> </Page> </Quiz>");
        Disk.Write(Path.Combine(folder, "text.txt"), "正文");
        File.Copy(film.Path, Path.Combine(folder, "film.mp4"));
        Disk.Write(Path.Combine(folder, "SystemSetting/SystemSetting.cff"), "<Root />");
        files = new(folder);
        Disk.Write(Path.Combine(Folders.Resources, "SystemSetting/SystemSetting.cff"), "<Root />");
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root> <ServerStaticUrlRoot>{files.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{platform.Root}</ServerRequestUrlRoot> <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting> </Root>
            """);
        speaks.SetResult();
        files.Between = platform.Between = async (context, usual) =>
        {
            await speaks.Task.WaitAsync(context.RequestAborted);
            if (refuses && context.Request.Path.Value == "/user/submitSrcOpData") context.Response.StatusCode = 503;
            else await usual(context);
        };
    }

    public override void Dispose()
    {
        speaks.TrySetResult();
        base.Dispose();
        files.Dispose();
        platform.Dispose();
    }

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(3);

    private static void Pack(string folder, string name, string kind, string element, string content) =>
        QuizListTests.Write(Path.Combine(folder, $"{name}[{kind}]", $"{SystemSetting.curOSNum}", $"{name}.{kind}"), ("bundle.xml", $"<Bundle> <{element} path=\"a.xml\" /> </Bundle>"), ("a.xml", content));

    private static ActiveSrcListManager Hub => ActiveSrcListManager.Instance!;
    private static MsgWinManager Box => MsgWinManager.Instance!;
    private static Vector3 Eye => CtrllerManager.TryGetHead(out var head) ? head.Carrier.Position : default;

    [Theory]
    [MemberData(nameof(Numbers))]
    public void NothingIsLostUnaskedAndNothingIsLeft(int number)
    {
        chance = new(number);
        try
        {
            BuiltInScenes.Load(0);
            Until(() => SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "");
            Seconds(1);
            Enter();
            var home = Eye;
            for (var i = 5 + chance.Next(20); i > 0; i--) Act();
            var end = chance.Next(4);
            Tell("end " + end);
            if (end == 0) App.EndWithSystem();
            else
            {
                Speak();
                if (end == 1) SignOut();
                else GoHome(home);
            }
            Assert.Equal("", string.Join(", ", Lost()));
            // A scene that was still being read when he left says so.
            Assert.DoesNotContain(Errors, static error => !error.Contains("Cannot access a"));
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", story)}\n{e.Message}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(line => line.Contains(nameof(AnyOrderTests))))}"); }
        Dispose();
        for (var begun = Environment.TickCount64; Readers().Any(); Thread.Sleep(5)) Assert.True(Environment.TickCount64 - begun < 20_000, "A film goes on");
    }

    private void Tell(string what) => story.Add(what);

    private void Enter()
    {
        // The settings of this server name none.
        Installation.Current.Scenes.Clear();
        Installation.Current.Scenes.Add(new() { name = "主", url = "[VLVR]/home[cuss]" });
        entries.Clear();
        (LoginManagerUI.Instance!.acountIF.Text, LoginManagerUI.Instance.passwordIF.Text) = ("student", "sample");
        LoginManagerUI.Instance.enterBtn.Submit();
        Until(() => Installation.Current.Start.MainSceneLoaded && World.Find("home") != null && !ResManager.Instance.IsChangingScene);
        Pass(120);
    }

    private static readonly PropertyInfo Judged = typeof(SrcOpDataContainer).GetProperty("Judged", BindingFlags.Instance | BindingFlags.NonPublic)!;

    /// <summary>Frames in which every test that counts is noted. One in which nothing is judged yet would take the place of an earlier score.</summary>
    private void Pass(int frames)
    {
        for (var i = 0; i < frames; i++)
        {
            Frames();
            if (ActiveSrcListManager.Instance == null) continue;
            foreach (var entry in Hub.activeSrcCellList)
                // He has taken back his only answer.
                if (entry.Type == SrcType.QuizLib && SrcOpDataContainer.Of(entry.Visit) is { HasBegun: false }) tests.Remove(entry.Visit);
                else if (ClosingQuestion.IsScored(entry) && SrcOpDataContainer.Of(entry.Visit) is { HasBegun: true } run && Judged.GetValue(run) is not null && !entry.Loading) tests[entry.Visit] = (entry.Name, run.StartTimeStamp);
        }
    }

    private void Act()
    {
        if (Box.isOpen) Answer();
        else switch (chance.Next(20))
            {
                case < 6: Open(Things[chance.Next(Things.Length)]); break;
                case < 12: Work(); break;
                case < 15:
                    if (!Hub.backBtn.Interactable || Hub.activeSrcCellList.Count == 0) return;
                    Tell("back");
                    Hub.backBtn.Submit();
                    break;
                case < 17: HandIn(); break;
                case 17:
                    if (speaks.Task.IsCompleted)
                    {
                        Tell("silence");
                        speaks = new();
                    }
                    else Speak();
                    break;
                case 18:
                    refuses = !refuses;
                    Tell(refuses ? "the platform refuses" : "the platform takes records");
                    break;
                default:
                    Speak();
                    SignOut(bySchool: chance.Next(2) == 0);
                    Enter();
                    break;
            }
        Pass(chance.Next(3) switch { 0 => 1 + chance.Next(5), 1 => 30, _ => 150 });
    }

    private void Speak()
    {
        if (speaks.Task.IsCompleted) return;
        Tell("the servers speak");
        speaks.SetResult();
    }

    private void Open(string thing)
    {
        Tell("open " + thing);
        if (!entries.TryGetValue(thing, out var entry)) entries[thing] = entry = CourseSrcUtility.MakeSrcCell(Xml.Parse($"<src id='id-{thing}' name='{thing}' url='[VLVR]/{thing}'/>").DocumentElement!, "");
        Hub.OpenSrcCell(entry);
        if (speaks.Task.IsCompleted && chance.Next(2) == 0) Until(() => entry.Loaded || Box.isOpen || Hub.CurActiveSrcCell != entry);
    }

    private void Work()
    {
        if (Hub.CurActiveSrcCell is not { Loaded: true } front) return;
        if (front.Type == SrcType.QuizLib)
        {
            if (!QuizManager.Instance!.Sheet.IsRead) return;
            Tell("quiz");
            if (!QuizManager.Instance.Sheet.HasBegun) QuizManager.Instance.examinationBtn.Submit();
            else if (QuizManager.Instance.answerManager.Owner.ChildCount > 0) QuizManager.Instance.answerManager.Owner.Child(0).Get<Toggle>()!.Submit();
        }
        else if (front.MyMainBody is var body && body != null && body.GetBelow<CommonMissionSrc>() is { } mission)
        {
            Tell("work");
            if (!mission.Started) mission.StartMission();
            else mission.Owner.Find(chance.Next(2) == 0 ? "Weight" : "Pan")!.Active = true;
        }
    }

    private static void Press(Button? button)
    {
        if (button != null && button.IsInteractable) button.Submit();
    }

    private void HandIn()
    {
        if (Hub.CurActiveSrcCell is not { Loaded: true } front) return;
        Tell("hand in");
        if (front.Type == SrcType.QuizLib) Press(QuizManager.Instance!.submitBtn);
        else if (front.MySrcUICell!.Owner.GetBelow<CommonStepsViewer>() is { } window)
        {
            window.OpenReportWindow();
            Pass(3);
            Press(window.actions.submitDataBtn);
        }
    }

    private void Answer()
    {
        // It may have come by itself.
        Pass(70);
        if (!Box.isOpen) return;
        var buttons = new[] { Box.btn1, Box.btn2, Box.cancelBtn }.Where(button => button != null && button.Owner.Active).ToList();
        var button = buttons[chance.Next(buttons.Count)]!;
        var label = button.Owner.GetBelow<Label>()!.Text;
        Tell($"{label} to {Box.tipsText.Text[..Math.Min(20, Box.tipsText.Text.Length)]}");
        if (label == "不提交" && Box.tipsText.Text.Contains("没有提交成功")) thrownAway.UnionWith(Kept());
        else if (label == "不提交" || label == "确定" && Box.tipsText.Text.Contains("不会留存")) givenUp++;
        button.Submit();
    }

    private void SignOut(bool bySchool = false)
    {
        Tell(bySchool ? "the session ends" : "sign out");
        var hub = Hub;
        if (bySchool) hub.LeaveEndedSession(() => BuiltInScenes.StartAgain());
        while (hub != null)
        {
            if (Box.isOpen) Answer();
            else if (Consent.Current.Rests) Until(() => hub == null);
            else
            {
                TaskTurnOff.Instance!.BackIndexFunc();
                Pass(5);
            }
        }
        Until(() => SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "");
        Seconds(1);
        Assert.Equal("", string.Join(" ", Films()));
    }

    private void GoHome(Vector3 home)
    {
        while (Hub.activeSrcCellList.Count > 0)
        {
            Until(() => Box.isOpen || Hub.backBtn.Interactable);
            if (Box.isOpen) Answer();
            else Hub.backBtn.Submit();
            Pass(40);
        }
        Until(() => !ResManager.Instance.IsChangingScene && World.Find("home") != null);
        Pass(200);
        Assert.Equal("home", string.Join(' ', new[] { "home", "room", "hall", "lesson", "other" }.Where(name => World.Find(name) != null)));
        Assert.Equal("", string.Join(' ', Films()));
        Assert.Equal("", string.Join(' ', World.All<QVWindow>().Select(window => window.Owner.Name)));
        Assert.True(World.First<CommonStepsViewer>() == null && !QuizManager.Instance!.Owner.Get<Engine.Interface.Window>()!.IsOpen && !global::Player.Panorama.PanoSourcePlayer.Instance!.panoScreen.Active);
        // A tour leads back to where it was entered, whatever has been brought before it since.
        if (!story.Contains("open tour.pano")) Assert.Equal(0, Vector3.Distance(home, Eye), 0.2f);
    }

    private IEnumerable<string> Lost()
    {
        var there = platform.Accounts.Find("student")!.Records.Select(record => (long)record["startTime"]!).Concat(Kept()).Concat(thrownAway).ToHashSet();
        // A newer run takes the place of an older one.
        var lost = tests.Where(test => !there.Contains(test.Value.Begun) && (test.Key.IsOver || App.QuitRequested) && !tests.Values.Any(other => other.Name == test.Value.Name && other.Begun > test.Value.Begun && there.Contains(other.Begun))).ToList();
        return lost.Count > givenUp ? lost.Select(test => test.Value.Name) : [];
    }

    private static IEnumerable<long> Kept() => Disk.Names(Path.Combine(Folders.Persistent, "Unsent")).Where(file => file.EndsWith(".json", StringComparison.Ordinal))
        .Select(file => (long)System.Text.Json.Nodes.JsonNode.Parse(File.ReadAllText(Path.Combine(Folders.Persistent, "Unsent", file)))!["record"]!["startTime"]!);

    private static IEnumerable<string> Films() => World.All<VideoPlayer>(inactiveToo: true).Where(player => player.IsPlaying).Select(player => player.Address);

    private static IEnumerable<string> Readers() => Directory.EnumerateDirectories("/proc").Where(process => char.IsDigit(Path.GetFileName(process)[0])).Where(process =>
    {
        try { return File.ReadAllText(Path.Combine(process, "stat")) is var stat && stat.Contains("(ffmpeg)") && stat.Split(") ")[1].Split(' ') is [not "Z", var parent, ..] && parent == Environment.ProcessId.ToString(CultureInfo.InvariantCulture); }
        catch (IOException) { return false; }
    });
}
