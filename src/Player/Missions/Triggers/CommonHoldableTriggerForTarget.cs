using System.Numerics;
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

    private readonly Fitting fitting;

    public CommonHoldableTriggerForTarget() => fitting = new(this, Drag);

    /// <summary>It comes to where the hand is, wherever it was taken.</summary>
    protected override bool CanBeTakenEarly => true;

    internal override IEnumerable<Actor?> ToClick => [.. base.ToClick, .. targetPlaces];

    protected override void OnWake()
    {
        base.OnWake();
        if (constraintQuadTransform != null) constraintQuadTransform.Active = false;
    }

    public void ChangeTargetPlaces(SceneObject root) => targetPlaces = [.. root.GetAllBelow<CommonHoldableTriggerForTargetTargetPlace>(inactiveToo: true)];

    public CommonHoldableTriggerForTargetTargetPlace? JudgeTargetCanAttach(Collider? collider) => Places.Of(targetPlaces, collider);

    public CommonHoldableTriggerForTargetWrongPlace? JudgeWrongPlaceCanAttach(Collider? collider) => Places.Of(wrongPlaces, collider);

    public bool HandIsOverTargetPlace(Hand hand) => Places.Under(targetPlaces, hand) != null;

    public bool HandIsOverWrongPlace(Hand hand) => Places.Under(wrongPlaces, hand) != null;

    protected override void OnStartDraggingTrigger(Hand hand) => fitting.Begin(hand, holdingPoseRefTran);

    protected override void OnHoldingTrigger(Hand hand)
    {
        var over = snappingTarget ? Places.Met(targetPlaces, hand) : null;
        var (right, wrong) = (JudgeTargetCanAttach(over), JudgeWrongPlaceCanAttach(over));
        var onto = Places.IsMeant(wrong, right) ? wrong!.Pose : right == null ? null : right.Pose;
        if (!fitting.Follow(hand, onto, constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane)
            && !HandIsOverTargetPlace(hand) && !HandIsOverWrongPlace(hand)) fitting.TellToAim();
    }

    protected override void OnEndDrag(Hand hand)
    {
        if (Drag.IsClick || Places.Under(wrongPlaces, hand) is not { } wrong || !Places.IsMeant(wrong, JudgeTargetCanAttach(Places.Met(targetPlaces, hand))))
        {
            base.OnEndDrag(hand);
            return;
        }
        Drag.TellEnd();
        if (!RefuseEarly())
        {
            if (wrong.playErrorSound) SoundManager.TellMistake();
            if (targetStep != null) targetStep.MinusOperateScoreOfStepByRatio(Scoring.WrongPlace, wrong.wrongMsg.Length > 0 ? wrong.wrongMsg : Scoring.WrongPlaceNote);
            else TipsWinManager.Tell(wrong.wrongMsg.Length > 0 ? wrong.wrongMsg : "位置错误");
            wrong.wrongEvent.Invoke();
        }
        UnholdMe();
    }

    protected override bool JudgeSpecialCondition(Hand? hand)
    {
        if (!base.JudgeSpecialCondition(hand)) return false;
        if (Fitting.FreePlace(targetPlaces, curHand) is { } place)
        {
            WorkAtTarget(place);
            return true;
        }
        Drag.RefuseClick();
        UnholdMe();
        return false;
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum != null && !triggered) triggerDatum.BeRight();
    }

    /// <summary>Fits the part onto a place, which is its home from now on.</summary>
    public virtual void WorkAtTarget(CommonHoldableTriggerForTargetTargetPlace place) => fitting.PutOn(place, targetStep);

    protected override void OnAutoExecute()
    {
        var (free, first) = (Places.FirstFree(targetPlaces), !triggered);
        if (free >= 0) fitting.FlyTo(targetPlaces[free]!, () => { if (triggerDatum != null && first) triggerDatum.SetRightValue(); }, targetStep);
    }

    protected override void OnReopen(CommonStepBase step) => fitting.TakeBack(step);
}

/// <summary>Where a part can be put. It takes one.</summary>
public sealed class CommonHoldableTriggerForTargetTargetPlace : TargetPlace;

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
