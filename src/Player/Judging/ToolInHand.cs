using System.Numerics;
using Engine.Base;
using Player.Controllers;

namespace Player.Judging;

public enum GrabableStage { Initial, InScene, IsGrabbing, PlacingTarget }

/// <summary>One tool in the hand: picked up with a click, carried, put onto a place, and sent home or back into the hand.</summary>
public sealed class ToolInHand(Actor tool)
{
    /// <summary>Beside a pointer.</summary>
    private const float SizeInHand = 0.04f;

    private readonly CarryClicks clicks = new();
    private Vector3 sizeInHand;

    public GrabableStage Stage { get; set; }
    public Hand? Hand { get; private set; }

    /// <summary>Whether it waits to be picked up.</summary>
    public bool IsFree => Stage is GrabableStage.Initial or GrabableStage.InScene;

    /// <param name="scale">How much larger or smaller it is in the hand.</param>
    public void Take(Hand hand, float scale = 1)
    {
        Log.Info("拿起工具", tool);
        (Hand, Stage) = (hand, GrabableStage.IsGrabbing);
        tool.SetColliderActive(false);
        sizeInHand = InHand.Hang(tool.Owner, hand, SizeInHand);
        Follow(scale);
    }

    public void SendHome()
    {
        (Hand, Stage) = (null, GrabableStage.Initial);
        tool.BackToOri(false);
        Log.Info("工具回到原位", tool);
    }

    /// <summary>The learner has left the lesson: nothing of it hangs before the view elsewhere.</summary>
    public void LeaveHand()
    {
        if (Stage != GrabableStage.IsGrabbing) return;
        if (tool.HasLostHome) tool.Owner.Destroy();
        else if (tool.oriParent != null && tool.oriParent.IsHeld) SendHome();
    }

    public void Follow(float scale = 1)
    {
        if (Hand == null) return;
        // A place that it was shown at had taken it from the hand.
        tool.Owner.Parent = InHand.RootOf(Hand);
        var farther = InHand.Farther(Hand);
        tool.Owner.LocalScale = sizeInHand * scale;
        Hand.Grabing(tool.Owner, sizeInHand.X * scale * farther, 0.01f * farther, 0.2f * farther);
    }

    /// <summary>
    /// Whether the hand can do something with the tool in this frame. A click of the other button, and any click if there is no
    /// place for it, sends it home.
    /// </summary>
    /// <param name="clicked">The learner wants to put it where he points.</param>
    public bool IsCarried(bool hasPlaces, out bool clicked)
    {
        clicked = false;
        LeaveHand();
        if (Stage != GrabableStage.IsGrabbing || tool == null) return false;
        if (Hand != null)
        {
            (clicked, var dropped) = clicks.Follow(Hand);
            if (!dropped && (hasPlaces || !clicked)) return true;
        }
        SendHome();
        return false;
    }

    /// <summary>Shows the tool as it would lie there.</summary>
    public void ShowAt(TargetPlace place)
    {
        tool.Owner.Parent = tool.oriParent;
        tool.Owner.LocalScale = tool.oriScale;
        tool.Owner.SetPose(place.Owner.Position, place.Owner.Rotation);
    }

    public void PutOn(TargetPlace place)
    {
        ShowAt(place);
        // On a scaled place it is scaled, too.
        if (place.setParentAfterPlacing) (tool.Owner.Parent, tool.Owner.LocalScale) = (place.Pose, tool.oriScale);
        (place.hasBeenTriggered, Stage) = (true, GrabableStage.PlacingTarget);
    }

    /// <summary>The scene has answered: the tool stays, goes home, or returns to the hand for the next place.</summary>
    public void GoOn(GrabableStage wanted, IReadOnlyList<TargetPlace?> places, float scale = 1)
    {
        if (wanted == GrabableStage.IsGrabbing && Hand != null && Places.FirstFree(places) >= 0) Take(Hand, scale);
        else if (wanted != GrabableStage.PlacingTarget) SendHome();
        else if (tool.Owner.LocalPosition != tool.oriPos || tool.Owner.Parent != tool.oriParent) tool.SetCurPoseToOriPose();
    }
}
