using Player.Controllers;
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
}
