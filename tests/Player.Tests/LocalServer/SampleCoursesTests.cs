using System.IO.Compression;
using Engine.Files;
using LocalServer;
using Player.CourseModel;

namespace Player.Tests.LocalServer;

public class SampleCoursesTests : PlayerTest
{
    [Fact]
    public void CoursesOpenAndWhatTheyListIsThere()
    {
        var root = Path.Combine(Folders.Persistent, "served");
        SampleCourses.Pack(new AuthoredCourses(Path.Combine(StationTest.ContentFolder, "courses")), Path.Combine(root, "courses"));
        QVSrcCell.netUrlPrefix = root;
        var kinds = new HashSet<SrcType>();
        foreach (var name in (string[])["laboratory-safety", "analytical-chemistry", "machine-design"])
        {
            var course = new QVCourse($"[VLVR]/courses/{name}.course");
            course.LoadCourseXML(Disk.ReadText(course.Url));
            Assert.True(course.SubjectsList is [.., QVChapter or QVSubject] && course.SubjectsList.OfType<QVSubject>().Any() && course.SubjectsList.OfType<QVChapter>().Any());
            // A class finds there what its learners are examined in, of whatever kind it is.
            Assert.Equal(Disk.ReadText(Path.Combine(StationTest.ContentFolder, $"courses/{name}.json")).Split("\"scored\": true").Length - 1, course.SrcsList.Count(source => source.IsScoreSource));
            foreach (var source in course.SrcsList.Concat(course.CourseLinesList.SelectMany(line => line.SourcesList)))
            {
                kinds.Add(source.Type);
                // Learners hand in whatever has steps, and look for it in their class.
                var lesson = Path.Combine(StationTest.ContentFolder, Address.Name(source.Url));
                if (Directory.Exists(lesson) && Directory.GetFiles(lesson, "*.xml").Any(file => Disk.ReadText(file).Contains("<CommonMissionSrc "))) Assert.True(source.IsScoreSource, source.Name);
                if (source.Type is SrcType.EXE or SrcType.LocalApp || ResourceKind.OfAddress(source.Url).Tag.Length > 0) continue;
                // Quizzes are the only ones that do not come from the server.
                Assert.True(File.Exists(Path.Combine(root, "courses", source.Url)), source.Url);
            }
            var line = course.CourseLinesList.Single(line => !line.haveLoaded);
            line.LoadContent(Xml.Load(line.Url), updateInfo: false);
            Assert.True(line.SourcesList.Count > 2 && line.SourcesList.All(source => course.SrcsList.Any(known => known.Url == source.Url)));
        }
        Assert.True(kinds.Count >= 15 && !kinds.Contains(SrcType.Undefine));

        using var deck = ZipFile.OpenRead(Path.Combine(root, "courses/slides/lab-safety.qvppt"));
        Assert.Equal(("01.png", 12), (deck.Entries[0].Name, deck.Entries.Count));
        using var quiz = new Zip(File.OpenRead(Path.Combine(root, "courses/quizzes/safety.qzlib")));
        var page = Xml.Parse(System.Text.Encoding.UTF8.GetString(quiz.Read("safety.qzx")!)).All("Quiz/Page").ElementAt(2);
        Assert.Equal(("question", "pictures/sign-corrosive.png&&试剂瓶上有图中的标志。取用时必须怎样做？"), (page.FirstChild!.Name, page.FirstChild.InnerText));
        Assert.True(quiz.Has("pictures/sign-corrosive.png") && page.All("select").Count() == 3);
    }

    private const string Own = """
        {
          "id": "own",
          "name": "阀门", "category": "仪表",
          "cover": "c.png",
          "content": [
            { "type": "subject", "id": "s", "name": "第一课", "resources": [
              { "id": "o-valve", "kind": "interactive", "name": "课", "scored": true },
              { "id": "o-film", "kind": "video", "name": "影片", "file": "video/f.mp4" },
              { "id": "o-quiz", "kind": "quiz", "name": "测验", "file": "quizzes/q.json" }
            ] } ]
        }
        """;

    private const string Quiz = """
        { "questions": [
          { "id": "1", "text": "?", "options": [ { "text": "A" }, { "text": "B" } ],
            "answer": "B" } ] }
        """;

    /// <summary>Its author has forgotten the type of the only part.</summary>
    private const string OwnWithMap = """
        { "id": "own", "name": "阀门", "cover": "c.png", "content": [ { "id": "s", "name": "第一课", "resources": [
          { "id": "o-valves", "kind": "knowledge-map", "name": "图谱", "file": "maps/m.json" } ] } ] }
        """;

    private const string Map = """
        { "width": 1000, "height": 600,
          "nodes": [
            { "id": "a", "name": "甲", "level": 1, "x": 500, "y": 300, "resource": "o-valves" },
            { "id": "b", "name": "乙", "level": 2, "x": 100, "y": 100, "course": "own" } ],
          "links": [
            { "from": "a", "to": "b" } ] }
        """;

    [Fact]
    public void AnAddedCourseIsListedAndHandedOnWithItsLessons()
    {
        var (courses, told) = Read(("own.json", Own));
        Assert.Empty(told);
        var (target, leftOut) = (Path.Combine(Folders.Persistent, "served/courses"), new List<string>());
        SampleCourses.Pack(courses, target);
        WriteLesson(target, "<Object />");
        // As on a full disk.
        using (new FileStream(Path.Combine(target, "quizzes/q.qzlib"), FileMode.Open, FileAccess.ReadWrite, FileShare.None)) SampleCourses.WritePackages(courses, target, static _ => { });
        Assert.Empty(Directory.GetFiles(Path.Combine(target, "packages")));
        SampleCourses.WritePackages(courses, target, leftOut.Add);

        Assert.Equal(["阀门.cpk leaves out: 影片 (a film)"], leftOut);
        using var package = new Zip(File.OpenRead(Path.Combine(target, "packages/阀门.cpk")));
        Assert.Equal(["own.course", "quizzes/q.qzlib", "valve[iani]/Windows/valve.iani"], package.Names.Order(StringComparer.Ordinal));
        Assert.Equal(["valve[iani]", "quizzes/q.qzlib"], Xml.Parse(System.Text.Encoding.UTF8.GetString(package.Read("own.course")!)).All("//src").Select(source => source.GetAttribute("url")));

        var catalogues = new SampleCatalogue(Path.GetDirectoryName(target)!).School()["courseCatalogs"]!.AsArray();
        Assert.Equal(["限免", "仪表"], catalogues.Where(one => one!["courses"]!.AsArray().Any(course => (string)course!["courseNum"]! == "own")).Select(one => (string)one!["catalogName"]!));

        // A lesson that found no room leaves its folder.
        File.Delete(Path.Combine(target, "../valve[iani]/Windows/valve.iani"));
        SampleCourses.WritePackages(courses, target, leftOut.Add);
        Assert.Contains("(there is no such file)", leftOut[^1]);
    }

    [Theory]
    [InlineData("\"kind\": \"video\"", "\"kind\": \"vidoe\"", "own.json(8): content[0].resources[1].kind: there is no kind vidoe; did you mean video?")]
    [InlineData("\"scored\": true", "\"scored\": \"yes\"", "own.json(7): content[0].resources[0].scored: this is true or false")]
    [InlineData("\"name\": \"课\"", "\"nam\": \"课\"", "own.json(7): content[0].resources[0].nam: there is no such field; did you mean name?")]
    [InlineData("o-valve", "o-valv", "own.json(7): content[0].resources[0].id: there is no lesson valv[iani] beside courses; did you mean valve[iani]?")]
    [InlineData("q.json", "r.json", "own.json(9): content[0].resources[2].file: there is no quizzes/r.json")]
    [InlineData("\"own\",", "\"own\"", "own.json(3): this cannot be read: a comma is missing before this")]
    [InlineData("\"scored\": true", "“scored”: true", "own.json(7): this cannot be read: “ is a Chinese sign")]
    [InlineData("quizzes/q.json", "quizzes\\\\q.json", "own.json(9): content[0].resources[2].file: write / in place of \\ between folders")]
    [InlineData("\"answer\": \"B\"", "\"answer\": \"C\"", "quizzes/q.json(3): questions[0].answer: there is no option C; the question has A to B")]
    [InlineData("{ \"text\": \"A\" }", "{ \"text\": \"A\" }, {}, {}, {}, {}, {}", "quizzes/q.json(2): questions[0].options: a question has at most 6 options")]
    [InlineData("video/f.mp4", "video/f.mkv", "own.json(8): content[0].resources[1].file: the player cannot open f.mkv as video; that ends with .mp4 .wmv .avi")]
    [InlineData("\"video\", \"name\": \"影片\", \"file\": \"video/f.mp4\"", "\"text\", \"name\": \"影片\", \"file\": \"video/f.pdf\"", "own.json(8): content[0].resources[1].file: the player cannot open f.pdf as text; that ends with .txt .doc .docx .xls .xlsx .ppt .pptx. Export its pages")]
    [InlineData("quizzes/q.json", "c.png", "own.json(9): content[0].resources[2].file: the player cannot open c.png as quiz; that ends with .json")]
    [InlineData("video/f.mp4", "video/f%20a.mp4", "own.json(8): content[0].resources[1].file: no server finds a name with %20 in it")]
    [InlineData("video/f.mp4", "video/f?.mp4", "own.json(8): content[0].resources[1].file: no server finds a name with ? in it")]
    [InlineData("video/f.mp4", "../f.mp4", "own.json(8): content[0].resources[1].file: ../f.mp4 does not lie in courses")]
    [InlineData("\"kind\": \"video\", \"name\": \"影片\", \"file\": \"video/f.mp4\"", "\"kind\": \"slides\", \"name\": \"影片\", \"file\": \"video\"", "own.json(8): content[0].resources[1].file: the folder video has no pages")]
    public void ASlipIsToldWithItsPlaceAndStopsNoOtherCourse(string right, string wrong, string expected)
    {
        var (courses, told) = Read(("own.json", Own.Replace(right, wrong)), ("fine.json", Own.Replace("own", "fine").Replace("o-", "f-")), ("quizzes/q.json", Quiz.Replace(right, wrong)));
        Assert.StartsWith("courses/" + expected, told[0]);
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        var (hasOwn, hasQuiz) = (File.Exists(Path.Combine(target, "own.course")), File.Exists(Path.Combine(target, "quizzes/q.qzlib")));
        Assert.True(File.Exists(Path.Combine(target, "fine.course")) && hasOwn != expected.StartsWith("own") && hasQuiz != expected.StartsWith("quizzes"));
    }

    [Fact]
    public void WhatLiesInFoldersOfItsOwnArrivesAndSlidesComeInTheirOrder()
    {
        const string chapter = "第1章/";
        var (courses, told) = Read(
            ("own.json", Own.Replace("video/f.mp4", chapter + "F.WMV").Replace("quizzes/q.json", chapter + "q.json").Replace("\"resources\": [", $$"""
                "resources": [
                { "id": "o-text", "kind": "text", "name": "讲义", "file": "{{chapter}}讲义.txt" },
                { "id": "o-page", "kind": "web", "name": "页", "file": "{{chapter}}web/1.html" },
                { "id": "o-page2", "kind": "web", "name": "页", "file": "{{chapter}}web/2.html" },
                { "id": "o-slides", "kind": "slides", "name": "幻灯片", "file": "{{chapter}}Slides/" },
                """)),
            (chapter + "f.wmv", ""), (chapter + "q.json", Quiz), (chapter + "讲义.txt", ""), (chapter + "web/1.html", ""), (chapter + "web/2.html", ""), (chapter + "web/own/a.js", ""),
            (chapter + "slides/幻灯片1.PNG", "1"), (chapter + "slides/幻灯片2.JPG", "2"), (chapter + "slides/幻灯片10.jpeg", "10"), (chapter + "slides/notes.txt", ""));
        Assert.Empty(told);
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        SampleCourses.WritePackages(courses, target, static _ => { });
        string[] expected = ["f.wmv", "q.qzlib", "slides.qvppt", "web/1.html", "web/2.html", "web/own/a.js", "讲义.txt"];
        Assert.Equal(expected, Directory.GetFiles(Path.Combine(target, chapter), "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(Path.Combine(target, chapter), file)).Order(StringComparer.Ordinal));
        // Whatever its author has written: servers tell "F.WMV" from "f.wmv", and his own machine may not.
        Assert.All(Xml.Load(Path.Combine(target, "own.course")).All("//src").Select(source => source.GetAttribute("url")).Where(url => url.Contains(chapter)), url => Assert.True(File.Exists(url.Replace("[VLVR]/courses", target)), url));

        // Their share goes when the course has been read: the deck that learners have stays.
        Directory.Move(Path.Combine(courses.Folder, chapter), courses.Folder + " away");
        SampleCourses.Pack(courses, target);
        Assert.Contains("courses/第1章/slides(1): this cannot be made: its pages are not there", told);
        using var deck = ZipFile.OpenRead(Path.Combine(target, chapter, "slides.qvppt"));
        Assert.Equal([("01.png", 1), ("02.jpg", 1), ("03.jpg", 2)], deck.Entries.Select(page => (page.Name, (int)page.Length)));
        using var package = ZipFile.OpenRead(Path.Combine(target, "packages/阀门.cpk"));
        Assert.Single(package.Entries, entry => entry.Name == "a.js");
    }

    [Fact]
    public void TheCopyOfACourseHasTheMistakeAndTwoOfOneNameMakeTwoPackages()
    {
        var (courses, told) = Read(("own.json", Own), ("own - 副本.json", Own), ("own-2.json", Own.Replace("\"own\"", "\"own-2\"")), ("fine.json", Own.Replace("own", "fine").Replace("o-", "f-").Replace("阀门", new string('门', 70))), ("zero.json", Own.Replace("own", "zero").Replace("o-", "z-")));
        Assert.Collection(told,
            text => Assert.StartsWith("courses/own - 副本.json(2): id: own.json has this course already", text),
            text => Assert.StartsWith("courses/own-2.json(7): content[0].resources[0].id: own.json has a resource o-valve, too, and 2 more of these", text));
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        SampleCourses.WritePackages(courses, target, static _ => { });
        Assert.Equal([new string('门', 60) + ".cpk", "阀门 (zero).cpk", "阀门.cpk"], Directory.GetFiles(Path.Combine(target, "packages")).Select(Path.GetFileName).Order(StringComparer.Ordinal));
    }

    [Fact]
    public void ACourseThatWouldShowAnotherAuthorsLessonStaysOut()
    {
        var (courses, told) = Read(("own.json", Own));
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target, static lesson => Path.GetFileName(lesson) == "valve[iani]");
        Assert.StartsWith("own.json is left out, since valve[iani] there", Assert.Single(told));
        Assert.Empty(Directory.GetFiles(target, "*.course"));

        (courses, told) = Read(("own.json", OwnWithMap), ("maps/m.json", Map));
        var maps = SampleMaps.Write(courses, Path.Combine(Folders.Persistent, "maps"));
        SampleCourses.Pack(courses, target, static lesson => Path.GetFileName(lesson) == "valves[kmap]", maps);
        Assert.StartsWith("own.json has a map o-valves, and so has another author there", Assert.Single(told));
        Assert.Empty(Directory.GetFiles(target, "*.course"));
        SampleCourses.Pack(courses, target, static _ => false, maps);
        Assert.Single(Directory.GetFiles(target, "*.course"));
    }

    [Theory]
    [InlineData("", "", null)]
    [InlineData("\"start\": \"a\", ", "", null)]
    [InlineData("\"start\": \"a\"", "\"start\": \"\"", null)]
    [InlineData("c.png", "../valve[iani]/bundle.xml", null)]
    [InlineData("c.png", "../d.png", "(2): nodes[0].file: ../d.png does not lie in courses")]
    [InlineData("\"start\": \"a\"", "\"start\": \"a\", \"start\": \"a\"", "(1): this cannot be read: ")]
    [InlineData(", \"view\": { \"yaw\": 0, \"pitch\": 0 }", "", "(2): nodes[0]: view is missing")]
    [InlineData("\"pitch\": 0 }", "\"pich\": 0 }", "(2): nodes[0].view.pich: there is no such field; did you mean pitch?")]
    [InlineData("\"to\": \"a\"", "\"to\": \"b\"", "(3): nodes[0].spots[0].to: there is no place b")]
    [InlineData("\"to\": \"a\"", "\"to\": \"\", \"resource\": \"\"", null)]
    [InlineData("\"to\": \"a\"", "\"resource\": \"o-valv\"", "(3): nodes[0].spots[0].resource: no course without mistakes has o-valv; did you mean o-valve?")]
    [InlineData("\"name\": \"钟\", \"yaw\": 1, \"pitch\": 1, ", "", null)]
    [InlineData("\"name\": \"钟\", \"yaw\": 1, \"pitch\": 1, \"to\": \"a\"", "\"text\": \"\"", "(3): nodes[0].spots[0]: name is missing")]
    public void ASlipInATourIsToldWithItsPlace(string right, string wrong, string? expected)
    {
        const string tour = """
            { "id": "t", "name": "楼", "start": "a", "nodes": [
              { "id": "a", "name": "门", "file": "c.png", "view": { "yaw": 0, "pitch": 0 }, "spots": [
                { "name": "钟", "yaw": 1, "pitch": 1, "to": "a" } ] } ] }
            """;
        var (courses, told) = Read(("own.json", Own), ("maps/tour-t.json", right.Length > 0 ? tour.Replace(right, wrong) : tour));
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        Assert.Equal(expected is null, File.Exists(Path.Combine(target, "panorama/tour-t.pano")));
        if (expected is null) Assert.Empty(told);
        else Assert.StartsWith("courses/maps/tour-t.json" + expected, told[0]);
    }

    [Fact]
    public void PartsOfOneNameAreShownEachFromItsModel()
    {
        string Ask(string id, string model) => $$"""{ "id": "{{id}}", "text": "?", "model": "{{model}}", "options": [ { "node": "Funnel" }, { "text": "B" } ], "answer": "A" }""";
        foreach (var (model, original) in (ReadOnlySpan<(string, string)>)[("models/titration.glb", "titration.glb"), ("models/tools.glb", "tools.glb"), ("own/tools.glb", "titration.glb")])
        {
            var copy = Path.Combine(Folders.Persistent, "content", model);
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(Path.Combine(StationTest.ContentFolder, "models", original), copy);
        }
        var (courses, told) = Read(("own.json", Own), ("quizzes/q.json", $$"""{ "questions": [ {{Ask("1", "models/titration.glb")}}, {{Ask("2", "models/tools.glb")}}, {{Ask("3", "own/tools.glb")}} ] }"""));
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        Assert.Empty(told);
        using var quiz = new Zip(File.OpenRead(Path.Combine(target, "quizzes/q.qzlib")));
        var shown = Xml.Parse(System.Text.Encoding.UTF8.GetString(quiz.Read("q.qzx")!)).All("//select").Select(static option => option.InnerText).Where(static text => text != "B").ToList();
        Assert.NotEqual(quiz.Read(shown[0])!.Length, quiz.Read(shown[1])!.Length);
        Assert.Equal(quiz.Read(shown[0]), quiz.Read(shown[2]));
    }

    [Fact]
    public void PicturesAndMarksOfOneNameAreSeenEachAtItsPlace()
    {
        const string tour = """
            { "name": "楼", "start": "a", "nodes": [
              { "id": "a", "name": "门", "file": "1/R1.jpg", "view": { "yaw": 0, "pitch": 0 } },
              { "id": "b", "name": "厅", "file": "2/R1.jpg", "view": { "yaw": 0, "pitch": 0 }, "spots": [
                { "name": "灭火器", "text": "foam", "yaw": 1, "pitch": 1 }, { "name": "灭火器", "text": "powder", "yaw": 9, "pitch": 1 },
                { "name": "开/关", "yaw": 5, "pitch": 1 } ] } ] }
            """;
        var (courses, told) = Read(("own.json", Own), ("maps/tour-t.json", tour), ("1/R1.jpg", "door"), ("2/R1.jpg", "hall"));
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        Assert.Empty(told);
        var whole = Json.Parse(File.ReadAllText(Path.Combine(target, "panorama/tour-t.pano")));
        // It has none: an empty window would open.
        Assert.False(whole["showIntroAtStart"].Bool);
        var places = whole["panoGroups"][0]["panoNodes"];
        string Shown(string path) => File.ReadAllText(Path.Combine(target, "panorama/tour-t_PanoSrc", path));
        Assert.Equal(["door", "hall"], places.Items.Select(place => Shown(place["url"].Text)));
        var texts = places[1]["extActors"].Items.Select(static mark => mark["targetEvents"][0]["eventPara"].Text.TrimStart('@')).ToList();
        Assert.Equal(["foam", "powder", ""], texts.Select(Shown));
        Assert.Equal("开／关.txt", Path.GetFileName(texts[2]));
    }

    /// <summary>Whoever copies a course forgets the ids in its tours and lines, and changes the first letters of the others.</summary>
    [Fact]
    public void TheCopyOfACourseShowsItsOwnMapTourAndLines()
    {
        const string tour = """{ "id": "t", "name": "楼", "start": "a", "nodes": [ { "id": "a", "name": "门", "file": "c.png", "view": { "yaw": 0, "pitch": 0 } } ] }""",
            line = """{ "id": "l", "name": "线", "steps": [ { "resource": "o-valves", "note": "" } ] }""";
        var course = OwnWithMap.Replace("\"content\"", "\"lines\": [ \"1.json\", \"2.json\" ], \"content\"").Replace(" } ] } ] }", """ }, { "id": "o-tour", "kind": "panorama", "name": "全景", "file": "maps/t.json" } ] } ] }""");
        string Copied(string text) => text.Replace("\"own\"", "\"own2\"").Replace("o-", "p-").Replace("maps/m", "maps/m2").Replace("maps/t", "maps/t2").Replace("1.json", "3.json").Replace("2.json\" ]", "4.json\" ]").Replace("楼", "桥");
        (string, string)[] files = [("own.json", course), ("maps/m.json", Map), ("maps/t.json", tour), ("lines/1.json", line), ("lines/2.json", line),
            ("own2.json", Copied(course)), ("maps/m2.json", Copied(Map)), ("maps/t2.json", Copied(tour)), ("lines/3.json", Copied(line)), ("lines/4.json", Copied(line))];
        Assert.StartsWith("courses/own2.json(2): content[0].resources[0].id: maps/m.json is shown as valves[kmap] already", Assert.Single(Read(files).Told));

        files[5].Item2 = files[5].Item2.Replace("p-valves", "p-valves2");
        var copy = files[5].Item2;
        files[5].Item2 = copy.Replace("3.json", "1.json");
        Assert.StartsWith("courses/lines/1.json(1): steps[0].resource: the course own2 has no o-valves, which is one of own; give own2 a copy of this file", Assert.Single(Read(files).Told));
        files[5].Item2 = copy;
        foreach (var index in (int[])[6, 8, 9]) files[index].Item2 = files[index].Item2.Replace("p-valves", "p-valves2");
        var (courses, told) = Read(files);
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        Assert.Empty(told);
        foreach (var (name, building, resource) in (ReadOnlySpan<(string, string, string)>)[("own", "楼", "o-valves"), ("own2", "桥", "p-valves2")])
        {
            var made = Xml.Load(Path.Combine(target, name + ".course"));
            Assert.Contains(building, File.ReadAllText(Path.Combine(target, "..", made.All("//content//src").Last().GetAttribute("url")["[VLVR]/".Length..])));
            Assert.Contains(resource, File.ReadAllText(Path.Combine(target, "..", made.All("//courseLine").Last().GetAttribute("url")["[VLVR]/".Length..])));
        }
    }

    /// <summary>Whoever copies a node forgets its id first of all.</summary>
    [Theory]
    [InlineData("", "", null)]
    [InlineData("\"course\"", "\"resource\": \"\", \"map\": \"\", \"course\"", null)]
    [InlineData("\"resource\"", "\"opens\": \"place\", \"resource\"", null)]
    [InlineData("\"resource\"", "\"opens\": \"subject\", \"resource\"", null)]
    [InlineData("\"b\", \"name\"", "\"a\", \"name\"", "(4): nodes[1].id: there are two nodes a")]
    [InlineData("\"level\": 2", "\"level\": 4", "(4): nodes[1].level: this is 1 in the middle")]
    [InlineData("\"x\": 100, ", "", "(4): nodes[1]: x is missing")]
    [InlineData("o-valves", "o-valve", "(3): nodes[0].resource: no course has o-valve; did you mean o-valves?")]
    [InlineData(", \"course\": \"own\"", "", "(4): nodes[1]: a node opens a resource, a map or a course")]
    [InlineData("\"to\": \"b\"", "\"to\": \"c\"", "(6): links[0].to: there is no node c")]
    public void ASlipInAMapIsToldWithItsPlace(string right, string wrong, string? expected)
    {
        var (courses, told) = Read(("own.json", OwnWithMap), ("maps/m.json", right.Length > 0 ? Map.Replace(right, wrong) : Map));
        Assert.Equal(expected is null ? 1 : 0, SampleMaps.Write(courses, Path.Combine(Folders.Persistent, "maps")).Count);
        if (expected is null) Assert.Empty(told);
        else Assert.StartsWith("courses/maps/m.json" + expected, told[0]);
    }

    [Fact]
    public void ALessonThatOthersLinkToIsNamedWhereItStaysOut()
    {
        var (courses, _) = Read(("own.json", Own));
        var (target, leftOut) = (Path.Combine(Folders.Persistent, "served/courses"), new List<string>());
        SampleCourses.Pack(courses, target);
        WriteLesson(target, "<Object> <A url=\"[VLVR]/ph-meter[cuso]\" /> <A url=\"[VLVR]/valve[iani]\" /> </Object>");
        SampleCourses.WritePackages(courses, target, leftOut.Add);
        Assert.Contains("ph-meter[cuso] (a lesson that others link to)", Assert.Single(leftOut));
        Assert.DoesNotContain("valve[iani] (", leftOut[0]);
    }

    [Fact]
    public void TheEndingsThatAuthorsAreToldOpenInThePlayer() =>
        Assert.All(AuthoredCourses.Endings.Where(kind => kind.Key != "quiz").SelectMany(kind => kind.Value), ending => Assert.True(ResourceKind.OfEnding(ending)?.Class is not null, ending));

    [Theory]
    [InlineData("仪表", "机械制作", "(3): category: there is no catalogue 机械制作 yet, so it is made; did you mean 机械制造?")]
    [InlineData("\"cover\"", "\"maps\": [ \"maps/m.json\" ], \"cover\"", "(4): maps[0]: m.json is in no course yet; list it among the resources, with the kind knowledge-map")]
    public void WhatMayNotBeMeantIsToldAndTheCourseIsMadeAllTheSame(string right, string wrong, string expected)
    {
        Read(("own.json", Own.Replace(right, wrong)));
        var (mistakes, notes) = (new List<string>(), new List<string>());
        Assert.Single(new AuthoredCourses(Path.Combine(Folders.Persistent, "content/courses"), mistakes.Add, notes.Add).Lessons);
        Assert.Equal("courses/own.json" + expected, Assert.Single(notes));
        Assert.Empty(mistakes);
    }

    /// <summary>What is missing or cannot be read is no proof that somebody has deleted it: learners would lose the course.</summary>
    [Fact]
    public void OnlyACourseThatItsAuthorHasDeletedIsRemoved()
    {
        var target = Path.Combine(Folders.Persistent, "served/courses");
        var (folder, kept) = (Read(("own.json", Own)).Courses.Folder, "own.course 阀门.cpk");
        var file = Path.Combine(folder, "own.json");
        Assert.Equal(("", kept), Pack());
        File.WriteAllBytes(file, System.Text.Encoding.Latin1.GetBytes(Own.Replace("\"own\"", "\"öwn\"")));
        Check("courses/own.json(2): the file is not saved as UTF-8");
        File.WriteAllText(file, Own);
        Directory.Move(Path.Combine(folder, "../valve[iani]"), folder + " away");
        Check("courses/own.json(7): content[0].resources[0].id: there is no lesson valve[iani] beside courses");
        // What lies where a share is mounted while that is away.
        Directory.Move(folder, folder + " too");
        Directory.CreateDirectory(folder);
        Check("own.course stays there as it was: your folder is empty");
        Directory.Delete(folder);
        Directory.Move(folder + " too", folder);
        File.Delete(file);
        Assert.Equal(("", ""), Pack());

        void Check(string mistake)
        {
            var (told, there) = Pack();
            Assert.StartsWith(mistake, told);
            Assert.Equal(kept, there);
            // What it shows stays his, too.
            Assert.Contains("quizzes/q.qzlib", File.ReadAllLines(Directory.GetFiles(target, "written-*.txt").Single()));
        }

        (string Told, string There) Pack()
        {
            var told = new List<string>();
            var courses = new AuthoredCourses(folder, told.Add);
            SampleCourses.Pack(courses, target);
            SampleCourses.WritePackages(courses, target, static _ => { });
            return (string.Join('\n', told), string.Join(' ', Directory.GetFiles(target, "*.c*", SearchOption.AllDirectories).Select(Path.GetFileName).Order(StringComparer.Ordinal)));
        }
    }

    /// <summary>Also while one of them has a text open in another program, which keeps a file of its own beside it.</summary>
    [Fact]
    public void TwoAuthorsPackIntoOnePlaceAndNeitherReplacesWhatIsTheOthers()
    {
        var target = Path.Combine(Folders.Persistent, "served/courses");
        string Served(string path) => File.ReadAllText(Path.Combine(target, path));
        SampleCourses.Pack(Read(("own.json", Own), ("texts/~$讲义.docx", ""), ("texts/same.txt", "same"), ("texts/a.txt", "first")).Courses, target);
        var (first, second) = (Path.Combine(Folders.Persistent, "content/courses"), Path.Combine(Folders.Persistent, "second/courses"));
        foreach (var file in (string[])["c.png", "video/f.mp4", "texts/same.txt"]) Write(Path.Combine(second, file), File.ReadAllText(Path.Combine(first, file)));
        Write(Path.Combine(second, "../valve[iani]/bundle.xml"), "");
        Write(Path.Combine(second, "texts/a.txt"), "second");
        Write(Path.Combine(second, "quizzes/q.json"), Quiz.Replace("\"answer\": \"B\"", "\"answer\": \"A\""));
        Write(Path.Combine(second, "fine.json"), Own.Replace("own", "fine").Replace("o-", "f-"));
        Write(Path.Combine(second, "free.json"), Own.Replace("own", "free").Replace("o-", "r-").Replace("\"s\"", "\"r\"").Replace("\"kind\": \"quiz\", \"name\": \"测验\", \"file\": \"quizzes/q.json\"", "\"kind\": \"text\", \"name\": \"文\", \"file\": \"texts/same.txt\""));
        var told = new List<string>();
        SampleCourses.Pack(new(second, told.Add), target);

        // The course with the quiz would show the questions of the other author.
        Assert.Equal(["free.course", "own.course"], Directory.GetFiles(target, "*.course").Select(Path.GetFileName).Order());
        Assert.Collection(told, text => Assert.StartsWith("texts/a.txt is there already, from another author", text), text => Assert.StartsWith("quizzes/q.qzlib is there already", text),
            text => Assert.Equal("fine.json is left out, since quizzes/q.qzlib there is not the one that it shows", text));
        Assert.Equal(("first", false), (Served("texts/a.txt"), File.Exists(Path.Combine(target, "texts/~$讲义.docx"))));

        // Each goes on correcting his own, also with an older file, and what is removed is told.
        Write(Path.Combine(first, "texts/a.txt"), "older");
        File.SetLastWriteTimeUtc(Path.Combine(first, "texts/a.txt"), new(2001, 1, 1, 0, 0, 0, DateTimeKind.Utc));
        File.Delete(Path.Combine(first, "own.json"));
        var notes = new List<string>();
        SampleCourses.Pack(new(first, null, notes.Add), target);
        Assert.Equal(("older", "free.course"), (Served("texts/a.txt"), Path.GetFileName(Directory.GetFiles(target, "*.course").Single())));
        Assert.StartsWith("own.course is removed there", Assert.Single(notes));

        // Who has only moved his folder takes his own over at once.
        notes.Clear();
        SampleCourses.Pack(new(second, null, notes.Add), target);
        File.Delete(Assert.Single(Directory.GetFiles(target, "written-*.txt"), list => Assert.Single(notes).Contains(list)));
        SampleCourses.Pack(new(second, text => Assert.Fail(text)), target);
        Assert.Equal(("second", "fine.course free.course"), (Served("texts/a.txt"), string.Join(' ', Directory.GetFiles(target, "*.course").Select(Path.GetFileName).Order())));
    }

    /// <summary>The samples on a school's server are nobody's, and classes may be examined with them.</summary>
    [Fact]
    public void WhoeverExchangesTheQuizOfACourseThatHeDoesNotHaveIsTold()
    {
        var (target, notes) = (Path.Combine(Folders.Persistent, "served/courses"), new List<string>());
        var folder = Read(("own.json", Own)).Courses.Folder;
        SampleCourses.Pack(new(folder), target);
        PackAnother("A");
        Assert.Empty(notes);
        File.Delete(Path.Combine(folder, "own.json"));
        Write(Path.Combine(folder, "fine.json"), Own.Replace("own", "fine").Replace("o-", "f-"));
        PackAnother("B");
        Assert.StartsWith("quizzes/q.qzlib was there already and is yours now, also in own.course", Assert.Single(notes));

        void PackAnother(string answer)
        {
            File.Delete(Assert.Single(Directory.GetFiles(target, "written-*.txt")));
            Write(Path.Combine(folder, "quizzes/q.json"), Quiz.Replace("\"answer\": \"B\"", $"\"answer\": \"{answer}\""));
            SampleCourses.Pack(new(folder, null, notes.Add), target);
        }
    }

    /// <summary>Who begins with a colleague's course has his quiz, and nothing is refused while the two are the same.</summary>
    [Fact]
    public void WhoeverCorrectsAQuizThatAnotherAuthorsCourseShowsIsTold()
    {
        var (target, notes) = (Path.Combine(Folders.Persistent, "served/courses"), new List<string>());
        var (first, second) = (Read(("own.json", Own)).Courses.Folder, Path.Combine(Folders.Persistent, "second/courses"));
        foreach (var file in Directory.GetFiles(Path.Combine(first, ".."), "*", SearchOption.AllDirectories)) Write(Path.Combine(second, Path.GetRelativePath(first, file)), File.ReadAllText(file));
        File.Move(Path.Combine(second, "own.json"), Path.Combine(second, "fine.json"));
        Write(Path.Combine(second, "fine.json"), Own.Replace("own", "fine").Replace("o-", "f-"));
        foreach (var folder in (string[])[first, second, first]) SampleCourses.Pack(new(folder, text => Assert.Fail(text), notes.Add), target);
        Assert.Empty(notes);
        Write(Path.Combine(first, "quizzes/q.json"), Quiz.Replace("\"answer\": \"B\"", "\"answer\": \"A\""));
        SampleCourses.Pack(new(first, null, notes.Add), target);
        Assert.StartsWith("quizzes/q.qzlib has changed also for the learners of fine.course", Assert.Single(notes));
    }

    /// <summary>Results go by the id: the class would seem to have done nothing.</summary>
    [Fact]
    public void WhoeverGivesSomethingScoredAnotherIdIsToldOnce()
    {
        var (target, notes) = (Path.Combine(Folders.Persistent, "served/courses"), new List<string>());
        var folder = Read(("own.json", Own)).Courses.Folder;
        foreach (var (id, expected) in (ReadOnlySpan<(string, int)>)[("o-valve", 0), ("p-valve", 1), ("p-valve", 1)])
        {
            Write(Path.Combine(folder, "own.json"), Own.Replace("o-valve", id));
            SampleCourses.Pack(new(folder, null, notes.Add), target);
            Assert.Equal(expected, notes.Count);
        }
        Assert.StartsWith("own.json no longer has o-valve:", notes[0]);
    }

    /// <summary>A third one has the first one's course as it is, as all have the samples: nothing is wrong with that.</summary>
    [Fact]
    public void TwoAuthorsCallTheirLinesAndPartsAlikeAndEachCourseShowsItsOwn()
    {
        var target = Path.Combine(Folders.Persistent, "served/courses");
        var (first, second, third) = (Path.Combine(Folders.Persistent, "content/courses"), Path.Combine(Folders.Persistent, "second/courses"), Path.Combine(Folders.Persistent, "third/courses"));
        string Line(string id) => $$"""{ "id": "{{id}}", "name": "线", "steps": [ { "resource": "{{id}}-film", "note": "" } ] }""";
        // The first line of a course stands in it whole.
        string Course(string id) => $$"""{ "id": "{{id}}", "name": "课", "cover": "c.png", "lines": [ "1.json", "2.json" ], "content": [ { "id": "1", "name": "{{id}}", "resources": [ { "id": "{{id}}-film", "kind": "video", "name": "影片", "file": "video/f.mp4" } ] } ] }""";
        var told = new List<string>();
        foreach (var (folder, id) in (ReadOnlySpan<(string, string)>)[(first, "a"), (second, "b"), (third, "a"), (first, "a"), (second, "b")])
            Pack(folder, id);
        Assert.Empty(told);
        foreach (var id in (string[])["a", "b"])
            Assert.Contains(id + "-film", SecondLineOf(id));

        // Whoever has deleted the first one's course, to put his own there, sees his own line in it at once.
        File.Delete(Path.Combine(target, "a.course"));
        Write(Path.Combine(third, "lines/2.json"), Line("a").Replace("线", "新线"));
        SampleCourses.Pack(new(third, told.Add), target);
        Assert.Empty(told);
        Assert.Contains("新线", SecondLineOf("a"));

        // The samples on a server are nobody's, and keep theirs as well.
        target = Path.Combine(Folders.Persistent, "samples/courses");
        Pack(first, "a");
        File.Delete(Directory.GetFiles(target, "written-*.txt").Single());
        Pack(second, "b");
        Assert.All((string[])["a", "b"], id => Assert.Contains(id + "-film", SecondLineOf(id)));

        void Pack(string folder, string id)
        {
            foreach (var (path, text) in (ReadOnlySpan<(string, string)>)[("c.png", ""), ("video/f.mp4", ""), ("lines/1.json", Line(id)), ("lines/2.json", Line(id)), (id + ".json", Course(id))]) Write(Path.Combine(folder, path), text);
            SampleCourses.Pack(new(folder, told.Add), target);
        }

        string SecondLineOf(string id) => File.ReadAllText(Path.Combine(target, "..", Xml.Load(Path.Combine(target, id + ".course")).All("//courseLine").Last().GetAttribute("url")["[VLVR]/".Length..]));
    }

    /// <summary>Whoever copies a tour or a page and only exchanges its pictures has the same text.</summary>
    [Theory]
    [InlineData("""{ "id": "set", "kind": "picture-set", "name": "标志", "files": [ "web/1.png" ] }""", "pictures/set.pics")]
    [InlineData("""{ "id": "set", "kind": "web", "name": "页", "file": "web/1.html" }""", "web/1.png")]
    [InlineData("""{ "id": "set", "kind": "panorama", "name": "楼", "file": "maps/tour.json" }""", "panorama/tour_PanoSrc/1.png")]
    public void ACourseStaysOutThatWouldShowAnotherAuthorsPictures(string resource, string refused)
    {
        var (target, second, told) = (Path.Combine(Folders.Persistent, "served/courses"), Path.Combine(Folders.Persistent, "second/courses"), new List<string>());
        (string, string)[] Files(string id) => [(id + ".json", $$"""{ "id": "{{id}}", "name": "课", "cover": "c.png", "content": [ { "id": "1", "name": "节", "resources": [ {{resource}} ] } ] }"""),
            ("web/1.png", id), ("web/1.html", ""), ("maps/tour.json", """{ "name": "楼", "nodes": [ { "id": "a", "name": "门", "file": "web/1.png", "view": { "yaw": 0 } } ] }""")];
        SampleCourses.Pack(Read(Files("a")).Courses, target);
        foreach (var (path, text) in Files("b").Append(("c.png", ""))) Write(Path.Combine(second, path), text);
        SampleCourses.Pack(new(second, told.Add), target);
        Assert.Contains(told, text => text.StartsWith(refused + " is there already, from another author"));
        Assert.Equal(["a.course"], Directory.GetFiles(target, "*.course").Select(Path.GetFileName));
    }

    /// <summary>Results go by the id alone, and two who begin with the same example call their quizzes alike.</summary>
    [Fact]
    public void AQuizWithTheIdOfAnotherAuthorsIsToldAndNotServed()
    {
        var (target, second, told) = (Path.Combine(Folders.Persistent, "served/courses"), Path.Combine(Folders.Persistent, "second/courses"), new List<string>());
        var scored = Own.Replace("q.json\"", "q.json\", \"scored\": true");
        SampleCourses.Pack(Read(("own.json", scored)).Courses, target);
        foreach (var file in (string[])["c.png", "video/f.mp4", "../valve[iani]/bundle.xml"]) Write(Path.Combine(second, file), "");
        Write(Path.Combine(second, "quizzes/own.json"), Quiz);
        // The lesson is the same one in both, and so are its results.
        Write(Path.Combine(second, "second.json"), scored.Replace("own", "second").Replace("q.json", "own.json").Replace("\"s\"", "\"t\""));
        SampleCourses.Pack(new(second, told.Add), target);
        Assert.StartsWith("second.json has a resource o-quiz, and so has own.course of another author", Assert.Single(told));
        Assert.False(File.Exists(Path.Combine(target, "second.course")));

        // Who has moved his folder reads of the course, not of its quiz: with another id its results would be gone.
        Write(Path.Combine(second, "own.json"), scored.Replace("q.json", "own.json"));
        File.Delete(Path.Combine(second, "second.json"));
        told.Clear();
        SampleCourses.Pack(new(second, told.Add), target);
        Assert.StartsWith("own.course is there already, from another author", Assert.Single(told));
        File.Delete(Path.Combine(second, "own.json"));

        Write(Path.Combine(second, "second.json"), scored.Replace("own", "second").Replace("q.json", "own.json").Replace("\"s\"", "\"t\"").Replace("o-quiz", "t-quiz"));
        SampleCourses.Pack(new(second, text => Assert.Fail(text)), target);
        Assert.True(File.Exists(Path.Combine(target, "second.course")));
    }

    /// <summary>A quiz that is corrected at the school's server has to come from there. With an id it would be a scored one.</summary>
    [Fact]
    public void AQuizComesFromTheServerAndWhatWasHandedInBeforeIsFound()
    {
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(Read(("own.json", Own), ("scored.json", Own.Replace("own", "scored").Replace("o-", "s-").Replace("q.json\"", "q.json\", \"scored\": true"))).Courses, target);
        (string, string, bool)[] found = [.. ((string[])["own", "scored"]).Select(course => new QVQuiz(Xml.Load(Path.Combine(target, course + ".course")).All("//src").Last())).Select(quiz => (quiz.OriUrl!, quiz.ID, quiz.IsScoreSource))];
        Assert.Equal([("[VLVR]/courses/quizzes/q.qzlib", "", false), ("[VLVR]/courses/quizzes/q.qzlib", "s-quiz-score", true)], found);
        Assert.Equal(["", "s-quiz-score"], new SampleCatalogue(Path.GetDirectoryName(target)!).IdsOf("quizzes/q.qzlib"));
    }

    [Fact]
    public void APackageThatCannotBeWrittenIsTold()
    {
        var target = Path.Combine(Folders.Persistent, "served/courses");
        var (courses, told) = Read(("own.json", Own));
        SampleCourses.Pack(courses, target);
        // Something that cannot be written like a file stands for one that is open in another program.
        Directory.CreateDirectory(Path.Combine(target, "packages/阀门.cpk"));
        SampleCourses.WritePackages(courses, target, _ => { });
        Assert.Contains("packages/阀门.cpk(1): this cannot be made: ", Assert.Single(told));
    }

    [Fact]
    public void WhoCallsHisOnlyCourseOtherwiseAndCorrectsItsTextIsStillTheSameAuthor()
    {
        var (folder, target, told) = (Path.Combine(Folders.Persistent, "content/courses"), Path.Combine(Folders.Persistent, "served/courses"), new List<string>());
        Write(Path.Combine(folder, "c.png"), "cover");
        foreach (var (name, text) in (ReadOnlySpan<(string, string)>)[("first", "new"), ("second", "corrected")])
        {
            File.Delete(Path.Combine(folder, "first.json"));
            Write(Path.Combine(folder, name + ".json"), $$"""{ "id": "{{name}}", "name": "泵", "cover": "c.png", "content": [] }""");
            Write(Path.Combine(folder, "texts/a.txt"), text);
            SampleCourses.Pack(new(folder, told.Add), target);
        }
        Assert.Empty(told);
        Assert.Equal(("second.course", "corrected"), (Path.GetFileName(Assert.Single(Directory.GetFiles(target, "*.course"))), File.ReadAllText(Path.Combine(target, "texts/a.txt"))));
    }

    [Fact]
    public void WhoeverPacksIntoHisOwnFolderLosesNoPicture()
    {
        var (courses, told) = Read(("own.json", Own), ("c.png", "cover"), ("own.png", "mine"));
        for (var time = 0; time < 2; time++)
        {
            SampleCourses.Pack(courses, courses.Folder);
            Assert.Equal("mine", File.ReadAllText(Path.Combine(courses.Folder, "own.png")));
            Assert.StartsWith("own.png is there already, as a file of yours", told.Last());
        }
        // What he hands on is the packed lesson: players open a folder with a list as its author's, and learners would see an empty room.
        WriteLesson(courses.Folder, "<Object />");
        SampleCourses.WritePackages(courses, courses.Folder, static _ => { });
        using var package = new Zip(File.OpenRead(Path.Combine(courses.Folder, "packages/阀门.cpk")));
        Assert.Equal(["valve[iani]/Windows/valve.iani"], package.Names.Where(static name => name.StartsWith("valve[iani]/", StringComparison.Ordinal)));
    }

    /// <summary>From the second time on whoever packs into his own folder has the packed map there, which is no lesson to pack.</summary>
    [Fact]
    public void AMapThatIsOpenInAnotherProgramStopsNoCourse()
    {
        var folder = Read(("own.json", OwnWithMap), ("maps/m.json", Map)).Courses.Folder;
        using var held = File.Open(Path.Combine(folder, "maps/m.json"), FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        var told = new List<string>();
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(new(folder, told.Add), target);
        Assert.StartsWith("courses/maps/m.json(1): this cannot be made: ", Assert.Single(told));
        Assert.Single(Directory.GetFiles(target, "*.course"));
    }

    [Fact]
    public void AMapIsNoLessonOfItsAuthors()
    {
        var (courses, told) = Read(("own.json", Own.Replace("\"id\": \"o-film\", \"kind\": \"video\"", "\"id\": \"o-valves-knowledge-map\", \"kind\": \"knowledge-map\"")), ("video/f.mp4", Map.Replace("o-valves", "o-quiz")), ("../valves[kmap]/Windows/valves.kmap", ""));
        Assert.Empty(told);
        Assert.Equal(["valve[iani]"], courses.Lessons.Select(Path.GetFileName));
    }

    /// <summary>On Windows the folder is found under both names, for which a link stands here, and is packed under the small one: servers may know only that.</summary>
    [Fact]
    public void AFolderWithALargeLetterIsNamedAsItIsPacked()
    {
        var folder = Path.Combine(Folders.Persistent, "content/courses");
        Directory.CreateDirectory(folder);
        Directory.CreateSymbolicLink(Path.Combine(folder, "Video"), "video");
        var (courses, told) = Read(("own.json", Own.Replace("video/f.mp4", "Video/f.mp4")));
        Assert.Empty(told);
        var target = Path.Combine(Folders.Persistent, "served/courses");
        SampleCourses.Pack(courses, target);
        Assert.Contains("[VLVR]/courses/video/f.mp4", File.ReadAllText(Path.Combine(target, "own.course")));
    }

    [Fact]
    public void AMapLeadsToAnotherHoweverBothAreSpelled()
    {
        var (courses, told) = Read(("own.json", OwnWithMap.Replace("m.json", "M.json")), ("maps/m.json", Map.Replace("\"resource\": \"o-valves\"", "\"map\": \"maps/M.json\"")));
        Assert.Empty(told);
        Assert.Single(SampleMaps.Write(courses, Path.Combine(Folders.Persistent, "maps")));
    }

    [Fact]
    public void ACourseThatAnEarlierVersionWroteGoesWithItsAuthorsFile()
    {
        var target = Path.Combine(Folders.Persistent, "served/courses");
        Disk.Write(Path.Combine(target, "written.txt"), "own.course\ngone.course\n");
        Disk.Write(Path.Combine(target, "gone.course"), "<course/>");
        SampleCourses.Pack(Read(("own.json", Own)).Courses, target);
        Assert.Equal("own.course", Path.GetFileName(Assert.Single(Directory.GetFiles(target, "*.course"))));
    }

    private static (AuthoredCourses Courses, List<string> Told) Read(params (string Path, string Text)[] files)
    {
        var folder = Path.Combine(Folders.Persistent, "content/courses");
        foreach (var (path, text) in (IEnumerable<(string, string)>)[("c.png", ""), ("video/f.mp4", ""), ("video/f.mkv", ""), ("video/f.pdf", ""), ("quizzes/q.json", Quiz), ("../valve[iani]/bundle.xml", ""), .. files]) Write(Path.Combine(folder, path), text);
        var told = new List<string>();
        return (new(folder, told.Add), told);
    }

    private static void WriteLesson(string target, string text)
    {
        var packed = Path.Combine(target, "../valve[iani]/Windows/valve.iani");
        Directory.CreateDirectory(Path.GetDirectoryName(packed)!);
        using var zip = ZipFile.Open(packed, ZipArchiveMode.Create);
        using var lesson = new StreamWriter(zip.CreateEntry("Lesson.xml").Open());
        lesson.Write(text);
    }

    private static void Write(string file, string text)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
