using System.IO.Compression;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class PackageTests : PlayerTest
{
    private const string Course = """
        <course name="滴定" prefix="true">
          <thumbnailUrl>[VLVR]/u/7/cover.png</thumbnailUrl>
          <content>
            <chapter name="一"><subject name="甲">
              <src name="平台" url="[VLVR]/u/7/media/a.txt"/><src name="无斜线" url="[VLVR]u\7\media\a.txt"/><src name="相对" url="media/b.txt"/>
              <src name="网络" url="https://school.example/c.png"/><src name="本机" url="D:/d.png"/><src name="程序" url="qvexe://x?a#equal#1"/>
            </subject></chapter>
            <subject name="乙"><src name="散题" url="media/b.txt"/></subject>
            <subject name="丙" url="[VLVR]/u/7/own.subject"/>
          </content>
          <courseLines>
            <courseLine name="线"><courseNode><src name="1" url="media/b.txt"/></courseNode></courseLine>
            <courseLine name="外线" url="[VLVR]/u/7/lines/long.courseline"/>
          </courseLines>
          <kMaps><kMap name="图" url="[VLVR]/u/7/Map[kmap]"/></kMaps>
        </course>
        """;
    private const string Line = """<courseLine><courseNode><src url="[VLVR]/u/7/media/a.txt"/></courseNode><src url="media/b.txt"/></courseLine>""";

    private static readonly (string, string)[] Files =
        [("own.subject", """<subject><src url="media/b.txt"/></subject>"""), ("滴定.course", Course), ("lines/long.courseline", Line), ("media/a.txt", "甲"), ("media/b.txt", "乙"), ("cover.png", "")];

    private readonly CourseSrcUtility utility;
    private readonly List<string> answers = [];

    public PackageTests()
    {
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        foreach (var name in (string[])["TipsWin", "MsgWin"]) Store.Create(name, screen);
        utility = new SceneObject("Courses").Add<CourseSrcUtility>();
        Frames(2);
    }

    [Fact]
    public void AnImportedCourseOpensFromItsCopy()
    {
        var package = Package("化学 1.0.cpk", Files);
        Assert.Equal("Custom/化学 1.0/滴定.course", Import(package));

        var course = new QVCourse(Total("Custom/化学 1.0/滴定.course"));
        course.LoadCourseXML(Disk.ReadText(course.Url));
        var here = Total("Custom/化学 1.0");
        Assert.Equal([$"{here}/media/a.txt", $"{here}/media/a.txt", $"{here}/media/b.txt", "https://school.example/c.png", "D:/d.png", "qvexe://x?a=1", $"{here}/media/b.txt"], course.SrcsList.Select(source => source.Url));
        Assert.Equal([$"{here}/own.subject", $"{here}/lines/long.courseline", $"{here}/Map[kmap]", $"{here}/cover.png"],
            [course.AllSubjects.Last().Url, course.CourseLinesList[1].Url, course.KMapsList[0].Url, course.xDoc!.First("course/thumbnailUrl")!.InnerText]);
        Assert.Equal($"{here}/media/b.txt", course.CourseLinesList[0].SourcesList[0].Url);
        Assert.Equal([$"{here}/media/a.txt", $"{here}/media/b.txt"], Xml.Load(course.CourseLinesList[1].Url).All("//src").Select(source => source.GetAttribute("url")));
        Assert.False(TipsWinManager.Instance!.isOpen);

        string? opened = null;
        Launcher.Opener = address => opened = address;
        CourseSrcUtility.OpenUnstackSrc(course.SrcsList[0]);
        Assert.Null(opened);
        Assert.EndsWith($"文件：a.txt\n来自：{here}/media", MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.btn1.Submit();
        Assert.Equal($"{here}/media/a.txt", opened);
    }

    [Fact]
    public void AProgramIsAskedForOnceWhereverItComesFrom()
    {
        var opened = new List<string>();
        Launcher.Opener = opened.Add;
        var program = Total("tool.exe");
        Disk.Write(program, "");
        CourseSrcUtility.OpenUnstackSrc(utility.MakeSrcCell(program, "1", "工具", ""));
        Assert.Empty(opened);
        Assert.EndsWith($"文件：tool.exe\n来自：{Path.GetDirectoryName(program)}", MsgWinManager.Instance!.tipsText.Text);
        MsgWinManager.Instance.btn1.Submit();
        Assert.Equal([program], opened);
    }

    /// <summary>Browsers look for what stands before the sign, and for a place in it behind.</summary>
    [Theory]
    [InlineData("[VLVR]/courses/C#基础.pptx", "courses/C%23%E5%9F%BA%E7%A1%80.pptx")]
    [InlineData("[VLVR]/courses/a.html#part", "courses/a.html#part")]
    [InlineData("https://school.example/#/a.html", "https://school.example/#/a.html")]
    public void AHashInTheNameOfAFileIsNoPlaceInAPage(string written, string expected)
    {
        string? opened = null;
        Launcher.Opener = address => opened = address;
        QVSrcCell.netUrlPrefix = "https://files.school.example/";
        CourseSrcUtility.OpenOutside(utility.MakeSrcCell(written, written, "课", ""));
        Assert.EndsWith(expected, opened);
    }

    [Fact]
    public void ReplacingIsAskedForAndOtherImportsStay()
    {
        Import(Package("a.cpk", [("1.course", "<course name='old'/>"), ("kept.txt", "")]));
        Import(Package("b.spk", [("1.subject", "<subject/>")]));
        var newer = Package("a.cpk", [("2.course", "<course/>"), ("new.txt", "")]);

        utility.ImportCustomPackage(newer, answers.Add, null);
        Seconds(0.5);
        Assert.Equal((true, "同名课程已经存在,是否替换？"), (MsgWinManager.Instance!.isOpen, MsgWinManager.Instance.tipsText!.Text));
        Assert.False(Disk.Exists(Total("Custom/a/2.course")));
        MsgWinManager.Instance.btn1!.onClick.Invoke();
        Assert.Equal("Custom/a/2.course", Answer());
        Assert.Equal(["2.course", "new.txt"], Disk.Names(Total("Custom/a")));

        // Only by its name the same: it lies beside the course, and goes without it.
        utility.ImportCustomPackage(Package("a.cpk", [("2.subject", "<subject/>"), ("2.courseline", "<courseLine/>")]), answers.Add, null);
        MsgWinManager.Instance.btn1!.onClick.Invoke();
        Assert.Equal("Custom/a (2)/2.courseline", Answer());
        Assert.Equal("Custom/a (2)/2.courseline", Remove("Custom/a (2)/2.courseline"));
        Assert.Equal("failed", Remove("Custom/a (2)/2.courseline"));
        Assert.Equal(["a", "b"], Disk.Names(Total("Custom"), folders: true));
        Assert.Equal(["2.course", "new.txt"], Disk.Names(Total("Custom/a")));
    }

    /// <summary>An author may take a new version back: whoever opens the earlier package again must not see the new one.</summary>
    [Fact]
    public void APackageIsKnownUntilAnotherOneTakesItsPlace()
    {
        string? Take(string sum)
        {
            Disk.Delete(Total("Custom/a"));
            CourseSrcUtility.NoteOrigin(Import(Package("a.cpk", [("1.course", $"<course name='{sum}'/>")])), sum);
            return CourseSrcUtility.TakenFrom(sum);
        }
        Assert.Equal(("Custom/a/1.course", "Custom/a/1.course", null), (Take("first"), Take("second"), CourseSrcUtility.TakenFrom("first")));
        // From the home screen, where nobody asks which one it is.
        Disk.Delete(Total("Custom/a"));
        Import(Package("a.cpk", [("1.course", "<course/>")]));
        Assert.Null(CourseSrcUtility.TakenFrom("second"));
    }

    [Theory]
    [InlineData("cut", "导入解压失败。")]
    [InlineData("damaged", "导入解压失败。")]
    [InlineData("not packed", "导入解压失败。")]
    [InlineData("no xml", "导入解压失败。")]
    [InlineData("no course", "资源包主文件不存在。")]
    public void APackageThatBreaksOffLeavesWhatWasThere(string fault, string message)
    {
        Import(Package("a.cpk", [("a.course", "<course name='old'/>")]));
        var package = Package("a.cpk", fault switch
        {
            "no xml" => [("a.course", "<course>")],
            "no course" => [("below/deeper/a.course", "<course/>"), ("a.txt", "")],
            _ => [("a.course", "<course name='new'/>"), ("long.txt", string.Join(' ', Enumerable.Range(0, 90_000)))],
        }, fault == "not packed" ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
        var bytes = File.ReadAllBytes(package);
        if (fault == "cut") bytes = bytes[..(bytes.Length / 2)];
        // What is packed after this no longer makes sense, but the list of files is whole.
        if (fault is "damaged" or "not packed") bytes.AsSpan(bytes.Length / 2, 2000).Fill(0xFF);
        File.WriteAllBytes(package, bytes);

        utility.StartRoutine(utility.UnzipCoursePackage(package, answers.Add, () => answers.Add("failed")));
        Assert.Equal("failed", Answer());
        Seconds(1);
        Assert.StartsWith(message, TipsWinManager.Instance!.tipsText!.Text);
        Seconds(10);
        Assert.False(TipsWinManager.Instance.isOpen);
        Assert.Contains("old", Disk.ReadText(Total("Custom/a/a.course")));
        Assert.Empty(Directory.GetFileSystemEntries(Total("CustomArriving")));
    }

    [Fact]
    public void WhatAnInterruptedImportTookAwayComesBackAndAnotherPlayersGoesOn()
    {
        Disk.Write(Total("CustomArriving/1/whole/a.old/a.course"), "<course name='old'/>");
        Disk.Write(Total("CustomArriving/1/whole/b/b.course"), "<course name='half'/>");
        // As earlier versions left it.
        Disk.Write(Total("CustomArriving/e.old/e.course"), "<course/>");
        using var other = HeldPlace.Take(Total("CustomArriving/2"));
        Disk.Write(Total("CustomArriving/2/whole/d.old/d.course"), "<course/>");
        Import(Package("c.cpk", [("c.course", "<course/>")]));
        Assert.Equal(["Custom/a/a.course", "Custom/c/c.course", "Custom/e/e.course", "CustomArriving/2.held", "CustomArriving/2/whole/d.old/d.course"], Everything());
    }

    /// <summary>Macs add files of their own, and some pack the folder with what is in it.</summary>
    [Theory]
    [InlineData("化学/")]
    [InlineData("再次打包/")]
    [InlineData("再次打包/化学/")]
    [InlineData("")]
    public void APackageThatWasPackedAgainOpens(string outer)
    {
        Import(Package("化学.cpk", [($"{outer}滴定.course", """<course><content><subject><src url="media/b.txt"/></subject></content></course>"""), ($"{outer}media/b.txt", "乙"), ($"__MACOSX/{outer}._滴定.course", "\0"), ($"{outer}._滴定.course", "\0"), (".DS_Store", "\0")]));
        Assert.Equal(["Custom/化学/media/b.txt", "Custom/化学/滴定.course"], Everything());
        Assert.Contains(Total("Custom/化学/media/b.txt"), Disk.ReadText(Total("Custom/化学/滴定.course")));
    }

    [Fact]
    public void WhatWasMovedWithItsCourseIsFoundBesideIt()
    {
        Import(Package("化学.cpk", [.. Files, ("Map[kmap]/Linux/Map.kmap", "")]));
        // Another learner's folder, on another system.
        foreach (var file in Everything().Where(file => file.EndsWith("course") || file.EndsWith("line") || file.EndsWith("subject")))
            Disk.Write(Total(file), Disk.ReadText(Total(file)).Replace(Folders.Persistent.Replace('\\', '/'), "D:/学生/Custom/data"));

        var (course, here) = (new QVCourse("Custom/化学/滴定.course"), Total("Custom/化学"));
        course.LoadCourseXML(Disk.ReadText(Total(course.Url)));
        Assert.Equal([$"{here}/media/a.txt", $"{here}/media/a.txt", $"{here}/media/b.txt", "https://school.example/c.png", "D:/d.png", "qvexe://x?a=1", $"{here}/media/b.txt"], course.SrcsList.Select(source => source.Url));
        var line = course.CourseLinesList[1];
        Assert.Equal([$"{here}/own.subject", $"{here}/media/b.txt", $"{here}/lines/long.courseline", $"{here}/Map[kmap]"],
            [course.AllSubjects.Last().Url, course.CourseLinesList[0].SourcesList[0].Url, line.Url, course.KMapsList[0].Url]);
        line.LoadContent(Xml.Load(line.Url), false);
        Assert.Equal([$"{here}/media/a.txt"], line.SourcesList.Select(source => source.Url));
    }

    /// <summary>What lies in the program's data is found there, as ever.</summary>
    [Fact]
    public void ASubjectsFilesLieBesideItOrInTheProgramsData()
    {
        foreach (var file in (string[])["a.txt", "both.txt", "a.subject"]) Disk.Write(Total("mine/" + file), "");
        Disk.Write(Path.Combine(Folders.Resources, "both.txt"), "");
        var subject = new QVSubject(Total("mine/a.subject"));
        subject.LoadContent(Xml.Parse("""<subject><src url="a.txt"/><src url="both.txt"/><src url="none.txt"/></subject>"""), true);
        Assert.Equal([Total("mine/a.txt"), "both.txt", "none.txt"], subject.SourcesList.Select(source => source.Url));
    }

    [Fact]
    public void LessonsOfOnePackageFindEachOtherUnlessThePlatformHasTheLesson()
    {
        const string link = "[VLVR]/ph-meter[cuso]", far = "[VLVR]/u/7/balance[cuso]", text = "[VLVR]/courses/texts/a/废液.txt";
        Import(Package("化学.cpk", [("a.course", "<course/>"), ("ph-meter[cuso]/Linux/ph-meter.cuso", ""), ("balance[cuso]/Linux/balance.cuso", ""), ("titration[iani]/Linux/titration.iani", ""), ("texts/a/废液.txt", "")]));
        var lesson = Total("Custom/化学/titration[iani]");
        Assert.Equal([Total("Custom/化学/texts/a/废液.txt"), Total("Custom/化学/ph-meter[cuso]"), Total("Custom/化学/balance[cuso]"), "[VLVR]/other[cuso]", "a.txt", link],
            [CourseSrcUtility.LinkFrom(lesson, text), CourseSrcUtility.LinkFrom(lesson, link), CourseSrcUtility.LinkFrom(lesson, far), CourseSrcUtility.LinkFrom(lesson, "[VLVR]/other[cuso]"), CourseSrcUtility.LinkFrom(lesson, "a.txt"), CourseSrcUtility.LinkFrom("http://school.example/titration[iani]", link)]);
        new QVCourse("[VLVR]/courses/1.course").LoadCourseXML($"""<course><content><subject><src name="酸度计" url="{link}"/></subject></content></course>""");
        Assert.Equal(link, CourseSrcUtility.LinkFrom(lesson, link));
    }

    [Fact]
    public void NothingIsWrittenOutsideOfThePackagesFolder()
    {
        Import(Package("a.cpk", [("../../evil.txt", ""), ("/evil.txt", ""), ("a.course", "<course/>")]));
        Assert.Equal(["Custom/a/a.course"], Everything());
        Assert.Equal(2, LogLines.Count(line => line.Level == LogLevel.Warning && line.Text.Contains("evil.txt")));
        // Without its ending this one is "..".
        utility.StartRoutine(utility.UnzipCoursePackage(Package("...cpk", [("b.course", "<course/>")]), answers.Add, () => answers.Add("failed")));
        Assert.Equal("failed", Answer());
        // So many folders inside one another took minutes to look through.
        Assert.Equal("failed", Import(Package("deep.cpk", [(string.Concat(Enumerable.Repeat("a/", 30_000)) + "c.course", "<course/>")])));
        Assert.Equal(["Custom/a/a.course"], Everything());
    }

    [Theory]
    [InlineData("Lab/android/Lab.iani", "Custom/Lab/android/Lab.iani", 3)]
    [InlineData("Cell[iani]/Windows/Cell.iani", "Custom/Cell[iani]/Windows/Cell.iani", 3)]
    [InlineData("Flow[qvw]/Flow.qvw", "Custom/Flow[qvw]/Flow.qvw", 3)]
    [InlineData("Films/Lab.iani", "Custom/Lab.iani", 1)]
    [InlineData("Films/Windows/film.mp4", "Custom/film.mp4", 1)]
    [InlineData("Cell[iani]/notes.txt", "Custom/notes.txt", 1)]
    public void APickedFileBringsItsBundleAlong(string picked, string address, int files)
    {
        var file = Path.Combine(LearnerFolder, "disk", picked);
        var top = Path.Combine(LearnerFolder, "disk", picked.Split('/')[0]);
        foreach (var path in (string[])[file, Path.Combine(top, "shared.xml"), Path.Combine(top, "media", "deep", "a.png")]) Disk.Write(path, "new");
        File.SetAttributes(file, FileAttributes.ReadOnly);

        for (var time = 0; time < 2; time++)
        {
            utility.CopySrcToPersitentPath(file, answers.Add, () => answers.Add("failed"));
            if (time > 0) MsgWinManager.Instance!.btn1!.onClick.Invoke();
            Assert.Equal(address, Answer());
            Assert.Equal(files, Everything().Length);
            Assert.Equal("new", Disk.ReadText(Total(address)));
        }
        Assert.Equal(address, Remove(address));
        Assert.Empty(Everything());
    }

    /// <summary>Authors name what they choose by its whole path, unless the course says that it starts in its own folder.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ACopiedCourseOpensWhenTheOriginalHasGone(bool prefix)
    {
        var disk = Path.Combine(LearnerFolder, "disk");
        var home = prefix ? "" : disk + "/化学/";
        foreach (var (file, text) in (ReadOnlySpan<(string, string)>)[
            ("化学/滴定.course", $"""
                <course prefix="{prefix}"><thumbnailUrl>{home}cover.png</thumbnailUrl><content><subject>
                  <src url="{home}media/a.txt"/><src url="{disk}/elsewhere/a.txt"/><src url="{disk}/more/a.txt"/><src url="{home}Lab[iani]"/><src url="{home}tour.pano"/><src url="{home}page.html"/>
                  <src url="https://school.example/c.png"/><src url="[VLVR]/u/7/a.txt"/><src url="{home}gone.txt"/>
                  <src url="{disk}/elsewhere/测验.qzlib"/><src url="{disk}/more/测验.qzlib"/><src url="{disk}/third/测验.qzlib"/>
                </subject><subject url="{home}own.subject"/></content></course>
                """),
            ("化学/own.subject", $"""<subject><src url="{home}media/b.txt"/></subject>"""),
            ("化学/cover.png", ""), ("化学/media/a.txt", "a"), ("化学/media/b.txt", "b"), ("elsewhere/a.txt", "other"), ("more/a.txt", "third"), ("化学/Lab[iani]/Linux/Lab.iani", "lab"),
            ("化学/tour.pano", "{}"), ("化学/tour_PanoSrc/1.jpg", "sky"), ("化学/page.html", """<img src="page_files/x.png">"""), ("化学/page_files/x.png", "x"), ("化学/private.txt", ""),
            ("elsewhere/测验.qzlib", "1"), ("more/测验.qzlib", "2"), ("third/测验.qzlib", "3")])
            Disk.Write(Path.Combine(disk, file), text);

        utility.CopySrcToPersitentPath(disk + "/化学/滴定.course", answers.Add, () => answers.Add("failed"));
        var address = Answer();
        Directory.Delete(disk, recursive: true);

        Assert.Equal("Custom/滴定/滴定.course", address);
        var course = new QVCourse(address);
        course.LoadCourseXML(Disk.ReadText(Total(address)));
        var files = course.SrcsList.Select(source => source.Url).ToArray();
        Assert.Equal(["a", "other", "third"], files[..3].Select(Disk.ReadText));
        Assert.Equal("lab", Disk.ReadText(files[3] + "/Linux/Lab.iani"));
        Assert.Equal("sky", Disk.ReadText(files[4].Replace(".pano", "_PanoSrc/1.jpg")));
        Assert.Equal("x", Disk.ReadText(Path.GetDirectoryName(files[5]) + "/page_files/x.png"));
        Assert.Equal("https://school.example/c.png", files[6]);
        // Under another name, a quiz does not find its questions.
        Assert.Equal([("测验.qzlib", "1"), ("测验.qzlib", "2"), ("测验.qzlib", "3")], files[^3..].Select(file => (Path.GetFileName(file), Disk.ReadText(file))));
        Assert.True(Disk.Exists(course.xDoc!.First("course/thumbnailUrl")!.InnerText));
        Assert.Equal("b", Disk.ReadText(Xml.Load(course.AllSubjects.Last().Url).First("//src")!.GetAttribute("url")));
        Assert.DoesNotContain(Everything(), file => file.EndsWith("private.txt", StringComparison.Ordinal));
        Remove(address);
        Assert.Empty(Everything());
    }

    /// <summary>Its author corrects the course, whose material went with the stick: the copy was the last place that had it.</summary>
    [Fact]
    public void ACopyThatIsRenewedKeepsWhatIsNowhereElse()
    {
        var disk = Path.Combine(LearnerFolder, "disk");
        string[] files = ["my/media/a.txt", "elsewhere/b.txt", "elsewhere/Lab[iani]/Linux/Lab.iani", "more/b.txt"];
        foreach (var file in files) Disk.Write(Path.Combine(disk, file), file);
        Assert.Equal(files[..3], Take("old", files[..3]));
        Directory.Delete(disk + "/my/media", recursive: true);
        Directory.Delete(disk + "/elsewhere", recursive: true);
        foreach (var name in (string[])["new", "newer"]) Assert.Equal(files[..3], Take(name, files[..3]));
        Assert.Equal(files, Take("newest", files));

        // Nobody can tell which of the two is meant.
        Directory.Delete(disk + "/more", recursive: true);
        Assert.Equal(files, Take("last", files, "failed"));
        Assert.Contains("现在找不到“b.txt”，原来的副本保留", LogLines.Last(line => line.Level == LogLevel.Error).Text);

        IEnumerable<string> Take(string name, string[] listed, string answer = "Custom/own/own.course")
        {
            Disk.Write(disk + "/my/own.course", $"""<course name="{name}"><content><subject>{string.Concat(listed.Select(file => $"<src url='{disk}/{file}'/>"))}<src url="https://school.example/b.txt"/></subject></content></course>""");
            utility.CopySrcToPersitentPath(disk + "/my/own.course", answers.Add, () => answers.Add("failed"));
            if (MsgWinManager.Instance!.isOpen) MsgWinManager.Instance.btn1!.onClick.Invoke();
            Assert.Equal(answer, Answer());
            var sources = Xml.Load(Total("Custom/own/own.course")).All("//src").Select(source => source.GetAttribute("url")).ToList();
            Assert.Equal("https://school.example/b.txt", sources[^1]);
            return sources[..^1].Select(Disk.ReadText);
        }
    }

    [Fact]
    public void ATourAndAPageBringTheirFoldersAndTakeNobodysPlace()
    {
        foreach (var file in (string[])["disk/hall.pano", "disk/hall_PanoSrc/1.jpg", "disk/site/index.html", "disk/site/data/1.json", "index.html", "near.png", "far.png"]) Disk.Write(Path.Combine(LearnerFolder, file), "");
        Disk.Write(Path.Combine(LearnerFolder, "index.html"), "<img src='near.png'>");
        Disk.Write(Total("Custom/hall/hall.course"), "<course/>");
        foreach (var (file, address) in (ReadOnlySpan<(string, string)>)[("disk/hall.pano", "Custom/hall (2)/hall.pano"), ("disk/site/index.html", "Custom/site/index.html"), ("index.html", "Custom/index/index.html")])
        {
            utility.CopySrcToPersitentPath(Path.Combine(LearnerFolder, file), answers.Add, () => answers.Add("failed"));
            Assert.Equal(address, Answer());
        }
        Assert.Equal(["Custom/hall (2)/hall.pano", "Custom/hall (2)/hall_PanoSrc/1.jpg", "Custom/hall/hall.course", "Custom/index/index.html", "Custom/index/near.png", "Custom/site/data/1.json", "Custom/site/index.html"], Everything().Order(StringComparer.Ordinal));
    }

    [Fact]
    public void WhatWouldCopyItselfIsRefused()
    {
        foreach (var path in (string[])["Custom/Lab/Windows/Lab.iani", "Custom/a.txt", "Windows/all.iani"]) Disk.Write(Total(path), "kept");
        foreach (var path in (string[])["Custom/Lab/Windows/Lab.iani", "Custom/a.txt", "Windows/all.iani"])
        {
            utility.CopySrcToPersitentPath(Total(path), answers.Add, () => answers.Add("failed"));
            if (MsgWinManager.Instance!.isOpen) MsgWinManager.Instance.btn1!.onClick.Invoke();
            Assert.Equal("failed", Answer());
        }
        Assert.Equal(3, Everything().Length);
        Assert.All(Everything(), path => Assert.Equal("kept", Disk.ReadText(Total(path))));
    }

    [Theory]
    [InlineData("")]
    [InlineData("Custom")]
    [InlineData("Custom/")]
    [InlineData("Custom/a/..")]
    [InlineData("Custom/../settings.xml")]
    [InlineData("Custom/a/../../settings.xml")]
    [InlineData("settings.xml")]
    [InlineData("Customs/a.course")]
    [InlineData("/etc/passwd")]
    public void NothingButImportsIsRemoved(string address)
    {
        foreach (var path in (string[])["Custom/a/a.course", "Customs/a.course", "settings.xml"]) Disk.Write(Total(path), "kept");
        Assert.Equal("failed", Remove(address));
        Assert.Equal(3, Everything().Length);
    }

    private string Package(string name, (string Name, string Text)[] files, CompressionLevel packing = CompressionLevel.Optimal)
    {
        var path = Path.Combine(Directory.CreateDirectory(LearnerFolder).FullName, name);
        using var zip = new ZipArchive(File.Create(path), ZipArchiveMode.Create);
        foreach (var file in files)
        {
            using var writer = new StreamWriter(zip.CreateEntry(file.Name, packing).Open());
            writer.Write(file.Text);
        }
        return path;
    }

    private string Import(string package)
    {
        utility.ImportCustomPackage(package, answers.Add, () => answers.Add("failed"));
        return Answer();
    }

    private string Remove(string address)
    {
        utility.RemoveCustomSourceFromPersitentPath(address, answers.Add, () => answers.Add("failed"));
        return Answer();
    }

    private string Answer()
    {
        Until(() => answers.Count > 0);
        var answer = Assert.Single(answers);
        answers.Clear();
        return answer;
    }

    private static string Total(string address) => Address.Join(Folders.Persistent, address);

    private static string[] Everything() => !Directory.Exists(Folders.Persistent) ? [] :
        [.. Directory.GetFiles(Folders.Persistent, "*", SearchOption.AllDirectories).Select(path => Path.GetRelativePath(Folders.Persistent, path)).Order()];
}
