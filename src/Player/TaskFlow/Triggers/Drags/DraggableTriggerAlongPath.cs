using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>Something that must be led along a path, over all of its colliders, and let go over the last.</summary>
public sealed class DraggableTriggerAlongPath : DraggableTrigger
{
    /// <summary>From the start to the end.</summary>
    public Collider?[] pathColliders = [];

    /// <summary>Where the object stays in the end; without one it disappears.</summary>
    public SceneObject? targetPoseRefTran;

    /// <summary>Leaving the path is a mistake, and the object goes back.</summary>
    public bool overSeriously;

    /// <summary>Marks the way if there is one.</summary>
    public Material? pathTrailMaterial;
    public float trailWidth = 0.2f;

    /// <summary>Set to true at the end.</summary>
    public TaskBoolDatum? triggerDatum;

    /// <summary>What the object hangs from afterwards, if it changes hands; itself, which changes nothing, if not set.</summary>
    public SceneObject? targetPosTran;
    public bool setParentAfterPlacing;

    private readonly Leading leading;

    public DraggableTriggerAlongPath() => leading = new(this);

    /// <summary>What was passed so far, in all attempts together.</summary>
    public bool[] overTargetColliders => leading.Passed;
    public bool hasBeenTriggered { get; private set; }

    protected override void OnWake()
    {
        base.OnWake();
        leading.Lay(pathColliders);
    }

    protected override void OnStartDraggingTrigger(Hand hand) => leading.Begin(hand, pathTrailMaterial, trailWidth);

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (leading.Follow(hand, overSeriously && !Drag.IsClick)) return;
        targetStep!.MinusOperateScoreOfStepByRatio(Scoring.OffPath, Scoring.OffPathNote);
        UnholdMe();
    }

    public override void UnholdMe()
    {
        base.UnholdMe();
        leading.ClearTrail();
    }

    protected override bool JudgeSpecialCondition(Hand? hand)
    {
        if (!base.JudgeSpecialCondition(hand)) return false;
        if (!IsFinishingDefinedPath(hand))
        {
            if (!Drag.RefuseClick()) targetStep!.MinusOperateScoreOfStepByRatio(Scoring.OffEnd, Scoring.OffEndNote);
            UnholdMe();
            return false;
        }
        PathWalk.Arrive(Owner, targetPoseRefTran, HideBody);
        return true;
    }

    protected override void OnExecuteTrigger()
    {
        hasBeenTriggered = true;
        if (setParentAfterPlacing && targetPosTran != null) Owner.Parent = targetPosTran;
        if (triggerDatum == null) return;
        triggerDatum.SetValue("true");
        targetStep!.Judge(triggerDatum, RightValue.Tip);
    }

    protected override void OnAutoExecute()
    {
        StartRoutine(PathWalk.Go(Owner, pathColliders, targetPoseRefTran, HideBody));
        if (triggerDatum == null || hasBeenTriggered) return;
        triggerDatum.SetRightValue();
        hasBeenTriggered = true;
    }

    public bool IsOverDefinedPath(Hand hand) => leading.Touches(hand);

    public bool IsFinishingDefinedPath(Hand? hand) => leading.IsDone(hand);
}
