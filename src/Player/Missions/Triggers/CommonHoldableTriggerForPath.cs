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

    private readonly Leading leading;
    private Routine? moving;
    private bool isHidden;

    public CommonHoldableTriggerForPath() => leading = new(this, NotePathEnter);

    /// <summary>The place of the collider under the pointer, or -1.</summary>
    public int curOverPathColliderIndex { get; private set; } = -1;

    protected override void OnWake()
    {
        base.OnWake();
        leading.Lay(pathColliders);
    }

    protected override void OnStartDraggingTrigger(Hand hand) => leading.Begin(hand, pathTrailMaterial, trailWidth);

    protected override void OnHoldingTrigger(Hand hand)
    {
        // The light pen reaches a path also behind other things.
        if (leading.Follow(hand, overSeriously && !Drag.IsClick, OcuviaStepView.Active(), snappingTarget ? targetPoseRefTran : null, !releaseAtEndSeriously)) return;
        if (targetStep == null) TipsWinManager.Tell("超出要求的路径范围,触发器回到了原位");
        else if (!RefuseEarly()) targetStep.MinusOperateScoreOfStepByRatio(Scoring.OffPath, wrongMsgNotOverSeriously.Length > 0 ? wrongMsgNotOverSeriously : Scoring.OffPathNote);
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
        if (!leading.IsDone(hand, OcuviaStepView.Active(), !releaseAtEndSeriously))
        {
            if (targetStep == null) TipsWinManager.Tell("该位置不是该物体的目标终点位置，物体回到原位");
            else if (!RefuseEarly() && !Drag.RefuseClick()) targetStep.MinusOperateScoreOfStepByRatio(Scoring.OffEnd, wrongMsgNotReleaseAtEnd.Length > 0 ? wrongMsgNotReleaseAtEnd : Scoring.OffEndNote);
            UnholdMe();
            return false;
        }
        PathWalk.Arrive(Owner, targetPoseRefTran, Hide);
        return true;
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null && !triggered) triggerDatum.BeRight();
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
        leading.Forget();
        NotePathEnter(-1);
        BackToOri(false);
    }

    private void NotePathEnter(int index)
    {
        if (index != curOverPathColliderIndex) Tell(exitPathCollidersEvents, curOverPathColliderIndex);
        curOverPathColliderIndex = index;
        Tell(enterPathCollidersEvents, index);
    }

    private static void Tell(SceneEvent?[] events, int index)
    {
        if (index >= 0 && index < events.Length) events[index]?.Invoke();
    }

    private void Hide()
    {
        HideBody();
        isHidden = true;
    }
}
