using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>What a changer changes: the component that its author named, or the one beside it.</summary>
internal static class Changed
{
    /// <summary>Other pictures with the same material keep their colour.</summary>
    public static void Paint(Image image, Color color)
    {
        if (image.Material is { } shared) image.Material = new(shared) { Color = color };
        else image.Color = color;
    }

    /// <summary>The one that was named, or the one on the same object.</summary>
    public static T? Or<T>(T? named, SceneObject owner) where T : Component => named != null ? named : owner.Get<T>();

    public static bool Missing(Component? target, string text, Component changer)
    {
        if (target != null) return false;
        Log.Info(text, changer);
        return true;
    }
}
