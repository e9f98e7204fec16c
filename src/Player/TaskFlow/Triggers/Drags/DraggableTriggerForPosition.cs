using System.Numerics;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>Slides in a rectangle of a plane. Its place sets two values, one for each direction.</summary>
public sealed class DraggableTriggerForPosition : AdjustedTrigger
{
    private readonly Sliding sliding;

    public DraggableTriggerForPosition() => sliding = new(this, metric: true);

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

    public float totalXValue => sliding.X;
    public float totalYValue => sliding.Y;

    internal override IEnumerable<(TaskDatum? Datum, IEnumerable<float> Settings)> Sets =>
        // In a scaled plane its limits and its grid have measures of their own.
        constraintQuadTransform != null && constraintQuadTransform.LocalScale != Vector3.One ? [] :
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
    }

    protected override void OnStartDraggingTrigger(Hand hand) =>
        sliding.Begin(hand, constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane, snapingValue);

    protected override void OnHoldingTrigger(Hand hand)
    {
        if (!sliding.Follow(hand)) return;
        Drive(triggerDatumX, totalXValue);
        Drive(triggerDatumY, totalYValue);
        Tell(triggerDatumX, triggerDatumY);
    }

    protected override void OnExecuteTrigger()
    {
        sliding.Count();
        Drive(triggerDatumX, totalXValue, record: true);
        Correct(triggerDatumX);
        Drive(triggerDatumY, totalYValue, record: true);
        Correct(triggerDatumY);
        SetColliderActive(allwaysActive);
    }

    protected override void OnAutoExecute()
    {
        sliding.GoToMiddle(constraintQuadTransform, limitXMinMaxOnConstraintPlane, limitYMinMaxOnConstraintPlane);
        PutRight(triggerDatumX);
        PutRight(triggerDatumY);
    }
}
