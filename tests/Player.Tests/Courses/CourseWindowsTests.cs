using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Hub;
using Player.Media;
using Player.Missions;
using Player.Shell;

namespace Player.Tests.Courses;

public sealed class CourseWindowsTests : PlayerTest
{
    private readonly string served;
    private readonly FileServer server;

    public CourseWindowsTests()
    {
        Screen.Resize(1920, 1080);
        served = Path.Combine(Folders.Persistent, "served");
        SampleCourses.Pack(Path.Combine(AppContext.BaseDirectory, "courses"), Path.Combine(served, "courses"));
        Disk.Write(Path.Combine(served, "SystemSetting/SystemSetting.cff"), "<Root />");
        server = new FileServer(served) { Recording = true };
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root>
              <ServerStaticUrlRoot>{server.Root}</ServerStaticUrlRoot>
              <ServerRequestUrlRoot>{server.Root}</ServerRequestUrlRoot>
              <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting>
            </Root>
            """);
        EnterMainScene();
    }

    private static void EnterMainScene()
    {
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded);
        BuiltInScenes.Load(1);
        Until(() => World.First<CourseListWin>() != null);
        Frames(2);
        DesktopFunctionManager.instance!.ChangeSourceIndexType((int)DesktopFunctionManager.SourceIndexType.Course);
        Frames(2);
    }

    private static void GoBack()
    {
        Until(() => ActiveSrcListManager.Instance!.backBtn.Interactable);
        ActiveSrcListManager.Instance!.backBtn.Submit();
        Frames(2);
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
    }

    private static void Click(SceneObject what)
    {
        var (low, _, high, _) = what.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
    }

    /// <summary>The home screen is switched off meanwhile.</summary>
    private static void WhileAResourceIsShown(Func<bool> condition)
    {
        ActiveSrcListManager.Instance!.hideDesktop.Invoke();
        Until(condition);
        ActiveSrcListManager.Instance.showDesktop.Invoke();
        Frames(2);
    }

    private static SceneObject Row(string name) =>
        World.Find("CourseListWin/List/Viewport/Content")!.GetAllBelow<Label>().First(label => label.Text == name).Owner.Parent!;

    private static T Shown<T>() where T : QVWindow
    {
        Until(() => World.First<T>() != null);
        return World.First<T>()!;
    }

    private static string[] Listed() =>
        [.. World.Find("CourseListWin/List/Viewport/Content")!.GetAllBelow<Label>().Where(label => label.Owner.Name == "Text").Select(label => label.Text)];

    [Fact]
    public void ALearnerFindsAndOpensResources()
    {
        var window = World.First<CourseListWin>()!;
        WhileAResourceIsShown(() => window.Course is not null);
        Seconds(0.5);
        Assert.Contains("有效数字", Listed());
        Click(Row("第一章 实验基础"));
        Assert.DoesNotContain("有效数字", Listed());

        Click(World.Find("CourseListWin/Head/Search")!);
        ScriptedInput.Type("z");
        Frames(2);
        Assert.True(Listed().Length > 1);
        ScriptedInput.Type("G");
        Frames(2);
        Assert.Equal(["中国国家标准怎么读"], Listed());
        Click(Row("中国国家标准怎么读"));
        Until(() => Shown<QVTextWindow>().bodyText.Text.Contains("推荐性国家标准"));
        Assert.Equal("中国国家标准怎么读", Shown<QVTextWindow>().titleText.Text);
        Click(Shown<QVTextWindow>().closeWinBtn.Owner);
        Seconds(0.4);

        window.search!.Text = "滴定曲线";
        Frames(2);
        Click(Row("滴定曲线"));
        Until(() => Shown<QVImageWindow>().mainImg.Texture is { Width: > 100 });
        GoBack();
        string? page = null;
        Launcher.Opener = address => page = address;
        Click(Row("滴定曲线计算器"));
        Until(() => page is not null);
        Assert.Equal(server.Root + "courses/web/titration-curve/index.html", page);
        GoBack();

        // The second course line stands in a file of its own.
        Click(World.First<CourseListWin>()!.tabs!.GetAllBelow<Toggle>()[1].Owner);
        Click(Row("测定水中的铁"));
        Until(() => Listed().Contains("高锰酸钾法测定铁"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AResourceTakesTheScreenAndLeavesNothingBehind()
    {
        var author = Path.Combine(Folders.Persistent, "author/Small[iani]");
        Disk.Write(Path.Combine(author, "bundle.xml"), "<Bundle><Asset path=\"Small.xml\" /></Bundle>");
        Disk.Write(Path.Combine(author, "Small.xml"), "<Object name=\"Small\"> <CommonMissionSrc /> <Object name=\"Tool\"> <CommonTool /> </Object> </Object>");
        Assert.Equal(0, Packer.Pack(author, served));
        var (closed, counts) = (0, new List<int>());
        for (var i = 0; i < 3; i++)
        {
            GeneralSourceViewAPI.Instance.OpenQVSrcCell(new QVInterAni(server.Root + "Small[iani]"), null, () => closed++);
            Until(() => World.First<CommonStepsViewer>() != null);
            Until(() => World.First<CourseListWin>() == null);
            GoBack();
            Assert.NotNull(World.First<CourseListWin>());
            counts.Add(World.All<Component>(inactiveToo: true).Count);
        }
        Assert.Equal((3, counts[1]), (closed, counts[2]));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnImportedCourseNeedsNoServer()
    {
        FileDialog.Driver = new ScriptedFileDialog(Path.Combine(served, "courses/packages/实验室安全.cpk"));
        Until(() => World.First<CourseListWin>()!.Course is not null);
        Click(World.Find("CourseListWin/Head/Choice/ImportBtn")!);
        Until(() => World.First<CourseListWin>()!.Course!.Name == "实验室安全");

        server.Dispose();
        var before = World.First<CourseListWin>()!;
        BuiltInScenes.StartAgain();
        Until(() => before == null);
        EnterMainScene();
        var window = World.First<CourseListWin>()!;
        Until(() => window.Course is not null);
        Seconds(0.5);
        Click(Row("废液怎样分类"));
        Until(() => Shown<QVTextWindow>().bodyText.Text.Length > 0);
        Assert.StartsWith("废液怎样分类", Shown<QVTextWindow>().bodyText.Text);
        // The tip that no server answers lies before it.
        Shown<QVTextWindow>().closeWinBtn.Submit();
        Seconds(0.4);

        Click(World.Find("CourseListWin/Head/Choice/RemoveBtn")!);
        Seconds(0.4);
        Click(MsgWinManager.Instance!.btn1!.Owner);
        Until(() => window.Course is null);
        Frames(2);
        Assert.Empty(Listed());
        Assert.Empty(Disk.Names(Path.Combine(Folders.Persistent, "Custom"), folders: true));
    }

    [Fact]
    public void ACourseIsKeptAndRemoved()
    {
        var root = server.Root;
        var course = new QVCourse($"{root}c.course");
        course.LoadCourseXML($"""
            <course><content><subject name="a">
              <src name="文" url="[VLVR]/courses/texts/precipitate.txt"/><src name="缺" url="[VLVR]/none.txt"/><src name="本地" url="C:/x.exe"/>
              <src name="模型" url="[VLVR]/pump[struct]"/><src name="又" url="[VLVR]/courses/texts/precipitate.txt"/><src name="随附" url="[VLVR]/shipped.txt"/>
            </subject></content></course>
            """.Replace("[VLVR]/", root));
        Disk.Write(Path.Combine(served, "pump[struct]/Windows/pump.struct"), "bundle");
        var window = CourseSrcCacheWin.Instance!;
        SysMenuManager.Instance!.SetBatchCacheWinVisible(true);
        window.InitializeCourseCache(course);
        Seconds(0.4);
        var keys = course.CacheSrcDic.Keys.ToArray();
        Assert.Equal(5, keys.Length);
        string File(int index) => Path.Combine(SystemSetting.cacheDir, keys[index]);
        string Text(int index, string part) => World.Find(keys[index])!.Find(part)!.Get<Label>()!.Text;
        bool Green(int index) => World.Find(keys[index])!.Find("Text")!.Get<Label>()!.Color == new Engine.Rendering.Color(0, 1, 0);
        Disk.Write(Path.Combine(SystemSetting.streamingCacheDir, keys[4]), "shipped");
        Assert.Equal(("1", "文", $"【{keys[0]}】{root}courses/texts/precipitate.txt", ""), (Text(0, "Icon/Text"), Text(0, "Text"), Text(0, "UrlText"), Text(0, "Progress/Text")));

        Click(window.downloadCacheBtn!.Owner);
        Seconds(0.4);
        Click(MsgWinManager.Instance!.btn1!.Owner);
        Assert.False(window.usePersistentToggle!.Interactable);
        WhileAResourceIsShown(() => window.downloadCacheBtn.Interactable);
        Frames(2);
        // What is missing on the server does not hold up the rest, and what is local needs no copy.
        Assert.Equal("有 1 个资源没能缓存：服务器上没有该文件", TipsWinManager.Instance!.tipsString);
        Assert.Equal([true, false, false, true, true], keys.Select((_, index) => Green(index)));
        Assert.Equal(("100%", "100%"), (Text(0, "Progress/Text"), Text(2, "Progress/Text")));
        Assert.Equal(("bundle", "shipped"), (Disk.ReadText(File(3)), Disk.ReadText(File(4))));
        Assert.DoesNotContain(server.Calls, call => call.Path == "/shipped.txt");

        // What a download left behind that was broken off.
        Disk.Write(File(1) + ".part", "half");
        Click(window.removeCacheBtn!.Owner);
        Seconds(0.4);
        Click(MsgWinManager.Instance!.btn1!.Owner);
        Until(() => window.removeCacheBtn.Interactable);
        Frames(2);
        Assert.Empty(Directory.GetFiles(SystemSetting.cacheDir));
        Assert.Equal("批量删除资源缓存成功。", TipsWinManager.Instance!.tipsString);
        window.usePersistentToggle.IsOn = false;
        Assert.Equal([false, false, false, false, true], keys.Select((_, index) => Green(index)));
        Disk.Delete(Path.Combine(SystemSetting.streamingCacheDir, keys[4]));
    }
}
