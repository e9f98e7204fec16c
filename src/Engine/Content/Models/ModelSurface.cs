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
            if ((uint)a >= positions.Length || (uint)b >= positions.Length || (uint)c >= positions.Length)
                throw new InvalidDataException("a triangle names a corner that is not there");
            indices.AddRange([a, c, b]); // mirrored, it runs the other way round
        }
        if (indices.Count == 0) return null;
        return new(name, positions, [.. indices])
        {
            Normals = ReadNormals(),
            Uvs = Find("TEXCOORD_0") is { } uvs ? ReadUvs(uvs) : null,
            Colors = Find("COLOR_0") is { } colors ? [.. colors.AsColorArray(1)] : null,
            BoneIndices = Find("JOINTS_0") is { } joints ? [.. joints.AsVector4Array()] : null,
            BoneWeights = Find("WEIGHTS_0") is { } weights ? [.. weights.AsVector4Array()] : null,
            Materials = [primitive.Material is { } material ? materials[material.LogicalIndex] : new()],
        };

        Vector2[] ReadUvs(Accessor accessor) => ModelLooks.Tiling(primitive.Material) is { } tiling ? [.. accessor.AsVector2Array().Select(uv => Vector2.Transform(uv, tiling))] : [.. accessor.AsVector2Array()];

        Vector3[] ReadNormals()
        {
            if (Find("NORMAL") is not { } accessor) return Normals.Of(positions, [.. indices]);
            Vector3[] normals = [.. accessor.AsVector3Array().Select(Mirror.Point)];
            // A corner without a direction is lit like the triangles that it belongs to.
            Vector3[]? own = null;
            for (var i = 0; i < normals.Length; i++)
                if (!(normals[i].LengthSquared() > 0.01f)) normals[i] = (own ??= Normals.Of(positions, [.. indices]))[i];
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
}
