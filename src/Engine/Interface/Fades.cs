using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// How anything on the screen comes, goes and takes the place of something else: it does so at once, and the picture
/// that was seen there fades. So nothing is ever half there: no page shines through its own parts or through the next one.
/// Windows do it by themselves, and so does <c>Tween.Alpha</c> with groups.
/// </summary>
public static class Fades
{
    private static readonly List<(SceneObject Tree, Bounds Before, float Seconds)> Begun = [];

    /// <summary>What is below an object will look different from this frame on: its present picture fades.</summary>
    /// <returns>False where no picture can: in the world, without a window, and before anything was seen.</returns>
    public static bool Begin(SceneObject tree, float seconds)
    {
        if (seconds <= 0 || !Graphics.HasPicture || tree.GetAllAbove<Canvas>().Exists(static canvas => canvas.InWorld)) return false;
        Begun.Add((tree, AreaOf(tree), seconds));
        return true;
    }

    /// <summary>When everything stands in its place: what opens has its size only now.</summary>
    internal static void Draw()
    {
        foreach (var (tree, before, seconds) in Begun)
            if (before.Union(tree == null ? default : AreaOf(tree)) is { IsEmpty: false } area) Graphics.Fade(area, seconds);
        Begun.Clear();
    }

    internal static void Reset() => Begun.Clear();

    private static Bounds AreaOf(SceneObject at, Bounds? cut = null)
    {
        var area = default(Bounds);
        if (at.Driver is Rect rect)
        {
            if (at.StandsApart) cut = null;
            if (at.Get<Clip>() is { Enabled: true }) cut = Of(rect, 0);
            foreach (var component in at.ComponentList)
                if (component is Graphic { Enabled: true } graphic) area = area.Union(Within(Of(rect, graphic.Overflow), cut));
        }
        foreach (var child in at.Children)
            if (child.Active) area = area.Union(AreaOf(child, cut));
        return area;

        Bounds Of(Rect rect, float around) =>
            new Bounds(new(rect.LocalMin - new Vector2(around), 0), new(rect.LocalMax + new Vector2(around), 0)).Transformed(at.LocalToWorld);
    }

    private static Bounds Within(Bounds area, Bounds? cut)
    {
        if (cut is not { } limit) return area;
        var (min, max) = (Vector3.Max(area.Min, limit.Min), Vector3.Min(area.Max, limit.Max));
        return max.X > min.X && max.Y > min.Y ? new(min, max) : default;
    }
}
