using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;
using Player.Missions;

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

    private TrailRenderer? trailRender;
    private Ray before;
    private float distanceWnFuncBtnDown;
    private bool overSelf;

    /// <summary>What was passed so far, in all attempts together.</summary>
    public bool[] overTargetColliders { get; private set; } = [];
    public bool hasBeenTriggered { get; private set; }

    protected override void OnWake()
    {
        base.OnWake();
        overTargetColliders = new bool[pathColliders.Length];
    }

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        before = hand.CreateRay();
        distanceWnFuncBtnDown = Dragging.DepthAlong(before, Owner.Position);
        overSelf = true;
        PathWalk.Trace(Owner, ref trailRender, pathTrailMaterial, trailWidth);
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        var ray = hand.CreateRay();
        PassOver(ray);
        if (IsOverDefinedPath(hand))
        {
            Dragging.MoveToward(Owner, hand.HitInfo.Point);
            distanceWnFuncBtnDown = Dragging.DepthAlong(ray, Owner.Position);
        }
        // The first frame still sees the object itself.
        else if (!overSelf && overSeriously)
        {
            targetStep!.MinusOperateScoreOfStepByRatio(Scoring.OffPath, Scoring.OffPathNote);
            UnholdMe();
        }
        else if (!overSelf && distanceWnFuncBtnDown > 0) Dragging.MoveToward(Owner, ray.At(distanceWnFuncBtnDown));
        overSelf = false;
    }

    protected override void OnEndDrag(Hand hand)
    {
        ActiveCols();
        base.OnEndDrag(hand);
    }

    public override void UnholdMe()
    {
        base.UnholdMe();
        // The way back is none that the learner went.
        if (trailRender != null) trailRender.Clear();
    }

    protected override bool JudgeSpecialCondition(Hand? hand)
    {
        if (!base.JudgeSpecialCondition(hand)) return false;
        if (!IsFinishingDefinedPath(hand))
        {
            targetStep!.MinusOperateScoreOfStepByRatio(Scoring.OffEnd, Scoring.OffEndNote);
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
        targetStep!.Judge(triggerDatum, inReason: true);
    }

    protected override void OnAutoExecute()
    {
        StartRoutine(PathWalk.Go(Owner, pathColliders, targetPoseRefTran, HideBody));
        if (triggerDatum == null || hasBeenTriggered) return;
        triggerDatum.SetRightValue();
        hasBeenTriggered = true;
    }

    public bool IsOverDefinedPath(Hand hand)
    {
        var index = hand.hittingObj ? PathSearch.IndexOf(pathColliders, hand.HitInfo.Collider) : -1;
        if (index >= 0) overTargetColliders[index] = true;
        return index >= 0;
    }

    public bool IsFinishingDefinedPath(Hand? hand) =>
        hand != null && hand.hittingObj && pathColliders.Length > 0 && !overTargetColliders.Contains(false) && PathSearch.IndexOf(pathColliders, hand.HitInfo.Collider) == pathColliders.Length - 1;

    /// <summary>Notes what the pointer has passed since the frame before.</summary>
    private void PassOver(Ray now)
    {
        var looks = PathSearch.LooksBetween(before, now);
        for (var i = 1; i < looks; i++)
            if (PathSearch.Find(pathColliders, PathSearch.Between(before, now, i / (float)looks), behindOthers: false) is >= 0 and var index) overTargetColliders[index] = true;
        before = now;
    }
}
