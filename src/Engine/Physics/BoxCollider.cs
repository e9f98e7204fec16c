/*
 * Clips a ray against the box's three pairs of faces, in the object's own space where they lie
 * along the axes. Solid gives the same box placed in the world, and Bounds comes from it. Each
 * setter calls Changed, so a registered box is measured anew at the next query.
 */
using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>A box that fits a cube of size 1 unless told otherwise.</summary>
public sealed class BoxCollider : Collider
{
    [Authored] public Vector3 Center { get; set { field = value; Changed(); } }

    [Authored] public Vector3 Size { get; set { field = value; Changed(); } } = Vector3.One;

    public override Bounds Bounds => Solid.Bounds;

    internal override Solid Solid => new(Owner.LocalToWorld, Center, Vector3.Abs(Size) / 2, 0);

    internal override bool Raycast(Vector3 origin, Vector3 direction, ref float limit, out Vector3 normal)
    {
        normal = default;
        origin -= Center;
        var half = Vector3.Abs(Size) / 2;
        var (enter, leave) = (float.NegativeInfinity, float.PositiveInfinity);
        for (var axis = 0; axis < 3; axis++)
        {
            var (from, along) = (origin[axis], direction[axis]);
            if (along == 0)
            {
                if (MathF.Abs(from) > half[axis]) return false;
                continue;
            }
            var side = MathF.Sign(along);
            // From -3 along +1 with half 0.5, into is 2.5 and leave 3.5.
            var into = (-side * half[axis] - from) / along;
            leave = MathF.Min(leave, (side * half[axis] - from) / along);
            // The ray is inside only once it has entered on all axes, so the latest entry gives
            // distance and normal.
            if (into <= enter) continue;
            enter = into;
            normal = default;
            normal[axis] = -side;
        }
        // A ray that starts inside would have entered before its start.
        if (enter < 0 || enter > leave || enter >= limit) return false;
        limit = enter;
        return true;
    }
}
