/*
 * Turns the primitives of a glTF mesh into one engine mesh, or none if no primitive yields a
 * triangle. Each primitive is read by itself: its corners are mirrored, its triangles checked and
 * turned round, and corners that no triangle names are dropped. The list of kept corners then
 * picks the matching entries from the other corner attributes, so that all stay in step with the
 * renumbered triangles. Several pieces are joined at the end.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Rendering;
using SharpGLTF.Schema2;
using Material = Engine.Rendering.Material;
using Mesh = Engine.Rendering.Mesh;

namespace Engine.Content.Models;

/// <summary>Reads the surfaces of a model file.</summary>
internal static class ModelSurface
{
    /// <summary>The triangles of a glTF mesh; none if it has no triangles.</summary>
    public static Mesh? Read(SharpGLTF.Schema2.Mesh mesh, string name, Material[] materials, int fileLength)
    {
        var pieces = new List<(Mesh, Matrix4x4)>();
        // Points, lines and empty primitives come back as null and leave no piece behind.
        foreach (var primitive in mesh.Primitives)
            if (Read(primitive, name, materials, fileLength) is { } piece) pieces.Add((piece, Matrix4x4.Identity));
        return pieces.Count switch { 0 => null, 1 => pieces[0].Item1, _ => Shape.Join(name, pieces) };
    }

    private static Mesh? Read(MeshPrimitive primitive, string name, Material[] materials, int fileLength)
    {
        if (primitive.DrawPrimitiveType is not (PrimitiveType.TRIANGLES or PrimitiveType.TRIANGLE_STRIP or PrimitiveType.TRIANGLE_FAN)) return null;
        if (Find("POSITION") is not { } corners) throw new InvalidDataException("a surface has no corners");
        Vector3[] positions = [.. corners.AsVector3Array().Select(Mirror.Point)];
        var indices = new List<int>();
        foreach (var (a, b, c) in primitive.GetTriangleIndices())
        {
            // As uint a negative number becomes huge, -1 for instance 4294967295, so one
            // comparison catches both ends. OwnCorners uses these numbers as array places without
            // checking them again.
            if ((uint)a >= positions.Length || (uint)b >= positions.Length || (uint)c >= positions.Length)
                throw new InvalidDataException("a triangle names a corner that is not there");
            indices.AddRange([a, c, b]); // mirrored, it runs the other way round
        }
        if (indices.Count == 0) return null;
        // This renumbers the indices in place, so the positions must be cut down right after it,
        // before normals are computed from both.
        var own = OwnCorners(indices, positions.Length);
        positions = Own(positions);
        return new(name, positions, [.. indices])
        {
            Normals = ReadNormals(),
            Uvs = (Find($"TEXCOORD_{ModelLooks.PlacesOf(primitive.Material)}") ?? Find("TEXCOORD_0")) is { } uvs ? ReadUvs(uvs) : null,
            Colors = Find("COLOR_0") is { } colors ? Own(colors.AsColorArray(1)) : null,
            BoneIndices = Find("JOINTS_0") is { } joints ? Own(joints.AsVector4Array()) : null,
            BoneWeights = Find("WEIGHTS_0") is { } weights ? Own(weights.AsVector4Array()) : null,
            Materials = [primitive.Material is { } material ? materials[material.LogicalIndex] : new()],
        };

        // Entry i of the result is the old corner own[i]; without a list all corners are taken in
        // their old order.
        T[] Own<T>(IReadOnlyList<T> all) => own is null ? [.. all] : Array.ConvertAll(own, corner => all[corner]);

        Vector2[] ReadUvs(Accessor accessor) => ModelLooks.Tiling(primitive.Material) is { } tiling ? Array.ConvertAll(Own(accessor.AsVector2Array()), uv => Vector2.Transform(uv, tiling)) : Own(accessor.AsVector2Array());

        Vector3[] ReadNormals()
        {
            if (Find("NORMAL") is not { } accessor) return Normals.Of(positions, [.. indices]);
            var normals = Array.ConvertAll(Own(accessor.AsVector3Array()), Mirror.Point);
            // A corner without a direction is lit like the triangles that it belongs to.
            Vector3[]? ofTriangles = null;
            // Written as "not greater" so that NaN counts as directionless too; the limit is a
            // length of 0.1. The triangles' normals are computed at the first such corner and kept
            // for the rest.
            for (var i = 0; i < normals.Length; i++)
                if (!(normals[i].LengthSquared() > 0.01f)) normals[i] = (ofTriangles ??= Normals.Of(positions, [.. indices]))[i];
            return normals;
        }

        Accessor? Find(string attribute)
        {
            var accessor = primitive.GetVertexAccessor(attribute);
            // A damaged count may ask for more memory than there is.
            if (accessor is not null && accessor.Count > fileLength) throw new InvalidDataException("a surface claims more corners than the file can hold");
            return accessor;
        }
    }

    /// <summary>Many programs give all materials of a part one list of corners: each surface takes those that its triangles name, which are numbered anew.</summary>
    /// <returns>None where it takes them all.</returns>
    private static int[]? OwnCorners(List<int> indices, int count)
    {
        // Holds marks first, then new numbers. With 5 corners and the indices 4, 1, 2, own becomes
        // 1, 2, 4 and the indices become 2, 0, 1.
        var places = new int[count];
        foreach (var corner in indices) places[corner] = 1;
        var own = new List<int>();
        for (var corner = 0; corner < count; corner++)
        {
            if (places[corner] == 0) continue;
            // The first kept corner gets 0, which also means unused, but the loop has already
            // passed its mark.
            places[corner] = own.Count;
            own.Add(corner);
        }
        if (own.Count == count) return null;
        for (var i = 0; i < indices.Count; i++) indices[i] = places[indices[i]];
        return [.. own];
    }
}
