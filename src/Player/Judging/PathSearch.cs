using System.Numerics;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Judging;

/// <summary>Finds what a pointer meets of a path, which is a row of colliders.</summary>
public static class PathSearch
{
    /// <summary>How far a pointer may turn between two looks, in degrees: a few pixels.</summary>
    private const float Stride = 0.25f;
    private const int MostLooks = 256;

    private static readonly List<RayHit> Hits = [];

    /// <summary>Looks what a hand would meet with such a ray; -1 if that is no piece of the path.</summary>
    /// <param name="behindOthers">Whether other things may stand in the way.</param>
    public static int Find(Collider?[] path, Ray ray, bool behindOthers)
    {
        var index = Colliders.Raycast(ray, out var hit, HandRay.MaxDistance, HandRay.Hittable) ? IndexOf(path, hit.Collider) : -1;
        return index < 0 && behindOthers ? FindBehind(path, ray, out _) : index;
    }

    /// <summary>The collider's place in the path, or -1.</summary>
    public static int IndexOf(Collider?[] path, Collider? collider) => collider == null ? -1 : Array.IndexOf(path, collider);

    /// <summary>The nearest piece of the path on a ray, whatever else is there. A piece counts with all that hangs above and below it.</summary>
    public static int FindBehind(Collider?[] path, Ray ray, out Vector3 point)
    {
        Colliders.RaycastAll(ray, Hits, HandRay.MaxDistance, HandRay.Hittable);
        foreach (var hit in Hits)
            for (var i = 0; i < path.Length; i++)
            {
                var piece = path[i];
                if (piece == null || !hit.Object.IsAtOrBelow(piece.Owner) && !piece.Owner.IsAtOrBelow(hit.Object)) continue;
                point = hit.Point;
                return i;
            }
        point = default;
        return -1;
    }

    /// <summary>How often to look between two frames, so that a quick hand passes over nothing unseen.</summary>
    public static int LooksBetween(Ray before, Ray now) => (int)MathF.Min(Maths.Angle(before.Direction, now.Direction) / Stride, MostLooks);

    public static Ray Between(Ray before, Ray now, float share) =>
        new(Vector3.Lerp(before.Origin, now.Origin, share), Maths.Normalize(Vector3.Lerp(before.Direction, now.Direction, share)));
}
