using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>Slides in a rectangle of a plane. Its place sets two values, one for each direction.</summary>
public sealed class CommonHoldableTriggerForPosition : JudgedHoldableTrigger
{
    /// <summary>The plane, in whose own measure the limits are given; without one nothing slides.</summary>
    public SceneObject? constraintQuadTransform;
    public Vector2 limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane;

    /// <summary>The values at the two limits.</summary>
    public Vector2 xDatumMinMax, yDatumMinMax;

    /// <summary>The length of a step; 0 to slide freely.</summary>
    public float snappingValue;
    public DistributionType distributionType;

    /// <summary>Floats or integers.</summary>
    public CommonDatum? triggerDatumX, triggerDatumY;

    private ValueScale scaleX, scaleY;
    private Vector3 posWnFuncBtnDown, hitPointWnFuncBtnDown, offsetPlanePivot;
    private Vector2 place;
    private bool shown;

    public float totalXValue => scaleX.At(place.X);
    public float totalYValue => scaleY.At(place.Y);

    protected override bool HasDatum => triggerDatumX != null || triggerDatumY != null;

    /// <summary>One right value is enough.</summary>
    protected override bool IsRight => triggerDatumX != null && triggerDatumX.IsRight() || triggerDatumY != null && triggerDatumY.IsRight();

    protected override void OnWake()
    {
        base.OnWake();
        scaleX = new(limitXMinMaxOnConstraintPlane, xDatumMinMax, distributionType);
        scaleY = new(limitYMinMaxOnConstraintPlane, yDatumMinMax, distributionType);
        place = new(limitXMinMaxOnConstraintPlane.X, limitYMinMaxOnConstraintPlane.X);
        if (constraintQuadTransform != null) constraintQuadTransform.LocalScale = Vector3.One;
    }

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        if (constraintQuadTransform == null) return;
        (posWnFuncBtnDown, hitPointWnFuncBtnDown) = (Owner.Position, hand.HitInfo.Point);
        offsetPlanePivot = Dragging.PivotAtDepth(constraintQuadTransform, hitPointWnFuncBtnDown);
        shown = false;
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        var quad = constraintQuadTransform;
        if (quad == null || !Dragging.MeetsPlane(hand.CreateRay(), quad, offsetPlanePivot, out var point)) return;
        var at = quad.PointToLocal(posWnFuncBtnDown + point - hitPointWnFuncBtnDown);
        var now = new Vector2(Dragging.Slide(at.X, limitXMinMaxOnConstraintPlane, snappingValue), Dragging.Slide(at.Y, limitYMinMaxOnConstraintPlane, snappingValue));
        if (shown && now == place) return;
        (shown, place) = (true, now);
        Owner.Position = quad.PointToWorld(new(place, 0));
        Drive(triggerDatumX, totalXValue, record: false);
        Drive(triggerDatumY, totalYValue, record: false);
    }

    protected override void OnEndDrag(Hand hand)
    {
        ActiveCols();
        base.OnEndDrag(hand);
        JudgeRelease(hand);
    }

    protected override void OnExecuteTrigger()
    {
        Drive(triggerDatumX, totalXValue, record: true);
        Correct(triggerDatumX);
        Drive(triggerDatumY, totalYValue, record: true);
        Correct(triggerDatumY);
        SetColliderActive(allwaysActive);
    }

    protected override void OnAutoExecute()
    {
        var (x, y) = (limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane);
        if (constraintQuadTransform != null) Tween.Position(Owner, constraintQuadTransform.PointToWorld(new((x.X + x.Y) / 2, (y.X + y.Y) / 2, 0)), 1);
        if (triggered) return;
        if (triggerDatumX != null) triggerDatumX.SetRightValue();
        if (triggerDatumY != null) triggerDatumY.SetRightValue();
    }
}
