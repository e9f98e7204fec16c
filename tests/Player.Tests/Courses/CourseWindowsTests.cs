/*
 * Walks through the player as a learner does, from the start scene to the library, courses,
 * resources and the cache window, against a static server and a sample platform on this machine.
 * The constructor packs the sample courses into the served folder, writes settings that point at
 * both servers, and enters the main scene; every test starts from that desktop. Clicks go through
 * scripted pointer input to points on the screen, and waits stand between the steps because
 * scenes, downloads and windows take several frames.
 */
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

/// <summary>A learner without an account, before the sample courses.</summary>
public sealed class CourseWindowsTests : PlayerTest
{
    /// <summary>
    /// Root of what both servers hand out. Tests may add files here while the servers are running.
    /// </summary>
    private readonly string served;
    private readonly FileServer server;
    private readonly SamplePlatform platform;

    public CourseWindowsTests()
    {
        Screen.Resize(1920, 1080);
        served = Path.Combine(Folders.Persistent, "served");
        var authored = new AuthoredCourses(Path.Combine(StationTest.ContentFolder, "courses"));
        SampleCourses.Pack(authored, Path.Combine(served, "courses"));
        SampleCourses.WritePackages(authored, Path.Combine(served, "courses"), static _ => { });
        // The net settings are read from the server at the path that the local settings name
        // below; an empty root is enough for that.
        Disk.Write(Path.Combine(served, "SystemSetting/SystemSetting.cff"), "<Root />");
        (server, platform) = (new(served) { Recording = true }, new(0, served));
        // Written after the servers are made, because their roots go into it, and before the start
        // scene loads, which reads it.
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root>
              <ServerStaticUrlRoot>{server.Root}</ServerStaticUrlRoot>
              <ServerRequestUrlRoot>{platform.Root}</ServerRequestUrlRoot>
              <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting>
            </Root>
            """);
        EnterMainScene();
    }

    public override void Dispose()
    {
        // The base goes first, so whatever it takes down still has its servers. One test has
        // disposed both servers already, so disposing them twice must be harmless.
        base.Dispose();
        server.Dispose();
        platform.Dispose();
    }

    /// <summary>
    /// The start scene reads the settings, and the main scene needs them, so the second load waits
    /// for the first to finish. A desktop without pages is not ready for clicks yet. A restart goes
    /// through here as well.
    /// </summary>
    private static void EnterMainScene()
    {
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded);
        BuiltInScenes.Load(1);
        Until(() => Desktop.instance is var home && home != null && home.pagesCount > 0);
        Seconds(0.5);
    }

    private static ActiveSrcListManager Hub => ActiveSrcListManager.Instance!;

    /// <summary>
    /// Waits for the button to become usable first, since submitting it during a transition could
    /// be lost.
    /// </summary>
    private static void GoBack()
    {
        Until(() => Hub.backBtn.Interactable);
        Hub.backBtn.Submit();
        Seconds(0.6);
    }

    /// <summary>
    /// Aims at the middle between the low and high corners: from (100, 200) to (300, 260) it clicks
    /// (200, 230). The pointer hits whatever lies there, so the element must be visible and
    /// uncovered.
    /// </summary>
    private static void Click(SceneObject what)
    {
        var (low, _, high, _) = what.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
    }

    /// <summary>Clicks a row of the course, or of the subject, that is in front.</summary>
    private static void Press(string text)
    {
        // The search is repeated because rows appear only once the entry in front is built. The
        // text must match exactly, and the click goes to the label's parent, which is the row.
        Label? found = null;
        Until(() => (found = Hub.CurActiveSrcCell!.MySrcUICell!.Owner.GetAllBelow<Label>().Find(label => label.Text == text)) != null);
        Click(found!.Owner.Parent!);
        Seconds(0.6);
    }

    /// <summary>
    /// Waits until a window of this type exists. It does not look at isOpen, so callers go on to
    /// wait for the content they expect.
    /// </summary>
    private static T Shown<T>() where T : QVWindow
    {
        Until(() => World.First<T>() != null);
        return World.First<T>()!;
    }

    [Fact]
    public void ALearnerFindsAndOpensResources()
    {
        DesktopFunctionManager.instance!.ChangeSourceIndexType((int)DesktopFunctionManager.SourceIndexType.Course);
        Frames(2);
        var library = World.First<QVCoursesLibManager>()!;
        Click(library.freeBtn);
        // The expected number is counted from the packed files, so adding a sample course does not
        // break the wait.
        Until(() => library.courseLists.GetAllBelow<CourseItem>().Count == Directory.GetFiles(Path.Combine(served, "courses"), "*.course").Length);
        Frames(2);
        Click(library.courseLists.GetAllBelow<CourseItem>().Find(card => card.courseName.Text == "分析化学实验")!.enterBtn.Owner);
        Until(() => Hub.CurActiveSrcCell is { Loaded: true });
        Seconds(1);
        Assert.False(Desktop.instance!.IsShown);

        var tools = SysMenuManager.Instance!;
        Click(tools.sourceCtrlBtn!.Owner);
        Seconds(0.4);
        Click(tools.batchCacheBtn!.Owner);
        Assert.Same(Hub.CurActiveSrcCell, CourseSrcCacheWin.Instance!.curCourse);
        Seconds(0.4);
        Click(CourseSrcCacheWin.Instance.closeBtn!.Owner);
        Seconds(0.4);

        var course = World.First<QVCourseUICell>()!;
        Click(course.searchInputField.Owner);
        // These are the first letters of 中国 in pinyin; the search has to find the Chinese title by
        // them.
        ScriptedInput.Type("zg");
        Seconds(1);
        Press("中国国家标准怎么读");
        Until(() => Shown<QVTextWindow>().bodyText.Text.Contains("推荐性国家标准"));
        tools.SetSourceCtrlWinVisible(true);
        // With a single text in front there is no course to cache in one go, so the button must be
        // off.
        Assert.False(tools.batchCacheBtn.IsInteractable);
        tools.SetSourceCtrlWinVisible(false);
        Assert.Equal("中国国家标准怎么读", Shown<QVTextWindow>().titleText.Text);
        Click(Shown<QVTextWindow>().closeWinBtn.Owner);
        // What was found lies over the catalogue until the field is empty again.
        course.searchInputField.Text = "";
        Seconds(0.6);

        Press("第二章 滴定分析");
        Press("酸碱滴定");
        Press("滴定曲线");
        // Existing is not enough for the picture: the wait ends only when its texture is wider
        // than 100 pixels.
        Until(() => Shown<QVImageWindow>().mainImg.Texture is { Width: > 100 });
        GoBack();
        string? page = null;
        // Catches the address that would otherwise be handed on to be opened outside the player,
        // so the test can compare it.
        Launcher.Opener = address => page = address;
        Press("滴定曲线计算器");
        Until(() => page is not null);
        Assert.Equal(server.Root + "courses/web/titration-curve/index.html", page);
        GoBack();
        GoBack();

        // The second course line stands in a file of its own.
        Click(course.courseLineBtn.Owner);
        Press("测定水中的铁");
        // The manager may not exist yet when the row is clicked, so the wait covers both its
        // arrival and that of its first resource.
        Until(() => CourseLineSrcManager.instance is var line && line != null && line.CurSrc is not null);
        GoBack();
        GoBack();
        Assert.True(Desktop.instance.IsShown);
        // Nothing fills this one yet, so nobody may see it.
        Assert.False(StructureMediaManager.instance!.Owner.Get<Engine.Interface.Window>()!.IsOpen);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AResourceTakesTheScreenAndLeavesNothingBehind()
    {
        var author = Path.Combine(Folders.Persistent, "author/Small[iani]");
        Disk.Write(Path.Combine(author, "bundle.xml"), "<Bundle><Asset path=\"Small.xml\" /></Bundle>");
        Disk.Write(Path.Combine(author, "Small.xml"), "<Object name=\"Small\"> <InterAniSrcBody /> <CommonMissionSrc /> <Object name=\"Tool\"> <CommonTool /> </Object> </Object>");
        // Zero means the packer succeeded. It packs into the served folder, from where the lesson
        // is opened by its address on the server.
        Assert.Equal(0, Packer.Pack(author, served));
        var (closed, counts) = (0, new List<int>());
        // The first round may build things that stay for reuse, so only the counts after the
        // second and third are compared; had a round left something behind, they would differ. The
        // callback must have run once per round, three times in all.
        for (var i = 0; i < 3; i++)
        {
            GeneralSourceViewAPI.Instance.OpenQVSrcCell(new QVInterAni(server.Root + "Small[iani]"), null, () => closed++);
            Until(() => World.First<CommonStepsViewer>() != null);
            Assert.False(Desktop.instance!.IsShown);
            GoBack();
            Assert.True(Desktop.instance.IsShown);
            // Each time is one more row of what was studied.
            counts.Add(World.All<Component>(inactiveToo: true).Count - AccountManagerUI.Instance!.recentItemsParent.Owner.GetAllBelow<Component>(inactiveToo: true).Count());
        }
        Assert.Equal((3, counts[1]), (closed, counts[2]));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnImportedCourseNeedsNoServer()
    {
        Desktop.instance!.CreateShortcut(Path.Combine(served, "courses/packages/实验室安全.cpk"), "安全课", "", isImport: true, isSys: false);
        // Searches the desktop anew at each call, because the shortcut found before the restart
        // belongs to a desktop that is gone afterwards. Gives null while there is none.
        SceneObject? Shortcut() => Desktop.instance!.pagesContentsParent.Owner.GetAllBelow<Label>().Find(label => label.Text == "安全课")?.Owner.Parent;
        Until(() => Shortcut() != null);

        // Both servers stop before the restart, so everything from here on must come from what the
        // import stored on disk.
        server.Dispose();
        platform.Dispose();
        var before = Desktop.instance;
        BuiltInScenes.StartAgain();
        // The variable is never reassigned; the comparison turns true when the old desktop is
        // destroyed. Without this wait the new start could find the old one still standing.
        Until(() => before == null);
        EnterMainScene();
        DesktopFunctionManager.instance!.ChangeSourceIndexType((int)DesktopFunctionManager.SourceIndexType.Desktop);
        Frames(2);
        Click(Shortcut()!);
        Until(() => Hub.CurActiveSrcCell is { Loaded: true });
        Seconds(0.6);
        Press("第一章 安全准则");
        Press("进门之前");
        Press("废液怎样分类");
        Until(() => Shown<QVTextWindow>().bodyText.Text.Length > 0);
        Assert.StartsWith("废液怎样分类", Shown<QVTextWindow>().bodyText.Text);
    }

    [Fact]
    public void APackageThatIsChosenToBeOpenedIsTakenInAndOpens()
    {
        // The package is opened straight from its path, and that alone must also leave an entry
        // for it on the desktop.
        DesktopFunctionManager.instance!.LoadLocalSrc(Path.Combine(served, "courses/packages/实验室安全.cpk"));
        Until(() => Hub.CurActiveSrcCell is QVCourse { Loaded: true });
        Assert.Contains(Desktop.instance!.pageContentList.SelectMany(page => page.appCellListInPage), cell => cell.name == "实验室安全");
    }

    [Fact]
    public void ACourseIsKeptAndRemoved()
    {
        var root = server.Root;
        var course = new QVCourse($"{root}c.course");
        // The placeholder is replaced by the server's root before loading, so the course holds
        // full addresses, as the row's UrlText shows below.
        course.LoadCourseXML($"""
            <course><content><subject name="a">
              <src name="文" url="[VLVR]/courses/texts/precipitate.txt"/><src name="缺" url="[VLVR]/none.txt"/><src name="本地" url="C:/x.exe"/>
              <src name="模型" url="[VLVR]/pump[struct]"/><src name="又" url="[VLVR]/courses/texts/precipitate.txt"/><src name="随附" url="[VLVR]/shipped.txt"/>
            </subject></content></course>
            """.Replace("[VLVR]/", root));
        // The address names only pump[struct]; the file that is fetched for it lies in the Windows
        // folder inside, and its text must turn up in the cache.
        Disk.Write(Path.Combine(served, "pump[struct]/Windows/pump.struct"), "bundle");
        var window = CourseSrcCacheWin.Instance!;
        SysMenuManager.Instance!.SetBatchCacheWinVisible(true);
        window.InitializeCourseCache(course);
        Seconds(0.4);
        var keys = course.CacheSrcDic.Keys.ToArray();
        // Six resources give five keys, because 文 and 又 share an address. The keys are in the
        // order of the course: 0 文, 1 缺, 2 本地, 3 模型, 4 随附.
        Assert.Equal(5, keys.Length);
        string File(int index) => Path.Combine(SystemSetting.cacheDir, keys[index]);
        string Text(int index, string part) => World.Find(keys[index])!.Find(part)!.Get<Label>()!.Text;
        // Green text marks a resource that is there without the server.
        bool Green(int index) => World.Find(keys[index])!.Find("Text")!.Get<Label>()!.Color == new Engine.Rendering.Color(0, 1, 0);
        // This one is not on the server at all. The download has to copy it from the shipped
        // cache, and the server must not even be asked for it.
        Disk.Write(Path.Combine(SystemSetting.streamingCacheDir, keys[4]), "shipped");
        Assert.Equal(("1", "文", $"【{keys[0]}】{root}courses/texts/precipitate.txt", ""), (Text(0, "Icon/Text"), Text(0, "Text"), Text(0, "UrlText"), Text(0, "Progress/Text")));

        Click(window.downloadCacheBtn!.Owner);
        Seconds(0.4);
        Click(MsgWinManager.Instance!.btn1!.Owner);
        // The choice of folder is locked while the download runs. The download button becoming
        // usable again is the sign that it has ended.
        Assert.False(window.usePersistentToggle!.Interactable);
        Until(() => window.downloadCacheBtn.Interactable);
        Frames(2);
        // What is missing on the server does not hold up the rest, and what is local needs no copy.
        Assert.Equal("有 1 个资源没能缓存：服务器上没有该文件", TipsWinManager.Instance!.tipsString);
        Assert.Equal([true, false, false, true, true], keys.Select((_, index) => Green(index)));
        // The local file needs no copy and so stays uncoloured, yet its progress must still reach
        // the end.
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
        // With the toggle off, the rows show what the shipped cache holds. Removing did not touch
        // that folder, so only the last row is green.
        window.usePersistentToggle.IsOn = false;
        Assert.Equal([false, false, false, false, true], keys.Select((_, index) => Green(index)));
        // Removing the cache left this file in place, so the test takes away itself what it had
        // put there.
        Disk.Delete(Path.Combine(SystemSetting.streamingCacheDir, keys[4]));
    }
}
