using System.Numerics;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;
using Player.Tests.Controllers;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>Processes written in the test, played part by part.</summary>
public sealed class ProcessTests : DesktopTest
{
    private const string Lift = """<clip name="Lift"> <Tracks> <Track target="Lid" keys="0: 0 0 0; 3: 0 3 0" /> </Tracks> </clip>""";
    private const string Points = """<Object name="P0" /> <Object name="P1" at="1 0 0" /> <Object name="P2" at="2 0 0" /> <Object name="P3" at="4 0 0" />""";
    private const string PointsTrans = "pointsTransList=\"P0; P1; P2; P3\"";

    private readonly ContentFolder folder = new();

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }

    private InterAniSrcBody Open(string inside, string root = "<InterAniSrcBody interAniGroups=\".\" /> <InterAniPartGroupBody interAnis=\".\" />")
    {
        SceneLoad.Add(folder.Source(("a.xml", $"<Scene><Object name=\"Boiler\">{root} {inside}</Object></Scene>")), "a.xml");
        Frames(2);
        Assert.Empty(Errors);
        return World.First<InterAniSrcBody>()!;
    }

    private static Vector3 At(string name) => World.First<InterAniSrcBody>()!.Owner.Find(name)!.LocalPosition;

    private static float Near(float value) => MathF.Round(value, 1);

    [Fact]
    public void APartLastsAsLongAsItsLongestUnitAndEndsOnce()
    {
        var part = Open($"""
            <InterAniPartBody aniUnit=".; .:2; .:3" />
            <QVIAAnimationBody animationName="Lift" /> <QVIATweenBody tweenID="Turn" /> <QVIAObjectShowBody willShowGObjs="Lid; Lamp" willHideGObjs="Lamp" />
            <ClipPlayer> {Lift} </ClipPlayer> <TweenPlayer id="Turn" target="Ended" value="0 1 0" />
            <Object name="Lid" active="false" /> <Object name="Lamp" /> <Object name="Ended" />
            """).interAniList[0];
        var ends = 0;
        part.exitEvent.Add(() => ends++);
        Assert.Equal(3, part.length);

        part.Play();
        Seconds(1.5);
        Assert.Equal((0.5f, 1.5f, 1f, 0), (Near(part.progress), Near(At("Lid").Y), Near(At("Ended").Y), ends));
        Assert.Equal((true, false), (part.Owner.Find("Lid")!.Active, part.Owner.Find("Lamp")!.Active));

        // Hidden for ten seconds, it goes on where it was.
        part.Owner.Active = false;
        Seconds(10);
        part.Owner.Active = true;
        Seconds(1);
        Assert.Equal((0.8f, 2.5f, 0), (Near(part.progress), Near(At("Lid").Y), ends));
        Seconds(2);
        Assert.Equal((1, 3f, 1, false), (part.progress, Near(At("Lid").Y), ends, part.IsPlaying));

        part.Resume();
        Assert.Equal(0, At("Lid").Y);
        part.Play();
        Assert.Equal(0, part.progress);
    }

    [Fact]
    public void WhoHurriesOnFindsThePartBeforeComplete()
    {
        var process = Open($"""
            <ClipPlayer> {Lift} <clips> {Lift.Replace("Lift", "Turn").Replace("Lid", "Knob").Replace("clip", "AnimationClip")} </clips> </ClipPlayer> <Object name="Lid" /> <Object name="Knob" />
            <Object name="First"> <InterAniPartBody aniUnit="." /> <QVIAAnimationBody transformWithAni=".." animationName="Lift" /> </Object>
            <Object name="Second"> <InterAniPartBody aniUnit="." /> <QVIAAnimationBody transformWithAni=".." animationName="Turn" /> </Object>
            """, "<InterAniSrcBody interAniGroups=\".\" /> <InterAniPartGroupBody interAnis=\"First; Second\" />");
        process.interAniList[0].Play();
        Seconds(1);
        process.interAniList[1].Play();
        Seconds(1);
        Assert.Equal((3f, 1f), (Near(At("Lid").Y), Near(At("Knob").Y)));
    }

    [Fact]
    public void APieceOfATimelineEndsWithItsLastPicture()
    {
        var part = Open($"""
            <InterAniPartBody aniUnit="." /> <QVIAPalyableDirectorBody playableDirector="." timeOfStarting="1" timeOfEnding="2" />
            <TimelinePlayer> <entries> <TimelineEntry> {Lift.Replace("clip", "Clip")} </TimelineEntry> </entries> </TimelinePlayer> <Object name="Lid" />
            """).interAniList[0];
        part.Play();
        Assert.Equal(1, Near(At("Lid").Y));
        Seconds(5);
        Assert.Equal((2f, 1f), (Near(At("Lid").Y), part.progress));
    }

    [Theory]
    [InlineData(0, 3, "1: 1; 2: 2; 3: 3; 4: 4")]
    [InlineData(1, 3, "0: 1; 1: 2; 2: 3; 3: 4")]
    [InlineData(0, 2, "1: 1; 2: 2; 4: 2")]
    [InlineData(9, 3, "0: 4")]
    public void ALineGrowsAlongItsPoints(int start, int end, string tips)
    {
        var part = Open($"""
            <InterAniPartBody aniUnit="." /> <LineRenderer startWidth="0.1" />
            <QVIALineRenderPathCtrlBody {PointsTrans} timeFromStartToEnd="4" numOfDefaultStartingAni="{start}" numOfDefaultEndingAni="{end}" /> {Points}
            """).interAniList[0];
        var (unit, line) = (part.aniUnit[0], part.Owner.Get<LineRenderer>()!);
        part.Play();
        var now = 0;
        foreach (var (time, tip) in tips.Split(';').Select(each => each.Split(':')).Select(each => (int.Parse(each[0]), float.Parse(each[1]))))
        {
            Seconds(time - now);
            now = time;
            Assert.Equal(tip, Near(line.Points[^1].X));
        }
        Frames(2);
        Assert.Equal((false, end + 1), (unit.isPlaying, line.Points.Count));
    }

    /// <summary>Nor does a place that leads nowhere in one of the lists.</summary>
    [Fact]
    public void PointsInOnePlaceDoNotHoldALineUp()
    {
        var part = Open($"""
            <InterAniPartBody aniUnit="." />
            <QVIALineRenderPathCtrlBody pointsTransList="P0; P0; ; P1; P1; P3" totalTime="4" numOfDefaultEndingAni="9" /> {Points}
            """, "<InterAniSrcBody interAniGroups=\"; .\" /> <InterAniPartGroupBody interAnis=\"; .\" />").interAniList[0];
        part.Play();
        Seconds(2);
        Assert.Equal(2, Near(part.Owner.Get<LineRenderer>()!.Points[^1].X));
        Seconds(2.1);
        Assert.Equal((false, 5), (part.aniUnit[0].isPlaying, part.Owner.Get<LineRenderer>()!.Points.Count));
    }

    [Fact]
    public void ALineGoesWithItsPointsForItsTimeAndRestsBeforeTheNext()
    {
        var line = Open($"""<QVIALineRenderPathUpdateBody {PointsTrans} timeFromStartToEnd="1" numOfDefaultEndingAni="3" startPlay="true" /> {Points}""",
            "<InterAniSrcBody />").Owner.Get<LineRenderer>()!;
        var point = World.Find("Boiler/P3")!;
        // It follows for one second, rests for two, and follows again.
        foreach (var (x, seen) in new[] { (5f, 5f), (6f, 5f), (7f, 7f) })
        {
            point.LocalPosition = new(x, 0, 0);
            Frames(2);
            Assert.Equal(seen, line.Points[^1].X);
            Seconds(1.5);
        }
    }

    [Fact]
    public void OlderBundlesPlay()
    {
        var source = Open($"""
            <Object name="Firing"> <InterAniPartGroup grpName="点火" interAnis="A; B" />
              <Object name="A"> <InterAniPart aniName="火焰" aniUnit=".; .:2" /> <QVIATween /> <QVIAAnimation transformWithAni="/Boiler" animationName="Lift" /> </Object>
              <Object name="B" scale="2"> <InterAniPart aniName="管道" aniUnit="." /> <LineRenderer startWidth="0.1" />
                <QVIALineRenderPathCtrl {PointsTrans} timeFromStartToEnd="4" numOfDefaultEndingAni="3" /> {Points} </Object>
            </Object>
            <ClipPlayer> {Lift} </ClipPlayer> <Object name="Lid" />
            """, "<InterAniSrc interAniGroups=\"Firing\" />");
        Assert.Equal("点火: 火焰 3 0, 管道 4 1", $"{source.interAniGroups[0].grpName}: {string.Join(", ", source.interAniList.Select(part => $"{part.aniName} {part.length} {part.NumInGroup}"))}");

        foreach (var part in source.interAniList) part.Play();
        Seconds(1);
        var line = source.Owner.Find("Firing/B")!.Get<LineRenderer>()!;
        Assert.Equal((1f, 1f), (Near(At("Lid").Y), Near(line.Points[^1].X)));
        Assert.Equal(0.2f, line.StartWidth, 0.001f);
    }

    [Fact]
    public void TheViewGoesOnlyWithTheCameraOfTheLatestPart()
    {
        var source = Open("""
            <Object name="A"> <InterAniPartBody length="2" preCamera="Eye" preCamAlignAlways="true" /> <Object name="Eye" at="0 0 -3"> <Camera /> </Object> </Object>
            <Object name="B"> <InterAniPartBody length="2" preCamera="Eye" preCamAlignAlways="true" /> <Object name="Eye" at="0 5 -3"> <Camera /> </Object> </Object>
            """, "<InterAniSrcBody interAniGroups=\".\" /> <InterAniPartGroupBody interAnis=\"A; B\" />");
        Seconds(1);
        // The later part's update runs last: the view must follow the one that was started last, not that one.
        source.interAniList[1].Play();
        source.interAniList[0].Play();
        Seconds(1);
        Assert.Equal(source.Owner.Find("A/Eye")!.Position.Y, Eye.Position.Y, 0.01f);
    }
}
