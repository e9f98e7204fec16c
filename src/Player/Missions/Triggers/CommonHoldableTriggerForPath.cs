using System.Numerics;
using Engine.Base;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>Something that must be led along a path, over all of its colliders, and let go at the end.</summary>
public sealed class CommonHoldableTriggerForPath : CommonHoldableTrigger
{
    /// <summary>From the start to the end.</summary>
    public Collider?[] pathColliders = [];

    /// <summary>Over a path that is done, the object jumps to the end.</summary>
    public bool snappingTarget = true;

    /// <summary>By the place of the collider: every frame over it, and once it is left.</summary>
    public SceneEvent?[] enterPathCollidersEvents = [], exitPathCollidersEvents = [];

    /// <summary>Where the object stays in the end; without one it disappears.</summary>
    public SceneObject? targetPoseRefTran;

    /// <summary>Leaving the path is a mistake, and the object goes back.</summary>
    public bool overSeriously;
    public string wrongMsgNotOverSeriously = "";

    /// <summary>Only the last collider is the end. Otherwise any place will do, once all were passed.</summary>
    public bool releaseAtEndSeriously;
    public string wrongMsgNotReleaseAtEnd = "";

    /// <summary>Marks the way if there is one.</summary>
    public Material? pathTrailMaterial;
    public float trailWidth = 0.2f;
    public CommonBoolDatum? triggerDatum;

    private bool[] overTargetColliders = [];
    private TrailRenderer? trailRender;
    private Routine? moving;
    private Ray before;
    private float distanceWnFuncBtnDown;
    private bool overSelf, isHidden;

    /// <summary>The place of the collider under the pointer, or -1.</summary>
    public int curOverPathColliderIndex { get; private set; } = -1;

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
        if (IsOverDefinedPath(hand, ray, out var point))
        {
            if (snappingTarget && targetPoseRefTran != null && IsFinishingDefinedPath(hand)) Owner.SetPose(targetPoseRefTran.Position, targetPoseRefTran.Rotation);
            else Dragging.MoveToward(Owner, point);
            distanceWnFuncBtnDown = Dragging.DepthAlong(ray, Owner.Position);
        }
        else if (!overSelf && overSeriously)
        {
            if (targetStep == null) TipsWinManager.Tell("超出要求的路径范围,触发器回到了原位");
            else targetStep.MinusOperateScoreOfStepByRatio(Scoring.OffPath, wrongMsgNotOverSeriously.Length > 0 ? wrongMsgNotOverSeriously : Scoring.OffPathNote);
            UnholdMe();
        }
        else if (!overSelf && distanceWnFuncBtnDown > 0) Dragging.MoveToward(Owner, ray.At(distanceWnFuncBtnDown));
        overSelf = false;
    }

    protected override void OnEndDrag(Hand hand)
    {
        ActiveCols();
        base.OnEndDrag(hand);
        ExecuteTrigger(hand);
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
            if (targetStep == null) TipsWinManager.Tell("该位置不是该物体的目标终点位置，物体回到原位");
            else targetStep.MinusOperateScoreOfStepByRatio(Scoring.OffEnd, wrongMsgNotReleaseAtEnd.Length > 0 ? wrongMsgNotReleaseAtEnd : Scoring.OffEndNote);
            UnholdMe();
            return false;
        }
        PathWalk.Arrive(Owner, targetPoseRefTran, Hide);
        return true;
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null && !triggered) triggerDatum.SetRightValue();
    }

    protected override void OnAutoExecute()
    {
        Log.Info("待实现", this);
        if (triggerDatum != null && !triggered) triggerDatum.SetRightValue();
        moving = StartRoutine(PathWalk.Go(Owner, colliders, targetPoseRefTran, Hide));
    }

    /// <summary>The object lies at the start again, and the whole path is to be gone.</summary>
    protected override void OnReopen(CommonStepBase step)
    {
        StopRoutine(moving);
        if (isHidden) ShowBody();
        isHidden = false;
        Array.Clear(overTargetColliders);
        BackToOri(false);
    }

    private bool IsOverDefinedPath(Hand hand, Ray ray, out Vector3 point)
    {
        var index = hand.hittingObj ? PathSearch.IndexOf(pathColliders, hand.HitInfo.Collider) : -1;
        point = hand.HitInfo.Point;
        // The light pen reaches a path also behind other things.
        if (index < 0 && OcuviaStepView.Active()) index = PathSearch.FindBehind(pathColliders, ray, out point);
        NotePathEnter(index);
        return index >= 0;
    }

    /// <summary>Notes what the pointer has passed since the frame before.</summary>
    private void PassOver(Ray now)
    {
        var looks = PathSearch.LooksBetween(before, now);
        for (var i = 1; i < looks; i++)
            if (PathSearch.Find(pathColliders, PathSearch.Between(before, now, i / (float)looks), OcuviaStepView.Active()) is >= 0 and var index) NotePathEnter(index);
        before = now;
    }

    private void NotePathEnter(int index)
    {
        if (index != curOverPathColliderIndex) Tell(exitPathCollidersEvents, curOverPathColliderIndex);
        curOverPathColliderIndex = index;
        Tell(enterPathCollidersEvents, index);
        if (index >= 0) overTargetColliders[index] = true;
    }

    private static void Tell(SceneEvent?[] events, int index)
    {
        if (index >= 0 && index < events.Length) events[index]?.Invoke();
    }

    private bool IsFinishingDefinedPath(Hand? hand)
    {
        if (hand == null || pathColliders.Length == 0 || Array.IndexOf(overTargetColliders, false) >= 0) return false;
        var over = hand.hittingObj ? PathSearch.IndexOf(pathColliders, hand.HitInfo.Collider) : -1;
        if (over < 0 && OcuviaStepView.Active()) over = PathSearch.FindBehind(pathColliders, hand.CreateRay(), out _);
        return releaseAtEndSeriously ? over == pathColliders.Length - 1 : over >= 0 || hand.hittingObj;
    }

    private void Hide()
    {
        HideBody();
        isHidden = true;
    }
}
