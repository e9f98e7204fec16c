using Engine.Base;
using Player.Controllers;

namespace Player.Judging;

public enum GrabableStage { Initial, InScene, IsGrabbing, PlacingTarget }

/// <summary>One tool in the hand: picked up with a click, carried, put onto a place, and sent home or back into the hand.</summary>
public sealed class ToolInHand(Actor tool)
{
    private const float SizeInHand = 0.04f;

    private float factor = 1;
    private bool justTaken;

    public GrabableStage Stage { get; set; }
    public Hand? Hand { get; private set; }

    /// <summary>Whether it waits to be picked up.</summary>
    public bool IsFree => Stage is GrabableStage.Initial or GrabableStage.InScene;

    /// <param name="scale">How much larger or smaller it is in the hand.</param>
    public void Take(Hand hand, float scale = 1)
    {
        Log.Info("拿起工具", tool);
        (Hand, Stage, justTaken) = (hand, GrabableStage.IsGrabbing, true);
        tool.SetColliderActive(false);
        if (!IsFlat(hand))
        {
            hand.AlignGameObjectAheadOfHand(tool.Owner, 0.25f, 0.025f, null);
            return;
        }
        factor = tool.Owner.LocalScale.X * CtrllerUtility.GetScaleFactorInBounds(tool.Owner, SizeInHand);
        Follow(scale);
    }

    public void SendHome()
    {
        tool.BackToOri(false);
        (Hand, Stage) = (null, GrabableStage.Initial);
        Log.Info("工具回到原位", tool);
    }

    public void Follow(float scale = 1)
    {
        if (Hand == null) return;
        // A place that it was shown at had taken it from the hand.
        var root = Hand.myRayRootTran == null ? Hand.Owner : Hand.myRayRootTran;
        if (IsFlat(Hand) && tool.Owner.Parent != root) tool.Owner.Parent = root;
        Hand.Grabing(tool.Owner, factor * scale, 0.01f, 0.2f);
    }

    /// <summary>
    /// Whether the hand can do something with the tool in this frame. The release that picked it up does nothing; the other
    /// button, and a click if there is no place for it, send it home.
    /// </summary>
    /// <param name="clicked">The learner wants to put it where he points.</param>
    public bool IsCarried(bool hasPlaces, out bool clicked)
    {
        clicked = false;
        if (Stage != GrabableStage.IsGrabbing) return false;
        if (Hand != null)
        {
            if (justTaken) return justTaken = false;
            clicked = Hand.IsFuncButtonUp() && !Hand.IsDraggingView;
            if (!Hand.IsMenuButtonUp() && (hasPlaces || !clicked)) return true;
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
        if (place.setParentAfterPlacing) tool.Owner.Parent = place.Pose;
        (place.hasBeenTriggered, Stage) = (true, GrabableStage.PlacingTarget);
    }

    /// <summary>The scene has answered: the tool stays, goes home, or returns to the hand for the next place.</summary>
    public void GoOn(GrabableStage wanted, IReadOnlyList<TargetPlace?> places, float scale = 1)
    {
        if (wanted == GrabableStage.IsGrabbing && Hand != null && Places.FirstFree(places) >= 0) Take(Hand, scale);
        else if (wanted != GrabableStage.PlacingTarget) SendHome();
        else if (tool.Owner.LocalPosition != tool.oriPos || tool.Owner.Parent != tool.oriParent) tool.SetCurPoseToOriPose();
    }

    private static bool IsFlat(Hand hand) => hand.MyCtrller != null && hand.MyCtrller.Device.IsFlat;
}
