/*
 * Treats a capsule as all points within Radius of a segment through Center along Axis. Raycast
 * tests a sphere at each end and an endless cylinder between them, and keeps the nearest hit.
 * Solid hands the same segment and radius on with the object's placement.
 */
using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

public enum Axis { X, Y, Z }

/// <summary>A cylinder with round ends that stands upright unless told otherwise.</summary>
public class CapsuleCollider : Collider
{
    [Authored] public Vector3 Center { get; set { field = value; Changed(); } }

    [Authored] public float Radius { get; set { field = value; Changed(); } } = 0.5f;

    /// <summary>The whole length, ends included.</summary>
    [Authored] public float Height { get; set { field = value; Changed(); } } = 2;

    [Authored] public Axis Axis { get; set { field = value; Changed(); } } = Axis.Y;

    public override Bounds Bounds => Solid.Bounds;

    /// <summary>From the centre to the middle of each round end.</summary>
    internal float HalfLength => MathF.Max(Height / 2 - Radius, 0);

    internal override Solid Solid
    {
        get
        {
            // With the defaults this becomes (0, 0.5, 0), from 2 / 2 - 0.5.
            var half = Vector3.Zero;
            half[(int)Axis] = HalfLength;
            return new(Owner.LocalToWorld, Center, half, Radius);
        }
    }

    internal override bool Raycast(Vector3 origin, Vector3 direction, ref float limit, out Vector3 normal)
    {
        var (axis, half) = ((int)Axis, HalfLength);
        normal = default;
        origin -= Center;
        if (FromAxis(origin).LengthSquared() < Radius * Radius) return false;

        var (end, side) = (Vector3.Zero, float.PositiveInfinity);
        end[axis] = half;
        // The single | runs both tests, as the second sphere may be hit sooner.
        var hit = SphereCollider.Enter(origin - end, direction, Radius, ref limit)
            | SphereCollider.Enter(origin + end, direction, Radius, ref limit);
        // Dropping the axis part leaves a circle to hit. The distance goes into side, so a hit
        // beyond the straight part leaves limit alone.
        var (flatOrigin, flatDirection) = (origin, direction);
        flatOrigin[axis] = flatDirection[axis] = 0;
        if (SphereCollider.Enter(flatOrigin, flatDirection, Radius, ref side) && side < limit
            && MathF.Abs(origin[axis] + direction[axis] * side) <= half)
        {
            limit = side;
            hit = true;
        }
        if (hit) normal = FromAxis(origin + direction * limit);
        return hit;

        // The offset from the segment's nearest point: with half 0.5, 0.8 along the axis becomes
        // 0.3, and 0.2 becomes 0.
        Vector3 FromAxis(Vector3 place)
        {
            place[axis] -= Math.Clamp(place[axis], -half, half);
            return place;
        }
    }
}
