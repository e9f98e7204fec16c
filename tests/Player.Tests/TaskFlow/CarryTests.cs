using System.Numerics;
using Engine.Input;
using Player.Controllers;
using Player.Core;
using Player.Judging;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>A tool that is picked up with a click and carried.</summary>
public sealed class CarryTests : TaskStationTest
{
    [Fact]
    public void OneToolWorksAtTwoPlaces()
    {
        var mission = OpenTask("CarryStation");
        var stamp = Part<GrabbableTrigger>("Stamp");
        var home = stamp.Owner.Position;
        Click("Stamp");
        Assert.Equal((GrabableStage.IsGrabbing, Hand), (stamp.myGrabStage, stamp.curHand));
        // Carried, it is as small as a thing in the hand.
        Assert.Equal(0.04f, CtrllerUtility.GetBounds(stamp.Owner).Size.Length(), 0.01f);
        Click("Left");
        Assert.Equal((GrabableStage.PlacingTarget, Part<GrabbableTriggerTargetPlace>("Left").Owner.Position), (stamp.myGrabStage, stamp.Owner.Position));
        Seconds(0.7);
        Assert.Equal(("50 -0", GrabableStage.IsGrabbing), (Points(mission), stamp.myGrabStage));
        // Where it has worked there is nothing left to do.
        Click("Left");
        Seconds(0.7);
        Assert.Equal(("50 -0", GrabableStage.IsGrabbing), (Points(mission), stamp.myGrabStage));
        Click("Right");
        Seconds(0.7);
        // No place is left, so it goes home.
        Assert.Equal(("50 50", GrabableStage.Initial, home, "True"), (Points(mission), stamp.myGrabStage, stamp.Owner.Position, mission.taskDatasList[0].GetValueString()));
        Click("Stamp");
        Assert.Equal(GrabableStage.Initial, stamp.myGrabStage);
        Assert.Empty(Errors);
    }

    [Fact]
    public void TheOtherButtonPutsItBackAndItCanBeDoneForTheLearner()
    {
        var mission = OpenTask("CarryStation");
        var stamp = Part<GrabbableTrigger>("Stamp");
        var home = stamp.Owner.Position;
        Click("Stamp");
        Press(1);
        Assert.Equal((GrabableStage.Initial, home), (stamp.myGrabStage, stamp.Owner.Position));
        mission.CurStep()!.AutoExecute();
        Seconds(0.7);
        Assert.Equal(("0 -0", true), (Points(mission), Part<GrabbableTriggerTargetPlace>("Left").hasBeenTriggered));
    }

    /// <summary>Whoever is quick clicks the next tool while the scene still answers: he must not go and look for another one.</summary>
    [Theory]
    [InlineData(false, "该步骤不需要抓取该部件")]
    [InlineData(true, "")]
    public void AToolThatIsClickedEarlyIsNotCalledWrong(bool answers, string told)
    {
        OpenTask("CarryStation");
        var ink = Part<GrabbableTrigger>("Stamp").Owner.Copy(Station);
        (ink.Name, ink.Position) = ("Ink", ink.Position + new Vector3(0, 0, 0.25f));
        Frames(2);
        if (answers)
        {
            Part<ResponseBehaviour>("Stamp").behaviourTime = 5;
            Click("Stamp");
            Click("Left");
        }
        TipsWinManager.Instance!.tipsString = "";
        Click("Ink");
        Assert.Equal((told, GrabableStage.Initial), (TipsWinManager.Instance.tipsString, ink.Get<GrabbableTrigger>()!.myGrabStage));
    }

    /// <summary>Other things are dragged to where they belong: he would see only his view turn. Once he knows, he means to look round.</summary>
    [Fact]
    public void WhoeverDragsHisFirstToolIsToldToClickIt()
    {
        OpenTask("CarryStation");
        foreach (var told in new[] { "点击工具就能拿起，不用拖动", "" })
        {
            TipsWinManager.Instance!.tipsString = "";
            var look = View.Owner.Forward;
            Assert.True(Reach(Part<GrabbableTrigger>("Stamp")));
            var at = Mouse.Position;
            ScriptedInput.Press();
            Frames(2);
            ScriptedInput.Move(at.X + 60, at.Y);
            Frames(2);
            ScriptedInput.Release();
            Frames(2);
            Assert.Equal((told, told.Length > 0), (TipsWinManager.Instance.tipsString, look == View.Owner.Forward));
        }
    }

    [Fact]
    public void LookingRoundAndWindowsLeaveTheToolInTheHand()
    {
        OpenTask("CarryStation");
        var stamp = Part<GrabbableTrigger>("Stamp");
        Click("Stamp");
        foreach (var button in new[] { 0, 1 })
        {
            Drag(new(-300, -300), new(-250, -290), button);
            Assert.Equal(GrabableStage.IsGrabbing, stamp.myGrabStage);
        }
        // A window goes when it is clicked, and the place is behind it.
        Assert.True(Reach(Part<GrabbableTriggerTargetPlace>("Left")));
        var window = Panel(-500, -500, 1000, 1000);
        foreach (var button in new[] { 0, 1 })
        {
            window.Active = true;
            Frames(2);
            ScriptedInput.Press(button);
            Frames(2);
            window.Active = false;
            Frames();
            ScriptedInput.Release(button);
            Frames(2);
            Assert.Equal(GrabableStage.IsGrabbing, stamp.myGrabStage);
        }
    }

    /// <param name="shown">It was just being shown at a place.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ALessonThatIsLeftTakesItsToolsAlong(bool shown)
    {
        var mission = OpenTask("CarryStation");
        var stamp = Part<GrabbableTrigger>("Stamp");
        var home = stamp.Owner.Position;
        Click("Stamp");
        if (shown) Assert.True(Reach(Part<GrabbableTriggerTargetPlace>("Left")));
        mission.Owner.Aside = true;
        Frames(2);
        Assert.Equal((GrabableStage.Initial, false), (stamp.myGrabStage, stamp.Owner.ActiveInHierarchy));
        mission.Owner.Aside = false;
        Frames(2);
        Assert.Equal((home, null), (stamp.Owner.Position, stamp.curHand));
        Click("Stamp");
        mission.Owner.Destroy();
        Frames(3);
        Assert.True(stamp == null);
        Assert.Empty(Errors);
    }

    [Fact]
    public void OnAScaledPlaceAToolIsScaledWithIt()
    {
        OpenTask("CarryStation");
        var (stamp, place) = (Part<GrabbableTrigger>("Stamp"), Part<GrabbableTriggerTargetPlace>("Left"));
        (place.setParentAfterPlacing, place.Owner.LocalScale) = (true, new(0.5f));
        Click("Stamp");
        Click("Left");
        Assert.Equal((place.Owner, new Vector3(0.5f), place.Owner.Position), (stamp.Owner.Parent, stamp.Owner.WorldScale, stamp.Owner.Position));
    }
}
