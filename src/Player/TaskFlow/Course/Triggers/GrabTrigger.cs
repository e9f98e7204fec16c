using Engine.Base;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow.Course;

/// <summary>Where a tool is: at its place, in the hand, or at work.</summary>
public enum GrabStage { Initial, InScene, IsGrabbing, Working }

/// <summary>A tool that a click picks up, that goes with the pointer, and that a second click puts to work at one of its places.</summary>
public sealed class GrabTrigger : OpTrigger
{
    public GrabTriggerTargetPlace[] targetPlaces = [];

    /// <summary>What becomes of the tool after its work.</summary>
    public GrabStage grabStatusAfterWorking;

    private readonly ToolInHand tool;

    public GrabTrigger() => tool = new(this);

    [Authored] public GrabStage myGrabStage { get => (GrabStage)tool.Stage; private set => tool.Stage = (GrabableStage)value; }
    public Hand? curHand => tool.Hand;
    internal override IEnumerable<Actor?> ToClick => [this, .. targetPlaces];

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed && tool.IsFree) GrabMe(hand);
    }

    /// <summary>The tool appears in the learner's hand.</summary>
    public override void ShowBody()
    {
        base.ShowBody();
        if (tool.IsFree && CtrllerManager.TryGetRig(out var rig) && rig.mainHand != null) GrabMe(rig.mainHand);
    }

    public void GrabMe(Hand hand) => tool.Take(hand);

    /// <summary>The tool goes back to its place.</summary>
    public void UngrabMe() => tool.SendHome();

    public void FollowingHand() => tool.Follow();

    public GrabTriggerTargetPlace? JudgeTargetCanAttach(Collider? collider) => Places.Of(targetPlaces, collider);

    public int JudgeTargetHaveNotBeenTriggered() => Places.FirstFree(targetPlaces);

    public void WorkAtTarget(GrabTriggerTargetPlace place)
    {
        ActiveCols();
        tool.PutOn(place);
        ExecuteTrigger();
        Log.Info("手持物体工作中……", this);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        tool.LeaveHand();
    }

    protected override void OnUpdate()
    {
        if (myGrabStage == GrabStage.Working)
        {
            if (ResponseBehaviourHaveFinished) tool.GoOn((GrabableStage)grabStatusAfterWorking, targetPlaces);
        }
        else if (tool.IsCarried(targetPlaces.Length > 0, out var clicked))
        {
            tool.Follow();
            if (clicked) Apply(curHand!);
        }
    }

    private void Apply(Hand hand)
    {
        if (!hand.hittingObj || JudgeTargetCanAttach(hand.HitInfo.Collider) is not { } place) Log.Info("该物体不能作用在此处", this);
        else if (place.hasBeenTriggered) Log.Info("此处已经被处理过了", this);
        else if (!IsInTargetStep() || myTaskFlowSrc!.CurStep() is { IsAnswering: true }) Log.Info("这个环节不应该做此操作！通知步骤管理员进行当前步骤的扣分", this);
        else WorkAtTarget(place);
    }
}

/// <summary>Where a tool can be put to work. It takes one.</summary>
public sealed class GrabTriggerTargetPlace : TargetPlace
{
    public GrabTriggerTargetPlace() => setParentAfterPlacing = false;

    public GrabTrigger? CurWorkingGrabTrigger { get; private set; }

    /// <summary>For scenes that put a tool there themselves.</summary>
    public void WorkAtThePlace(GrabTrigger trigger) => (CurWorkingGrabTrigger, hasBeenTriggered) = (trigger, true);

    public void ReleaseMyPlace() => (CurWorkingGrabTrigger, hasBeenTriggered) = (null, false);
}
