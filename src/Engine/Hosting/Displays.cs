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

    /// <summary>Shows the program on the whole of one of them.</summary>
    public static void Fill(int display)
    {
        if (Window.Current is { } window) window.FillDisplay(display);
        else Screen.Resize((int)Sizes[display].X, (int)Sizes[display].Y);
    }

    internal static void Reset() => said = null;
}
