using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>A knob or a valve: it turns with the pointer that circles around it, in steps between two limits, and sets a value.</summary>
public sealed class DraggableTriggerForAngle : AdjustedTrigger
{
    /// <summary>Lies in the plane in which the knob turns; without one it does not turn.</summary>
    public SceneObject? constraintQuadTransform;
    public Vector2 limitAngleMinMaxAroundNormal;

    /// <summary>The degrees of a step; it does not turn without steps.</summary>
    public float snapingAngleValue = 1;

    /// <summary>How far the knob is turned; in a scene, how far it is at the start.</summary>
    [Authored] public float totalOffsetAngle { get; set; }
    public DistributionType distributionType;

    /// <summary>The values at the two limits.</summary>
    public Vector2 limitDatumMinMax;

    /// <summary>A decimal or a whole number.</summary>
    public TaskDatum? triggerDatum;

    private ValueScale scale;
    private Vector3 offsetPlanePivot, holdPoint;
    private float offsetAngleTemp;

    public float totalValue => scale.At(totalOffsetAngle);

    protected override bool HasDatum => triggerDatum != null;
    protected override bool IsRight => triggerDatum != null && triggerDatum.IsRight();

    protected override void OnWake()
    {
        base.OnWake();
        if (distributionType == DistributionType.Logarrithmic) Log.Error("不支持对数型驱动，自动按线性分布走", source: this);
        scale = new(limitAngleMinMaxAroundNormal, limitDatumMinMax, distributionType);
    }

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        offsetAngleTemp = 0;
        if (constraintQuadTransform == null) return;
        offsetPlanePivot = Dragging.PivotAtDepth(constraintQuadTransform, hand.HitInfo.Point);
        holdPoint = hand.HitInfo.Point - Owner.Position;
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (constraintQuadTransform == null || !Dragging.MeetsPlane(hand.CreateRay(), constraintQuadTransform, offsetPlanePivot, out var point)) return;
        var now = point - Owner.Position;
        offsetAngleTemp += Dragging.Turned(holdPoint, now, -constraintQuadTransform.Forward);
        holdPoint = now;
        if (Turn(Dragging.TakeSteps(ref offsetAngleTemp, snapingAngleValue, totalOffsetAngle, limitAngleMinMaxAroundNormal))) Drive(triggerDatum, totalValue);
    }

    protected override void OnExecuteTrigger()
    {
        Drive(triggerDatum, totalValue, record: true);
        Correct(triggerDatum);
        SetColliderActive(allwaysActive);
    }

    protected override void OnAutoExecute()
    {
        var limits = limitAngleMinMaxAroundNormal;
        if (constraintQuadTransform != null) Turn(Dragging.WithinLimits((limits.Y - limits.X) / 2, totalOffsetAngle, limits));
        PutRight(triggerDatum);
    }

    private bool Turn(float degrees)
    {
        if (degrees == 0) return false;
        Owner.RotateAboutWorldAxis(-constraintQuadTransform!.Forward, degrees);
        totalOffsetAngle += degrees;
        return true;
    }
}
