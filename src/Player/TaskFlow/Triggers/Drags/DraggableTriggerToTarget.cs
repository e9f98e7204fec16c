using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>A part that is put in its place: dropped on one that is free, it fits; anywhere else it goes back, which costs nothing.</summary>
public class DraggableTriggerToTarget : DraggableTrigger
{
    public List<DraggableTriggerTargetPlace> targetPlaces = [];

    /// <summary>Over a place, the part jumps onto it.</summary>
    public bool snappingTarget = true;

    /// <summary>The plane on which the part is dragged; without one it keeps its distance to the eye.</summary>
    public SceneObject? constraintQuadTransform;

    /// <summary>How far it may be dragged on the plane; "0 0" is no limit.</summary>
    public Vector2 limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane;

    /// <summary>How the part is turned while it is dragged.</summary>
    public SceneObject? holdingPoseRefTran;

    /// <summary>Put right when the part is in its place.</summary>
    public TaskDatum? myTaskDatum;

    private float distanceWnFuncBtnDown, toldAt = float.NegativeInfinity;

    protected override void OnWake()
    {
        base.OnWake();
        if (constraintQuadTransform != null) constraintQuadTransform.Active = false;
    }

    public void ChangeTargetPlaces(SceneObject root) => targetPlaces = root.GetAllBelow<DraggableTriggerTargetPlace>(inactiveToo: true);

    public DraggableTriggerTargetPlace? JudgeTargetCanAttach(Collider? collider) => TargetPlace.Of(targetPlaces, collider);

    public int JudgeTargetHaveNotBeenTriggered() => TargetPlace.FirstFree(targetPlaces);

    /// <summary>Everything that hangs below a place belongs to it.</summary>
    public bool HandIsOverTargetPlace(Hand hand) => hand.hittingObj && hand.HitInfo.Object.GetAbove<DraggableTriggerTargetPlace>() is { } place && targetPlaces.Contains(place);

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

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        if (holdingPoseRefTran != null) Owner.Rotation = holdingPoseRefTran.Rotation;
        distanceWnFuncBtnDown = Dragging.DepthAlong(hand.CreateRay(), Owner.Position);
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (snappingTarget && hand.hittingObj && JudgeTargetCanAttach(hand.HitInfo.Collider) is { } over)
        {
            Owner.Position = over.Pose.Position;
            return;
        }
        var (ray, quad) = (hand.CreateRay(), constraintQuadTransform);
        if (quad == null)
        {
            if (distanceWnFuncBtnDown > 0) Dragging.MoveToward(Owner, ray.At(distanceWnFuncBtnDown));
            return;
        }
        if (!Dragging.MeetsPlane(ray, quad, quad.Position, out var point)) return;
        var free = quad.PointToLocal(point);
        var at = new Vector3(Within(free.X, limitXMinMaxOnConstraintPlane, quad.LocalScale.X), Within(free.Y, limitYMinMaxOnConstraintPlane, quad.LocalScale.Y), 0);
        Dragging.MoveToward(Owner, quad.PointToWorld(at));
        if ((at.X != free.X || at.Y != free.Y) && !HandIsOverTargetPlace(hand)) TellToAim();
    }

    protected override void OnEndDrag(Hand hand)
    {
        ActiveCols();
        base.OnEndDrag(hand);
    }

    protected override bool JudgeSpecialCondition(Hand? hand)
    {
        if (!base.JudgeSpecialCondition(hand)) return false;
        if (curHand != null && curHand.hittingObj && JudgeTargetCanAttach(curHand.HitInfo.Collider) is { } place)
        {
            if (!place.hasBeenTriggered)
            {
                WorkAtTarget(place);
                return true;
            }
            TipsWinManager.Tell("此位置已经被占用");
        }
        UnholdMe();
        return false;
    }

    /// <summary>Fits the part onto a place, which is its home from now on.</summary>
    public virtual void WorkAtTarget(DraggableTriggerTargetPlace place)
    {
        Occupy(place);
        Owner.SetPose(place.Pose.Position, place.Pose.Rotation);
        Settle();
    }

    protected override void OnExecuteTrigger()
    {
        if (myTaskDatum != null && !triggered) myTaskDatum.SetRightValue();
    }

    protected override void OnAutoExecute()
    {
        var index = JudgeTargetHaveNotBeenTriggered();
        if (index < 0) return;
        var (free, first) = (targetPlaces[index], !triggered);
        Occupy(free);
        Tween.Rotation(Owner, free.Pose.Rotation, 0.5f);
        Tween.Position(Owner, free.Pose.Position, 0.5f).Then(() =>
        {
            Log.Info("拖拽物体已备放置", this);
            Settle();
            ActiveCols();
            if (myTaskDatum != null && first) myTaskDatum.SetRightValue();
        });
    }

    private void Occupy(DraggableTriggerTargetPlace place)
    {
        Owner.Parent = place.setParentAfterPlacing ? place.Pose : oriParent;
        Owner.LocalScale = oriScale;
        place.hasBeenTriggered = true;
    }

    private void Settle()
    {
        dragStage = DraggableStage.Done;
        SetCurPoseToOriPose();
    }

    /// <summary>Once in a while: the tip stays up as long as the hand is out there.</summary>
    private void TellToAim()
    {
        if (Time.Now - toldAt < 1) return;
        toldAt = Time.Now;
        TipsWinManager.Tell("请不要随意乱拖，尽量朝目标拖动并放置。");
    }

    private static float Within(float at, Vector2 limits, float scale) =>
        limits == default ? at : Math.Clamp(at, MathF.Min(limits.X, limits.Y) / scale, MathF.Max(limits.X, limits.Y) / scale);
}

/// <summary>Where a part can be put. It takes one.</summary>
public sealed class DraggableTriggerTargetPlace : TargetPlace
{
    public DraggableTrigger? CurAttachDraggableTrigger { get; private set; }

    /// <summary>For scenes that put a part there themselves.</summary>
    public void WorkAtThePlace(DraggableTrigger trigger)
    {
        (CurAttachDraggableTrigger, hasBeenTriggered) = (trigger, true);
        if (setParentAfterPlacing) trigger.Owner.Parent = Pose;
    }

    /// <summary>The place is free again, whatever lies there.</summary>
    public void ReleaseMyPlace()
    {
        hasBeenTriggered = false;
        if (CurAttachDraggableTrigger != null) CurAttachDraggableTrigger.SetCurPoseToOriPose();
        CurAttachDraggableTrigger = null;
    }
}
