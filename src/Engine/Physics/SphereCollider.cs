using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>A sphere that fits one of diameter 1 unless told otherwise; on a squeezed object it is squeezed too.</summary>
public sealed class SphereCollider : Collider
{
    [Authored] public Vector3 Center { get; set { field = value; Changed(); } }

    [Authored] public float Radius { get; set { field = value; Changed(); } } = 0.5f;

    public override Bounds Bounds => Solid.Bounds;

    internal override Solid Solid => new(Owner.LocalToWorld, Center, default, MathF.Abs(Radius));

    internal override bool Raycast(Vector3 origin, Vector3 direction, ref float limit, out Vector3 normal)
    {
        origin -= Center;
        normal = default;
        if (!Enter(origin, direction, Radius, ref limit)) return false;
        normal = origin + direction * limit;
        return true;
    }

    /// <summary>Where a ray enters a sphere around zero from outside. With two zeros in one coordinate: a cylinder.</summary>
    internal static bool Enter(Vector3 origin, Vector3 direction, float radius, ref float limit)
    {
        if (origin.LengthSquared() < radius * radius) return false;
        var square = direction.LengthSquared();
        var nearest = -Vector3.Dot(origin, direction) / square; // not a number without a direction
        // From the nearest place on: the usual formula loses small spheres that are far away.
        var depth = radius * radius - (origin + direction * nearest).LengthSquared();
        if (!(nearest > 0) || depth < 0) return false;
        var enter = MathF.Max(nearest - MathF.Sqrt(depth / square), 0);
        if (enter >= limit) return false;
        limit = enter;
        return true;
    }
}
