using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Finds what lies under a pointer: the topmost graphic that accepts pointers.</summary>
internal static class HitTest
{
    public readonly record struct Hit(Graphic Graphic, Vector3 WorldPosition, float Distance, bool InFront, int Order);

    /// <param name="through">A canvas that is looked through, for what lies behind it.</param>
    public static Hit? Topmost(Pointer pointer, Canvas? through = null) => Topmost(pointer.Position, pointer.Ray, pointer.Reach, through);

    /// <param name="hand">Where a hand points; without one, the position on the screen counts.</param>
    /// <param name="reach">How far that goes in the world.</param>
    public static Hit? Topmost(Vector2 position, Ray? hand, float reach, Canvas? through = null)
    {
        // Those on the screen lie before everything in the world.
        for (var pass = 0; pass < 2; pass++)
        {
            Hit? nearest = null;
            for (var i = Canvases.Shown.Count - 1; i >= 0; i--)
            {
                var content = Canvases.Shown[i];
                var inWorld = content.Canvas.InWorld;
                if (content.Canvas == through && through != null || inWorld != (pass == 1) || !inWorld && hand is not null) continue;
                var ray = inWorld ? RayOf(position, hand) : null;
                if (inWorld && ray is null) continue;
                if (Topmost(content, position, ray) is { } hit && (hit.InFront || hit.Distance <= reach)
                    && (nearest is not { } other || Covers(hit, other))) nearest = hit;
                if (!inWorld && nearest is not null) break;
            }
            if (nearest is not null) return nearest;
        }
        return null;
    }

    /// <summary>
    /// Whether a canvas in the world is seen before one that comes later in the order: that decides before the distance,
    /// as it does when they are drawn. Of those in one plane the last one is seen, whatever the rounding says.
    /// </summary>
    private static bool Covers(in Hit hit, in Hit later) =>
        hit.InFront != later.InFront ? hit.InFront : hit.Order == later.Order && hit.Distance < later.Distance * 0.9999f;

    internal static Ray? RayOf(Vector2 position, Ray? hand)
    {
        if (hand is not null) return hand;
        var camera = Camera.Main;
        return camera != null ? camera.ScreenToRay(position) : null;
    }

    private static Hit? Topmost(CanvasContent content, Vector2 position, Ray? ray)
    {
        // Asked once for all that lies in a layer: a long list has thousands of graphics, most of them cut off.
        var inFront = content.Canvas is { InWorld: true, AlwaysInFront: true };
        Layer? judged = null;
        bool blocks = false, insideCuts = false;
        for (var i = content.Graphics.Count - 1; i >= 0; i--)
        {
            var (graphic, layer) = content.Graphics[i];
            if (layer != judged)
            {
                judged = layer;
                blocks = layer.BlocksPointers;
                insideCuts = blocks && InsideCuts(layer, position, ray);
            }
            if (!blocks || !graphic.AcceptsPointers || !insideCuts && !graphic.Modal || graphic == null || graphic.Owner.Driver is not Rect rect) continue;
            if (Local(graphic.Owner, position, ray) is not { } local) continue;
            if (!graphic.Modal && !Inside(local.Point, rect.LocalMin - new Vector2(graphic.Reach, 0), rect.LocalMax + new Vector2(graphic.Reach, 0))) continue;
            return new(graphic, graphic.Owner.PointToWorld(new(local.Point, 0)), local.Distance, inFront, content.Canvas.Order);
        }
        return null;
    }

    private static bool InsideCuts(Layer? layer, Vector2 position, Ray? ray)
    {
        // A cut holds what those above it say already.
        return layer?.Cut is not { } cut || Local(layer.Root, position, ray) is { } local && Inside(local.Point, cut.Min, cut.Max);
    }

    /// <summary>Where a pointer meets the plane of an object, in the object's own space.</summary>
    internal static (Vector2 Point, float Distance)? Local(SceneObject at, Vector2 position, Ray? ray)
    {
        if (ray is not { } line)
        {
            var point = at.PointToLocal(new(position, 0));
            return (new(point.X, point.Y), 0);
        }
        Vector3 origin = at.PointToLocal(line.Origin), direction = at.VectorToLocal(line.Direction);
        // Seen from behind a canvas shows nothing, so nothing can be pressed there.
        if (direction.Z <= 1e-9f || origin.Z > 0) return null;
        var distance = -origin.Z / direction.Z;
        var hit = origin + direction * distance;
        return (new(hit.X, hit.Y), distance);
    }

    private static bool Inside(Vector2 point, Vector2 min, Vector2 max) =>
        point.X >= min.X && point.Y >= min.Y && point.X < max.X && point.Y < max.Y;
}
