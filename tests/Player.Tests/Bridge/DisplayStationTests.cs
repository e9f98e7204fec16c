using System.Globalization;
using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>What a wired value does in the scene, worked at the stations with the pointer.</summary>
public sealed class DisplayStationTests : StationTest
{
    [Theory]
    [InlineData("BoolEventStation", "Yes", "Left")]
    [InlineData("BoolEventStation", "Yes Yes No", "Middle")]
    [InlineData("BoolEventStation", "No Yes", "Left Right")]
    [InlineData("BoolActiveStation", "Yes", "Left")]
    [InlineData("BoolActiveStation", "Yes No", "Right")]
    [InlineData("NumberEventStation", "First Second", "Right")]
    [InlineData("NumberEventStation", "First Third", "")]
    [InlineData("SimilarTextStation", "Second", "Left")]
    [InlineData("SimilarTextStation", "Third", "Right")]
    [InlineData("RightNumberStation", "Second", "Left")]
    [InlineData("RightNumberStation", "Second Third", "Right")]
    [InlineData("RangeEventStation", "First", "Left")]
    [InlineData("RangeEventStation", "Second", "Right")]
    [InlineData("RangeEventStation", "Third", "")]
    [InlineData("DelayEventStation", "Start wait Start wait", "")]
    [InlineData("DelayEventStation", "Start wait Start wait wait", "Left")]
    [InlineData("CollisionStation", "Slider wait", "Left")]
    [InlineData("CollisionStation", "Slider wait Back", "")]
    [InlineData("TableStation", "Write Read", "Left")]
    [InlineData("EnterStation", "Slider wait", "Left")]
    [InlineData("EnterStation", "Slider wait Back", "")]
    [InlineData("FileStation", "Line", "Left")]
    [InlineData("FileStation", "Line Photo", "Left Right")]
    [InlineData("ThresholdStation", "First Second Third", "Left Middle Right")]
    [InlineData("PushStation", "First wait", "Left")]
    // After ten seconds it has come to rest.
    [InlineData("PushStation", "wait wait wait wait wait wait wait wait wait wait First wait", "Left")]
    [InlineData("PushStation", "First wait Third", "")]
    public void LampsShowWhatAValueLeadsTo(string station, string done, string lit)
    {
        Work(station, done);
        // Files come when they come.
        if (station == "FileStation") Until(() => Station.Find("Right")!.Active == lit.EndsWith("Right"));
        Assert.Equal(lit, string.Join(' ', new[] { "Left", "Middle", "Right" }.Where(name => Station.Find(name) is { Active: true })));
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("ArithmeticStation", "First", "Result text", "183")]
    [InlineData("ArithmeticStation", "Second", "Result text", "303")]
    [InlineData("RandomStation", "First", "Result text", "0")]
    [InlineData("TimeStation", "First wait wait Second wait", "Result text", "2")]
    [InlineData("TimeStation", "First wait Second wait First wait", "Result text", "2")]
    [InlineData("TimeStation", "First wait Second Third First", "Result text", "0")]
    [InlineData("InputStation", "First", "Result text", "")]
    [InlineData("InputStation", "First", "Number text", "0.20")]
    [InlineData("MoveStation", "First", "Shown at", "0.30 0.97 0.00")]
    [InlineData("MoveStation", "First", "Shown turn", "0.00 0.00 90.00")]
    [InlineData("MoveStation", "First Third", "Shown turn", "0.00 0.00 0.00")]
    [InlineData("MoveStation", "First Second", "Shown at", "0.10 0.97 -0.10")]
    [InlineData("MoveStation", "Second", "Shown size", "1.00 2.00 1.00")]
    [InlineData("MoveStation", "Second First Third", "Shown at", "0.15 0.97 0.00")]
    [InlineData("LookStation", "First", "Glass colour", "0.20")]
    [InlineData("LookStation", "First Third", "Glass colour", "1.00")]
    [InlineData("ClipStation", "First", "Clip/Ball at", "0.00 0.20 0.00")]
    [InlineData("ClipStation", "First", "State/Ball at", "0.00 0.20 0.00")]
    [InlineData("ClipStation", "Second First wait", "Line/Ball at", "0.00 0.20 0.00")]
    [InlineData("ClipStation", "Third wait", "Line/Ball at", "0.00 0.30 0.00")]
    [InlineData("SpawnStation", "First", "Balls children", "3")]
    [InlineData("SpawnStation", "First Second", "Balls children", "7")]
    [InlineData("SpawnStation", "First Second First", "Things children", "2")]
    [InlineData("SpawnStation", "Second Third", "Balls children", "0")]
    [InlineData("SharedTextStation", "First", "Result text", "24.55")]
    [InlineData("SharedTextStation", "Second", "Result text", "滴定终点")]
    [InlineData("SharedTextStation", "Second First", "Shared text", "24.546")]
    [InlineData("CardStation", "First", "Rows children", "3")]
    [InlineData("CardStation", "First", "Title text", "齿轮失效")]
    [InlineData("CardStation", "First Second First", "Rows children", "3")]
    [InlineData("PageStation", "First Second wait", "List children", "1")]
    [InlineData("PageStation", "First Second wait", "FolderList/a/Text text", "说明")]
    [InlineData("PageStation", "First Second wait", "Read text", "滴定终点")]
    [InlineData("PageStation", "First Third wait", "Result text", "滴定终点")]
    [InlineData("PageStation", "First Third wait", "FromFolder text", "说明")]
    [InlineData("PageStation", "First Third wait", "LastLine text", "滴定终点")]
    [InlineData("WallStation", "First", "One picture", "titration-curve.png")]
    [InlineData("WallStation", "First Third", "One picture", "")]
    [InlineData("WallStation", "Second", "Wall/First picture", "照片_1.png")]
    [InlineData("WallStation", "Second", "Feed/First picture", "mark.png")]
    [InlineData("DataStringStation", "First", "Result text", "0.85")]
    [InlineData("DataStringStation", "First Second", "Result text", "1.27")]
    [InlineData("FollowStation", "First wait", "Ball at", "0.40 0.96 0.00")]
    [InlineData("FollowStation", "First wait", "Cone at", "0.40 1.10 0.00")]
    [InlineData("FollowStation", "Second", "Cone seen", "False")]
    [InlineData("FollowStation", "First wait Second Third", "Cone at", "0.05 1.10 0.00")]
    public void ThingsShowTheValueThemselves(string station, string done, string what, string looks)
    {
        Work(station, done);
        // Files come when they come.
        if (station is "PageStation" or "WallStation") Until(() => Look(what) == looks);
        Assert.Equal(looks, Look(what));
        Assert.Empty(Errors);
    }

    private string Look(string what)
    {
        if (Station.Find(what.Split(' ')[0]) is not { } thing) return "";
        string Numbers(Vector3 vector) => string.Create(CultureInfo.InvariantCulture, $"{vector.X:F2} {vector.Y:F2} {vector.Z:F2}").Replace("-0.00", "0.00");
        return what.Split(' ')[1] switch
        {
            "at" => Numbers(thing.LocalPosition),
            "turn" => Numbers(thing.LocalEuler),
            "size" => Numbers(thing.LocalScale),
            "children" => thing.ChildCount.ToString(),
            "colour" => thing.Get<Renderer>()!.SharedMaterial.Color.A.ToString("F2", CultureInfo.InvariantCulture),
            "picture" => thing.Get<Renderer>()!.SharedMaterial.MainTexture?.Name ?? "",
            "seen" => thing.Get<Renderer>()!.Enabled.ToString(),
            _ => thing.Get<SceneText>()!.Text,
        };
    }

    private void Work(string station, string done)
    {
        Open("bridge/" + station);
        foreach (var each in done.Split(' '))
        {
            if (each != "wait")
            {
                Click(each);
                continue;
            }
            Seconds(1.2);
        }
        Frames(3);
    }

    [Theory]
    [InlineData("valve", "value", 0.25f, true)]
    [InlineData("valve", "value", 0.1f, false)]
    [InlineData("valve", "valve", 0, true)]
    [InlineData("", "", 0, true)]
    [InlineData("valve", "", 1, true)]
    public void ATextMayDifferByAsMuchAsTheAuthorAllows(string key, string text, float tolerance, bool matches)
    {
        var fired = false;
        var entry = new DicStringEvent { dicKey = key, tolerance = tolerance };
        entry.targetEvent.Add(() => fired = true);
        new SceneObject().Add<DispStringToDicStringEvent>(made => made.stringToEventsDictionary = [null, entry]).Show(text);
        Assert.Equal(matches, fired);
    }

    [Fact]
    public void ANumberIsDrawnFromTheWholeRangeAndAWrongRangeComparesNothing()
    {
        var display = new SceneObject("抽奖").Add<DispIntToRightWrongEvent>(made => (made.rightIntsAreaStart, made.rightIntsAreaEnd) = (3, 5));
        var drawn = new HashSet<int>();
        for (var i = 0; i < 300; i++)
        {
            display.Reset();
            drawn.Add(display.CurrentTargetInt);
        }
        Assert.Equal([3, 4, 5], drawn.Order());
        var answers = 0;
        display.eventOfEqualTarget.Add(() => answers++);
        display.eventOfNotEqualTarget.Add(() => answers++);
        display.rightIntsAreaEnd = 1;
        display.Reset();
        display.Show(3);
        Assert.Equal(0, answers);
        Assert.Contains(LogLines, line => line.Text.Contains("抽奖 的 DispIntToRightWrongEvent 范围无效：rightIntsAreaEnd 必须 ≥ rightIntsAreaStart（当前 3 ~ 1）"));
    }

    [Fact]
    public void AtOnceMeansBeforeShowReturnsAndSwitchingOffCancels()
    {
        var fired = "";
        var display = new SceneObject().Add<DispFloatToDelayEvent>();
        display.startingEvent.Add(() => fired += "(");
        display.drivingEvent.Add(() => fired += "!");
        display.endedEvent.Add(() => fired += ")");
        display.Show(0);
        Assert.Equal("(!)", fired);
        display.Show();
        display.Enabled = false;
        Seconds(1.5);
        Assert.Equal("(!)(", fired);
        display.Show();
        Assert.Equal("(!)(()", fired);
    }
}
