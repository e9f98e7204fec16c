using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Judging;

/// <summary>A knob or a valve: it turns with the pointer that circles around it, in steps between two limits.</summary>
public sealed class Turning(Component knob)
{
    private SceneObject? quad;
    private Vector2 limits;
    private ValueScale scale;
    private Vector3 pivot, held;
    private readonly Holding press = new();
    private float step, gathered, reach, begun;
    private bool shown, hasTurned;

    /// <summary>How far the knob is turned, in degrees.</summary>
    public float Angle { get; set; }
    public float Value => scale.At(Angle);

    /// <summary>The learner has turned it, or nobody can.</summary>
    public bool IsTouched => hasTurned || quad == null || step <= 0 || limits.X == limits.Y;

    /// <summary>What he has set counts. Whoever has to do it again, or for another step, has not done so yet.</summary>
    public void Count() => hasTurned = false;

    /// <summary>All values that it can be turned to. Its steps begin where it stands.</summary>
    public IEnumerable<float> Settings(Vector2 limits, Vector2 values, DistributionType distribution, float step) => Angle == limits.Y
        ? ValueScale.Settings(new(limits.Y, limits.X), new(values.Y, values.X), distribution, step)
        : ValueScale.Settings(limits, values, distribution, step);

    /// <param name="values">The values at the two limits.</param>
    public void Lay(SceneObject? quad, Vector2 limits, Vector2 values, DistributionType distribution)
    {
        Dragging.WarnWithoutPlane(knob, quad);
        if (distribution == DistributionType.Logarrithmic) Log.Error("不支持对数型驱动，自动按线性分布走", source: knob);
        scale = new(limits, values, distribution);
    }

    /// <param name="quad">Lies in the plane in which the knob turns; without one it does not turn.</param>
    public void Begin(Hand hand, SceneObject? quad, Vector2 limits, float step)
    {
        (this.quad, this.limits, this.step, gathered, shown) = (quad, limits, step, 0, false);
        if (quad == null) return;
        press.Begin(hand.CreateRay());
        begun = Angle;
        pivot = Dragging.PivotAtDepth(quad, hand.HitInfo.Point);
        held = hand.HitInfo.Point - knob.Owner.Position;
        reach = FromAxis(quad, held);
    }

    /// <summary>Whether the value is to be set: it has turned, or was just taken and may stand at its limit.</summary>
    public bool Follow(Hand hand)
    {
        var ray = hand.CreateRay();
        if (quad == null || !Dragging.MeetsPlane(ray, quad, pivot, out var point)) return false;
        var now = point - knob.Owner.Position;
        // Small ones are taken in their middle. On the way out from there no direction means anything, and what it seemed to turn back beyond a limit must not be made good first.
        if (FromAxis(quad, now) is var far && far > 2 * reach) (reach, gathered) = (far, Dragging.WithinLimits(gathered, Angle, limits));
        else gathered += Dragging.Turned(held, now, -quad.Forward);
        held = now;
        var turned = Turn(quad, Dragging.TakeSteps(ref gathered, step, Angle, limits));
        hasTurned |= Angle != begun && press.IsDrag(ray);
        if (shown) return turned;
        return shown = true;
    }

    /// <summary>Turns it for the learner, by half of its range.</summary>
    public void TurnHalf(SceneObject? quad, Vector2 limits)
    {
        if (quad != null) Turn(quad, Dragging.WithinLimits((limits.Y - limits.X) / 2, Angle, limits));
    }

    private static float FromAxis(SceneObject quad, Vector3 way) => (way - quad.Forward * Vector3.Dot(way, quad.Forward)).Length();

    private bool Turn(SceneObject quad, float degrees)
    {
        if (degrees == 0) return false;
        knob.Owner.RotateAboutWorldAxis(-quad.Forward, degrees);
        Angle += degrees;
        return true;
    }
}
