using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Judging;

/// <summary>Slides in a rectangle of a plane.</summary>
/// <param name="metric">The limits are metres, and the last line of the grid may lie up to half a step beyond them. Otherwise the plane's own measure counts, and no limit is passed.</param>
public sealed class Sliding(Component slider, bool metric)
{
    private SceneObject? quad;
    private Vector2 limitsX, limitsY, place;
    private ValueScale scaleX, scaleY;
    private Vector3 start, touched, pivot;
    private readonly Holding press = new();
    private float step;
    private bool shown, hasMoved;

    public float X => scaleX.At(place.X);
    public float Y => scaleY.At(place.Y);

    /// <summary>The learner has moved it, or nobody can.</summary>
    public bool IsTouched => hasMoved || quad == null || IsFixed(limitsX, quad.LocalScale.X) && IsFixed(limitsY, quad.LocalScale.Y);

    /// <summary>What he has set counts. Whoever has to do it again, or for another step, has not done so yet.</summary>
    public void Count() => hasMoved = false;

    public void Lay(SceneObject? quad, Vector2 limitsX, Vector2 limitsY, Vector2 valuesX, Vector2 valuesY, DistributionType distribution)
    {
        Dragging.WarnWithoutPlane(slider, quad);
        scaleX = new(limitsX, valuesX, distribution);
        scaleY = new(limitsY, valuesY, distribution);
        place = new(limitsX.X, limitsY.X);
    }

    /// <param name="quad">The plane; without one nothing slides.</param>
    /// <param name="step">The length of a step; 0 to slide freely.</param>
    public void Begin(Hand hand, SceneObject? quad, Vector2 limitsX, Vector2 limitsY, float step)
    {
        (this.quad, this.limitsX, this.limitsY, this.step, shown) = (quad, limitsX, limitsY, step, false);
        if (quad == null) return;
        press.Begin(hand.CreateRay());
        (start, touched) = (slider.Owner.Position, hand.HitInfo.Point);
        pivot = Dragging.PivotAtDepth(quad, touched);
    }

    /// <summary>Whether it has come to another place.</summary>
    public bool Follow(Hand hand)
    {
        var ray = hand.CreateRay();
        if (quad == null || !Dragging.MeetsPlane(ray, quad, pivot, out var point)) return false;
        var at = quad.PointToLocal(start + point - touched);
        var now = new Vector2(Stop(at.X, limitsX, quad.LocalScale.X), Stop(at.Y, limitsY, quad.LocalScale.Y));
        var isElsewhere = !shown || now != place;
        (shown, place) = (true, now);
        if (isElsewhere) slider.Owner.Position = quad.PointToWorld(new(place, 0));
        hasMoved |= Vector3.Distance(slider.Owner.Position, start) > 0.001f && press.IsDrag(ray);
        return isElsewhere;
    }

    /// <summary>Slides it for the learner, into the middle.</summary>
    public void GoToMiddle(SceneObject? quad, Vector2 limitsX, Vector2 limitsY)
    {
        if (quad == null) return;
        var middle = new Vector3(limitsX.X + limitsX.Y, limitsY.X + limitsY.Y, 0) / 2;
        if (metric) middle /= quad.LocalScale;
        place = new(middle.X, middle.Y);
        // The scene's response may be laying it aside: there it stays.
        var own = slider.Owner;
        if (Tween.Heading(own, Animatable.Position) == own.Position && Tween.Heading(own, Animatable.LocalPosition) == own.LocalPosition) Tween.Position(slider.Owner, quad.PointToWorld(middle), 1);
    }

    /// <summary>Steps can be longer than the way.</summary>
    private bool IsFixed(Vector2 limits, float scale) => Stop(float.MinValue, limits, scale) == Stop(float.MaxValue, limits, scale);

    private float Stop(float at, Vector2 limits, float scale) => metric ? Dragging.SlideOnGrid(at, limits, step, scale) : Dragging.Slide(at, limits, step);
}
