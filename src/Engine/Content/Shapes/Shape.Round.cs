using System.Numerics;
using Engine.Rendering;

namespace Engine.Content.Shapes;

public static partial class Shape
{
    private const int StepsAround = 32;

    // Corners of an outline that bend less than this are meant to look round.
    private const float SharpBend = 40;

    public static Mesh Sphere(float diameter) => Lathe("sphere", [.. Arc(default, diameter / 2, -90, 90, 16)]);

    /// <summary>A standing cylinder; a radius rounds its rims.</summary>
    public static Mesh Cylinder(float diameter, float height, float radius = 0)
    {
        var (side, top) = (diameter / 2, height / 2);
        radius = Math.Clamp(radius, 0, Math.Min(side, top));
        return Lathe("cylinder", radius == 0
            ? [new(0, -top), new(side, -top), new(side, top), new(0, top)]
            : [new(0, -top), .. Arc(new(side - radius, -top + radius), radius, -90, 0, 3), .. Arc(new(side - radius, top - radius), radius, 0, 90, 3), new(0, top)]);
    }

    /// <summary>A standing cylinder that ends in half spheres; the height includes them.</summary>
    public static Mesh Capsule(float diameter, float height)
    {
        var radius = diameter / 2;
        var top = Math.Max(0, height / 2 - radius);
        return Lathe("capsule", [.. Arc(new(0, -top), radius, -90, 0, 8), .. Arc(new(0, top), radius, 0, 90, 8)]);
    }

    /// <summary>
    /// An outline turned about the upright axis: distances from the axis and heights. Going up along the outside, and down
    /// again along the inside of something hollow, the surface faces outwards.
    /// </summary>
    public static Mesh Lathe(ReadOnlySpan<Vector2> outline) => Lathe("lathe", [.. outline]);

    private static Mesh Lathe(string name, Vector2[] outline)
    {
        var builder = new ShapeBuilder();
        foreach (var run in SmoothRuns(outline, closed: false))
        {
            var flat = run.TrueForAll(point => point.Place.Y == run[0].Place.Y);
            var widest = run.Max(point => point.Place.X);
            builder.Grid(StepsAround + 1, run.Count, (column, row) =>
            {
                // The middle of a picture comes to the front, and runs to the right for someone who stands there.
                var (sin, cos) = MathF.SinCos(MathF.Tau * (column / (float)StepsAround - 0.5f));
                var (place, normal, share) = run[row];
                var uv = flat ? new Vector2(0.5f + sin * place.X / widest / 2, 0.5f + cos * place.X / widest / 2 * MathF.Sign(normal.Y))
                    : new(column / (float)StepsAround, 1 - share);
                return (new(-sin * place.X, place.Y, cos * place.X), new(-sin * normal.X, normal.Y, cos * normal.X), uv);
            });
        }
        return builder.Build(name);
    }

    private static IEnumerable<Vector2> Arc(Vector2 centre, float radius, float from, float to, int steps)
    {
        for (var i = 0; i <= steps; i++)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(from + (to - from) * i / steps));
            yield return centre + radius * new Vector2(MathF.Abs(cos) < 1e-6f ? 0 : cos, sin);
        }
    }

    /// <summary>
    /// Cuts an outline where it bends sharply. Each point has the direction that the surface faces there, to the right of
    /// the way, and how much of its run lies behind it.
    /// </summary>
    private static List<List<(Vector2 Place, Vector2 Normal, float Share)>> SmoothRuns(Vector2[] outline, bool closed)
    {
        List<Vector2> points = [];
        foreach (var point in outline)
            if (points.Count == 0 || Vector2.DistanceSquared(points[^1], point) > 1e-14f) points.Add(point);
        if (closed) points.Add(points[0]);
        var runs = new List<List<(Vector2, Vector2, float)>>();
        for (var start = 0; start + 1 < points.Count;)
        {
            var end = start + 1;
            while (end + 1 < points.Count && !Sharp(end)) end++;
            var (run, length, whole) = (new List<(Vector2, Vector2, float)>(), 0f, 0f);
            for (var i = start; i < end; i++) whole += Vector2.Distance(points[i], points[i + 1]);
            for (var i = start; i <= end; i++)
            {
                if (i > start) length += Vector2.Distance(points[i - 1], points[i]);
                var before = i > start ? Facing(i - 1) : closed && start == 0 && !SharpSeam() ? Facing(points.Count - 2) : Facing(i);
                var after = i < end ? Facing(i) : closed && end == points.Count - 1 && !SharpSeam() ? Facing(0) : Facing(i - 1);
                var normal = Vector2.Normalize(before + after);
                // A round top has its pole on the axis, where all sides meet.
                if (!closed && points[i].X == 0 && MathF.Abs(normal.X) < 0.34f) normal = new(0, MathF.Sign(normal.Y));
                run.Add((points[i], normal, length / whole));
            }
            runs.Add(run);
            start = end;
        }
        return runs;

        Vector2 Facing(int i) => Vector2.Normalize(points[i + 1] - points[i]) is var way ? new(way.Y, -way.X) : default;
        bool Sharp(int i) => Bends(Facing(i - 1), Facing(i));
        bool SharpSeam() => Bends(Facing(points.Count - 2), Facing(0));
        static bool Bends(Vector2 a, Vector2 b) => Vector2.Dot(a, b) < MathF.Cos(float.DegreesToRadians(SharpBend));
    }
}
