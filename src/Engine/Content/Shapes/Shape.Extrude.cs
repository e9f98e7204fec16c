/*
 * Turns a flat outline into a solid plate: SmoothRuns supplies the walls, Triangulate the two
 * faces, and a ShapeBuilder gathers both into one mesh. The outline is first brought to
 * counterclockwise order, on which the outward wall normals and the ear test both depend. The
 * faces get corners of their own, since their normals differ from those of the walls.
 */
using System.Numerics;
using Engine.Rendering;

namespace Engine.Content.Shapes;

public static partial class Shape
{
    /// <summary>A plate of any outline, given by its corners in turn, upright and as thick as its depth.</summary>
    public static Mesh Extrude(ReadOnlySpan<Vector2> outline, float depth)
    {
        var points = outline.ToArray();
        // Twice the signed area, negative for a clockwise outline: (0,0), (0,1), (1,0) gives 0 - 1
        // + 0 = -1 and is reversed.
        var area = 0f;
        for (var i = 0; i < points.Length; i++) area += Cross(points[i], points[(i + 1) % points.Length]);
        if (area < 0) Array.Reverse(points);

        var builder = new ShapeBuilder();
        foreach (var run in SmoothRuns(points, closed: true))
            builder.Grid(run.Count, 2, (column, row) =>
            {
                var (place, normal, share) = run[column];
                return (new(place, depth * (row - 0.5f)), new(normal, 0), new(share, row));
            });

        var triangles = Triangulate(points);
        var (low, high) = (points.Aggregate(Vector2.Min), points.Aggregate(Vector2.Max));
        foreach (var side in (ReadOnlySpan<int>)[-1, 1])
        {
            // Triangulate counts from 0, so its numbers are shifted by where this side's corners
            // begin in the builder.
            var first = -1;
            foreach (var point in points)
            {
                // The lower bound keeps an outline without width or height from dividing by zero.
                var uv = (point - low) / Vector2.Max(high - low, new(1e-6f));
                var corner = builder.Corner(new(point, depth / 2 * side), new(0, 0, side), new(side < 0 ? uv.X : 1 - uv.X, 1 - uv.Y));
                if (first < 0) first = corner;
            }
            for (var i = 0; i < triangles.Count; i += 3) builder.Triangle(first + triangles[i], first + triangles[i + 1], first + triangles[i + 2]);
        }
        return builder.Build("extrude");
    }

    /// <summary>Cuts off one corner after the other that holds none of the rest.</summary>
    private static List<int> Triangulate(Vector2[] points)
    {
        var left = Enumerable.Range(0, points.Length).ToList();
        var triangles = new List<int>();
        while (left.Count > 3)
        {
            // FindIndex hands IsEar an entry of left, which is a point's number, but returns its
            // position in left.
            var ear = left.FindIndex(IsEar);
            if (ear < 0) ear = 0; // an outline that crosses itself: fill it somehow
            triangles.AddRange([left[(ear + left.Count - 1) % left.Count], left[ear], left[(ear + 1) % left.Count]]);
            left.RemoveAt(ear);
        }
        // Five corners take two cuts, and these last three make the third triangle.
        triangles.AddRange(left);
        return triangles;

        bool IsEar(int corner)
        {
            var i = left.IndexOf(corner);
            int ia = left[(i + left.Count - 1) % left.Count], ic = left[(i + 1) % left.Count];
            Vector2 a = points[ia], b = points[corner], c = points[ic];
            // A corner that bends inwards or runs straight on is no ear.
            if (Cross(b - a, c - b) <= 0) return false;
            foreach (var other in left)
                if (other != ia && other != corner && other != ic && points[other] is var p &&
                    Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0) return false;
            return true;
        }
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
