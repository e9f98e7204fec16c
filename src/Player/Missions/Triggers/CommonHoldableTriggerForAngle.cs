using System.Numerics;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.Missions;

/// <summary>A knob or handle: it turns with the pointer that circles around it, in steps between two limits, and sets a value.</summary>
public sealed class CommonHoldableTriggerForAngle : JudgedHoldableTrigger
{
    private readonly Turning turning;

    public CommonHoldableTriggerForAngle() => turning = new(this);

    /// <summary>Lies in the plane in which the knob turns; without one it does not turn.</summary>
    public SceneObject? constraintQuadTransform;
    public Vector2 limitAngleMinMaxAroundNormal;
    public float snapingAngleValue = 1;

    /// <summary>How far the knob is turned; in a scene, how far it is at the start.</summary>
    [Authored] public float totalOffsetAngle { get => turning.Angle; set => turning.Angle = value; }
    public DistributionType distributionType;

    /// <summary>The values at the two limits.</summary>
    public Vector2 limitDatumMinMax;

    /// <summary>A float or an integer.</summary>
    public CommonDatum? triggerDatum;

    public float totalValue => turning.Value;

    internal override IEnumerable<(CommonDatum? Datum, IEnumerable<float> Settings)> Sets =>
        [(triggerDatum, turning.Settings(limitAngleMinMaxAroundNormal, limitDatumMinMax, distributionType, snapingAngleValue))];

    protected override bool HasDatum => triggerDatum != null;
    protected override bool IsRight => triggerDatum != null && triggerDatum.IsRight();
    protected override string? Missing => turning.IsTouched ? null : ValueQuestion.Drag;

    protected override void OnWake()
    {
        base.OnWake();
        turning.Lay(constraintQuadTransform, limitAngleMinMaxAroundNormal, limitDatumMinMax, distributionType);
        if (constraintQuadTransform != null) constraintQuadTransform.LocalScale = Vector3.One;
    }

    protected override void OnStartDraggingTrigger(Hand hand) => turning.Begin(hand, constraintQuadTransform, limitAngleMinMaxAroundNormal, snapingAngleValue);

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (!turning.Follow(hand)) return;
        Drive(triggerDatum, totalValue, record: false);
        Tell(triggerDatum);
    }

    protected override void OnExecuteTrigger()
    {
        turning.Count();
        Drive(triggerDatum, totalValue, record: true);
        Correct(triggerDatum);
        if (!allwaysActive && !IsNeededAgain) Close();
    }

    /// <summary>What was put right is forgotten: the value is again what the knob says.</summary>
    protected override void OnReopen(CommonStepBase step) => Drive(triggerDatum, totalValue, record: false);

    protected override void OnAutoExecute()
    {
        turning.TurnHalf(constraintQuadTransform, limitAngleMinMaxAroundNormal);
        if (triggerDatum != null && !triggered) triggerDatum.SetRightValue();
    }
}
