using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Judging;

/// <summary>
/// How things follow a pointer. A plane is given by a scene object, the quad: x and y are its own, and the normal points
/// against its forward axis.
/// </summary>
public static class Dragging
{
    private const float Follow = 10;

    /// <summary>The place on the quad's axis that is as deep as what was touched: the plane of a drag goes through it.</summary>
    public static Vector3 PivotAtDepth(SceneObject quad, Vector3 touched) => quad.PointToWorld(new(0, 0, quad.PointToLocal(touched).Z));

    public static void WarnWithoutPlane(Component thing, SceneObject? quad)
    {
        if (quad == null) Log.Warn("没有指定constraintQuadTransform，拖不动", source: thing);
    }

    /// <summary>Where a ray meets the plane through a pivot; false when it runs along the plane or away from it.</summary>
    public static bool MeetsPlane(Ray ray, SceneObject quad, Vector3 pivot, out Vector3 point)
    {
        var normal = -quad.Forward;
        var meets = ray.Meets(new(normal, -Vector3.Dot(normal, pivot)), out var distance) && float.IsFinite(distance);
        point = meets ? ray.At(distance) : default;
        return meets;
    }

    /// <summary>How far the way to a place goes along a ray.</summary>
    public static float DepthAlong(Ray ray, Vector3 place) => Vector3.Dot(place - ray.Origin, ray.Direction);

    /// <summary>Brings an object a frame's way nearer to a place.</summary>
    public static void MoveToward(SceneObject target, Vector3 place) =>
        target.Position = Vector3.Lerp(target.Position, place, Math.Clamp(Follow * Time.Delta, 0, 1));

    /// <summary>How far a pointer has turned around an axis, in degrees. How high above the plane it is does not count.</summary>
    public static float Turned(Vector3 from, Vector3 to, Vector3 axis) =>
        Maths.SignedAngle(from - axis * Vector3.Dot(from, axis), to - axis * Vector3.Dot(to, axis), axis);

    /// <summary>
    /// Takes whole steps out of what has been gathered, as far as the limits allow. What a limit holds back stays gathered,
    /// so that turning back first undoes it.
    /// </summary>
    public static float TakeSteps(ref float gathered, float step, float angle, Vector2 limits)
    {
        if (step <= 0 || MathF.Abs(gathered) <= step) return 0;
        var turn = WithinLimits(step * MathF.Round(gathered / step), angle, limits);
        gathered -= turn;
        return turn;
    }

    /// <summary>Authors write "0 -90" for what turns back, as they do for what slides back.</summary>
    public static float WithinLimits(float turn, float angle, Vector2 limits)
    {
        var (least, most) = (MathF.Min(limits.X, limits.Y), MathF.Max(limits.X, limits.Y));
        return angle + turn < least ? least - angle : angle + turn > most ? most - angle : turn;
    }

    /// <summary>The nearest place on a slider: between its ends and, with a step, a whole number of steps from the first.</summary>
    public static float Slide(float at, Vector2 range, float step)
    {
        at = Math.Clamp(at, MathF.Min(range.X, range.Y), MathF.Max(range.X, range.Y));
        if (step <= 0) return at;
        // The last step must not lead out of the range; a length of whole steps may come out a hair short.
        var most = MathF.Floor(MathF.Abs(range.Y - range.X) / step + 1e-3f);
        return range.X + step * Math.Clamp(MathF.Round((at - range.X) / step), -most, most);
    }

    /// <summary>The nearest line of a grid that begins at the first limit. The limits are metres, the place and the grid are in a plane's own measure.</summary>
    public static float SlideOnGrid(float at, Vector2 limits, float step, float scale)
    {
        at = WithinScaled(at, limits, scale);
        return step > 0 ? limits.X + step * MathF.Round((at - limits.X) / step) : at;
    }

    /// <summary>Keeps a place in a plane's own measure between limits in metres.</summary>
    public static float WithinScaled(float at, Vector2 limits, float scale) =>
        Math.Clamp(at, MathF.Min(limits.X, limits.Y) / scale, MathF.Max(limits.X, limits.Y) / scale);
}
