/*
 * Collects corners, their values and triangles from glTF surfaces into shared lists, from which
 * Build makes one mesh. Call Add for each glTF mesh first, then Build. Positions set the corner
 * numbering, and the other value lists run parallel to it: each may lag behind while surfaces lack
 * its value, and is padded before the next values go in or at the end. Triangles are gathered by
 * material, so surfaces of the same material share a part.
 */
using System.Numerics;
using SharpGLTF.Schema2;

namespace Engine.Content.Models;

/// <summary>Joins the surfaces of one or several glTF meshes into one mesh with a part for each material.</summary>
internal sealed class MeshBuilder(int fileLength)
{
    private readonly List<Vector3> positions = [];
    private readonly List<Vector3> normals = [];
    private readonly List<Vector2> uvs = [];
    private readonly List<Vector4> colors = [];
    private readonly List<Vector4> boneIndices = [];
    private readonly List<Vector4> boneWeights = [];
    /// <summary>
    /// Indices count into the joined positions, not into those of a single surface; the order of
    /// the parts is that in which their materials first appeared.
    /// </summary>
    private readonly List<(int Material, List<int> Indices)> parts = [];

    public void Add(SharpGLTF.Schema2.Mesh mesh, Matrix4x4 place)
    {
        foreach (var primitive in mesh.Primitives) Add(primitive, place);
    }

    private void Add(MeshPrimitive primitive, Matrix4x4 place)
    {
        // Points and lines have no triangles and are skipped before anything is added.
        if (primitive.DrawPrimitiveType is not (PrimitiveType.TRIANGLES or PrimitiveType.TRIANGLE_STRIP or PrimitiveType.TRIANGLE_FAN)) return;
        // Must be taken before the new corners go in: it is both the offset for this surface's
        // indices and the length to which the value lists are padded.
        var first = positions.Count;
        var corners = Read("POSITION")?.AsVector3Array() ?? throw new InvalidDataException("a surface has no corners");
        foreach (var corner in corners) positions.Add(Mirror.Point(Vector3.Transform(corner, place)));

        // Surfaces without a material share the number -1.
        var material = primitive.Material?.LogicalIndex ?? -1;
        // Find returns a default tuple when nothing matches, so null indices mean that the
        // material is new. A list that is found is the stored one, and adding to it extends the
        // part.
        var indices = parts.Find(part => part.Material == material).Indices;
        if (indices is null) parts.Add((material, indices = []));
        // Mirrored once, triangles run the other way round; a mirrored piece has done so already.
        var mirrored = place.GetDeterminant() < 0;
        foreach (var (a, b, c) in primitive.GetTriangleIndices())
        {
            // As uint a negative index becomes a huge number, so one comparison catches both ends
            // of the range.
            if ((uint)a >= corners.Count || (uint)b >= corners.Count || (uint)c >= corners.Count) throw new InvalidDataException("a triangle names a corner that is not there");
            // With first = 4, triangle (0, 1, 2) becomes 4, 6, 5, or 4, 5, 6 if place mirrors.
            indices.AddRange(mirrored ? [first + a, first + b, first + c] : [first + a, first + c, first + b]);
        }

        if (Read("NORMAL") is { } normalData)
        {
            Matrix4x4.Invert(place, out var inverse);
            // The transposed inverse keeps normals upright on their surface under uneven scale:
            // with x scaled by 2, (1, 1, 0) turns to (0.5, 1, 0) before it is normalized.
            var turn = Matrix4x4.Transpose(inverse);
            Fill(normals, first, default);
            foreach (var normal in normalData.AsVector3Array())
            {
                var turned = Vector3.TransformNormal(normal, turn);
                // Catches normals without length, and also a place that cannot be inverted: its
                // inverse is all NaN, and a comparison with NaN is false.
                normals.Add(turned.LengthSquared() > 1e-20f ? Mirror.Point(Vector3.Normalize(turned)) : Vector3.UnitY);
            }
        }
        if (Read("TEXCOORD_0") is { } uvData) Append(uvs, first, default, uvData.AsVector2Array());
        if (Read("COLOR_0") is { } colorData) Append(colors, first, Vector4.One, colorData.AsColorArray(1));
        // Taken only as a pair, so that both lists stay equally long.
        if (Read("JOINTS_0") is { } jointData && Read("WEIGHTS_0") is { } weightData)
        {
            Append(boneIndices, first, default, jointData.AsVector4Array());
            Append(boneWeights, first, default, weightData.AsVector4Array());
        }

        Accessor? Read(string attribute)
        {
            var accessor = primitive.GetVertexAccessor(attribute);
            // A damaged count may ask for more memory than there is.
            if (accessor is not null && accessor.Count > fileLength) throw new InvalidDataException("a surface claims more corners than the file can hold");
            return accessor;
        }
    }

    private static void Append<T>(List<T> to, int first, T missing, IEnumerable<T> values)
    {
        // If 4 corners came without the value and 3 come with it, 4 fillers go in first and the
        // list ends at 7.
        Fill(to, first, missing);
        to.AddRange(values);
    }

    /// <summary>Corners of earlier pieces that came without this value.</summary>
    private static void Fill<T>(List<T> list, int count, T missing)
    {
        while (list.Count < count) list.Add(missing);
    }

    /// <summary>The mesh and the material of each of its parts; no mesh if there was no triangle.</summary>
    public (Rendering.Mesh?, int[]) Build(string name)
    {
        // Must come before the runs and the material list are made, since both follow this list
        // entry by entry.
        parts.RemoveAll(part => part.Indices.Count == 0);
        if (parts.Count == 0) return (null, []);
        int[] indices = [.. parts.SelectMany(part => part.Indices)];
        var runs = new Rendering.MeshPart[parts.Count];
        // Each run starts where the last one ended: parts of 6 and 3 indices give (0, 6) and (6,
        // 3).
        for (int i = 0, start = 0; i < runs.Length; start += runs[i++].Count) runs[i] = new(start, parts[i].Indices.Count);
        return (new(name, [.. positions], indices)
        {
            Normals = Whole(normals, default) ?? Shapes.Normals.Of([.. positions], indices),
            Uvs = Whole(uvs, default),
            Colors = Whole(colors, Vector4.One),
            BoneIndices = Whole(boneIndices, default),
            BoneWeights = Whole(boneWeights, default),
            Parts = runs,
        }, [.. parts.Select(part => part.Material)]);
    }

    /// <summary>
    /// Null if no surface had the value; otherwise padded for the last surfaces without it, so that
    /// the array is as long as the positions.
    /// </summary>
    private T[]? Whole<T>(List<T> list, T missing)
    {
        if (list.Count == 0) return null;
        Fill(list, positions.Count, missing);
        return [.. list];
    }
}
