using System.Numerics;

namespace Engine.Rendering;

/// <summary>Tells shapes that have an inside, as a gear has, from walls and sheets.</summary>
internal static class Closed
{
    /// <summary>Whether the triangles on both sides of each edge look the same way. Corners that lie at one place count as one.</summary>
    public static bool Is(Mesh mesh)
    {
        // What one part leaves out, as glass does, would be a hole.
        if (mesh.Parts.Length != 1 || mesh.BoneIndices is not null) return false;
        var places = new Dictionary<Vector3, int>();
        var corners = new int[mesh.Positions.Length];
        for (var i = 0; i < corners.Length; i++)
        {
            places.TryAdd(mesh.Positions[i], places.Count);
            corners[i] = places[mesh.Positions[i]];
        }
        // One way along an edge counts up, the other way down.
        var edges = new Dictionary<(int, int), int>();
        for (var i = 0; i < mesh.Indices.Length; i++)
        {
            var (from, to) = (corners[mesh.Indices[i]], corners[mesh.Indices[i % 3 == 2 ? i - 2 : i + 1]]);
            var edge = (Math.Min(from, to), Math.Max(from, to));
            if (from != to) edges[edge] = edges.GetValueOrDefault(edge) + (from < to ? 1 : -1);
        }
        return edges.Values.All(static ways => ways == 0);
    }
}
