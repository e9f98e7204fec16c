using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Names a thing in the scene: stays above it on the screen, wherever the camera looks.</summary>
public sealed class NameTag : Component
{
    private const float Distance = 8, Edge = 4;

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
        var at = camera.WorldToScreen(Top(target));
        group.Alpha = at.Z > 0 ? 1 : 0;
        if (at.Z <= 0) return;
        var (width, height) = (rect.Size.X * Owner.WorldScale.X, rect.Size.Y * Owner.WorldScale.Y);
        // Whole pixels, or the letters tremble while the camera moves. At the edge of the screen only the point goes on.
        var left = MathF.Round(Math.Clamp(at.X - width / 2, Edge, MathF.Max(Edge, Screen.Width - width - Edge)));
        Owner.Position = new(left + width / 2, MathF.Round(at.Y + Distance * Owner.WorldScale.Y) + height / 2, 0);
        if (Owner.Get<TipGround>() is { } ground) ground.Point(Math.Clamp(MathF.Round(at.X - left) / Owner.WorldScale.X, 14, MathF.Max(14, rect.Size.X - 14)), up: false);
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
