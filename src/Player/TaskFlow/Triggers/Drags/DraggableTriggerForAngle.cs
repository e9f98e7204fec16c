using System.Numerics;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>A knob or a valve: it turns with the pointer that circles around it, in steps between two limits, and sets a value.</summary>
public sealed class DraggableTriggerForAngle : AdjustedTrigger
{
    private readonly Turning turning;

    public DraggableTriggerForAngle() => turning = new(this);

    /// <summary>Lies in the plane in which the knob turns; without one it does not turn.</summary>
    public SceneObject? constraintQuadTransform;
    public Vector2 limitAngleMinMaxAroundNormal;

    /// <summary>The degrees of a step; it does not turn without steps.</summary>
    public float snapingAngleValue = 1;

    /// <summary>How far the knob is turned; in a scene, how far it is at the start.</summary>
    [Authored] public float totalOffsetAngle { get => turning.Angle; set => turning.Angle = value; }
    public DistributionType distributionType;

    /// <summary>The values at the two limits.</summary>
    public Vector2 limitDatumMinMax;

    /// <summary>A decimal or a whole number.</summary>
    public TaskDatum? triggerDatum;

    public float totalValue => turning.Value;

    internal override IEnumerable<(TaskDatum? Datum, IEnumerable<float> Settings)> Sets => [(triggerDatum, turning.Settings(limitAngleMinMaxAroundNormal, limitDatumMinMax, distributionType, snapingAngleValue))];

    /// <summary>Each step that it serves has a value of its own.</summary>
    protected override bool IsSet => false;
    protected override bool HasDatum => triggerDatum != null;
    protected override bool IsRight => triggerDatum != null && triggerDatum.IsRight();
    protected override string? Missing => turning.IsTouched ? null : ValueQuestion.Drag;

    protected override void OnWake()
    {
        base.OnWake();
        turning.Lay(constraintQuadTransform, limitAngleMinMaxAroundNormal, limitDatumMinMax, distributionType);
    }

    protected override void OnStartDraggingTrigger(Hand hand) => turning.Begin(hand, constraintQuadTransform, limitAngleMinMaxAroundNormal, snapingAngleValue);

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (!turning.Follow(hand)) return;
        Drive(triggerDatum, totalValue);
        Tell(triggerDatum);
    }

    protected override void OnExecuteTrigger()
    {
        turning.Count();
        Drive(triggerDatum, totalValue, record: true);
        Correct(triggerDatum);
        SetColliderActive(allwaysActive);
    }

    protected override void OnAutoExecute()
    {
        turning.TurnHalf(constraintQuadTransform, limitAngleMinMaxAroundNormal);
        PutRight(triggerDatum);
    }
}
