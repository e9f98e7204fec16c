using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>Where something is seen, in the units of an element of the interface, whether that lies on the screen or hangs in the world.</summary>
internal static class InView
{
    /// <summary>A canvas inside another one goes with it.</summary>
    public static bool HangsInWorld(Component element) => element.Owner.GetAllAbove<Canvas>().Exists(static canvas => canvas.InWorld);

    public static FreeArea Of(Rect element, Rect above)
    {
        var (low, _, high, _) = element.WorldCorners;
        return Between(above.Owner.PointToLocal(low), above.Owner.PointToLocal(high));
    }

    /// <param name="area">In real pixels.</param>
    public static FreeArea Of(FreeArea area, Rect above) =>
        Between(above.Owner.PointToLocal(new(area.Min, 0)), above.Owner.PointToLocal(new(area.Max, 0)));

    /// <summary>Where the learner sees what can be clicked of a thing; none if that is nowhere.</summary>
    public static FreeArea? Of(Actor thing, Rect above)
    {
        var bounds = default(Bounds);
        foreach (var collider in thing.colliders)
            if (collider != null && collider.Enabled && collider.Owner.ActiveInHierarchy) bounds = bounds.Union(collider.Bounds);
        var camera = Camera.Main;
        if (bounds.IsEmpty || camera == null) return null;
        var onScreen = !HangsInWorld(above);
        Vector2 min = new(float.PositiveInfinity), max = new(float.NegativeInfinity);
        for (var i = 0; i < 8; i++)
        {
            var corner = new Vector3((i & 1) == 0 ? bounds.Min.X : bounds.Max.X, (i & 2) == 0 ? bounds.Min.Y : bounds.Max.Y, (i & 4) == 0 ? bounds.Min.Z : bounds.Max.Z);
            if (Seen(corner, camera, above.Owner, onScreen) is not { } at) return null;
            (min, max) = (Vector2.Min(min, at), Vector2.Max(max, at));
        }
        return new(min, max);
    }

    private static Vector2? Seen(Vector3 place, Camera camera, SceneObject plane, bool onScreen)
    {
        var at = camera.WorldToScreen(place);
        if (at.Z <= 0) return null;
        if (onScreen)
        {
            var local = plane.PointToLocal(at with { Z = 0 });
            return new(local.X, local.Y);
        }
        // Where the way from the eye goes through the window's plane.
        var (eye, far) = (plane.PointToLocal(camera.Owner.Position), plane.PointToLocal(place));
        var share = eye.Z / (eye.Z - far.Z);
        if (!(share > 0) || !float.IsFinite(share)) return null;
        var through = eye + (far - eye) * share;
        return new(through.X, through.Y);
    }

    private static FreeArea Between(Vector3 low, Vector3 high) => new(new(low.X, low.Y), new(high.X, high.Y));
}
