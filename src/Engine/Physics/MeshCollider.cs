using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// The exact surface of a mesh, hollows and holes included; from behind it is neither hit nor solid. A convex one is the
/// hull around the mesh.
/// </summary>
public sealed class MeshCollider : Collider
{
    /// <summary>Without one it is the mesh that the object shows.</summary>
    [Authored] public Mesh? Mesh { get; set { field = value; Changed(); } }

    /// <summary>Wrap the mesh tightly, as if in foil, and count what is inside as solid.</summary>
    [Authored] public bool Convex { get; set { field = value; Changed(); } }

    public override Bounds Bounds => Mesh is { } mesh ? mesh.Bounds.Transformed(Owner.LocalToWorld) : default;

    internal override bool HasShape => Mesh is { Indices.Length: > 0 };

    internal override Solid Solid => new(Owner.LocalToWorld, Hull.Of(Mesh!).Positions, Mesh!.Bounds.Center);

    /// <summary>The triangles that count.</summary>
    internal MeshTree Triangles => MeshTree.Of(Surface);

    private Mesh Surface => Convex ? Hull.Of(Mesh!) : Mesh!;

    protected internal override void OnEnable()
    {
        if (Mesh is null && Owner.Get<MeshRenderer>() is { } shown) Mesh = shown.Mesh;
        if (Mesh is { } mesh) MeshTree.Prepare(mesh, Convex);
        base.OnEnable();
    }

    internal override bool Raycast(Vector3 origin, Vector3 direction, ref float limit, out Vector3 normal) =>
        Triangles.Raycast(origin, direction, ref limit, out normal);
}
