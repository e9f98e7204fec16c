using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Scenes;
using Player.Controllers;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>Slides in a rectangle of a plane. Its place sets two values, one for each direction.</summary>
public sealed class DraggableTriggerForPosition : AdjustedTrigger
{
    /// <summary>The plane; without one nothing slides.</summary>
    public SceneObject? constraintQuadTransform;

    /// <summary>In metres, while the grid and the values go by the quad's own measure.</summary>
    public Vector2 limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane;

    /// <summary>The values at the two limits.</summary>
    public Vector2 xDatumMinMax, yDatumMinMax;

    /// <summary>The grid; its last line may lie up to half a step beyond a limit. 0 to slide freely.</summary>
    public float snapingValue;
    public DistributionType distributionType;

    /// <summary>Decimals or whole numbers.</summary>
    public TaskDatum? triggerDatumX, triggerDatumY;

    private ValueScale scaleX, scaleY;
    private Vector3 posWnFuncBtnDown, hitPointWnFuncBtnDown, offsetPlanePivot;
    private Vector2 place;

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
    }

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        IgnoreCols();
        if (constraintQuadTransform == null) return;
        (posWnFuncBtnDown, hitPointWnFuncBtnDown) = (Owner.Position, hand.HitInfo.Point);
        offsetPlanePivot = Dragging.PivotAtDepth(constraintQuadTransform, hitPointWnFuncBtnDown);
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        var quad = constraintQuadTransform;
        if (quad == null || !Dragging.MeetsPlane(hand.CreateRay(), quad, offsetPlanePivot, out var point)) return;
        var at = quad.PointToLocal(posWnFuncBtnDown + point - hitPointWnFuncBtnDown);
        place = new(Snap(at.X, limitXMinMaxOnConstraintPlane, quad.LocalScale.X), Snap(at.Y, limitYMinMaxOnConstraintPlane, quad.LocalScale.Y));
        Owner.Position = quad.PointToWorld(new(place, 0));
        Drive(triggerDatumX, totalXValue);
        Drive(triggerDatumY, totalYValue);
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
        if (constraintQuadTransform != null)
        {
            var scale = constraintQuadTransform.LocalScale;
            var middle = new Vector3(limitXMinMaxOnConstraintPlane.X + limitXMinMaxOnConstraintPlane.Y, limitYMinMaxOnConstraintPlane.X + limitYMinMaxOnConstraintPlane.Y, 0) / 2;
            Tween.Position(Owner, constraintQuadTransform.PointToWorld(middle / scale), 1);
        }
        PutRight(triggerDatumX);
        PutRight(triggerDatumY);
    }

    private float Snap(float at, Vector2 limits, float scale)
    {
        at = Math.Clamp(at, MathF.Min(limits.X, limits.Y) / scale, MathF.Max(limits.X, limits.Y) / scale);
        return snapingValue > 0 ? limits.X + snapingValue * MathF.Round((at - limits.X) / snapingValue) : at;
    }
}
