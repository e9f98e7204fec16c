using System.Numerics;
using Engine.Scenes;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine.Physics;

/// <summary>Whether and where shapes that stand in the world meet.</summary>
internal static class Meeting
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
        while (near.Next(0, out var group))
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

    /// <summary>How near a shape comes to the front of a collider; negative where it has sunk in.</summary>
    /// <param name="limit">What is farther does not count; becomes the distance found.</param>
    /// <param name="away">The shortest way off the collider.</param>
    public static bool Near(in Solid shape, Collider collider, ref float limit, out Vector3 away)
    {
        away = default;
        if (collider is not MeshCollider mesh)
        {
            var (solid, still) = (collider.Solid, JQuaternion.Identity);
            var to = solid.Center - shape.Center;
            if (!NarrowPhase.Distance(shape, solid, still, to, out _, out _, out var toSolid, out var distance))
            {
                // The less exact way, needed only where the shape has sunk in.
                if (!NarrowPhase.Collision(shape, solid, still, to, out _, out _, out toSolid, out var sunk)) return false;
                distance = -sunk;
            }
            if (distance >= limit) return false;
            (limit, away) = (distance, -toSolid);
            return true;
        }
        var (toWorld, toLocal) = (mesh.Owner.LocalToWorld, mesh.Owner.WorldToLocal);
        var (triangles, mirrored, stretch) = (mesh.Triangles, toWorld.GetDeterminant() < 0, MostStretch(toLocal));
        var found = false;
        var near = triangles.Near(shape.Bounds.Transformed(toLocal));
        while (near.Next(limit * stretch, out var group))
            foreach (var index in group)
                found |= Near(shape, triangles.At(index, toWorld, mirrored), ref limit, ref away);
        return found;
    }

    /// <summary>At least as much as a matrix lengthens any vector; exactly that where it turns and scales without slant.</summary>
    private static float MostStretch(in Matrix4x4 m)
    {
        Vector3 x = new(m.M11, m.M21, m.M31), y = new(m.M12, m.M22, m.M32), z = new(m.M13, m.M23, m.M33);
        var (xy, yz, zx) = (MathF.Abs(Vector3.Dot(x, y)), MathF.Abs(Vector3.Dot(y, z)), MathF.Abs(Vector3.Dot(z, x)));
        return MathF.Sqrt(MathF.Max(MathF.Max(x.LengthSquared() + xy + zx, y.LengthSquared() + xy + yz), z.LengthSquared() + yz + zx));
    }

    private static bool Near(in Solid shape, in Triangle triangle, ref float limit, ref Vector3 away)
    {
        var front = Maths.Normalize(triangle.Normal);
        var height = Vector3.Dot(shape.Center - triangle.A, front);
        shape.SupportMap(front, out var highest);
        shape.SupportMap(-front, out var lowest);
        var (top, bottom) = (height + Vector3.Dot(highest, front), height + Vector3.Dot(lowest, front));
        if (top <= 0 || bottom >= limit) return false; // all behind the triangle, or too far before it
        if (NarrowPhase.Distance(shape, triangle, JQuaternion.Identity, triangle.A - shape.Center, out _, out _, out var toTriangle, out var distance))
        {
            if (distance >= limit || Vector3.Dot(toTriangle, front) > 0) return false;
            (limit, away) = (distance, -toTriangle);
            return true;
        }
        if (bottom >= limit) return false;
        (limit, away) = (bottom, front);
        return true;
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
