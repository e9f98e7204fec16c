using System.Numerics;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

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

    private readonly Fitting fitting;

    public DraggableTriggerToTarget() => fitting = new(this, Drag);

    /// <summary>It comes to where the hand is, wherever it was taken.</summary>
    protected override bool CanBeTakenEarly => true;

    internal override IEnumerable<Actor?> ToClick => [this, .. targetPlaces];

    protected override void OnWake()
    {
        base.OnWake();
        if (constraintQuadTransform != null) constraintQuadTransform.Active = false;
    }

    public void ChangeTargetPlaces(SceneObject root) => targetPlaces = root.GetAllBelow<DraggableTriggerTargetPlace>(inactiveToo: true);

    public DraggableTriggerTargetPlace? JudgeTargetCanAttach(Collider? collider) => Places.Of(targetPlaces, collider);

    public int JudgeTargetHaveNotBeenTriggered() => Places.FirstFree(targetPlaces);

    /// <summary>Everything that hangs below a place belongs to it.</summary>
    public bool HandIsOverTargetPlace(Hand hand) => Places.Under(targetPlaces, hand) != null;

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

    protected override void OnStartDraggingTrigger(Hand hand) => fitting.Begin(hand, holdingPoseRefTran);

    protected override void OnHoldingTrigger(Hand hand)
    {
        var onto = snappingTarget ? JudgeTargetCanAttach(Places.Met(targetPlaces, hand))?.Pose : null;
        if (!fitting.Follow(hand, onto, constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane) && !HandIsOverTargetPlace(hand)) fitting.TellToAim();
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

    /// <summary>Fits the part onto a place, which is its home from now on.</summary>
    public virtual void WorkAtTarget(DraggableTriggerTargetPlace place) => fitting.PutOn(place);

    protected override void OnExecuteTrigger()
    {
        if (myTaskDatum != null && !triggered) myTaskDatum.BeRight();
    }

    protected override void OnAutoExecute()
    {
        var (free, first) = (JudgeTargetHaveNotBeenTriggered(), !triggered);
        if (free >= 0) fitting.FlyTo(targetPlaces[free], () => { if (myTaskDatum != null && first) myTaskDatum.SetRightValue(); });
    }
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
