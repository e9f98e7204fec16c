using System.Numerics;
using Engine.Base;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.TaskFlow;

public enum GrabableStage { Initial, InScene, IsGrabbing, PlacingTarget }

/// <summary>
/// A tool that a click picks up, that goes with the pointer, and that a second click puts onto one of its places. Then it
/// stays there, goes back, or returns to the hand for the next place.
/// </summary>
public class GrabbableTrigger : OperableTrigger
{
    private const float SizeInHand = 0.04f;

    /// <summary>Only ever what an author begins with; the same as not being held.</summary>
    [Authored] public GrabableStage myGrabStage { get; private set; }
    public List<GrabbableTriggerTargetPlace> targetPlaces = [];

    /// <summary>Set to true when the tool is in its place.</summary>
    public TaskDatum? myTaskDatum;

    /// <summary>What becomes of the tool when the scene has answered.</summary>
    public GrabableStage grabStatusAfterWorking;

    /// <summary>The layer of the tool when it was put down for the learner.</summary>
    public int oriLayerNum;

    /// <summary>How much larger or smaller it is in the hand.</summary>
    public float grabScaleRatio = 1;

    private float grabbingScaleFactor = 1, toldAt = float.NegativeInfinity;
    private bool funcDownAtMe, justTaken;

    public Hand? curHand { get; private set; }

    private bool IsFree => myGrabStage is GrabableStage.Initial or GrabableStage.InScene;

    public void ChangeTargetPlaces(SceneObject root) => targetPlaces = root.GetAllBelow<GrabbableTriggerTargetPlace>(inactiveToo: true);

    public GrabbableTriggerTargetPlace? JudgeTargetCanAttach(Collider? collider) => TargetPlace.Of(targetPlaces, collider);

    public int JudgeTargetHaveNotBeenTriggered() => TargetPlace.FirstFree(targetPlaces);

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        funcDownAtMe = true;
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!funcDownAtMe || !hand.ReleasedOnPressed) return;
        funcDownAtMe = false;
        if (!IsInTargetStep())
        {
            TipsWinManager.Tell("该步骤不需要抓取该部件", seconds: 3);
            SoundManager.TellMistake();
        }
        else if (IsFree) GrabMe(hand);
    }

    /// <summary>The tool appears in the learner's hand.</summary>
    public override void ShowBody()
    {
        base.ShowBody();
        if (IsFree && CtrllerManager.TryGetRig(out var rig) && rig.mainHand != null) GrabMe(rig.mainHand);
    }

    public override void ShowHint(float duration)
    {
        base.ShowHint(duration);
        TargetPlace.Highlight(targetPlaces, duration);
    }

    public override void HideHint()
    {
        base.HideHint();
        TargetPlace.HideHighlights(targetPlaces);
    }

    public void GrabMe(Hand hand)
    {
        Log.Info("拿起工具", this);
        (curHand, myGrabStage, justTaken) = (hand, GrabableStage.IsGrabbing, true);
        IgnoreCols();
        if (IsFlat(hand)) grabbingScaleFactor = Owner.LocalScale.X * CtrllerUtility.GetScaleFactorInBounds(Owner, SizeInHand);
        else hand.AlignGameObjectAheadOfHand(Owner, 0.25f, 0.025f, null);
        if (IsFlat(hand)) FollowingHand();
    }

    /// <summary>The tool goes back where it came from.</summary>
    public void UngrabMe()
    {
        BackToOri(false);
        (curHand, myGrabStage) = (null, GrabableStage.Initial);
        Log.Info("工具回到原位", this);
    }

    public void FollowingHand()
    {
        if (curHand == null) return;
        // A place that it was shown at had taken it from the hand.
        var root = curHand.myRayRootTran == null ? curHand.Owner : curHand.myRayRootTran;
        if (IsFlat(curHand) && Owner.Parent != root) Owner.Parent = root;
        curHand.Grabing(Owner, grabbingScaleFactor * grabScaleRatio, 0.01f, 0.2f);
    }

    /// <summary>Puts the tool onto a place, which finishes the step.</summary>
    public virtual void WorkAtTarget(GrabbableTriggerTargetPlace place)
    {
        ActiveCols();
        Put(place);
        ExecuteTrigger(curHand);
        Log.Info("已放置", this);
    }

    protected override void OnUpdate()
    {
        if (myGrabStage == GrabableStage.PlacingTarget)
        {
            if (!triggerIsExecuting && ResponseBehaviourHaveFinished) GoOn();
        }
        else if (myGrabStage == GrabableStage.IsGrabbing)
        {
            if (curHand == null) UngrabMe();
            else if (justTaken) justTaken = false;
            else Carry(curHand);
        }
    }

    protected override void OnExecuteTrigger()
    {
        if (myTaskDatum != null) myTaskDatum.SetValue(myGrabStage == GrabableStage.PlacingTarget ? "true" : "false");
    }

    protected override void OnAutoExecute()
    {
        var index = JudgeTargetHaveNotBeenTriggered();
        if (index < 0) return;
        foreach (var part in Owner.GetAllBelow<Collider>(inactiveToo: true)) part.Owner.Layer = oriLayerNum;
        Put(targetPlaces[index]);
        if (myTaskDatum != null) myTaskDatum.SetRightValue();
    }

    /// <summary>The scene has answered.</summary>
    private void GoOn()
    {
        if (grabStatusAfterWorking == GrabableStage.IsGrabbing && curHand != null && JudgeTargetHaveNotBeenTriggered() >= 0) GrabMe(curHand);
        else if (grabStatusAfterWorking != GrabableStage.PlacingTarget) UngrabMe();
        else if (Owner.LocalPosition != oriPos || Owner.Parent != oriParent) SetCurPoseToOriPose();
    }

    private void Carry(Hand hand)
    {
        var place = hand.hittingObj ? JudgeTargetCanAttach(hand.HitInfo.Collider) : null;
        var clicked = hand.IsFuncButtonUp() && !hand.IsDraggingView;
        if (hand.IsMenuButtonUp() || clicked && targetPlaces.Count == 0) UngrabMe();
        else if (place == null || place.hasBeenTriggered) FollowingHand();
        else if (!IsInTargetStep()) Refuse();
        else if (clicked) WorkAtTarget(place);
        else Show(place);
    }

    private void Refuse()
    {
        FollowingHand();
        // Once in a while: the hand may stay over the place.
        if (Time.Now - toldAt < 3) return;
        toldAt = Time.Now;
        TipsWinManager.Tell("该步骤不需要拖动该部件", seconds: 3);
        SoundManager.TellMistake();
    }

    private void Put(GrabbableTriggerTargetPlace place)
    {
        Show(place);
        if (place.setParentAfterPlacing) Owner.Parent = place.Pose;
        (place.hasBeenTriggered, myGrabStage) = (true, GrabableStage.PlacingTarget);
    }

    /// <summary>As it would lie there.</summary>
    private void Show(GrabbableTriggerTargetPlace place)
    {
        Owner.Parent = oriParent;
        Owner.LocalScale = oriScale;
        Owner.SetPose(place.Owner.Position, place.Owner.Rotation);
    }

    private static bool IsFlat(Hand hand) => hand.MyCtrller != null && hand.MyCtrller.Device.IsFlat;
}

/// <summary>Where a tool can be put. It takes one.</summary>
public sealed class GrabbableTriggerTargetPlace : TargetPlace
{
    public GrabbableTrigger? CurWorkingGrabTrigger { get; private set; }

    /// <summary>For scenes that put a tool there themselves.</summary>
    public void WorkAtThePlace(GrabbableTrigger trigger) => (CurWorkingGrabTrigger, hasBeenTriggered) = (trigger, true);

    /// <summary>The place is free again, whatever lies there.</summary>
    public void ReleaseMyPlace() => (CurWorkingGrabTrigger, hasBeenTriggered) = (null, false);
}
