using System.Numerics;
using Engine.Base;

namespace Engine.Hosting;

/// <summary>The monitors and projectors that are connected to this computer.</summary>
public static class Displays
{
    private static IReadOnlyList<Vector2>? said;

    /// <summary>The size of each in real pixels. Without a window, whoever drives the engine says which there are.</summary>
    public static IReadOnlyList<Vector2> Sizes
    {
        get => said ?? Window.Current?.Sdl.DisplaySizes ?? [Screen.Size];
        set => said = value;
    }

    /// <summary>Shows the program on all of them, side by side in one window.</summary>
    public static void FillAll()
    {
        if (Window.Current is { } window) window.FillDisplays();
        else Screen.Resize((int)Sizes.Sum(static size => size.X), (int)Sizes.Max(static size => size.Y));
    }

    internal static void Reset() => said = null;
}
