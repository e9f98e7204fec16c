using System.Numerics;
using Engine.Rendering;

namespace Engine.Content.Shapes;

/// <summary>Collects the corners and triangles of a shape. Triangles may be given either way round: the normals tell the outside.</summary>
internal sealed class ShapeBuilder
{
    private readonly List<Vector3> positions = [];
    private readonly List<Vector3> normals = [];
    private readonly List<Vector2> uvs = [];
    private readonly List<int> indices = [];

    public int Corner(Vector3 position, Vector3 normal, Vector2 uv)
    {
        positions.Add(position);
        normals.Add(normal);
        uvs.Add(uv);
        return positions.Count - 1;
    }

    public void Triangle(int a, int b, int c)
    {
        var face = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
        if (face.LengthSquared() < 1e-24f) return; // where a row of corners meets in a point
        indices.AddRange(Vector3.Dot(face, normals[a] + normals[b] + normals[c]) >= 0 ? [a, b, c] : [a, c, b]);
    }

    /// <summary>A sheet of squares between rows and columns of corners.</summary>
    public void Grid(int columns, int rows, Func<int, int, (Vector3 Position, Vector3 Normal, Vector2 Uv)> corner)
    {
        var first = positions.Count;
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < columns; column++)
            {
                var (position, normal, uv) = corner(column, row);
                Corner(position, normal, uv);
            }
        for (var row = 0; row + 1 < rows; row++)
            for (var column = 0; column + 1 < columns; column++)
            {
                var at = first + row * columns + column;
                Triangle(at, at + 1, at + columns + 1);
                Triangle(at, at + columns + 1, at + columns);
            }
    }

    public Mesh Build(string name) => new(name, [.. positions], [.. indices]) { Normals = [.. normals], Uvs = [.. uvs] };
}
