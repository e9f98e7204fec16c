using System.Numerics;
using Engine.Scenes;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine.Physics;

/// <summary>Whether and where shapes that stand in the world meet.</summary>
internal static class Touch
{
    /// <summary>Whether two colliders share some place. What is inside a closed mesh touches it too.</summary>
    public static bool Overlap(Collider a, Collider b)
    {
        // Of two exact meshes the second counts as its hull.
        if (a is MeshCollider { Convex: false } mesh) return Overlap(mesh, b.Solid);
        return b is MeshCollider { Convex: false } other ? Overlap(other, a.Solid) : Overlap(a.Solid, b.Solid, b.Solid.Center);
    }

    private static bool Overlap(MeshCollider mesh, in Solid solid)
    {
        var (toWorld, toLocal, triangles) = (mesh.Owner.LocalToWorld, mesh.Owner.WorldToLocal, mesh.Triangles);
        var near = triangles.Near(solid.Bounds.Transformed(toLocal));
        while (near.Next(out var group))
            foreach (var index in group)
            {
                var triangle = triangles.At(index, toWorld, mirrored: false);
                if (Overlap(solid, triangle, triangle.A)) return true;
            }
        return triangles.Contains(Vector3.Transform(solid.Center, toLocal));
    }

    private static bool Overlap<T>(in Solid solid, in T other, Vector3 center) where T : ISupportMappable =>
        NarrowPhase.Overlap(solid, other, JQuaternion.Identity, center - solid.Center);

    /// <summary>Where a moving shape first meets the front of a collider, unless it touches it from the start.</summary>
    /// <param name="limit">In lengths of the direction; becomes that of the hit.</param>
    public static bool Sweep(in Solid moving, Vector3 direction, Collider collider, ref float limit, out Vector3 point, out Vector3 normal)
    {
        if (collider is not MeshCollider mesh)
        {
            var solid = collider.Solid;
            return Sweep(moving, direction, solid, solid.Center, ref limit, out point, out normal);
        }
        (point, normal) = (default, default);
        var hit = false;
        var (toWorld, toLocal) = (mesh.Owner.LocalToWorld, mesh.Owner.WorldToLocal);
        var (triangles, box, mirrored) = (mesh.Triangles, moving.Bounds.Transformed(toLocal), toWorld.GetDeterminant() < 0);
        var walk = triangles.Along(box.Center, Vector3.TransformNormal(direction, toLocal), box.Size / 2);
        while (walk.Next(limit, out var group))
            foreach (var index in group)
            {
                var triangle = triangles.At(index, toWorld, mirrored);
                if (Vector3.Dot(triangle.Normal, direction) >= 0) continue;
                if (!Sweep(moving, direction, triangle, triangle.A, ref limit, out var at, out var out_)) continue;
                (hit, point, normal) = (true, at, out_);
            }
        return hit;
    }

    private static bool Sweep<T>(in Solid moving, Vector3 direction, in T target, Vector3 center, ref float limit, out Vector3 point, out Vector3 normal)
        where T : ISupportMappable
    {
        var met = NarrowPhase.Sweep(target, moving, JQuaternion.Identity, moving.Center - center, direction, out var on, out _, out var toMoving, out var distance);
        (point, normal) = (center + (Vector3)on, toMoving);
        // It reports no direction where the shapes touch from the start.
        if (!met || normal == default || distance >= limit) return false;
        limit = distance;
        return true;
    }
}
