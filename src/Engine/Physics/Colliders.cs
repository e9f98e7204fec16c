using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// Questions to everything that has a collider and is switched on, right as of this moment. What contains the start is
/// not hit, nor is the back of a surface, so a camera inside a room or a closed box looks out of it.
/// </summary>
public static class Colliders
{
    /// <summary>The first collider that a ray hits.</summary>
    /// <param name="triggers">Whether colliders that only notice who enters are hit too.</param>
    public static bool Raycast(Ray ray, out RayHit hit, float length = float.PositiveInfinity, int layers = Layers.All, bool triggers = true)
    {
        var (found, normal) = ((Collider?)null, Vector3.Zero);
        var walk = ColliderRegister.Along(ray.Origin, ray.Direction);
        while (walk.Next(length, out var collider))
            if (Counts(collider, layers, triggers) && Hits(collider, ray, ref length, out var at)) (found, normal) = (collider, at);
        hit = found == null ? default : new(ray.At(length), normal, length, found);
        return found != null;
    }

    /// <summary>Clears the list and fills it with the place where the ray enters each collider on its way, nearest first.</summary>
    public static void RaycastAll(Ray ray, List<RayHit> hits, float length = float.PositiveInfinity, int layers = Layers.All, bool triggers = true)
    {
        hits.Clear();
        var walk = ColliderRegister.Along(ray.Origin, ray.Direction);
        while (walk.Next(length, out var collider))
        {
            var distance = length;
            if (Counts(collider, layers, triggers) && Hits(collider, ray, ref distance, out var normal))
                hits.Add(new(ray.At(distance), normal, distance, collider));
        }
        hits.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
    }

    /// <summary>The first collider that a box meets on its way. What it touches at the start does not stop it.</summary>
    public static bool BoxCast(Vector3 center, Vector3 halfSize, Quaternion rotation, Vector3 direction, out RayHit hit,
        float length = float.PositiveInfinity, int layers = Layers.All, bool triggers = true)
    {
        var pose = Matrix4x4.CreateFromQuaternion(rotation);
        pose.Translation = center;
        var box = new Solid(pose, default, halfSize, 0);
        hit = default;
        var walk = ColliderRegister.Along(center, direction, box.Bounds.Size / 2);
        while (walk.Next(length, out var collider))
            if (Counts(collider, layers, triggers) && Meeting.Sweep(box, direction, collider, ref length, out var point, out var normal))
                hit = new(point, normal, length, collider);
        return hit.Collider != null;
    }

    internal static bool Counts(Collider collider, int layers, bool triggers) =>
        (layers & collider.Owner.LayerMask) != 0 && (triggers || !collider.IsTrigger) && collider.IsActiveAndEnabled && collider.HasShape;

    private static bool Hits(Collider collider, Ray ray, ref float limit, out Vector3 normal)
    {
        var toLocal = collider.Owner.WorldToLocal;
        var direction = Vector3.TransformNormal(ray.Direction, toLocal);
        if (!collider.Raycast(Vector3.Transform(ray.Origin, toLocal), direction, ref limit, out normal)) return false;
        // Squeezing an object turns its surfaces the other way than it turns directions.
        normal = Vector3.Normalize(Vector3.TransformNormal(normal, Matrix4x4.Transpose(toLocal)));
        return true;
    }
}
