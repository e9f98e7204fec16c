using System.Numerics;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

/// <summary>Slides in a rectangle of a plane. Its place sets two values, one for each direction.</summary>
public sealed class CommonHoldableTriggerForPosition : JudgedHoldableTrigger
{
    private readonly Sliding sliding;

    public CommonHoldableTriggerForPosition() => sliding = new(this, metric: false);

    /// <summary>The plane, in whose own measure the limits are given; without one nothing slides.</summary>
    public SceneObject? constraintQuadTransform;
    public Vector2 limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane;

    /// <summary>The values at the two limits.</summary>
    public Vector2 xDatumMinMax, yDatumMinMax;

    /// <summary>The length of a step; 0 to slide freely.</summary>
    public float snapingValue;
    public DistributionType distributionType;

    /// <summary>Floats or integers.</summary>
    public CommonDatum? triggerDatumX, triggerDatumY;

    public float totalXValue => sliding.X;
    public float totalYValue => sliding.Y;

    internal override IEnumerable<(CommonDatum? Datum, IEnumerable<float> Settings)> Sets =>
    [
        (triggerDatumX, ValueScale.Settings(limitXMinMaxOnConstraintPlane, xDatumMinMax, distributionType, snapingValue)),
        (triggerDatumY, ValueScale.Settings(limitYMinMaxOnConstraintPlane, yDatumMinMax, distributionType, snapingValue)),
    ];

    protected override bool HasDatum => triggerDatumX != null || triggerDatumY != null;

    /// <summary>One right value is enough.</summary>
    protected override bool IsRight => triggerDatumX != null && triggerDatumX.IsRight() || triggerDatumY != null && triggerDatumY.IsRight();
    protected override bool IsAllRight => (triggerDatumX == null || triggerDatumX.IsRight()) && (triggerDatumY == null || triggerDatumY.IsRight());
    protected override string? Missing => sliding.IsTouched ? null : ValueQuestion.Drag;

    protected override void OnWake()
    {
        base.OnWake();
        sliding.Lay(constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane, xDatumMinMax, yDatumMinMax, distributionType);
        if (constraintQuadTransform != null) constraintQuadTransform.LocalScale = Vector3.One;
    }

    protected override void OnStartDraggingTrigger(Hand hand) =>
        sliding.Begin(hand, constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane, snapingValue);

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (!sliding.Follow(hand)) return;
        ShowPlace();
        Tell(triggerDatumX, triggerDatumY);
    }

    /// <summary>What was put right is forgotten: the values are again those of the place.</summary>
    protected override void OnReopen(CommonStepBase step) => ShowPlace();

    private void ShowPlace()
    {
        Drive(triggerDatumX, totalXValue, record: false);
        Drive(triggerDatumY, totalYValue, record: false);
    }

    protected override void OnExecuteTrigger()
    {
        sliding.Count();
        Drive(triggerDatumX, totalXValue, record: true);
        Correct(triggerDatumX);
        Drive(triggerDatumY, totalYValue, record: true);
        Correct(triggerDatumY);
        if (!allwaysActive && !IsNeededAgain) Close();
    }

    protected override void OnAutoExecute()
    {
        sliding.GoToMiddle(constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane);
        if (triggered) return;
        if (triggerDatumX != null) triggerDatumX.SetRightValue();
        if (triggerDatumY != null) triggerDatumY.SetRightValue();
    }
}
