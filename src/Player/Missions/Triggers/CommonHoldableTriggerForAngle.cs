using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>A knob or handle: it turns with the pointer that circles around it, in steps between two limits, and sets a value.</summary>
public sealed class CommonHoldableTriggerForAngle : JudgedHoldableTrigger
{
    /// <summary>Lies in the plane in which the knob turns; without one it does not turn.</summary>
    public SceneObject? constraintQuadTransform;
    public Vector2 limitAngleMinMaxAroundNormal;
    public float snapingAngleValue = 1;

    /// <summary>How far the knob is turned; in a scene, how far it is at the start.</summary>
    [Authored] public float totalOffsetAngle { get; set; }
    public DistributionType distributionType;

    /// <summary>The values at the two limits.</summary>
    public Vector2 limitDatumMinMax;

    /// <summary>A float or an integer.</summary>
    public CommonDatum? triggerDatum;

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
        if (constraintQuadTransform != null) constraintQuadTransform.LocalScale = Vector3.One;
    }

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        if (constraintQuadTransform == null) return;
        offsetPlanePivot = Dragging.PivotAtDepth(constraintQuadTransform, hand.HitInfo.Point);
        holdPoint = hand.HitInfo.Point - Owner.Position;
        offsetAngleTemp = 0;
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (constraintQuadTransform == null || !Dragging.MeetsPlane(hand.CreateRay(), constraintQuadTransform, offsetPlanePivot, out var point)) return;
        var now = point - Owner.Position;
        offsetAngleTemp += Dragging.Turned(holdPoint, now, -constraintQuadTransform.Forward);
        holdPoint = now;
        Turn(Dragging.TakeSteps(ref offsetAngleTemp, snapingAngleValue, totalOffsetAngle, limitAngleMinMaxAroundNormal));
    }

    protected override void OnEndDrag(Hand hand)
    {
        ActiveCols();
        base.OnEndDrag(hand);
        JudgeRelease(hand);
    }

    protected override void OnExecuteTrigger()
    {
        Drive(triggerDatum, totalValue, record: true);
        Correct(triggerDatum);
        SetColliderActive(allwaysActive);
    }

    protected override void OnAutoExecute()
    {
        var (least, most) = (limitAngleMinMaxAroundNormal.X, limitAngleMinMaxAroundNormal.Y);
        if (constraintQuadTransform != null) Turn(Dragging.WithinLimits((most - least) / 2, totalOffsetAngle, limitAngleMinMaxAroundNormal), show: false);
        if (triggerDatum != null && !triggered) triggerDatum.SetRightValue();
    }

    private void Turn(float degrees, bool show = true)
    {
        if (degrees == 0) return;
        Owner.RotateAboutWorldAxis(-constraintQuadTransform!.Forward, degrees);
        totalOffsetAngle += degrees;
        if (show) Drive(triggerDatum, totalValue, record: false);
    }
}
