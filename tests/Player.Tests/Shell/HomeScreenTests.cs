using Engine.Base;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Engine.Video;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Hub;
using Player.Quizzes;
using Player.Shell;

namespace Player.Tests.Shell;

public sealed class HomeScreenTests : PlayerTest
{
    private readonly string served;
    private readonly FileServer server;

    public HomeScreenTests()
    {
        Screen.Resize(1920, 1080);
        served = Path.Combine(Folders.Persistent, "served");
        Disk.Write(Path.Combine(served, "note.txt"), "一段文字");
        server = new FileServer(served);
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
    }

    private static Desktop Home => Desktop.instance!;
    private static DesktopFunctionManager Bar => DesktopFunctionManager.instance!;
    private static string SettingFile => Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff");

    /// <param name="network">Shortcuts of the school.</param>
    /// <param name="local">What else stands in the learner's settings.</param>
    private void Enter(string network = "", string local = "", DesktopFunctionManager.SourceIndexType page = DesktopFunctionManager.SourceIndexType.Desktop)
    {
        Disk.Write(Path.Combine(served, "SystemSetting/SystemSetting.cff"), $"<Root><Desktop>{network}</Desktop></Root>");
        Disk.Write(SettingFile, $"""
            <Root>
              <ServerStaticUrlRoot>{server.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{server.Root}</ServerRequestUrlRoot>
              <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting> {local}
            </Root>
            """);
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded);
        BuiltInScenes.Load(1);
        Until(() => Desktop.instance != null && Home.pagesCount > 0 && Home.pageContentList.SelectMany(page => page.appCellListInPage).All(cell => cell.Looking.IsCompleted));
        Bar.ChangeSourceIndexType((int)page);
        Seconds(1);
    }

    [Fact]
    public void TheKeysStopAtNothingThatFillsTheScreen()
    {
        Enter();
        for (var i = 0; i < 12; i++)
        {
            ScriptedInput.Strike(Key.Tab);
            Frames(2);
            var at = ((Component)Focus.Current!).Owner;
            Assert.True(at.Get<Rect>()!.Size.X < 1000, at.Name);
        }
    }

    [Fact]
    public void QuestionsLieOverEveryWindowOfTheMainScene()
    {
        Enter();
        int OrderOf(Component? part) => part!.Owner.GetAbove<Canvas>()!.Order;
        Assert.All(World.All<Window>(inactiveToo: true).Where(window => window.Rank < WindowRank.Form && window.Owner.GetAbove<Canvas>() != null), window => Assert.True(OrderOf(window) <= OrderOf(QVMessageBox.instance), window.Owner.Name));
        // Who waits for a silent server wants to leave.
        Assert.All((Component?[])[QVMessageBox.instance, MsgWinManager.Instance], question => Assert.True(OrderOf(ProgressWin.Instance) < OrderOf(question)));
    }

    [Fact]
    public void TheHomeScreenDoesNotWaitForTheRoomBehindIt()
    {
        Enter();
        var cover = PlatformLoadingUI.Instance!;
        cover.EnterMainScene();
        cover.surroundings = 0.5f;
        Seconds(1);
        Assert.False(cover.uiGObj.Active);
        // Whoever comes for a lesson would see the room being furnished.
        Home.HideDesktop(immediately: true);
        cover.EnterMainScene();
        Assert.False(cover.words.Active);
        Seconds(1);
        Assert.True(cover.uiGObj.Active && cover.words.Active);
        cover.surroundings = 1;
        Seconds(1);
        Assert.False(cover.uiGObj.Active);
    }

    private static SceneObject Icon(string name) => Home.pagesContentsParent.Owner.GetAllBelow<Label>().First(label => label.Owner.Name == "Name" && label.Text == name).Owner.Parent!;

    private static string[][] Pages() =>
        [.. Home.pageContentList.Select(page => page.Owner.GetAllBelow<ShotcutBtn>().Select(icon => icon.Owner.Find("Name")!.Get<Label>()!.Text).ToArray())];

    private static void Point(SceneObject at)
    {
        var (low, _, high, _) = at.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        Frames();
    }

    private static void Click(SceneObject at)
    {
        Point(at);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Release();
        Frames(2);
    }

    private static void Confirm()
    {
        Seconds(0.4);
        Click(MsgWinManager.Instance!.btn1.Owner);
        Seconds(0.4);
    }

    [Theory]
    [InlineData(0, new[] { 0 })]
    [InlineData(17, new[] { 17 })]
    [InlineData(18, new[] { 18, 0 })]
    [InlineData(19, new[] { 18, 1 })]
    public void ShortcutsFillPagesAndThereIsAlwaysAPlaceForOneMore(int count, int[] expected)
    {
        Enter(string.Concat(Enumerable.Range(0, count).Select(i => $"""<src name="{i}" url="[VLVR]/note.txt" />""")));
        Assert.Equal(expected, Pages().Select(page => page.Length));
        Assert.Equal([.. expected.Select(_ => 0).SkipLast(1), 1], Home.pageContentList.Select(page => page.addBtnRectTran.Owner.Active ? 1 : 0));
        // The last page is seen when it comes: what cannot be seen takes no click.
        Home.FocusPage(Home.LastPage);
        Seconds(1);
        Click(Home.pageContentList[^1].addBtnRectTran.Owner);
        Assert.True(World.First<FileSelector>()!.Owner.Get<Window>()!.IsOpen);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("a[iani]")]
    [InlineData("a.pano")]
    [InlineData("a.course")]
    public void WhatASilentServerOwesCanBeLeftSoon(string file)
    {
        using var silent = new FileServer(served) { Between = static (context, _) => Task.Delay(-1, context.RequestAborted) };
        Enter($"""<src name="泵" url="{silent.Root}{file}" />""");
        Click(Icon("泵"));
        Seconds(3);
        var hub = ActiveSrcListManager.Instance!;
        Assert.Single(hub.activeSrcCellList);
        Click(hub.backBtn.Owner);
        Seconds(0.6);
        Assert.Equal((0, true), (hub.activeSrcCellList.Count, Home.IsShown));
    }

    [Fact]
    public void TargetsAreFoundWhereverTheyLie()
    {
        var outside = Path.Combine(LearnerFolder, "外面.txt");
        Disk.Write(outside, "外");
        Disk.Write(Path.Combine(Folders.Persistent, "Custom/存.txt"), "存");
        Enter("""<src name="学校" url="[VLVR]/note.txt" isSys="TRUE" /><src name="" url="https://example.org/课表.html" />""", $"""
            <Desktop>
              <src name="外面" url="{outside}" /> <src name="导入" url="Custom/存.txt" /> <src name="自带" url="icons/icons.json" />
              <src name="没有" url="Custom/无.txt" /> <src name="空" url="" />
            </Desktop>
            """);
        var cells = Home.pageContentList[0].appCellListInPage;
        Assert.Equal([("学校", true), ("课表", true), ("外面", true), ("导入", true), ("自带", true), ("没有", false), ("空", false)], cells.Select(cell => (cell.name, cell.fileExist)));
        // One of the school's cannot be removed.
        Assert.Equal([true, false], new[] { "学校", "导入" }.Select(name => Icon(name).Find("Tile/RemoveBtn") == null));

        foreach (var (name, text) in new[] { ("学校", "一段文字"), ("外面", "外"), ("导入", "存") })
        {
            Click(Icon(name));
            Until(() => World.First<Player.Media.QVTextWindow>() is var window && window != null && window.bodyText.Text == text);
            Assert.False(Home.IsShown);
            Seconds(0.6);
            ActiveSrcListManager.Instance!.RemoveCurFocusSrcCell();
            Seconds(0.6);
            Assert.True(Home.IsShown);
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void AFileGetsAShortcutAndLosesItWithItsCopyAndNothingElse()
    {
        string first = Path.Combine(LearnerFolder, "一.txt"), second = Path.Combine(LearnerFolder, "二.txt");
        Disk.Write(first, "一");
        Disk.Write(second, "二");
        Enter();
        foreach (var (import, typed) in new[] { (false, "我的"), (true, "") })
        {
            Click(Home.pageContentList[^1].addBtnRectTran.Owner);
            Seconds(0.4);
            var selector = World.First<FileSelector>()!;
            Assert.False(selector.enterBtnForAdding.Interactable);
            FileDialog.Driver = new ScriptedFileDialog(first, second);
            selector.OpenSimpleBrowser();
            Until(() => selector.exePathWillAdd.Length > 0);
            Assert.Equal("一", selector.nameInputText.Text);
            selector.nameInputText.Text = typed;
            // What was typed for the first file stays for the second.
            selector.OpenSimpleBrowser();
            Until(() => selector.exePathWillAdd == second);
            Frames(2);
            Click((import ? selector.importBtnForAdding : selector.enterBtnForAdding).Owner);
            Until(() => Pages()[0].Length == (import ? 2 : 1));
        }
        Assert.Equal(["我的", "二"], Pages()[0]);
        var copy = Path.Combine(Folders.Persistent, "Custom/二.txt");
        Assert.True(File.Exists(copy));
        Assert.Equal([second, "Custom/二.txt"], Stored());
        Seconds(0.5);

        foreach (var name in new[] { "我的", "二" })
        {
            var icon = Icon(name);
            var remove = icon.Find("Tile/RemoveBtn")!;
            Point(icon.Find("Tile")!);
            ScriptedInput.Press();
            Seconds(1.1);
            Assert.False(remove.Active);
            Seconds(0.2);
            Assert.True(remove.Active);
            ScriptedInput.Release();
            Frames(2);
            Click(icon.Find("Name")!);
            Assert.True(Home.IsShown && remove.Active);
            Click(remove);
            Confirm();
        }
        Until(() => !File.Exists(copy));
        // Only what can still be opened is found.
        Until(() => SrcIndex.Current.Document!.All("root/src").Select(known => known.GetAttribute("url")).ToArray() is [var left] && left == second);
        Assert.True(File.Exists(second));
        Assert.Empty(Pages()[0]);
        Assert.Empty(Stored());
        Assert.Empty(Errors);

        static string[] Stored() => [.. Xml.Load(SettingFile).All("Root/Desktop/src").Select(shortcut => shortcut.GetAttribute("url"))];
    }

    [Fact]
    public void AFileHasOneIconForEachOfItsNamesAndAnImportOnlyOne()
    {
        string first = Path.Combine(LearnerFolder, "一.txt"), second = Path.Combine(LearnerFolder, "二.txt");
        Disk.Write(first, "一");
        Disk.Write(second, "二");
        Enter(string.Concat(Enumerable.Range(0, 14).Select(i => $"""<src name="{i}" url="[VLVR]/note.txt" />""")));
        Add(first, "一", import: false, 15);
        Remove("一");
        Add(first, "一", import: false, 15);
        Add(first, "一", import: false, 15);
        Add(first, "又一", import: false, 16);
        Add(second, "二", import: true, 17);
        // The removed one keeps its place, so this fills the page. It stays in sight all the same.
        Assert.Equal((2, 0), (Home.pagesCount, Home.focusPageNum));
        Disk.Delete(Path.Combine(Folders.Persistent, "Custom/二.txt"));
        var before = Icon("二");
        Home.CreateShortcut(second, "新", "", isImport: true, isSys: false);
        Until(() => before == null);
        Assert.Equal(["一", "又一", "二"], Pages()[0][14..]);
        Add(first, "还一", import: false, 18);
        Assert.Equal(1, Home.focusPageNum);
        Assert.Empty(Errors);

        void Add(string path, string name, bool import, int expected)
        {
            Home.FocusPage(0);
            Home.CreateShortcut(path, name, "", import, isSys: false);
            Frames(3);
            Until(() => Pages().Sum(page => page.Length) == expected && Home.pageContentList.SelectMany(page => page.appCellListInPage).All(cell => cell.Looking.IsCompleted));
            Frames(3);
        }

        static void Remove(string name)
        {
            Icon(name).Find("Tile/RemoveBtn")!.Get<Button>()!.onClick.Invoke();
            Confirm();
        }
    }

    [Fact]
    public void APageThatWasTakenInStaysWhateverBecomesOfOthersWithItsFolderOrName()
    {
        Enter();
        foreach (var (path, expected) in new[] { ("web/a.html", "Custom/web/a.html"), ("web/b.html", "Custom/web/b.html"), ("2/web/a.html", "Custom/web (2)/a.html"), ("Note.txt", "Custom/Note.txt"), ("3/note.txt", "Custom/Note.txt") })
        {
            foreach (var page in path.StartsWith("web", StringComparison.Ordinal) ? new[] { "web/a.html", "web/b.html" } : [path]) Disk.Write(Path.Combine(LearnerFolder, page), path);
            ShortcutCell? made = null;
            Home.CreateShortcut(Path.Combine(LearnerFolder, path), path, "", isImport: true, isSys: false, cell => made = cell);
            Until(() =>
            {
                if (MsgWinManager.Instance!.isOpen) MsgWinManager.Instance.btn1.Submit();
                return made is not null;
            });
            Assert.Equal(expected, made!.MyXmlNode.GetAttribute("url"));
        }
        var cells = Home.pageContentList[0].appCellListInPage;
        Until(() => cells.TrueForAll(cell => cell.Looking.IsCompleted));
        foreach (var left in new[] { true, false })
        {
            var gone = false;
            Home.RemoveShotcut(cells.First(cell => !cell.isRemoved), () => gone = true);
            Until(() => gone);
            Assert.Equal(left, File.Exists(Path.Combine(Folders.Persistent, "Custom/web/b.html")));
        }
    }

    [Fact]
    public void ACopyGoesWithItsIconThoughThatOfTheCourseThatItReplacedIsStillThere()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "Custom/泵/新.course"), "<course><content /></course>");
        Enter(local: """<Desktop><src name="旧" url="Custom/泵/旧.course" /><src name="新" url="Custom/泵/新.course" /></Desktop>""");
        Home.RemoveShotcut(Home.pageContentList[0].appCellListInPage[1]);
        Until(() => !Directory.Exists(Path.Combine(Folders.Persistent, "Custom/泵")));
    }

    [Fact]
    public void WhatWasImportedWithoutAHomeScreenGetsItsIconOnce()
    {
        foreach (var name in new[] { "泵", "阀", "秤" }) Disk.Write(Path.Combine(Folders.Persistent, $"Custom/{name}/{name}.course"), "<course><content /></course>");
        foreach (var name in new[] { "泵", "阀", "泵" }) Desktop.ShowImportedLater($"Custom/{name}/{name}.course", name);
        // As earlier versions kept it.
        Preferences.SetText("importedWithoutIcon", "Custom/秤/秤.course\t秤\n");
        Enter(local: """<Desktop><src name="我的阀" url="Custom/阀/阀.course" /></Desktop>""");
        Assert.Equal(["我的阀", "泵", "秤"], Pages()[0]);
        Assert.True(Home.pageContentList[0].appCellListInPage.TrueForAll(cell => cell.fileExist));
        Assert.Equal(3, Xml.Load(SettingFile).All("Root/Desktop/src").Count());
    }

    [Fact]
    public void WhoSignsOutWhileSomethingIsTakenInFindsItsIconLater()
    {
        Enter("");
        var file = Path.Combine(LearnerFolder, "泵.txt");
        Disk.Write(file, "泵");
        Home.CreateShortcut(file, "我的泵", "", isImport: true, isSys: false);
        CourseSrcUtility.instance!.Owner.Destroy();
        Until(() => Preferences.GetText("importedWithoutIcon:Custom/泵.txt") == "我的泵");
    }

    [Fact]
    public void WhyNothingIsTakenInStaysToBeRead()
    {
        Enter("");
        var file = Path.Combine(LearnerFolder, "泵.course");
        Disk.Write(file, "<course");
        Home.CreateShortcut(file, "我的泵", "", isImport: true, isSys: false);
        Until(() => TipsWinManager.Instance!.tipsString == "导入资源失败。文件不完整或已损坏，请重新获取。");
    }

    [Fact]
    public void OfAShortcutThatStandsTwiceOneGoesAtATime()
    {
        Enter("", """<Desktop> <src name="a" url="x.txt" /> <src name="a" url="x.txt" /> </Desktop>""");
        for (var left = 1; left >= 0; left--)
        {
            Home.RemoveShotcut(Home.pageContentList[0].appCellListInPage.First(cell => !cell.isRemoved));
            Until(() => Xml.Load(SettingFile).All("Root/Desktop/src").Count() == left);
        }
    }

    [Fact]
    public void RemovingAShortcutToTheFolderOfAllCopiesLeavesThem()
    {
        Disk.Write(Path.Combine(Folders.Persistent, "Custom/存.txt"), "存");
        Enter("", """<Desktop> <src name="a" url="Custom" /> <src name="b" url="Custom/../SystemSetting" /> <src name="c" url="SystemSetting/SystemSetting.cff" /> </Desktop>""");
        foreach (var cell in Home.pageContentList[0].appCellListInPage) Home.RemoveShotcut(cell);
        Seconds(1);
        Assert.True(File.Exists(SettingFile) && File.Exists(Path.Combine(Folders.Persistent, "Custom/存.txt")));
        Assert.Empty(Xml.Load(SettingFile).All("Root/Desktop/src"));
    }

    [Fact]
    public void AClickBesideTheIconsEndsTheOfferToRemove()
    {
        Enter("""<src name="a" url="[VLVR]/note.txt" />""");
        var icon = Icon("a");
        Point(icon);
        ScriptedInput.Press();
        Seconds(1.3);
        ScriptedInput.Release();
        Assert.True(icon.Get<ShotcutBtn>()!.isEditMode);
        ScriptedInput.Move(1500, 300);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Release();
        Frames(2);
        Assert.False(icon.Get<ShotcutBtn>()!.isEditMode || icon.Find("Tile/RemoveBtn")!.Active);
        Click(icon);
        Assert.False(Home.IsShown);
    }

    [Theory]
    [InlineData(-470, 0)]
    [InlineData(-500, 1)]
    [InlineData(500, 0)]
    public void PagesArePushedAsideByAQuarterOfTheWindow(int way, int expected)
    {
        Enter(string.Concat(Enumerable.Range(0, 19).Select(i => $"""<src name="{i}" url="[VLVR]/note.txt" />""")));
        // From an icon, which is not opened by it.
        Point(Icon("8"));
        var from = Pointers.Mouse.Position;
        ScriptedInput.Press();
        for (var i = 1; i <= 10; i++)
        {
            ScriptedInput.Move(from.X + way * i / 10, from.Y);
            Frames();
        }
        ScriptedInput.Release();
        Seconds(1);
        Assert.Equal((expected, -1920f * expected, true), (Home.focusPageNum, Home.pagesContentsParent.Offset.X, Home.IsShown));
    }

    [Fact]
    public void TheSearchFollowsTheTextAndStaysAwayWhenItWasLeft()
    {
        Enter("""<src name="酸碱滴定" url="[VLVR]/note.txt" /><src name="滴定管" url="[VLVR]/b.txt" /><src name="水泵" url="[VLVR]/c.txt" />""");
        var window = Bar.showOrHideBehaviorAtWinOfSrchRlst;
        Click(Bar.searchInputField.Owner);
        ScriptedInput.Type("d");
        Seconds(0.4);
        Assert.False(window.IsOpen);
        Seconds(0.3);
        Assert.Equal((true, DesktopFunctionType.SearchRsltListWin), (window.IsOpen, Bar.curDesktopFunctionType));
        Assert.Equal(["酸碱滴定", "滴定管"], Hits());
        ScriptedInput.Type("dg");
        Seconds(0.7);
        Assert.Equal(["滴定管"], Hits());

        // Whoever goes to another page wants to see that.
        Click(Bar.courseToggle.Owner);
        Seconds(0.7);
        Assert.Equal((false, DesktopFunctionManager.SourceIndexType.Course), (window.IsOpen, Bar.curSourceIndexType));
        // Also to the one that he has come from.
        Click(Bar.searchInputField.Owner);
        Seconds(0.7);
        Assert.True(window.IsOpen);
        Click(Bar.courseToggle.Owner);
        Seconds(0.7);
        Assert.False(window.IsOpen);
        // And from the settings, and the scenes.
        foreach (var (open, page) in new (Action, Toggle)[] { (Bar.ShowScenes, Bar.courseToggle), (Bar.ShowSettings, Bar.desktopToggle) })
        {
            open();
            Seconds(1);
            Click(page.Owner);
            Seconds(0.7);
            Assert.DoesNotContain(Bar.Owner.Find("SystemWindows")!.GetAllBelow<Window>(), static window => window.IsOpen);
        }

        // The settings take its place, and keep it.
        Bar.ShowSettings();
        Seconds(1);
        Assert.Equal((false, true), (window.IsOpen, Bar.showOrHideBehaviorAtSettingWin.IsOpen));
        Bar.searchInputField.Text = "没有";
        Seconds(0.7);
        Assert.Equal((true, false, true), (window.IsOpen, Bar.showOrHideBehaviorAtSettingWin.IsOpen, Bar.noResultGO.Active));
        Bar.searchInputField.Text = "";
        Seconds(0.7);
        Assert.Equal((false, DesktopFunctionType.None), (window.IsOpen, Bar.curDesktopFunctionType));

        // Whoever types goes on with the keys.
        Click(Bar.searchInputField.Owner);
        ScriptedInput.Type("SJ ");
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.False(Bar.searchInputField.IsFocused);
        // A blank is the hit's, and letters still mean the search.
        ScriptedInput.Type(" ");
        Frames(2);
        Assert.False(Bar.searchInputField.IsFocused);
        ScriptedInput.Type("x");
        Frames(2);
        Assert.Equal((true, "SJ x"), (Bar.searchInputField.IsFocused, Bar.searchInputField.Text));
        ScriptedInput.Strike(Key.Backspace);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.False(Bar.searchInputField.IsFocused);
        ScriptedInput.Strike(Key.Backspace);
        Frames(2);
        Assert.Equal((true, "SJ"), (Bar.searchInputField.IsFocused, Bar.searchInputField.Text));
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.False(Bar.searchInputField.IsFocused);
        ScriptedInput.Strike(Key.Up);
        Frames(2);
        Assert.True(Bar.searchInputField.IsFocused);
        ScriptedInput.Strike(Key.Down);
        Frames(2);
        ScriptedInput.Strike(Key.Enter);
        Until(() => ActiveSrcListManager.Instance!.curActiveSrcCell?.Name == "酸碱滴定");
        Assert.False(Home.IsShown || window.IsOpen);
        Assert.Empty(Errors);

        string[] Hits() => [.. Bar.parentOfContent.Owner.GetAllBelow<Label>().Where(label => label.Owner.Name == "Text").Select(label => label.Text)];
    }

    [Fact]
    public void WhoeverGoesToAnotherPageByKeysSeesItToo()
    {
        Enter("""<src name="滴定管" url="[VLVR]/b.txt" />""");
        Click(Bar.searchInputField.Owner);
        ScriptedInput.Type("dg");
        Seconds(1);
        ScriptedInput.KeyDown(Key.LeftShift);
        ScriptedInput.Strike(Key.Tab);
        Frames(2);
        ScriptedInput.KeyUp(Key.LeftShift);
        Assert.True(Bar.desktopToggle.IsFocused && Bar.showOrHideBehaviorAtWinOfSrchRlst.IsOpen);
        ScriptedInput.Strike(Key.Left);
        Seconds(0.7);
        Assert.Equal((false, DesktopFunctionManager.SourceIndexType.Course, true), (Bar.showOrHideBehaviorAtWinOfSrchRlst.IsOpen, Bar.curSourceIndexType, Bar.courseCanvasGrp.Interactable));
    }

    /// <summary>The other one came back, too, and covered it.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void OfTwoEditorsTheOneThatWasUsedLastComesBackFromTheHomeScreen(bool files)
    {
        Enter();
        var settings = World.First<SettingWin>(inactiveToo: true)!;
        foreach (var edit in files ? new[] { settings.EditCourse, settings.EditCourseFiles } : [settings.EditCourseFiles, settings.EditCourse])
        {
            edit();
            Seconds(1);
            if (edit == settings.EditCourseFiles) CourseEditorMenuCtrl.Instance!.courseWin.Get<CourseFileEditor>()!.Create(Path.Combine(served, "new.course"));
            Home.ShowDesktop();
            Seconds(1);
        }
        Home.SwitchVisibleOfDesktop();
        Seconds(1);
        Assert.Equal((!files, files), (CourseEdittingWindow.Instance!.Owner.Get<Window>()!.IsOpen, CourseEditorMenuCtrl.Instance!.Owner.Get<Window>()!.IsOpen));
    }

    /// <summary>It lay over the lesson that was clicked beside it.</summary>
    [Fact]
    public void TheEditorMakesRoomForWhatIsOpenedInTheRoomAndComesBackLater()
    {
        Enter();
        World.First<SettingWin>(inactiveToo: true)!.EditCourse();
        Seconds(1);
        CourseSrcUtility.GeneralLoad("[VLVR]/note.txt");
        Seconds(1);
        var editor = CourseEdittingWindow.Instance!.Owner.Get<Window>()!;
        Assert.False(editor.IsOpen || Home.IsShown);
        ActiveSrcListManager.Instance!.RemoveCurFocusSrcCell();
        Seconds(1);
        Assert.True(Home.IsShown);
        Home.SwitchVisibleOfDesktop();
        Seconds(1);
        Assert.True(editor.IsOpen);
    }

    /// <summary>It opened behind the text or the quiz that its author had just looked at.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AnEditorOpensOverWhatIsOpenAndThePanelsOfTheToolsOverIt(bool files)
    {
        Enter();
        CourseSrcUtility.GeneralLoad("[VLVR]/note.txt");
        Seconds(1);
        Home.ShowDesktop();
        Seconds(1);
        var settings = World.First<SettingWin>(inactiveToo: true)!;
        if (files) settings.EditCourseFiles();
        else settings.EditCourse();
        Seconds(1);
        var (editor, editors) = (CourseEdittingWindow.Instance!, CourseEditorMenuCtrl.Instance!);
        var tab = files ? editors.clToggle : editor.courseLinesListButton;
        Click(tab.Owner);
        Assert.True(tab.IsOn);
        static int OrderOf(Component part) => part.Owner.GetAbove<Canvas>()!.Order;
        Assert.True(OrderOf(QuizManager.Instance!) < OrderOf(editor) && OrderOf(editor) < OrderOf(SysMenuManager.Instance!));
        Home.ShowDesktop();
        Seconds(1);
        Assert.True(OrderOf(SysMenuManager.Instance!) < OrderOf(Home));
    }

    /// <summary>It has no button that closes it, and covered the room from then on.</summary>
    [Fact]
    public void AnEditorOfFilesWithoutAFileDoesNotComeBackFromTheHomeScreen()
    {
        Enter();
        World.First<SettingWin>(inactiveToo: true)!.EditCourseFiles();
        Seconds(1);
        CourseEditorMenuCtrl.Instance!.SetDesktopMode();
        Seconds(1);
        Home.SwitchVisibleOfDesktop();
        Seconds(1);
        Assert.False(Home.IsShown || CourseEditorMenuCtrl.Instance.Owner.Get<Window>()!.IsOpen);
    }

    /// <summary>It lay before the lesson, with its camera on.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoeverTurnsFromScanningToSomethingElseScansNoLonger(bool opens)
    {
        Enter("""<src name="文" url="[VLVR]/note.txt" />""");
        Bar.ShowSettings();
        Seconds(0.5);
        Bar.SearchByQRCode();
        Seconds(0.7);
        var scanner = QRCodeScanning.Instance!.Owner.Get<Window>()!;
        Assert.Equal((true, false), (scanner.IsOpen, Bar.showOrHideBehaviorAtSettingWin.IsOpen));
        Click(opens ? Icon("文") : Bar.mineToggle.Owner);
        Seconds(0.7);
        Assert.False(scanner.IsOpen);
    }

    /// <summary>Its camera was closed and opened by that, and was then in use.</summary>
    [Fact]
    public void ADoubleClickOnScanningLeavesTheCameraOn()
    {
        Enter();
        WebCamera.Filmed = Path.Combine(AppContext.BaseDirectory, "resources/gallery/pictures/laboratory.jpg");
        Bar.SearchByQRCode();
        var seen = QRCodeScanning.Instance!.cameraTexture;
        Until(() =>
        {
            // Eight seconds are over at once here, and a busy machine has not read the film by then.
            if (QRCodeScanning.Instance.statusText.Text == "摄像头未能启动。") QRCodeScanning.Instance.ResumeScan();
            return seen.Owner.Active;
        });
        Bar.SearchByQRCode();
        Assert.True(seen.Owner.Active);
    }

    /// <summary>Courses of a slow server are read while he types; others when he opens them, and he comes back to the words that found nothing.</summary>
    [Theory]
    [InlineData("滴定管")]
    [InlineData("滴定")]
    [InlineData(null)]
    public void WhatBecomesKnownAfterASearchIsFoundAllTheSame(string? next)
    {
        Enter("""<src name="水泵" url="[VLVR]/c.txt" />""");
        Click(Bar.searchInputField.Owner);
        Bar.searchInputField.Text = "滴定";
        Seconds(0.7);
        Assert.True(Bar.noResultGO.Active);
        new QVCourse("a.course").LoadCourseXML("""<course><content><subject name="一"><src name="滴定管" url="[VLVR]/b.txt" /></subject></content></course>""");
        if (next == "滴定")
        {
            Bar.ShowSettings();
            Bar.HideCurDesktopWindows();
            Seconds(0.7);
            Click(Bar.courseToggle.Owner);
            Click(Bar.searchInputField.Owner);
        }
        Bar.searchInputField.Text = next ?? "滴定";
        Seconds(0.7);
        Assert.Equal((true, "滴定管"), (Bar.showOrHideBehaviorAtWinOfSrchRlst.IsOpen, Bar.parentOfContent.Owner.GetBelow<Label>()?.Text));
    }

    [Fact]
    public void InAHeadsetAWholeTextIsSearchedForByItsFirstLetters()
    {
        Enter("""<src name="滴定管" url="[VLVR]/a.txt" /><src name="DG" url="[VLVR]/b.txt" />""");
        CtrllerManager.instance!.interactiveType = InteractiveType.PicoVR;
        Click(Bar.searchInputField.Owner);
        ScriptedInput.Type("ddg");
        Seconds(1);
        Assert.False(Bar.showOrHideBehaviorAtWinOfSrchRlst.IsOpen);
        ScriptedInput.Strike(Key.Enter);
        Seconds(0.5);
        Assert.Equal("滴定管", Bar.parentOfContent.Owner.GetBelow<Label>()!.Text);
        Bar.searchInputField.Text = "";
        Frames(2);
        Assert.False(Bar.showOrHideBehaviorAtWinOfSrchRlst.IsOpen);
    }

    [Theory]
    [InlineData("VLVROpenSrc|[VLVR]/note.txt", true)]
    [InlineData("[VLVR]/note.txt", false)]
    [InlineData("https://example.org", false)]
    public void ACodeOpensItsResource(string code, bool opens)
    {
        Enter();
        Bar.ParseQRCodeString(code);
        Frames();
        Assert.Equal(opens, ActiveSrcListManager.Instance!.curActiveSrcCell?.Name == "note");
        Assert.Equal(!opens, Home.IsShown);
    }

    /// <summary>The home screen may call it something else, and is known before the course.</summary>
    [Theory]
    [InlineData("<src name='笔记' url='[VLVR]/note.txt' />", "<src id='7' name='试剂配制' url='[VLVR]/note.txt' />", "笔记", "7")]
    // First shown, then examined.
    [InlineData("", "<src id='show' name='演示' url='[VLVR]/note.txt' /><src id='7-score' name='考核' url='[VLVR]/note.txt' />", "考核", "7-score")]
    public void WhatACodeNamesHasTheNumberThatItsCourseGivesIt(string shortcuts, string sources, string name, string number)
    {
        Enter(shortcuts);
        new QVCourse("a.course").LoadCourseXML($"<course name='课'><content><subject>{sources}</subject></content></course>");
        Bar.ParseQRCodeString("VLVROpenSrc|[VLVR]/note.txt");
        Frames();
        Assert.Equal((name, number), (ActiveSrcListManager.Instance!.curActiveSrcCell!.Name, ActiveSrcListManager.Instance.curActiveSrcCell.ID));
    }

    [Theory]
    [InlineData("http://stranger.example:81/gift.iani?a=b", "服务器：\nstranger.example:81\n")]
    [InlineData("qvexe://appLocalPath=x", "本机的程序：\nqvexe://appLocalPath=x\n")]
    public void ACodeSaysWhereItLeadsBeforeItOpensAnything(string address, string said)
    {
        Enter();
        Bar.ParseQRCodeString("VLVROpenSrc|" + address);
        Frames();
        Assert.Contains(said, MsgWinManager.Instance!.tipsText.Text);
        Assert.Null(ActiveSrcListManager.Instance!.curActiveSrcCell);
    }

    [Fact]
    public void WhatACourseOfTheHomeScreenHoldsIsFoundBeforeItWasOpened()
    {
        var answer = new TaskCompletionSource();
        server.On("/a.course").After(answer.Task);
        Disk.Write(Path.Combine(served, "a.course"), "<course><content><subject><src name='试剂配制' url='a.txt' /></subject></content></course>");
        Enter("""<src name="坏" url="[VLVR]/none.course" /><src name="课" url="[VLVR]/a.course" /><src name="试剂配制" url="[VLVR]/note.txt" />""");
        // Something else is opened before it has been read.
        Home.HideDesktop(immediately: true);
        answer.SetResult();
        Until(() => SrcIndex.Current.Document!.DocumentElement!.ChildNodes.Count == 4);
        Home.ShowDesktop();
        Bar.searchInputField.Text = "sjpz";
        Seconds(1);
        // Which of the two is known first depends on the server.
        Assert.Equal(["文本", "试剂配制", "试剂配制", "课 · 文本"], Bar.parentOfContent.Owner.GetAllBelow<Label>().Select(label => label.Text).Order(StringComparer.Ordinal));
    }
}
