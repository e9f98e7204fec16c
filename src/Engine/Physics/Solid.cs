using System.Numerics;
using Engine.Scenes;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine.Physics;

/// <summary>
/// A convex shape as it stands in the world, turned, slanted and squeezed by the objects above it: the hull of some
/// points, or a box with rounded edges, which a sphere and a capsule are too.
/// </summary>
internal readonly struct Solid : ISupportMappable
{
    private readonly Vector3 x, y, z;
    private readonly Vector3 half;
    private readonly float radius;
    private readonly Vector3[]? points;
    private readonly Vector3 pointsCenter;

    public Solid(in Matrix4x4 toWorld, Vector3 center, Vector3 half, float radius) : this(toWorld, center) =>
        (this.half, this.radius) = (half, radius);

    public Solid(in Matrix4x4 toWorld, Vector3[] points, Vector3 center) : this(toWorld, center) =>
        (this.points, pointsCenter) = (points, center);

    private Solid(in Matrix4x4 toWorld, Vector3 center)
    {
        x = new(toWorld.M11, toWorld.M12, toWorld.M13);
        y = new(toWorld.M21, toWorld.M22, toWorld.M23);
        z = new(toWorld.M31, toWorld.M32, toWorld.M33);
        Center = Vector3.Transform(center, toWorld);
    }

    /// <summary>A place inside it; the support function speaks of places seen from there.</summary>
    public Vector3 Center { get; init; }

    public Bounds Bounds
    {
        get
        {
            if (points is null)
            {
                var extent = Vector3.Abs(x) * half.X + Vector3.Abs(y) * half.Y + Vector3.Abs(z) * half.Z
                    + Vector3.SquareRoot(x * x + y * y + z * z) * radius;
                return new(Center - extent, Center + extent);
            }
            Vector3 min = new(float.PositiveInfinity), max = new(float.NegativeInfinity);
            foreach (var point in points)
            {
                var place = Place(point - pointsCenter);
                min = Vector3.Min(min, place);
                max = Vector3.Max(max, place);
            }
            return new(Center + min, Center + max);
        }
    }

    public void SupportMap(in JVector direction, out JVector result)
    {
        Vector3 d = direction;
        var inside = new Vector3(Vector3.Dot(d, x), Vector3.Dot(d, y), Vector3.Dot(d, z));
        if (points is null)
        {
            var length = inside.Length();
            var far = Vector3.CopySign(half, inside);
            result = Place(length > 0 ? far + inside * (radius / length) : far);
            return;
        }
        var (best, most) = (0, float.NegativeInfinity);
        for (var i = 0; i < points.Length; i++)
        {
            var reach = Vector3.Dot(points[i], inside);
            if (reach > most) (best, most) = (i, reach);
        }
        result = Place(points[best] - pointsCenter);
    }

    public void GetCenter(out JVector point) => point = default(Vector3);

    private Vector3 Place(Vector3 point) => x * point.X + y * point.Y + z * point.Z;
}

/// <summary>A triangle as a shape of its own, seen from its first corner.</summary>
internal readonly struct Triangle(Vector3 a, Vector3 b, Vector3 c) : ISupportMappable
{
    private readonly Vector3 b = b - a, c = c - a;

    public Vector3 A { get; } = a;

    /// <summary>Points out of the front; its length is any.</summary>
    public Vector3 Normal => Vector3.Cross(b, c);

    public void SupportMap(in JVector direction, out JVector result)
    {
        var (toB, toC) = (Vector3.Dot(b, direction), Vector3.Dot(c, direction));
        result = toB > toC ? toB > 0 ? b : default : toC > 0 ? c : default;
    }

    public void GetCenter(out JVector point) => point = (b + c) / 3;
}
