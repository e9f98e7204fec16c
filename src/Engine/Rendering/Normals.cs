using System.Numerics;

namespace Engine.Rendering;

/// <summary>Where a surface faces, worked out from its triangles.</summary>
public static class Normals
{
    /// <summary>One for each corner, smooth between triangles that share it; larger triangles count for more.</summary>
    public static Vector3[] Of(ReadOnlySpan<Vector3> positions, ReadOnlySpan<int> indices)
    {
        var normals = new Vector3[positions.Length];
        for (var i = 0; i + 2 < indices.Length; i += 3)
        {
            int a = indices[i], b = indices[i + 1], c = indices[i + 2];
            var face = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
            normals[a] += face;
            normals[b] += face;
            normals[c] += face;
        }
        for (var i = 0; i < normals.Length; i++)
            normals[i] = normals[i].LengthSquared() > 1e-30f ? Vector3.Normalize(normals[i]) : Vector3.UnitY;
        return normals;
    }
}
