using System.Numerics;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

// Turning about a place must not take the learner through a wall.
public abstract partial class OrbitHead
{
    private const float Nearest = 0.05f, OffTheWall = 0.05f;

    /// <summary>How much of the distance the ways to the eye lie apart: who only has a pole before him is not behind it.</summary>
    private const float Aside = 0.1f;

    private readonly List<RayHit> between = [];
    private float wantedViewL, givenViewL;

    /// <summary>Comes nearer to the pivot while the view would end up behind something, and goes back when there is room again.</summary>
    /// <param name="before">Where the eye was before it turned: on the right side of the wall.</param>
    private void AdjustByCollider(Vector3 before)
    {
        if (rootObj == null) return;
        // Somebody else has moved it since: there it belongs.
        if (curViewL != givenViewL) wantedViewL = curViewL;
        givenViewL = MathF.Max(Nearest, Room(rootObj, before));
        Owner.LocalPosition = Owner.LocalPosition with { Z = -givenViewL };
    }

    private float Room(SceneObject pivot, Vector3 before)
    {
        var room = wantedViewL;
        ReadOnlySpan<Vector2> ways = [default, new(1, 0), new(-1, 0), new(0, 1), new(0, -1)];
        foreach (var way in ways)
        {
            var from = pivot.Position + (pivot.Right * way.X + pivot.Up * way.Y) * (wantedViewL * Aside);
            Colliders.RaycastAll(new(from, -pivot.Forward), between, wantedViewL, CameraObstacles, triggers: false);
            var at = between.FindIndex(hit => !IsLookedAt(hit.Object, pivot.Position, before));
            if (at < 0) return wantedViewL;
            room = MathF.Min(room, between[at].Distance - OffTheWall);
        }
        return room;
    }

    /// <summary>Whether it belongs to a model that the view turns about, and not to what surrounds the learner.</summary>
    private static bool IsLookedAt(SceneObject thing, Vector3 pivot, Vector3 eye)
    {
        for (var whole = thing; whole != null; whole = whole.Parent)
        {
            var bounds = default(Bounds);
            foreach (var part in whole.GetAllBelow<Collider>()) bounds = bounds.Union(part.Bounds);
            if (bounds.Contains(eye)) return false;
            if (bounds.Contains(pivot)) return true;
        }
        return false;
    }
}
