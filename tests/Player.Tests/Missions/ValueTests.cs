using Engine.Animation;
using Engine.Content;
using Engine.Scenes;
using Engine.Tests.Content;
using Player.Controllers;
using Player.Judging;
using Player.Missions;

namespace Player.Tests.Missions;

public sealed class ValueTests : PlayerTest
{
    private static readonly Dictionary<string, Func<CommonDatum>> Kinds = new()
    {
        ["float of 1.5, 2.5"] = () => Make<CommonFloatDatum>(datum => datum.rightValues = [1.5f, 2.5f]),
        ["float of 0.25"] = () => Make<CommonFloatDatum>(datum => datum.rightValues = [0.25f]),
        ["float from 0.12 to 0.13"] = () => Make<CommonFloatDatum>(datum => datum.rightInterval = new(0.12f, 0.13f)),
        ["exact float of 0.25"] = () => Make<CommonFloatDatum>(datum => (datum.rightValues, datum.decimalPlacesCount) = ([0.25f], -1)),
        ["int from 3 to 5"] = () => Make<CommonIntDatum>(datum => datum.rightInterval = new(3, 5)),
        ["int of 7"] = () => Make<CommonIntDatum>(datum => datum.rightValues = [7]),
        ["bool"] = () => Make<CommonBoolDatum>(_ => { }),
        ["text"] = () => Make<CommonStringDatum>(_ => { }),
        ["text of NaOH"] = () => Make<CommonStringDatum>(datum => datum.rightValues = ["NaOH"]),
    };

    private static T Make<T>(Action<T> change) where T : CommonDatum, new() => new SceneObject("Value").Add<T>(datum =>
    {
        (datum.showName, datum.unit) = ("读数", "mL");
        change(datum);
    });

    [Theory]
    [InlineData("float of 1.5, 2.5", "1.46", "1.5mL", true, "1.5mL 或 2.5mL")]
    [InlineData("float of 1.5, 2.5", "1.44", "1.4mL", false, "1.5mL 或 2.5mL")]
    [InlineData("float of 0.25", "0.25", "0.2mL", true, "0.25mL")]
    [InlineData("exact float of 0.25", "0.25", "0.25mL", true, "0.25mL")]
    [InlineData("float from 0.12 to 0.13", "a lot", "0mL", false, "0.12mL - 0.13mL")]
    [InlineData("int from 3 to 5", "5", "5mL", true, "3mL - 5mL")]
    [InlineData("int from 3 to 5", "6", "6mL", false, "3mL - 5mL")]
    [InlineData("int of 7", "7.0", "0mL", false, "7mL")]
    [InlineData("bool", "TRUE", "TruemL", true, "TruemL")]
    [InlineData("bool", "yes", "FalsemL", false, "TruemL")]
    [InlineData("text", "anything", "anythingmL", true, "未设置")]
    [InlineData("text of NaOH", "naoh", "naohmL", false, "NaOHmL")]
    public void ValuesAreReadComparedAndNoted(string kind, string text, string shown, bool right, string rightText)
    {
        var datum = Kinds[kind]();
        datum.SetValue(text);
        Assert.Equal((shown, right, rightText), (datum.GetValueString(), datum.IsRight(), datum.GetRightValueString()));
        for (var i = 0; i < 20; i++)
        {
            datum.SetRightValue();
            Assert.True(datum.IsRight(), datum.GetValueString());
        }
        Assert.StartsWith($"读数被操作为：{text} mL；被系统自动设置为：{rightText} mL；", datum.OperationRecord);
    }

    [Fact]
    public void AMissionKnowsItsValuesByIdOrByTheirObject()
    {
        using var folder = new ContentFolder();
        var source = folder.Source(("bundle.xml", "<Bundle><Asset path=\"Lab.xml\" /></Bundle>"), ("Lab.xml", """
            <Object name="Lab">
              <CommonMissionSrc />
              <Object name="volume"> <CommonFloatDatum id="v1" /> </Object>
              <Object name="drops"> <CommonIntDatum /> </Object>
              <Object name="again"> <CommonIntDatum id="v1" /> </Object>
            </Object>
            """));
        using var bundle = Bundle.OpenFolder(source.Name)!;
        var mission = bundle.Load<SceneObject>("Lab.xml")!.Copy().Get<CommonMissionSrc>()!;
        Assert.Equal(("again", "drops", 3), (mission.FindDatum("v1")!.Owner.Name, mission.FindDatum("drops")!.Owner.Name, mission.commonDatumsList.Count));
        Assert.Null(mission.FindDatum("volume"));
    }

    [Theory]
    [InlineData(DistributionType.Linear, 0, 10, 20, 3)]
    [InlineData(DistributionType.Logarrithmic, 1, 100, 10, 1.5)]
    [InlineData(DistributionType.Logarrithmic, 0, 10, 5, 1)]
    [InlineData(DistributionType.Linear, 5, 5, 5, 1)]
    public void ThingsGrowWithAValue(DistributionType distribution, float from, float to, float value, float size)
    {
        var datum = Make<CommonFloatDatum>(_ => { });
        var drive = new SceneObject("Lamp").Add<CommonDatumDriveScale>(made =>
            (made.myDatum, made.refAxis, made.distributionType, made.datumMinMax, made.targetMinMax) = (datum, AxisType.Y, distribution, new(from, to), new(1, 2)));
        datum.SetFloatValue(value);
        Frames();
        Assert.Equal(new(1, size, 1), drive.Owner.LocalScale);
    }

    [Fact]
    public void StatesAreLeftAndEnteredAsTheNumberSays()
    {
        var told = "";
        var datum = Make<CommonIntDatum>(_ => { });
        new SceneObject("Meter").Add<CommonIntDriveStatus>(drive =>
        {
            (drive.myDatum, drive.drivingAnyTime) = (datum, true);
            for (var i = 0; i < 3; i++)
            {
                var (place, status) = (i, new EventStatus());
                status.enterStatusEvent.Add(() => told += $"+{place}");
                status.exitStatusEvent.Add(() => told += $"-{place}");
                drive.eventStatuses.Add(status);
            }
        });
        foreach (var value in new[] { 0, 2, 1, 5 })
        {
            datum.SetIntValue(value);
            Frames(3);
        }
        Assert.Equal("+0-0+2-2+1-1", told);
    }

    /// <summary>It tells its value ten times a second. The report of a lesson had hundreds of pages.</summary>
    [Fact]
    public void WhatADeviceTellsIsOneOperation()
    {
        var datum = Make<CommonFloatDatum>(made => (made.showName, made.unit) = ("开度", "%"));
        var board = new SceneObject("Board").Add<Player.Bridge.FwvStringToFloat>();
        board.drivingEventByOut.Wire(new(datum, nameof(datum.SetFloatValue)));
        datum.SetFloatValue(5);
        foreach (var told in (string[])["10", "10", "20"]) board.StartTransData(told);
        datum.SetFloatValue(30);
        board.StartTransData("40");
        // Whoever switches something on and later off has done two things.
        for (var i = 0; i < 3; i++)
        {
            Seconds(1);
            board.StartTransData("40");
        }
        board.StartTransData("50");
        Assert.Equal("开度被操作为：5 %；开度被操作为：20 %；开度被操作为：30 %；开度被操作为：40 %；开度被操作为：50 %；", datum.OperationRecord);
    }

    /// <summary>Whatever else moves the thing, it stands as the value says.</summary>
    [Theory]
    [InlineData(true, 1.5f)]
    [InlineData(false, 7)]
    public void ADriveHoldsItsThing(bool always, float size)
    {
        var datum = Make<CommonFloatDatum>(made => made.value = 5);
        var drive = new SceneObject("Lamp").Add<CommonDatumDriveScale>(made =>
            (made.myDatum, made.datumMinMax, made.targetMinMax, made.drivingAnyTime) = (datum, new(0, 10), new(1, 2), always));
        Frames();
        drive.Owner.LocalScale = new(7, 1, 1);
        Frames();
        Assert.Equal(size, drive.Owner.LocalScale.X);
    }

    [Fact]
    public void AStateIsEnteredAgainWhenTheSceneSaysSo()
    {
        var (entered, status) = (0, new EventStatus());
        status.enterStatusEvent.Add(() => entered++);
        var drive = new SceneObject("Meter").Add<CommonIntDriveStatus>(made => (made.myDatum, made.eventStatuses) = (Make<CommonIntDatum>(_ => { }), [status]));
        drive.DriveStatus();
        drive.DriveStatus();
        drive.drivingAnyTime = true;
        Frames(3);
        Assert.Equal(2, entered);
    }

    /// <summary>A value holds an animation where it says; what the scene plays after that runs.</summary>
    [Fact]
    public void WhatTheScenePlaysAfterAValueRuns()
    {
        var datum = Make<CommonFloatDatum>(made => made.value = 5);
        AnimatorState Clip(string name) => new() { Name = name, Clip = new() { Name = name, Length = 1 } };
        var animator = new SceneObject("Valve").Add<Animator>(made => made.layers.Add(new() { States = { Clip("Turn"), Clip("Open") }, AnyState = { new() { To = "Open", When = "open" } } }));
        animator.Owner.Add<CommonFloatDriveAnimator>(made => (made.target, made.myDatum, made.datumStartEnd, made.drivingAnyTime) = (animator, datum, new(0, 10), true));
        Frames(5);
        Assert.Equal(("Turn", 0.5f), (animator.CurrentState()!.Name, animator.NormalizedTime()));
        animator.SetTrigger("open");
        Seconds(0.5);
        Assert.Equal("Open", animator.CurrentState()!.Name);
        Assert.InRange(animator.NormalizedTime(), 0.3f, 0.6f);
    }
}
