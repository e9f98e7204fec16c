using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>Where a ray or a moving box met a collider.</summary>
/// <param name="Normal">Points out of the collider, with length 1.</param>
public readonly record struct RayHit(Vector3 Point, Vector3 Normal, float Distance, Collider Collider)
{
    public SceneObject Object => Collider.Owner;
}
