using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>What can be seen of objects, and its colours.</summary>
internal static class Looks
{
    public static Renderer?[] OrAllBelow(this Renderer?[] named, SceneObject owner) => named.Length > 0 ? named : [.. owner.GetAllBelow<Renderer>()];

    /// <summary>White for one that is missing.</summary>
    public static Color[] Colors(this Renderer?[] renderers) => [.. renderers.Select(static renderer => renderer == null ? Color.White : renderer.SharedMaterial.Color)];

    public static void Paint(this Renderer? renderer, Color color)
    {
        if (renderer != null && renderer.SharedMaterial.Color != color) renderer.Material.Color = color;
    }

    /// <summary>Gives colours back; nothing where there are more or fewer of them.</summary>
    public static void Paint(this Renderer?[] renderers, Color[] colors)
    {
        if (renderers.Length != colors.Length) return;
        for (var i = 0; i < colors.Length; i++) renderers[i].Paint(colors[i]);
    }

    /// <summary>Whether a component is something to see in the scene: texts are no renderers, but look like them.</summary>
    public static bool IsVisible(Component component) => component is Renderer or SceneText;
}
