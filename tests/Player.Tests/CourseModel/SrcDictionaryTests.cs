using System.Xml;
using Engine.Scenes;
using Player.CourseModel;
using Player.Courses;

namespace Player.Tests.CourseModel;

public sealed class SrcDictionaryTests : PlayerTest
{
    private readonly SrcDictionary dictionary = new SceneObject("Dictionary").Add<SrcDictionary>();
    private readonly List<string> shown = [];

    [Fact]
    public void ResourcesAreFoundByNameAndFirstLettersAndNarrowed()
    {
        Know("酸碱滴定", "DD 曲线", "滴定D", "it's [1]");

        // Names go before letters, and who has both is one hit.
        Search("D", "DD 曲线", "滴定D", "酸碱滴定");
        Search("dd", "酸碱滴定", "DD 曲线", "滴定D");
        Search("'s [", "it's [1]");
        Assert.Equal("'s [", dictionary.curKeyString);

        Search("定", "酸碱滴定", "滴定D");
        Run(dictionary.SearcFromResultListByText("d", Drop));
        Assert.Equal(["酸碱滴定", "滴定D"], shown);
        Run(dictionary.SearcFromResultListByText("定D", Drop));
        Assert.Equal(["滴定D"], shown);
        Assert.Equal(shown, dictionary.srchRsltSrcList.Select(Name));

        dictionary.ClearResultList();
        shown.Clear();
        Run(dictionary.SearcFromLibByPinYin("sjd", Add));
        Assert.Equal(("酸碱滴定", "SJD"), (shown.Single(), dictionary.curKeyString));
    }

    /// <summary>Whoever empties the field stops the search.</summary>
    [Fact]
    public void ASearchThatWasStoppedKeepsNobodyWaiting()
    {
        Know("酸碱滴定");
        dictionary.StartRoutine(dictionary.SearcFromLibByText("酸")).Stop();
        dictionary.ClearResultList();
        Assert.True(dictionary.CurTaskFinished);
    }

    [Fact]
    public void WithoutAnIndexNothingIsFound()
    {
        Search("a");
        Assert.Contains(LogLines, entry => entry.Text == "本地资源搜索库为空");
    }

    [Fact]
    public void WhoSignsInNextFindsNothingOfTheOneBefore()
    {
        Know("期末考试答案");
        new SceneObject("Courses").Add<CourseManager>();
        Search("期末");
        Know("实验讲义");
        Search("实验", "实验讲义");
    }

    /// <summary>Whoever opens a hit has nothing but its element.</summary>
    [Fact]
    public void AHitOpensAsItDoesInItsCourse()
    {
        const string text = """
            <course prefix="true"><content><subject name="一">
              <src id="7" name="近" url="a/deck.qvppt" para="2-3"/><src name="远" url="[VLVR]/b.png"/><src id="8" name="近" url="a/deck.qvppt"/><src id="9" name="远" url="[VLVR]/b.png"/>
              <src id="show" name="课" url="c[iani]" para="film"/><src id="10-score" name="课" url="c[iani]"/><src id="11-score" name="课" url="c[iani]"/>
            </subject></content></course>
            """;
        var course = new QVCourse("Custom/Bio/Bio.course");
        course.LoadCourseXML(text);

        Search("", "Bio", "近", "远", "课");
        var (near, far) = (dictionary.srchRsltSrcList[1], dictionary.srchRsltSrcList[2]);
        var entry = CourseSrcUtility.MakeSrcCell(near, "");
        Assert.Equal(("7", course.SrcsList[0].Url, "2-3"), (entry.ID, entry.Url, entry.Para));
        // Listed before without its id, which a run needs to be handed in.
        Assert.Equal(("[VLVR]/b.png", "9"), (far.GetAttribute("url"), far.GetAttribute("id")));
        // First shown, then examined.
        var lesson = CourseSrcUtility.MakeSrcCell(dictionary.srchRsltSrcList[3], "");
        Assert.Equal(("10-score", ""), (lesson.ID, lesson.Para));
    }

    private static string Name(XmlElement entry) => entry.GetAttribute("name");

    private static void Know(params string[] names)
    {
        foreach (var name in names)
        {
            var element = new XmlDocument().CreateElement("src");
            element.SetAttribute("name", name);
            element.SetAttribute("url", "a.png");
            SrcIndex.Current.Add(CourseSrcUtility.MakeSrcCell(element, ""));
        }
    }

    private void Add(XmlElement entry) => shown.Add(Name(entry));

    private void Drop(XmlElement entry) => shown.Remove(Name(entry));

    private void Search(string text, params string[] expected)
    {
        dictionary.ClearResultList();
        shown.Clear();
        Run(dictionary.SearcFromLibByText(text, Add));
        Assert.Equal(expected, shown);
    }

    private void Run(IEnumerator<IWait?> search)
    {
        var routine = dictionary.StartRoutine(search);
        Assert.False(dictionary.CurTaskFinished);
        while (!routine.IsDone) Frames();
        Assert.True(dictionary.CurTaskFinished);
    }
}
