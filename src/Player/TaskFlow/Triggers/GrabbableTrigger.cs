using Engine.Base;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>
/// A tool that a click picks up, that goes with the pointer, and that a second click puts onto one of its places. Then it
/// stays there, goes back, or returns to the hand for the next place.
/// </summary>
public class GrabbableTrigger : OperableTrigger
{
    private readonly ToolInHand tool;

    public GrabbableTrigger() => tool = new(this);

    /// <summary>Only ever what an author begins with; the same as not being held.</summary>
    [Authored] public GrabableStage myGrabStage { get => tool.Stage; private set => tool.Stage = value; }
    public List<GrabbableTriggerTargetPlace> targetPlaces = [];

    /// <summary>Set to true when the tool is in its place.</summary>
    public TaskDatum? myTaskDatum;

    /// <summary>What becomes of the tool when the scene has answered.</summary>
    public GrabableStage grabStatusAfterWorking;

    /// <summary>The layer of the tool when it was put down for the learner.</summary>
    public int oriLayerNum;

    /// <summary>How much larger or smaller it is in the hand.</summary>
    public float grabScaleRatio = 1;

    private double toldAt = float.NegativeInfinity;
    private bool funcDownAtMe;

    /// <summary>The learner has picked it up, or read how that is done.</summary>
    private bool isKnown;

    public Hand? curHand => tool.Hand;
    internal override IEnumerable<Actor?> ToClick => [this, .. targetPlaces];

    public void ChangeTargetPlaces(SceneObject root) => targetPlaces = root.GetAllBelow<GrabbableTriggerTargetPlace>(inactiveToo: true);

    public GrabbableTriggerTargetPlace? JudgeTargetCanAttach(Collider? collider) => Places.Of(targetPlaces, collider);

    public int JudgeTargetHaveNotBeenTriggered() => Places.FirstFree(targetPlaces);

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        funcDownAtMe = true;
        // Most else is dragged to where it belongs: whoever does so with his first tool would see only his view turn.
        pausingMouseRotViewWhenHolding = tool.IsFree && !IsEarly && !World.All<GrabbableTrigger>().Exists(static each => each.isKnown);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!funcDownAtMe) return;
        if (!hand.ReleasedOnPressed)
        {
            if (!pausingMouseRotViewWhenHolding || hand.HandInput is { funcBtnCancelled: true }) return;
            isKnown = true;
            TipsWinManager.Tell("点击工具就能拿起，不用拖动");
            return;
        }
        funcDownAtMe = false;
        if (RefuseEarly()) return;
        if (!IsInTargetStep())
        {
            // Whoever has answered is only early: it may well be the next one.
            if (myTaskFlowSrc != null && myTaskFlowSrc.CurStep() is { IsJudged: true }) return;
            TipsWinManager.Tell("该步骤不需要抓取该部件", seconds: 3);
            SoundManager.TellMistake();
        }
        else if (tool.IsFree) GrabMe(hand);
    }

    /// <summary>The tool appears in the learner's hand.</summary>
    public override void ShowBody()
    {
        base.ShowBody();
        if (tool.IsFree && CtrllerManager.TryGetRig(out var rig) && rig.mainHand != null) GrabMe(rig.mainHand);
    }

    public override void ShowHint(float duration)
    {
        base.ShowHint(duration);
        Places.Highlight(targetPlaces, duration);
    }

    public override void HideHint()
    {
        base.HideHint();
        Places.HideHighlights(targetPlaces);
    }

    public void GrabMe(Hand hand)
    {
        isKnown = true;
        tool.Take(hand, grabScaleRatio);
    }

    /// <summary>The tool goes back where it came from.</summary>
    public void UngrabMe() => tool.SendHome();

    public void FollowingHand() => tool.Follow(grabScaleRatio);

    /// <summary>Puts the tool onto a place, which finishes the step.</summary>
    public virtual void WorkAtTarget(GrabbableTriggerTargetPlace place)
    {
        ActiveCols();
        tool.PutOn(place);
        ExecuteTrigger(curHand);
        Log.Info("已放置", this);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        tool.LeaveHand();
    }

    protected override void OnUpdate()
    {
        if (myGrabStage == GrabableStage.PlacingTarget)
        {
            if (!triggerIsExecuting && ResponseBehaviourHaveFinished) tool.GoOn(grabStatusAfterWorking, targetPlaces, grabScaleRatio);
        }
        else if (tool.IsCarried(targetPlaces.Count > 0, out var clicked)) Carry(curHand!, clicked);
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
        tool.PutOn(targetPlaces[index]);
        if (myTaskDatum != null) myTaskDatum.SetRightValue();
    }

    private void Carry(Hand hand, bool clicked)
    {
        var place = JudgeTargetCanAttach(Places.Met(targetPlaces, hand));
        if (place == null || place.hasBeenTriggered) FollowingHand();
        else if (!IsInTargetStep()) Refuse();
        else if (clicked) WorkAtTarget(place);
        else tool.ShowAt(place);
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
