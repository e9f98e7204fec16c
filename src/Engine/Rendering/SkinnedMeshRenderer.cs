using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Shows a mesh that follows a skeleton, such as a person; it stands where its bones do.</summary>
public sealed class SkinnedMeshRenderer : MeshRenderer
{
    private Bounds[]? reaches;
    private (Mesh, SceneObject?[]) reachesOf;

    /// <summary>The objects that the mesh's bone numbers stand for.</summary>
    public SceneObject?[] Bones = [];

    /// <summary>From the mesh's space into each bone's, as they were when the skin was tied to them. Where some are missing the bones stood as the mesh does.</summary>
    public Matrix4x4[] InverseBinds = [];

    public override Bounds Bounds
    {
        get
        {
            if (Mesh is null) return default;
            if (reachesOf != (Mesh, Bones)) (reaches, reachesOf) = (Reaches(Mesh), (Mesh, Bones));
            var all = default(Bounds);
            for (var i = 0; i < Bones.Length; i++)
                if (Bones[i] != null) all = all.Union(reaches![i].Transformed(Bones[i]!.LocalToWorld));
            return all;
        }
    }

    internal override void Collect(DrawList list, in CameraView view)
    {
        if (Mesh is not { } mesh || mesh.BoneIndices is null || Bones.Length == 0) return;
        var first = list.Bones.Count;
        var whole = Matrix4x4.Identity;
        for (var i = 0; i < ShaderProgram.MaxBones; i++)
        {
            var m = i < Bones.Length && Bones[i] != null ? InverseBind(i) * Bones[i]!.LocalToWorld : Matrix4x4.Identity;
            if (i == 0) whole = m;
            list.Bones.Add(new(m.M11, m.M21, m.M31, m.M41));
            list.Bones.Add(new(m.M12, m.M22, m.M32, m.M42));
            list.Bones.Add(new(m.M13, m.M23, m.M33, m.M43));
        }
        if (Arrival.Of(mesh) is not { } card) return;
        var bounds = Bounds;
        for (var i = 0; i < mesh.Parts.Length; i++)
            if (MaterialAt(i).State is var state && Arrival.Take(state)) list.Add(this, card, mesh.Parts[i], state, whole, bounds, first);
    }

    private Matrix4x4 InverseBind(int bone) => bone < InverseBinds.Length ? InverseBinds[bone] : Matrix4x4.Identity;

    /// <summary>The box around the corners that each bone moves, in the bone's own space.</summary>
    private Bounds[] Reaches(Mesh mesh)
    {
        var found = new Bounds[Bones.Length];
        if (mesh.BoneIndices is not { } bones || mesh.BoneWeights is not { } shares) return found;
        for (var corner = 0; corner < mesh.Positions.Length; corner++)
            for (var i = 0; i < 4; i++)
            {
                var bone = (int)bones[corner][i];
                if (shares[corner][i] > 0.01f && (uint)bone < found.Length)
                    found[bone] = found[bone].Including(Vector3.Transform(mesh.Positions[corner], InverseBind(bone)));
            }
        return found;
    }
}
