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
    public void LampsShowWhatAValueLeadsTo(string station, string done, string lit)
    {
        Open("bridge/" + station);
        foreach (var each in done.Split(' '))
        {
            if (each == "wait") Seconds(1.2);
            else Click(each);
        }
        Frames(3);
        Assert.Equal(lit, string.Join(' ', new[] { "Left", "Middle", "Right" }.Where(name => Station.Find(name) is { Active: true })));
        Assert.Empty(Errors);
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
