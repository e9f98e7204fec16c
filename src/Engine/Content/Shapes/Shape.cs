using System.Numerics;
using Engine.Rendering;

namespace Engine.Content.Shapes;

/// <summary>Simple shapes as meshes, centred on their origin. Sizes are from edge to edge, in metres.</summary>
public static partial class Shape
{
    /// <summary>A box, with rounded edges if a radius is given: they catch the light as real things do.</summary>
    public static Mesh Box(Vector3 size, float radius = 0)
    {
        var builder = new ShapeBuilder();
        radius = Math.Clamp(radius, 0, Math.Min(size.X, Math.Min(size.Y, size.Z)) / 2);
        var inner = size / 2 - new Vector3(radius);

        // Across a face: the bend at one edge, the flat part, the bend at the other edge.
        (float Side, float Slope)[] steps = radius == 0 ? [(-1, 0), (1, 0)] :
            [(-1, -1), (-1, -0.41421356f), (-1, 0), (1, 0), (1, 0.41421356f), (1, 1)];
        ReadOnlySpan<Vector3> faces = [Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitZ];
        foreach (var face in faces)
        {
            var (right, up) = Picture(face);
            builder.Grid(steps.Length, steps.Length, (column, row) =>
            {
                var (x, y) = (steps[column], steps[row]);
                var normal = Vector3.Normalize(face + right * x.Slope + up * y.Slope);
                var position = (face + right * x.Side + up * y.Side) * inner + normal * radius;
                return (position, normal, new(0.5f + Share(right), 0.5f - Share(up)));

                float Share(Vector3 axis) => Vector3.Dot(position, axis) / Vector3.Dot(size, Vector3.Abs(axis));
            });
        }
        return builder.Build("box");
    }

    /// <summary>A flat ground, seen from above.</summary>
    public static Mesh Plane(float width, float depth) => Flat("plane", Vector3.UnitY, width, depth);

    /// <summary>An upright sheet, seen by whoever looks along its forward direction, as a picture or a canvas is.</summary>
    public static Mesh Quad(float width, float height) => Flat("quad", -Vector3.UnitZ, width, height);

    private static Mesh Flat(string name, Vector3 face, float width, float height)
    {
        var builder = new ShapeBuilder();
        var (right, up) = Picture(face);
        builder.Grid(2, 2, (x, y) => (right * width * (x - 0.5f) + up * height * (0.5f - y), face, new(x, y)));
        return builder.Build(name);
    }

    /// <summary>Where right and up are in a picture on a face, for someone in front of it.</summary>
    private static (Vector3 Right, Vector3 Up) Picture(Vector3 face)
    {
        var up = face.Y == 0 ? Vector3.UnitY : new(0, 0, -face.Y);
        return (Vector3.Cross(up, -face), up);
    }
}
