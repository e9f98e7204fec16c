using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Shows a mesh where its object stands.</summary>
public class MeshRenderer : Renderer
{
    private Bounds bounds;
    private int boundsVersion = -1;

    /// <summary>A part of a model ("pump.glb#Cover") or a simple shape.</summary>
    [Authored] public Mesh? Mesh { get; set { field = value; boundsVersion = -1; } }

    [Authored] public bool CastsShadows { get; set; } = true;

    public override int MaterialCount => Math.Max(Mesh?.Parts.Length ?? 1, 1);

    public override Bounds Bounds
    {
        get
        {
            var version = Owner.PoseVersion;
            if (boundsVersion == version) return bounds;
            bounds = Mesh is null ? default : Mesh.Bounds.Transformed(Owner.LocalToWorld);
            boundsVersion = version;
            return bounds;
        }
    }

    internal override Material? Usual(int index) => Mesh is { } mesh && index < mesh.Materials.Length ? mesh.Materials[index] : null;

    internal override void Collect(DrawList list, in CameraView view)
    {
        if (Mesh is not { } mesh || Arrival.Of(mesh) is not { } card) return;
        for (var i = 0; i < mesh.Parts.Length; i++)
            if (MaterialAt(i).State is var state && Arrival.Take(state)) list.Add(this, card, mesh.Parts[i], state, Owner.LocalToWorld, Bounds);
    }
}
