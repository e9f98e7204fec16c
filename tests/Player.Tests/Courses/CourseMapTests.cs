/*
 * Checks where the marks of a knowledge map lead, and whether the resource they open counts for
 * the course that lists it. Write puts a map package with a single mark on disk; a test shows it
 * through the hub, points the mark at a target, submits its button and looks at the hub's active
 * entry. Courses are read from XML in memory, and reading one is enough for its numbers to be
 * known later, even if it is not opened. Where addresses begin with [VLVR], netUrlPrefix is set
 * first so that they lead to the test's own folder.
 */
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Missions;
using Player.Tests.Hub;

namespace Player.Tests.Courses;

/// <summary>Maps that courses list, whose marks know the course.</summary>
public sealed class CourseMapTests : HubTest
{
    private static KMapViewer Window => KMapViewer.Instance!;

    /// <summary>
    /// Writes the package and returns its folder, which serves as the url of the map. An empty root
    /// leaves out the element that makes it a map, for the failing case. The side file is written
    /// only when it has content, so by default a map has none.
    /// </summary>
    private static string Write(string name, string root = "<KMapSrc />", string side = "")
    {
        var folder = Path.Combine(Folders.Persistent, "author", name + "[kmap]");
        Disk.Write(Path.Combine(folder, "bundle.xml"), "<Bundle> <Asset path=\"Map.xml\" /> </Bundle>");
        Disk.Write(Path.Combine(folder, "Map.xml"), $"<Object name=\"Map\"> <Rect /> {root} <MapTopic name=\"One\" label=\"一\"> <Set path=\".\"> <KMark targetSrcUrl=\"x.txt\" /> </Set> </MapTopic> </Object>");
        if (side.Length > 0) Disk.Write(Path.Combine(folder, "side", "map.xml"), side);
        return folder;
    }

    /// <summary>
    /// Found anew below the map that is shown now, so after a second map is opened this is the mark
    /// of that one.
    /// </summary>
    private static KMark Mark => Window.kMapSrc!.Owner.Find("One")!.Get<KMark>()!;

    [Fact]
    public void MarksFindResourcesByTheirPlaceAndByTheirFile()
    {
        foreach (var name in (string[])["甲", "乙", "丙", "戊", "11", "1"]) Disk.Write(Path.Combine(Folders.Persistent, name + ".txt"), name);
        // Only 丙 gets a scored id here, and 戊 carries its own in the XML below; the others have an
        // empty id.
        string Source(string name) => $"<src id='{(name == "丙" ? "3-score" : "")}' name='{name}' url='{Folders.Persistent}/{name}.txt' />";
        QVSrcCell.netUrlPrefix = Folders.Persistent;
        var course = new QVCourse("a.course");
        // 11 stands before 1 on purpose: "11.txt" also ends in "1.txt", so a search by the mere
        // end of the address would open the wrong one. The zip is listed although its type cannot
        // be opened.
        course.LoadCourseXML($"""
            <course name="课"> <content>
              <subject name="导学">{Source("甲")}{Source("11")}{Source("1")}<src name='包' url='p.zip' /></subject>
              <chapter name="一"> <intro>说明</intro> <subject name="节">{Source("乙")}{Source("丙")}<src id='5-score' name='戊' url='[VLVR]/戊.txt' /></subject> </chapter>
            </content> <kMaps> <kMap name="图" url="{Write("图")}" /> </kMaps> </course>
            """);
        var map = course.KMapsList[0];
        // In "incourse|0.1.1" the first number is the chapter, the next the node in it, the last
        // the resource: chapter 一, node 1 after the intro, resource 1, which is 丙. An unreadable
        // first part such as x ends up at chapter 0. Two numbers stop at the subject, and one
        // alone picks a subject outside the chapters. "图" as the outcome means that the map stays
        // in front.
        foreach (var (target, opened, tip) in new[]
        {
            // Every node below a chapter counts, its intro too.
            ("incourse|0.1.1", "丙", ""), ("incourse|x.1.0", "乙", ""), ("incourse|0.1", "节", ""), ("incourse|0", "导学", ""), ("any/丙.txt", "丙", ""), ("[VLVR]/戊.txt", "戊", ""), ("1.txt", "1", ""), ("p.zip", "图", "暂时不支持该类型的资源"),
            ("incourse|0.1.2.3", "图", ""), ("incourse|-1.0.0", "图", "编号所指的章不存在"), ("incourse|0.5.0", "图", "编号所指的节不存在"),
            ("incourse|0.1.7", "图", "编号所指的资源不存在"), ("丁.txt", "图", "该资源没有授权，请尝试下别的资源，或联系厂商。"),
        })
        {
            Show(map);
            Mark.SetOverInfo(target, "");
            Mark.myButton!.Submit();
            Seconds(0.6);
            // The target is on both sides only so that a failure names the row it came from.
            Assert.Equal((target, opened, opened == "图"), (target, Hub.CurActiveSrcCell!.Name, Window.Owner.ActiveInHierarchy && Window.Owner.Get<Window>()!.IsOpen));
            Assert.Equal(opened is "丙" or "戊", Hub.CurActiveSrcCell.IsScoreSource);
            if (tip.Length > 0) Assert.Equal(tip, Tip);
            // Where a resource was opened, it is closed again, so the next round starts from the
            // map.
            if (opened != "图") GoBack();
        }
        Assert.Empty(Errors);
    }

    /// <summary>Only when a lesson has come it is known to have steps.</summary>
    [Theory]
    [InlineData("[VLVR]/author/课[iani]")]
    [InlineData("any/课[iani]")]
    public void ALessonCountsWhicheverWayAMarkLeadsToIt(string target)
    {
        QVSrcCell.netUrlPrefix = Folders.Persistent;
        Authored("课[iani]", """<Object name="Lesson"> <InterAniSrcBody /> <CommonMissionSrc /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object> </Object>""");
        var course = new QVCourse("a.course");
        // The course lists one address twice, first unscored and then scored. The mark knows only
        // the address, so taking the first match would give "show" and the lesson would not count.
        course.LoadCourseXML($"""<course name="课"> <content> <subject name="节"> <src id="show" name="演示" url="[VLVR]/author/课[iani]" /> <src id="7-score" name="称量" url="[VLVR]/author/课[iani]" /> </subject> </content> <kMaps> <kMap name="图" url="{Write("图")}" /> </kMaps> </course>""");
        Show(course.KMapsList[0]);
        Mark.SetOverInfo(target, "");
        Mark.myButton!.Submit();
        // The steps viewer shows that the lesson has arrived; before that, whether it counts is
        // not settled.
        Until(() => World.First<CommonStepsViewer>() != null);
        Assert.Equal(("7-score", true), (Hub.CurActiveSrcCell!.ID, Hub.CurActiveSrcCell.IsScoreSource));
    }

    /// <summary>Marks of a tour and things in a scene have nothing else, nor has a map that was opened without its course, and a shortcut may have nothing else. What the open course says goes first, and what any course says before the numbers of the home screen.</summary>
    [Theory]
    [InlineData("tour", "7")]
    [InlineData("tour in the course", "8")]
    [InlineData("tour in a course that does not score it", "")]
    [InlineData("tour in the front one of two courses", "8")]
    [InlineData("tour in a course that also shows it unscored", "8-score")]
    [InlineData("map beside an open course that also shows it unscored", "8-score")]
    [InlineData("shortcut to what another one scores", "8-score")]
    [InlineData("map", "7")]
    [InlineData("map beside an open course", "8")]
    [InlineData("shortcut", "7")]
    [InlineData("opened lately", "7")]
    public void ALessonOfACourseCountsAlsoWhereOnlyItsAddressIsKnown(string door, string number)
    {
        QVSrcCell.netUrlPrefix = Folders.Persistent;
        Authored("课[iani]", """<Object name="Lesson"> <InterAniSrcBody /> <CommonMissionSrc /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object> </Object>""");
        // Reads a course that lists the lesson under the given id. Where the case says "also", the
        // same lesson stands before it unscored, so a first match would give "show".
        QVCourse Read(string id)
        {
            var course = new QVCourse($"{id}.course");
            course.LoadCourseXML($"""<course name="课{id}"> <content> <subject name="节"> {(door.Contains("also") ? "<src id='show' name='演示' url='[VLVR]/author/课[iani]' />" : "")} <src id="{id}" name="称量" url="[VLVR]/author/课[iani]" /> </subject> </content> </course>""");
            return course;
        }
        // The home screen knows the lesson as home-1. This number must lose to every course, and
        // no case expects it.
        SrcIndex.Current.Add(Entry("<src id='home-1' name='捷径' url='[VLVR]/author/课[iani]' />"));
        // Course 7 is read but not opened, so it decides only where no open course knows the
        // lesson. For "tour in the front one of two courses", 9 is opened and then 8, and 8 must
        // win. For "another", 8-score is merely read, and wins over 7 by being scored.
        Read("7");
        if (door.Contains("two")) Show(Read("9"));
        if (door.Contains("another")) Read(number);
        if (door.Contains("course")) Show(Read(number));
        // The words of the case choose the way in: a mark on a map, a shortcut, the recent list,
        // or the plain address for the tours.
        if (door.StartsWith("map", StringComparison.Ordinal))
        {
            Show(Entry($"<src name='图' url='{Write("图")}' />"));
            Mark.SetOverInfo("[VLVR]/author/课[iani]", "");
            Mark.myButton!.Submit();
        }
        else if (door.StartsWith("shortcut", StringComparison.Ordinal)) Hub.LoadSrcByXMLNode(Xml.Parse("<src name='称量' url='[VLVR]/author/课[iani]' />").DocumentElement!, null, null);
        else if (door == "opened lately") Hub.OpenRecent(new() { path = "[VLVR]/author/课[iani]", name = "称量" }, null);
        else GeneralSourceViewAPI.Instance.OpenSource("[VLVR]/author/课[iani]");
        Until(() => World.First<CommonStepsViewer>() != null);
        // An empty number means that the open course lists the lesson without an id. That course
        // still goes first, so the lesson must not count, although course 7 has a number for it.
        Assert.Equal((number, number.Length > 0), (Hub.CurActiveSrcCell!.ID, Hub.CurActiveSrcCell.IsScoreSource));
    }

    /// <summary>The search and the list of what was opened lately know only its address.</summary>
    [Theory]
    [InlineData("<kMaps> <kMap name='图' url='{0}' /> </kMaps>", "")]
    [InlineData("", "<src name='图' url='{0}' />")]
    public void AMapThatIsFoundAgainKnowsItsCourse(string maps, string source)
    {
        var address = Write("图");
        // The interpolation puts in the fragment with its {0} untouched, and string.Format then
        // fills in the address. The course object is dropped at once; what it said about the map
        // must outlast it.
        new QVCourse("a.course").LoadCourseXML(string.Format($"<course name='课'> <content> <subject name='导学'>{source}</subject> </content> {maps} </course>", address));
        Show(Entry($"<src name='图' url='{address}' />"));
        Mark.SetOverInfo("incourse|0", "");
        Mark.myButton!.Submit();
        Seconds(0.6);
        Assert.Equal("导学", Hub.CurActiveSrcCell!.Name);
    }

    /// <summary>Another scene would end the test that goes on behind the map.</summary>
    [Fact]
    public void AMarkWhoseQuestionIsPutAwayLeavesTheMapOpen()
    {
        Show(Scene("a", """<CommonMissionSrc defaultIsPracticeMode="false" /> <Object name="S"> <CommonActiveLogicStatusStep gameObjectsDrivingStep=".." /> </Object>"""));
        // The running test is what makes the mark ask, since opening scene b would end it.
        World.First<CommonMissionSrc>()!.StartMission();
        Show(Entry($"<src name='图' url='{Write("图")}' />"));
        Mark.SetOverInfo(Scene("b").Url, "");
        // Refusing comes first because agreeing closes the map, and with it the mark that the next
        // round needs.
        foreach (var agrees in (bool[])[false, true])
        {
            Mark.myButton!.Submit();
            Assert.True(MsgWinManager.Instance!.isOpen);
            if (agrees) MsgWinManager.Instance.btn1.Submit();
            else MsgWinManager.Instance.Cancel();
            Seconds(1);
            Assert.Equal(!agrees, Window.Owner.Get<Window>()!.IsOpen);
        }

        static QVSrcCell Scene(string name, string more = "") => Authored(name + "[cuss]", $"<Scene> <Object name=\"{name}\"> <CustomSceneSrc /> {more} </Object> </Scene>", scene: true);
    }

    [Fact]
    public void TwoMapsShareTheWindowAndASideFileLeadsTheirMarksElsewhere()
    {
        // The side file renames the map and the mark One but gives no url, which leaves the button
        // without a target and therefore disabled. The second entry names a mark that does not
        // exist, and must not keep the rest from being applied.
        var first = Entry($"<src name='甲' url='{Write("甲", side: "<kMapSrc mapName='新名'> <kMark tranPath='One' name='改' /> <kMark tranPath='No' /> </kMapSrc>")}' />");
        Show(first);
        // The side file takes effect only after the map is shown, hence the wait. The second map
        // has none, so its title is right at once and nothing of the first may linger.
        Until(() => Window.titleText.Text == "新名");
        Assert.Equal(("改", false), (Mark.Owner.GetBelow<Label>(inactiveToo: true)!.Text, Mark.myButton!.Interactable));
        Show(Entry($"<src name='乙' url='{Write("乙")}' />"));
        Assert.Equal("乙", Window.titleText.Text);
        GoBack();
        Until(() => Window.titleText.Text == "新名");
        // Without a root element the package holds no map: the entry fails, a tip says why, and
        // the shared window is hidden instead of showing the earlier map.
        var bad = Entry($"<src name='坏' url='{Write("坏", root: "")}' />");
        Show(bad);
        Assert.True(bad.LoadedFail);
        Assert.Equal("加载失败。资源里没有知识地图", Tip);
        Assert.False(Window.Owner.ActiveInHierarchy);
    }

    [Theory]
    [InlineData("课件", "x.txt", "课件/x.txt")]
    [InlineData("课件/", "x.txt", "课件/x.txt")]
    [InlineData("", "/x.txt", "/x.txt")]
    [InlineData("课件", "", "")]
    public void ASideFileMayNameWhatLiesBesideTheCourse(string prefix, string url, string target)
    {
        // With prefix='true' the url is joined to the entry's prefix by exactly one slash, whether
        // or not the prefix ends in one. An empty prefix leaves "/x.txt" as it is, and an empty
        // url stays empty instead of becoming "课件/".
        var entry = Entry($"<src name='图' url='{Write("图", side: $"<kMapSrc> <kMark tranPath='One' name='改' prefix='true' url='{url}' /> </kMapSrc>")}' />");
        // Must be set before the map is shown, because the side file is worked in while it opens.
        entry.urlPrefix = prefix;
        Show(entry);
        // Waits for the new name, since until then the mark still has the x.txt of its own
        // package.
        Until(() => Mark.markName == "改");
        Assert.Equal(target, Mark.targetSrcUrl);
    }
}
