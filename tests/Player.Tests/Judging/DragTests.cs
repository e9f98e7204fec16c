using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;
using Player.Tests.Controllers;

namespace Player.Tests.Judging;

/// <summary>One life of a drag, whatever it moves and whoever judges it.</summary>
public sealed class DragTests : DesktopTest
{
    private readonly Actor thing = Cube().Add<Actor>();
    private readonly SceneEvent started = new(), ended = new();
    private readonly List<string> told = [];
    private readonly Drag drag;

    public DragTests()
    {
        drag = new(thing);
        started.Add(() => told.Add("start"));
        ended.Add(() => told.Add("end"));
    }

    private bool Press(Hand hand, bool mayDrag = true, bool needsTurn = true) => drag.Press(hand, _ => mayDrag, started, ended, needsTurn);

    private string Told => string.Join(' ', told);

    [Fact]
    public void OnlyTheHandThatPressedEndsIt()
    {
        var other = new SceneObject("Other").Add<MouseHand>();
        Assert.True(Press(Hand));
        Assert.False(thing.IsActive());
        Assert.False(Press(other));
        drag.End(other);
        Assert.Equal((true, false, DraggableStage.IsDragging, "start"), (drag.IsBy(Hand), drag.IsBy(other), drag.Stage, Told));
        drag.Drop();
        drag.End(Hand);
        Assert.Equal((true, DraggableStage.Done, "start end"), (thing.IsActive(), drag.Stage, Told));
        Assert.True(Press(other));
    }

    /// <summary>In space there is no panel beside the pointer.</summary>
    [Fact]
    public void TheValueStandsWhereTheHandNamesThings()
    {
        var name = new SceneObject("Name") { Active = false };
        var text = name.Add<SceneText>();
        Hand.hitInfoTextTran = name;
        Press(Hand);
        drag.Value = "开度 30%";
        Assert.Equal((true, "开度 30%"), (name.Active, text.Text));
        drag.Lose();
        Assert.Equal((false, "start end"), (name.Active, Told));
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 3)]
    public void WhatIsGivenUpIsFreeAndItsReleaseCountsForNothing(bool home, float at)
    {
        Press(Hand);
        thing.Owner.Position = new(3, 0, 0);
        drag.GiveUp(home);
        Assert.Equal((at, false, true, "start end"), (thing.Owner.Position.X, drag.IsBy(Hand), thing.IsActive(), Told));
        drag.End(Hand);
        Assert.Equal("start end", Told);
    }

    [Theory]
    [InlineData(true, "")]
    [InlineData(false, "start end")]
    public void ARefusedPressMovesNothing(bool needsTurn, string heard)
    {
        Assert.False(Press(Hand, mayDrag: false, needsTurn));
        Assert.Equal((false, true), (drag.IsBy(Hand), thing.IsActive()));
        drag.End(Hand);
        Assert.Equal(heard, Told);
    }

    [Fact]
    public void WhoHidesTheThingWhenItIsPressedEndsTheDrag()
    {
        started.Add(() => drag.GiveUp(home: true));
        Assert.False(Press(Hand));
        Assert.Equal((true, "start end"), (thing.IsActive(), Told));
    }
}
