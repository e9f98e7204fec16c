using System.Xml;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Courses;

namespace Player.Tests.Courses;

public sealed class CourseEditorTests : PlayerTest
{
    private const string Course = """
        <?xml version="1.0" encoding="utf-8"?>
        <course id="c" name="化学" level="3">
          <intro>旧</intro>
          <tags><tag>甲</tag><tag>乙</tag></tags>
          <thumbnailUrl>cover.png</thumbnailUrl>
          <content>
            <chapter id="1" name="一" color="red"><subject id="11" name="一一" intro="属性"><intro>元素</intro><src id="a" name="A" url="a.png" para="" thumbnail="t" isSys="TRUE" extra="x"><note>留</note></src><src id="b" name="B" url="b.png" /></subject></chapter>
            <subject id="free" name="散"><src id="f" name="F" url="f.png" /></subject>
            <chapter id="2" name="二" />
          </content>
          <courseLines><courseLine id="l" name="线"><courseNode name="n"><src id="a2" name="A2" url="a.png" /></courseNode></courseLine><courseLine id="m" name="文件" url="m.courseline" /></courseLines>
          <kMaps><kMap url="m" /></kMaps>
        </course>
        """;

    private string file;

    public CourseEditorTests()
    {
        file = Path.Combine(LearnerFolder, "课程", "化学.course");
        Disk.Write(file, Course);
        var page = SceneLoad.Start(Store.Source, "gallery/player/editors.xml");
        Until(() => page.IsDone);
        Frames(2);
    }

    private static CourseEdittingWindow Editor => CourseEdittingWindow.Instance!;

    private XmlElement Saved => Xml.Load(file).DocumentElement!;

    /// <summary>The rows that can be seen, by what they show first.</summary>
    private static string Rows(CourseFileEditor editor) => string.Join(' ', editor.listView.GetAllBelow<EditorRow>().Select(row => row.newBtn.Owner.Active ? "+" : row.nameField.Text));

    private static EditorRow Row(CourseFileEditor editor, string name) => editor.listView.GetAllBelow<EditorRow>().Find(row => row.nameField.Text == name && !row.newBtn.Owner.Active)!;


    [Fact]
    public void WhatIsOpenedAndSavedIsTheSame()
    {
        foreach (var path in Directory.GetFiles(AppContext.BaseDirectory, "*.course", SearchOption.AllDirectories).Append(file))
        {
            var copy = Path.Combine(LearnerFolder, "copy.course");
            Disk.Write(copy, Disk.ReadBytes(path));
            foreach (var editor in new CourseFileEditor[] { Editor, World.First<QVCourseEditor>()! })
            {
                editor.Load(copy);
                editor.Save("");
                Assert.Equal(Xml.Load(path).OuterXml, Xml.Load(copy).OuterXml);
            }
        }
        Assert.Empty(Errors);
    }

    /// <summary>Whoever logs off, or whose machine is shut down, is asked nothing any more.</summary>
    [Theory]
    [InlineData("新", "新")]
    [InlineData("", null)]
    public void WhatIsNotSavedWhenTheMachineEndsLiesBesideItsFile(string typed, string? kept)
    {
        Editor.OpenCourse(file);
        if (typed.Length > 0) Editor.nameField.Text = typed;
        var before = Saved.OuterXml;
        App.EndWithSystem();
        var copy = Path.Combine(Path.GetDirectoryName(file)!, "化学（未保存）.course");
        Assert.Equal((before, kept), (Saved.OuterXml, File.Exists(copy) ? Xml.Load(copy).DocumentElement!.GetAttribute("name") : null));
    }

    /// <summary>Nobody has told him of the one that was kept yesterday, and the stick with his course may be gone.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhatIsKeptWhenTheMachineEndsGoesOverNothing(bool isPlaceGone)
    {
        var folder = Path.GetDirectoryName(file)!;
        Editor.OpenCourse(file);
        Editor.nameField.Text = "新";
        if (isPlaceGone)
        {
            Directory.Delete(folder, recursive: true);
            File.WriteAllText(folder, "");
            folder = Folders.Documents;
        }
        var before = Path.Combine(folder, "化学（未保存）.course");
        Disk.Write(before, Course);
        App.EndWithSystem();
        Assert.Equal(("化学", "新"), (Name(before), Name(Path.Combine(folder, "化学（未保存） (2).course"))));

        static string? Name(string path) => File.Exists(path) ? Xml.Load(path).DocumentElement!.GetAttribute("name") : null;
    }

    [Fact]
    public void EachEditChangesItsOwnPartOnly()
    {
        Editor.OpenCourse(file);
        Assert.Equal("一 二 +", Rows(Editor));
        Row(Editor, "一").foldBtn.Submit();
        Row(Editor, "一一").foldBtn.Submit();
        Assert.Equal("一 一一 A B 二 +", Rows(Editor));
        Assert.Equal((false, true, true, false), (Row(Editor, "一").upBtn.Interactable, Row(Editor, "一").downBtn.Interactable, Row(Editor, "二").upBtn.Interactable, Row(Editor, "二").downBtn.Interactable));

        Row(Editor, "一一").introField.Text = "新";
        Row(Editor, "B").upBtn.Submit();
        Row(Editor, "A").upBtn.Submit(); // as a double click does
        Seconds(1);
        Row(Editor, "一").downBtn.Submit();
        Editor.tagsField.Text = "甲||丙";
        Editor.SaveCourse();

        var content = Saved.First("content")!;
        Assert.Equal("2 free 1", string.Join(' ', content.All("*").Select(part => part.GetAttribute("id"))));
        var subject = content.First("chapter/subject")!;
        Assert.Equal(("新", "新", "b a"), (subject.GetAttribute("intro"), subject.First("intro")!.InnerText, string.Join(' ', subject.All("src").Select(source => source.GetAttribute("id")))));
        Assert.Equal("""<src id="a" name="A" url="a.png" para="" thumbnail="t" isSys="TRUE" extra="x"><note>留</note></src>""", subject.All("src").Last().OuterXml);
        Assert.Equal(["甲", "", "丙"], Saved.All("tags/tag").Select(tag => tag.InnerText));
        Assert.Equal(("c", "3", "cover.png", 1), (Saved.GetAttribute("id"), Saved.GetAttribute("level"), Saved.First("thumbnailUrl")!.InnerText, Saved.All("kMaps/kMap").Count()));
    }

    [Fact]
    public void WhatHoldsOtherEntriesIsRemovedOnlyAfterAQuestion()
    {
        SignedInUser.Current.Type = UserType.Developer;
        Editor.OpenCourse(file);
        Row(Editor, "二").closeBtn.Submit();
        Row(Editor, "一").closeBtn.Submit(); // as a double click does
        Assert.False(MsgWinManager.Instance!.isOpen);
        Seconds(1);
        Row(Editor, "一").foldBtn.Submit();
        Row(Editor, "一一").foldBtn.Submit();
        foreach (var (removed, left) in new[] { ("B", "一 一一 A +"), ("一", "+") })
        {
            var before = Rows(Editor);
            Row(Editor, removed).closeBtn.Submit();
            Assert.Equal(before, Rows(Editor));
            MsgWinManager.Instance!.btn1.Submit();
            Assert.Equal(left, Rows(Editor));
            Seconds(1);
        }
    }

    /// <summary>A is the school's, B is not; what holds them would take them along.</summary>
    [Theory]
    [InlineData(UserType.General, "二", "B 二")]
    [InlineData(UserType.Teacher, "B 二", "B 二")]
    [InlineData(UserType.Developer, "一 一一 A B 二", "一 一一 A B 二")]
    public void WhoMayNotRemoveAResourceMayNotRemoveWhatHoldsIt(UserType user, string inWindow, string inFile)
    {
        SignedInUser.Current.Type = user;
        Editor.OpenCourse(file);
        Row(Editor, "一").foldBtn.Submit();
        Row(Editor, "一一").foldBtn.Submit();
        Assert.Equal(inWindow, Removable(Editor));
        var second = World.First<QVCourseEditor>()!;
        second.Load(file);
        Assert.Equal(inFile, Removable(second));

        static string Removable(CourseFileEditor editor) => string.Join(' ', editor.listView.GetAllBelow<EditorRow>().Where(row => row.closeBtn.Owner.Active && row.closeBtn.Interactable).Select(row => row.nameField.Text));
    }

    [Fact]
    public void LookingAtATabIsNoChange()
    {
        Disk.Write(file, "<course name='空'/>");
        Editor.OpenCourse(file);
        Editor.courseLinesListButton.IsOn = true;
        Frames(2);
        Editor.courseChapterButton.IsOn = true;
        Frames(2);
        Assert.False(Editor.IsUnsaved);
    }

    /// <summary>A folder can be handed on whole only if nothing in its course tells where it lay.</summary>
    [Fact]
    public void ACourseWithAPrefixNamesItsFilesFromItsFolderOnWhereverItIsSaved()
    {
        var (folder, picture, other) = (Path.Combine(LearnerFolder, "课"), Path.Combine(LearnerFolder, "课", "图", "a.png"), Path.Combine(LearnerFolder, "别处.png"));
        file = Path.Combine(folder, "课.course");
        foreach (var path in new[] { picture, other }) Disk.Write(path, "x");
        Disk.Write(file, $"""<course prefix="true"><thumbnailUrl>{picture}</thumbnailUrl><content><chapter name="一"><subject name="一一"><src name="旧" url="{picture}" /><src name="远" url="[VLVR]/a.png" /><src name="外" url="{other}" /></subject></chapter></content></course>""");
        var editor = World.First<QVCourseEditor>()!;
        editor.Load(file);
        // Only the next saving makes it one that can be handed on.
        Assert.EndsWith("，再在这里打开并保存一次", editor.noteText.Text);
        FileDialog.Driver = new ScriptedFileDialog(picture);
        var adding = editor.listView.GetAllBelow<EditorRow>().Find(row => row.newText.Text == "添加资源")!;
        adding.newBtn.Submit();
        Until(() => Rows(editor).Contains(" a "));
        editor.Save("");
        Assert.Equal(["图/a.png", "[VLVR]/a.png", other, "图/a.png"], Urls(file));
        Assert.Equal("有 1 项材料在别的文件夹里，不会一起带走：别处.png", editor.noteText.Text);
        Assert.Equal("图/a.png", Xml.Load(file).First("course/thumbnailUrl")!.InnerText);
        var course = new QVCourse(Xml.Parse($"<course url='{file}' />").DocumentElement!);
        course.LoadCourseXML(Disk.ReadText(file));
        Assert.Equal(picture, course.Thumbnail);

        var above = Path.Combine(LearnerFolder, "上.course");
        editor.Save(above);
        Assert.Equal(["课/图/a.png", "[VLVR]/a.png", "别处.png", "课/图/a.png"], Urls(above));
        Assert.EndsWith("整个文件夹可以一起交给别人", editor.noteText.Text);
        var beside = Path.Combine(LearnerFolder, "邻", "下.course");
        editor.Save(beside);
        Assert.Equal([picture, "[VLVR]/a.png", other, picture], Urls(beside));
        Assert.Equal(beside, editor.pathText.Text);

        // Somebody has renamed the folder meanwhile, and the course is saved where it is now.
        editor.Load(file);
        var renamed = Path.Combine(LearnerFolder, "新名");
        Directory.Move(folder, renamed);
        editor.Save(Path.Combine(renamed, "课.course"));
        Assert.Equal(["图/a.png", "[VLVR]/a.png", other, "图/a.png"], Urls(editor.fullPath));
        Directory.Move(renamed, folder);

        // From the course's folder on, the way from the program's data leads nowhere.
        var data = Path.Combine(Folders.Overlay, "数据.png");
        Disk.Write(data, "x");
        FileDialog.Driver = new ScriptedFileDialog(data);
        Editor.OpenCourse(beside);
        Editor.AddInto(Editor.curCourse!.chapters[0].subjects[0]);
        Until(() => Editor.IsUnsaved);
        Editor.SaveCourse();
        Assert.Equal(data, Urls(beside).Last());

        static IEnumerable<string> Urls(string course) => Xml.Load(course).All("//src").Select(source => source.GetAttribute("url"));
    }

    /// <summary>A colleague has renamed it, and does not know which courses list it.</summary>
    [Theory]
    [InlineData(true, "图/a.png")]
    [InlineData(false, "{0}/图/a.png")]
    public void WhoOpensACourseReadsWhichOfItsFilesAreGone(bool prefix, string there)
    {
        Disk.Write(Path.Combine(LearnerFolder, "图", "a.png"), "x");
        var urls = new[] { there, there.Replace("a.png", "改名.png"), "[VLVR]/b.png", "https://school.example/c.png", "qvexe://d.exe|appLocalPath=d.exe" };
        Disk.Write(file, $"<course prefix='{prefix}'><content><chapter><subject>{string.Concat(urls.Select(url => $"<src url='{string.Format(url, LearnerFolder)}' />"))}</subject></chapter></content></course>");
        if (prefix) File.Move(file, file = Path.Combine(LearnerFolder, "课.course"));
        Editor.OpenCourse(file);
        Until(() => TipsWinManager.Instance!.tipsString.Length > 0);
        Assert.Equal("有 1 项材料找不到了：改名.png", TipsWinManager.Instance!.tipsString);
    }

    /// <summary>What a school's teacher hands on lies on his desk first, and is copied beside the course then, or moved there.</summary>
    [Theory]
    [InlineData("x", "一/图/a.png")]
    [InlineData("", "一/图/a.png")]
    [InlineData("another", null)]
    public void WhatWasCopiedBesideACourseGoesWithIt(string original, string? named)
    {
        var (desk, stick) = (Path.Combine(LearnerFolder, "桌", "一", "图", "a.png"), Path.Combine(LearnerFolder, "盘"));
        if (original.Length > 0) Disk.Write(desk, original);
        Disk.Write(Path.Combine(stick, "一", "图", "a.png"), "x");
        Disk.Write(Path.Combine(stick, "a.png"), "y");
        file = Path.Combine(stick, "课.course");
        Disk.Write(file, $"""<course prefix="true"><content><chapter name="一"><subject name="一一"><src name="图" url="{desk}" /></subject></chapter></content></course>""");
        Editor.OpenCourse(file);
        Assert.Equal(named is not null, Editor.noteText.Text.EndsWith("，再在这里打开并保存一次"));
        Editor.SaveCourse();
        Assert.Equal(named ?? desk, Saved.First("//src")!.GetAttribute("url"));
    }

    /// <summary>Its own editor writes whole paths, and saving the course does not change it.</summary>
    [Theory]
    [InlineData(true, "课程线“线”的文件记着材料的完整路径，别人打不开：请在“课程编辑”里重新编这条课程线")]
    [InlineData(false, "材料从课程文件所在的文件夹开始记录：整个文件夹可以一起交给别人")]
    public void ACourseLineThatOthersCannotOpenIsNamedBeforeTheFolderIsHandedOn(bool whole, string note)
    {
        var folder = Path.GetDirectoryName(file)!;
        Disk.Write(Path.Combine(folder, "线.courseline"), $"""<courseLine name="线"><courseNode name="一"><src name="A" url="{(whole ? Path.Combine(folder, "a.png") : "a.png")}" /></courseNode></courseLine>""");
        Disk.Write(file, """<course prefix="true"><courseLines><courseLine name="没有" url="没有.courseline" /><courseLine name="线" url="线.courseline" /></courseLines></course>""");
        Editor.OpenCourse(file);
        Assert.Equal(note, Editor.noteText.Text);
    }

    [Fact]
    public void EnterEndsTypingAndSavesNothing()
    {
        Editor.OpenCourse(file);
        Editor.nameField.Activate();
        ScriptedInput.Type("新名");
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal(("新名", true, "化学"), (Editor.nameField.Text, Editor.IsUnsaved, Saved.GetAttribute("name")));
    }

    [Fact]
    public void WhoeverClicksIntoAnExampleReplacesItAndLinesOfAnIntroductionStay()
    {
        Editor.Create(Path.Combine(LearnerFolder, "新.course"));
        Frames(2);
        Focus.Set(Editor.introField);
        Frames(2);
        ScriptedInput.Type("第一行");
        ScriptedInput.Strike(Key.Enter);
        ScriptedInput.Type("第二行");
        Frames(2);
        Assert.Equal("第一行\n第二行", Editor.curCourse!.intro);
        Editor.courseLinesListButton.IsOn = true;
        Frames(2);
        Editor.listView.GetBelow<EditorRow>()!.newBtn.Submit();
        ScriptedInput.Type("参观");
        Frames(2);
        Assert.Equal("参观", Editor.curCourse!.courseLines.Single().name);
    }

    [Fact]
    public void FoldersAreTakenInOneAfterTheOtherAndWhatIsLeftOutIsNamed()
    {
        string[] folders = [Path.Combine(LearnerFolder, "上册"), Path.Combine(LearnerFolder, "下册")];
        foreach (var folder in folders)
            foreach (var path in new[] { "1/1.1/a.png", "1/1.1/讲义.pdf", "1/1.1/~$课.pptx", "1/1.1/更深/b.png", "1/1.1/车间.pano", "1/1.1/车间_PanoSrc/c.jpg", "高.png" }) Disk.Write(Path.Combine(folder, path), "x");
        FileDialog.Driver = new ScriptedFileDialog(folders);
        Editor.OpenCourse(file);
        Editor.courseLinesListButton.IsOn = true;
        Editor.ImportCourse();
        Frames(2);
        Editor.ImportCourse();
        Until(() => Editor.curCourse!.chapters.Count == 4 && !TipsWinManager.Instance!.dyEllipsis);
        Frames(3);
        Assert.True(Editor.courseChapterButton.IsOn);
        Assert.Equal(["a", "车间", "a", "车间"], Editor.curCourse!.chapters[2..].SelectMany(chapter => chapter.subjects).SelectMany(subject => subject.sources).Select(source => source.name));
        Assert.Equal("导入了 2 个资源\n1 个文件不能使用：讲义.pdf\n2 个文件不在节的文件夹里：高.png、b.png", TipsWinManager.Instance!.tipsString);
    }

    [Fact]
    public void AFileThatNobodyCanOpenIsNamedAlsoWhereItTakesAnothersPlace()
    {
        FileDialog.Driver = new ScriptedFileDialog(Path.Combine(LearnerFolder, "讲义.pdf"));
        Editor.OpenCourse(file);
        Until(() => TipsWinManager.Instance!.tipsString.Length > 0);
        Editor.ChooseFile(Editor.curCourse!.chapters[0].subjects[0].sources[1]);
        Frames(2);
        Assert.Equal("1 个文件不能使用：讲义.pdf", TipsWinManager.Instance!.tipsString);
    }

    /// <summary>"A" belongs to the school, "B" does not.</summary>
    [Theory]
    [InlineData(UserType.General, false, false)]
    [InlineData(UserType.Teacher, false, true)]
    [InlineData(UserType.Developer, true, true)]
    public void WhatBelongsToTheSchoolIsRemovedOnlyByThoseWhoPrepareIt(UserType type, bool ofSchool, bool other)
    {
        SignedInUser.Current.Type = type;
        Editor.OpenCourse(file);
        Row(Editor, "一").foldBtn.Submit();
        Row(Editor, "一一").foldBtn.Submit();
        Assert.Equal((ofSchool, other), (Row(Editor, "A").closeBtn.Interactable, Row(Editor, "B").closeBtn.Interactable));
    }

    [Fact]
    public void WhatIsAddedToACourseLineWithNodesIsSeen()
    {
        var picture = Path.Combine(LearnerFolder, "图.png");
        Disk.Write(picture, "x");
        FileDialog.Driver = new ScriptedFileDialog(picture);
        Editor.OpenCourse(file);
        Editor.courseLinesListButton.IsOn = true;
        Row(Editor, "线").addBtn.Submit();
        Until(() => Rows(Editor) == "线 A2 图 文件 +");
        Editor.SaveCourse();
        var course = new QVCourse(file);
        course.LoadCourseXML(Disk.ReadText(file));
        Assert.Equal(["A2", "图"], course.CourseLinesList[0].SourcesList.Select(source => source.Name));
    }

    [Fact]
    public void ANewCourseTakesInFoldersAndTheReaderReadsIt()
    {
        var material = Path.Combine(LearnerFolder, "材料");
        foreach (var path in new[] { "第10章/10.1/x.png", "第三章/3.1/y.png", "第二章/2.1/图.png", "第二章/2.1/未知.abc", "第二章/2.1/3.2 齿轮[struct]/Windows/gear.struct" }) Disk.Write(Path.Combine(material, path), "x");
        var place = Path.Combine(LearnerFolder, "新课");
        FileDialog.Driver = new ScriptedFileDialog(null, place, material);
        Editor.OpenCourse(file);
        Editor.NewCourse(); // thinks better of it
        Frames(2);
        Assert.Equal("化学", Editor.nameField.Text);
        Editor.NewCourse();
        Until(() => Editor.nameField.Text == "未命名课程");
        Editor.ImportCourse();
        Until(() => Editor.curCourse!.chapters.Count == 3 && !TipsWinManager.Instance!.dyEllipsis);
        Editor.SaveCourse();

        var course = new QVCourse(place + ".course");
        course.LoadCourseXML(Disk.ReadText(place + ".course"));
        Assert.Equal(["第二章", "第三章", "第10章"], course.SubjectsList.Cast<QVChapter>().Select(chapter => chapter.Name));
        Assert.Equal(["图", "3.2 齿轮[struct]", "y", "x"], course.SrcsList.Select(source => source.Name));
        Assert.Equal("输入课程简介", course.Intro);

        foreach (var tooDeep in new[] { "第二章", "第10章/10.1" })
        {
            TipsWinManager.Tell("…");
            FileDialog.Driver = new ScriptedFileDialog(Path.Combine(material, tooDeep));
            Editor.ImportCourse();
            Until(() => TipsWinManager.Instance!.tipsString.StartsWith("没有找到资源", StringComparison.Ordinal));
        }
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AFileThatSomebodyElseChangedOrMovedIsWrittenOnlyAfterAQuestion(bool isMoved)
    {
        Editor.OpenCourse(file);
        if (isMoved) Directory.Move(Path.GetDirectoryName(file)!, Path.Combine(LearnerFolder, "改名"));
        else Disk.Write(file, Course.Replace("旧", "别人写的"));
        Editor.SaveCourse();
        Assert.Equal(isMoved ? null : "别人写的", File.Exists(file) ? Saved.First("intro")!.InnerText : null);
        Until(() => MsgWinManager.Instance!.isOpen);
        MsgWinManager.Instance!.btn2.Submit();
        Assert.Equal("旧", Saved.First("intro")!.InnerText);
    }

    [Fact]
    public void WhatCannotBeWrittenInItsPlaceIsSavedElsewhere()
    {
        var other = Path.Combine(LearnerFolder, "别处.course");
        FileDialog.Driver = new ScriptedFileDialog(other);
        Editor.Create(Path.Combine(file, "不是文件夹.course"));
        Editor.introField.Text = "新";
        Editor.SaveCourse();
        Until(() => MsgWinManager.Instance!.isOpen);
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => !Editor.IsUnsaved);
        Assert.Equal((other, "新"), (Editor.fullPath, Xml.Load(other).DocumentElement!.First("intro")!.InnerText));
    }

    /// <summary>The buttons are 保存, 不保存 and 取消; whoever cancels goes on editing.</summary>
    [Theory]
    [InlineData("保存", "新")]
    [InlineData("不保存", "旧")]
    [InlineData("取消", "旧")]
    public void UnsavedChangesAreGivenUpOnlyAfterAQuestion(string answer, string saved)
    {
        Store.Create("ActiveSrcListManager");
        Frames(2);
        var window = Editor.Owner.Get<Engine.Interface.Window>()!;
        foreach (var way in (string[])["关闭课程", "关闭窗口", "退出"])
        {
            var quits = way == "退出";
            window.Open(atOnce: true);
            Disk.Write(file, Course);
            Editor.Load(file);
            Editor.introField.Text = "新";
            if (quits) App.AskToQuit();
            else if (way == "关闭窗口") Editor.Leave();
            else Editor.CloseCourse();
            Until(() => MsgWinManager.Instance!.isOpen);
            Assert.Equal((file, true, false), (Editor.fullPath, window.IsOpen, App.QuitRequested));
            var box = MsgWinManager.Instance!;
            Array.Find([box.btn1, box.btn2, box.cancelBtn!], button => button.Label!.Text == answer)!.Submit();
            Assert.Equal(saved, Saved.First("intro")!.InnerText);
            if (quits) Assert.Equal(answer != "取消", App.QuitRequested);
            else if (way == "关闭窗口") Assert.Equal((answer == "取消", answer == "取消"), (window.IsOpen, Editor.IsUnsaved));
            else Assert.Equal(answer == "取消", Editor.fullPath.Length > 0);
        }
    }

    [Fact]
    public void WhatIsSavedClosesWithoutAQuestionAndTheNextFileIsLookedForBesideIt()
    {
        var asked = new AskedFolders(file);
        FileDialog.Driver = asked;
        Editor.OpenCourse();
        Until(() => Editor.fullPath == file);
        Editor.introField.Text = "新";
        Editor.SaveCourse();
        Editor.CloseCourse();
        Assert.Equal("", Editor.fullPath);
        Editor.OpenCourse();
        Assert.Equal([Folders.Documents, Path.GetDirectoryName(file)], asked.Folders);
    }

    private sealed class AskedFolders(string answer) : IFileDialog
    {
        public List<string?> Folders { get; } = [];

        public void Show(FileQuestion question, Action<string?, FileFilter?> answered)
        {
            Folders.Add(question.StartFolder);
            answered(answer, null);
        }

        public void Close() { }
    }

    [Fact]
    public void ACourseLineIsMadeAndPlayed()
    {
        var (place, picture) = (Path.Combine(LearnerFolder, "线.courseline"), Path.Combine(LearnerFolder, "图.png"));
        Disk.Write(picture, "x");
        FileDialog.Driver = new ScriptedFileDialog(place, picture);
        var editor = World.First<QVCourseLineEditor>(inactiveToo: true)!;
        CourseEditorMenuCtrl.Instance!.SetCourseLineMode();
        Frames(2);
        editor.NewCourseLine();
        Until(() => editor.nameText.Text == "线");
        editor.introField.Text = "简介";
        editor.listView.GetBelow<EditorRow>()!.newBtn.Submit();
        editor.listView.GetBelow<EditorRow>()!.nameField.Text = "讲解";
        editor.listView.GetAllBelow<EditorRow>()[1].newBtn.Submit();
        Until(() => Rows(editor) == "讲解 图 + +");
        editor.SaveCourseLine();
        var line = new QVCourseLine(place);
        line.LoadContent(Xml.Load(place), updateInfo: true);
        Assert.Equal(("线", "简介", picture), (line.Name, line.Intro, line.SourcesList.Single().Url));
    }
}
