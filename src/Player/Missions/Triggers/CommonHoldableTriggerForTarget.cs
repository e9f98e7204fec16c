using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>A part that is put in its place: dropped on one that is free, it fits; anywhere else it goes back.</summary>
public class CommonHoldableTriggerForTarget : CommonHoldableTrigger
{
    public CommonHoldableTriggerForTargetTargetPlace?[] targetPlaces = [];

    /// <summary>Over a place, the part jumps onto it.</summary>
    public bool snappingTarget = true;

    /// <summary>Dropping it there is a mistake.</summary>
    public CommonHoldableTriggerForTargetWrongPlace?[] wrongPlaces = [];

    /// <summary>The plane on which the part is dragged; without one it keeps its distance to the eye.</summary>
    public SceneObject? constraintQuadTransform;

    /// <summary>How far it may be dragged on the plane; "0 0" is no limit.</summary>
    public Vector2 limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane;

    /// <summary>How the part is turned while it is dragged.</summary>
    public SceneObject? holdingPoseRefTran;
    public CommonBoolDatum? triggerDatum;

    private readonly List<Placing> placings = [];
    private float distanceWnFuncBtnDown, toldAt = float.NegativeInfinity;

    protected override void OnWake()
    {
        base.OnWake();
        if (constraintQuadTransform != null) constraintQuadTransform.Active = false;
    }

    public void ChangeTargetPlaces(SceneObject root) => targetPlaces = [.. root.GetAllBelow<CommonHoldableTriggerForTargetTargetPlace>(inactiveToo: true)];

    public CommonHoldableTriggerForTargetTargetPlace? JudgeTargetCanAttach(Collider? collider) => PlaceOf(targetPlaces, collider);

    public CommonHoldableTriggerForTargetWrongPlace? JudgeWrongPlaceCanAttach(Collider? collider) => PlaceOf(wrongPlaces, collider);

    public bool HandIsOverTargetPlace(Hand hand) => PlaceUnder(targetPlaces, hand) != null;

    public bool HandIsOverWrongPlace(Hand hand) => PlaceUnder(wrongPlaces, hand) != null;

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        if (holdingPoseRefTran != null) Owner.Rotation = holdingPoseRefTran.Rotation;
        distanceWnFuncBtnDown = Dragging.DepthAlong(hand.CreateRay(), Owner.Position);
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (snappingTarget && hand.hittingObj)
        {
            var place = JudgeTargetCanAttach(hand.HitInfo.Collider) is { } right ? right.Pose : JudgeWrongPlaceCanAttach(hand.HitInfo.Collider)?.Pose;
            if (place != null)
            {
                Owner.Position = place.Position;
                return;
            }
        }
        var ray = hand.CreateRay();
        if (constraintQuadTransform == null)
        {
            if (distanceWnFuncBtnDown > 0) Dragging.MoveToward(Owner, ray.At(distanceWnFuncBtnDown));
            return;
        }
        if (!Dragging.MeetsPlane(ray, constraintQuadTransform, constraintQuadTransform.Position, out var point)) return;
        var at = constraintQuadTransform.PointToLocal(point);
        var (scale, free) = (constraintQuadTransform.LocalScale, at);
        at = new(Within(at.X, limitXMinMaxOnConstraintPlane / scale.X), Within(at.Y, limitYMinMaxOnConstraintPlane / scale.Y), 0);
        Dragging.MoveToward(Owner, constraintQuadTransform.PointToWorld(at));
        if ((at.X != free.X || at.Y != free.Y) && !HandIsOverTargetPlace(hand) && !HandIsOverWrongPlace(hand)) TellToAim();
    }

    protected override void OnEndDrag(Hand hand)
    {
        ActiveCols();
        base.OnEndDrag(hand);
        if (PlaceUnder(wrongPlaces, hand) is not { } wrong)
        {
            ExecuteTrigger(hand);
            return;
        }
        if (wrong.playErrorSound) SoundManager.TellMistake();
        if (targetStep != null) targetStep.MinusOperateScoreOfStepByRatio(Scoring.WrongPlace, wrong.wrongMsg.Length > 0 ? wrong.wrongMsg : Scoring.WrongPlaceNote);
        else TipsWinManager.Tell(wrong.wrongMsg.Length > 0 ? wrong.wrongMsg : "位置错误");
        wrong.wrongEvent.Invoke();
        UnholdMe();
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

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null && !triggered) triggerDatum.SetRightValue();
    }

    /// <summary>Fits the part onto a place, which is its home from now on.</summary>
    public virtual void WorkAtTarget(CommonHoldableTriggerForTargetTargetPlace place)
    {
        Occupy(place);
        Owner.SetPose(place.Pose.Position, place.Pose.Rotation);
        Settle();
    }

    protected override void OnAutoExecute()
    {
        if (Array.Find(targetPlaces, place => place != null && !place.hasBeenTriggered) is not { } free) return;
        Occupy(free);
        var first = !triggered;
        Tween.Euler(Owner, free.Pose.Euler, 0.5f);
        Tween.Position(Owner, free.Pose.Position, 0.5f).Then(() =>
        {
            Log.Info("拖拽物体已备放置", this);
            Settle();
            ActiveCols();
            if (triggerDatum != null && first) triggerDatum.SetRightValue();
        });
    }

    /// <summary>The part lies where it lay before the step, and its place is free.</summary>
    protected override void OnReopen(CommonStepBase step)
    {
        var index = placings.FindLastIndex(each => each.Step == step);
        if (index < 0) return;
        var (_, place, parent, position, euler, scale) = placings[index];
        placings.RemoveAt(index);
        if (place != null) place.hasBeenTriggered = false;
        Tween.StopAll(Owner);
        Owner.Parent = parent;
        (Owner.LocalPosition, Owner.LocalEuler, Owner.LocalScale) = (position, euler, scale);
        SetCurPoseToOriPose();
    }

    private void Occupy(CommonHoldableTriggerForTargetTargetPlace place)
    {
        placings.Add(new(targetStep, place, oriParent, oriPos, oriEulur, oriScale));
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

    private static float Within(float at, Vector2 limits) => limits == default ? at : at < limits.X ? limits.X : at > limits.Y ? limits.Y : at;

    private static T? PlaceOf<T>(T?[] places, Collider? collider) where T : Actor
    {
        if (collider == null) return null;
        foreach (var place in places)
            if (place != null && Array.IndexOf(place.colliders, collider) >= 0) return place;
        return null;
    }

    /// <summary>For what is under the pointer, everything that hangs below a place belongs to it.</summary>
    private static T? PlaceUnder<T>(T?[] places, Hand hand) where T : Actor =>
        hand.hittingObj && hand.HitInfo.Object.GetAbove<T>() is { } place && Array.IndexOf(places, place) >= 0 ? place : null;

    /// <summary>What a step did with the part, and where it lay before.</summary>
    private sealed record Placing(CommonStepBase? Step, CommonHoldableTriggerForTargetTargetPlace? Place, SceneObject? Parent, Vector3 Position, Vector3 Euler, Vector3 Scale);
}

/// <summary>Where a part can be put. It takes one.</summary>
public sealed class CommonHoldableTriggerForTargetTargetPlace : Actor
{
    /// <summary>How the part stands there; as the place itself if not set.</summary>
    public SceneObject? targetPosTran;

    /// <summary>The part moves with the place from then on.</summary>
    public bool setParentAfterPlacing = true;

    [NotAuthored] public bool hasBeenTriggered;

    internal SceneObject Pose => targetPosTran != null ? targetPosTran : Owner;
}

/// <summary>Where a part does not belong, though it might seem so.</summary>
public sealed class CommonHoldableTriggerForTargetWrongPlace : Actor
{
    /// <summary>Where the part is shown while it is held over the place; as the place itself if not set.</summary>
    public SceneObject? targetPosTran;
    public string wrongMsg = "";
    public bool playErrorSound;
    public SceneEvent wrongEvent = new();

    internal SceneObject Pose => targetPosTran != null ? targetPosTran : Owner;
}
