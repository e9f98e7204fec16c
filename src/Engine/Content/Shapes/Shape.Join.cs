/*
 * Merges placed meshes into one by copying their vertices piece after piece and collecting their
 * triangles in one index list per material. A running offset ties the two together: a piece's
 * vertices begin there and its indices are raised by it, so it moves on only once the piece is
 * done. The lists are finally laid end to end, each as a part.
 */
using System.Numerics;
using Engine.Rendering;

namespace Engine.Content.Shapes;

public static partial class Shape
{
    /// <summary>
    /// One mesh of several, each at its place, with a part for each material: far quicker to draw than many objects.
    /// </summary>
    public static Mesh Join(string name, IReadOnlyList<(Mesh Mesh, Matrix4x4 Place)> pieces)
    {
        var count = pieces.Sum(piece => piece.Mesh.Positions.Length);
        var (positions, normals) = (new Vector3[count], new Vector3[count]);
        // Null only if no piece has such values, so a piece that has them always finds an array to
        // copy into.
        var uvs = Wanted(mesh => mesh.Uvs, default);
        var colors = Wanted(mesh => mesh.Colors, Vector4.One);
        var boneIndices = Wanted(mesh => mesh.BoneIndices, default);
        var boneWeights = Wanted(mesh => mesh.BoneWeights, default);
        var parts = new List<(Material? Material, List<int> Indices)>();
        var first = 0;
        foreach (var (mesh, place) in pieces)
        {
            // Normals take the transposed inverse to stay square to unevenly stretched surfaces:
            // with X doubled, (1,1,0) becomes (0.5,1,0), still square to the slope (2,-1,0).
            Matrix4x4.Invert(place, out var inverse);
            var turn = Matrix4x4.Transpose(inverse);
            var facing = mesh.Normals ?? Normals.Of(mesh.Positions, mesh.Indices);
            for (var i = 0; i < mesh.Positions.Length; i++)
            {
                positions[first + i] = Vector3.Transform(mesh.Positions[i], place);
                var normal = Vector3.TransformNormal(facing[i], turn);
                // A place that flattens has no inverse and yields NaN, which also fails this
                // comparison and ends as straight up.
                normals[first + i] = normal.LengthSquared() > 1e-20f ? Vector3.Normalize(normal) : Vector3.UnitY;
            }
            mesh.Uvs?.CopyTo(uvs!, first);
            mesh.Colors?.CopyTo(colors!, first);
            mesh.BoneIndices?.CopyTo(boneIndices!, first);
            mesh.BoneWeights?.CopyTo(boneWeights!, first);

            // Mirroring reverses the way round of a triangle, so its last two indices change
            // places: 4, 5, 6 becomes 4, 6, 5.
            var mirrored = place.GetDeterminant() < 0;
            for (var part = 0; part < mesh.Parts.Length; part++)
            {
                var material = part < mesh.Materials.Length ? mesh.Materials[part] : null;
                // Without a match Find gives a default tuple, whose list is null.
                var indices = parts.Find(known => known.Material == material).Indices;
                if (indices is null) parts.Add((material, indices = []));
                var run = mesh.Indices.AsSpan(mesh.Parts[part].Start, mesh.Parts[part].Count);
                for (var i = 0; i + 2 < run.Length; i += 3)
                    indices.AddRange([first + run[i], first + run[mirrored ? i + 2 : i + 1], first + run[mirrored ? i + 1 : i + 2]]);
            }
            first += mesh.Positions.Length;
        }
        var runs = new MeshPart[parts.Count];
        // Each part starts where the one before it ends: 6 and 12 indices give (0, 6) and (6, 12).
        for (int i = 0, start = 0; i < runs.Length; start += runs[i++].Count) runs[i] = new(start, parts[i].Indices.Count);
        return new(name, positions, [.. parts.SelectMany(part => part.Indices)])
        {
            Normals = normals,
            Uvs = uvs,
            Colors = colors,
            BoneIndices = boneIndices,
            BoneWeights = boneWeights,
            Parts = runs,
            Materials = parts.TrueForAll(part => part.Material is null) ? [] : [.. parts.Select(part => part.Material ?? new())],
        };

        // Pieces that lack what others have get a value that changes nothing.
        T[]? Wanted<T>(Func<Mesh, T[]?> get, T missing)
        {
            if (pieces.All(piece => get(piece.Mesh) is null)) return null;
            var all = new T[count];
            if (!EqualityComparer<T>.Default.Equals(missing, default)) Array.Fill(all, missing);
            return all;
        }
    }
}
