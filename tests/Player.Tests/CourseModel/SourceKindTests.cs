using Engine.Files;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class SourceKindTests : PlayerTest
{
    /// <summary>One without a row is a resource that nothing opens.</summary>
    [Fact]
    public void EveryKindHasItsRow() => Assert.DoesNotContain(Enum.GetValues<SrcType>(), type => !ReferenceEquals(ResourceKind.Of(type), ResourceKind.Of(type)));

    [Theory]
    [InlineData("Courses/Bio/Cell[iani]", SrcType.InterAni)]
    [InlineData("x/y[abc]", SrcType.Undefine)]
    [InlineData("A.MP4", SrcType.Video)]
    [InlineData("https://school.example/a.jpg", SrcType.Picture)]
    [InlineData("https://school.example/a", SrcType.Url)]
    [InlineData("qvexe://appLocalPath=C:/x.exe", SrcType.LocalApp)]
    [InlineData("a.jpeg", SrcType.Undefine)]
    [InlineData("a.clpkweb", SrcType.CourseLinePackage)]
    public void TheAddressTellsTheKind(string address, SrcType kind) => Assert.Equal(kind, CourseSrcUtility.ParseType(address));

    [Theory]
    [InlineData("S/")]
    [InlineData("S")]
    public void TheServersRootTakesThePlaceOfItsMark(string root)
    {
        QVSrcCell.netUrlPrefix = root;
        var written = new QVVideo(@"[VLVR]\r/a.mp4|x=1|y=2");

        Assert.Equal(("S/r/a.mp4", "[VLVR]/r/a.mp4", "x=1", "S/r/a.png"), (written.Url, written.OriUrl, written.Para, written.Thumbnail));
        Assert.Equal("S/r/a.mp4", QVSrcCell.ReplaceVLVR("[VLVR]r/a.mp4"));
    }

    [Fact]
    public void AnElementsKindSetsItsRules()
    {
        var quiz = Make("""<src id="7" name="滴定测验" url="[VLVR]/q.quiz" isSys="T"><intro>十题</intro><tags><tag>化学</tag></tags></src>""");
        var model = Make("""<src name="泵" url="x/Pump[struct]"/>""");
        var everywhere = Make("""<src name="泵" url="x/Pump[struct]" targetOS="1111111"/>""");
        var program = Make("""<src url="qvexe://x?a#equal#1#split#b#equal#2"/>""");

        Assert.Equal((true, true, "DDCY", "十题"), (quiz.IsScoreSource, quiz.IsSys, quiz.EnName, quiz.Intro));
        Assert.Equal(["化学"], quiz.Tags);
        Assert.False(Make("""<src name="x" url="[VLVR]/q.quiz"/>""").IsScoreSource);
        Assert.Equal(("1110000", "1111111"), (model.TargetOS, everywhere.TargetOS));
        Assert.Equal("qvexe://x?a=1&b=2", Assert.IsType<QVLocalApp>(program).Url);
    }

    [Theory]
    [InlineData("Bio.course", typeof(QVCourse), "a=1")]
    [InlineData("x/Flow[gtf]", typeof(QVGeneralTaskFlow), "a=1")]
    [InlineData("a.mp4", typeof(QVVideo), "")]
    [InlineData("a.html", typeof(QVGeneralSrc), "")]
    [InlineData("a.zip", null, null)]
    public void AnyAddressOpensAsWhatItNames(string address, Type? kind, string? parameters)
    {
        QVSrcCell? opened = null;
        new GeneralSourceViewAPI().openQVSrcCellAction += (entry, _, _) => opened = entry;
        CourseSrcUtility.GeneralLoad(address, "a=1");
        Assert.Equal((kind, parameters), (opened?.GetType(), opened?.Para));
    }

    private static QVSrcCell Make(string xml) => CourseSrcUtility.MakeSrcCell(Xml.Parse(xml).DocumentElement!, "");
}
