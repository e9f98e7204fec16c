using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>Makes a whole model solid: everything at and below the object that shows a mesh gets a collider of that shape.</summary>
[RunOrder(-1000)]
public sealed class MeshColliders : Component
{
    protected internal override void OnWake()
    {
        foreach (var shown in Owner.GetAllBelow<MeshRenderer>(inactiveToo: true))
            if (shown.Owner.Get<Collider>() is null) shown.Owner.Add<MeshCollider>();
    }
}
