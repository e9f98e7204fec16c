using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Names a thing in the scene: stays above it on the screen, wherever the camera looks.</summary>
public sealed class NameTag : Component
{
    private const float Distance = 8;

    private readonly List<Renderer> renderers = [];

    /// <summary>What it names; without one it is not to be seen.</summary>
    public SceneObject? target;

    protected internal override void OnLateUpdate()
    {
        if (Owner.Get<Group>() is not { } group) return;
        var camera = Camera.Main;
        if (target == null || !target.ActiveInHierarchy || camera == null || Owner.Driver is not Rect rect)
        {
            group.Alpha = 0;
            return;
        }
        var top = Top(target);
        var at = camera.WorldToScreen(top);
        group.Alpha = at.Z > 0 ? 1 : 0;
        // Whole pixels, or the letters tremble while the camera moves.
        if (at.Z > 0) Owner.Position = new(MathF.Round(at.X), MathF.Round(at.Y + (Distance + rect.Size.Y / 2) * Owner.WorldScale.Y), 0);
    }

    private Vector3 Top(SceneObject named)
    {
        var around = default(Bounds);
        renderers.Clear();
        named.CollectBelow(renderers);
        foreach (var renderer in renderers) around = around.Union(renderer.Bounds);
        return around.IsEmpty ? named.Position : around.Center with { Y = around.Max.Y };
    }
}
