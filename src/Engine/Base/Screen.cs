using System.Numerics;

namespace Engine.Base;

/// <summary>The picture that the learner sees, in real pixels; (0, 0) is its lower left corner.</summary>
public static class Screen
{
    /// <summary>Raised when the size has changed.</summary>
    public static event Action? Resized;

    public static int Width { get; private set; } = 1920;
    public static int Height { get; private set; } = 1080;
    public static Vector2 Size => new(Width, Height);

    /// <summary>Set by the window; without one, by whoever drives the engine.</summary>
    public static void Resize(int width, int height)
    {
        (width, height) = (Math.Max(1, width), Math.Max(1, height));
        if ((width, height) == (Width, Height)) return;
        (Width, Height) = (width, height);
        foreach (var listener in Delegate.EnumerateInvocationList(Resized))
        {
            try { listener(); }
            catch (Exception e) { Log.Error("A listener to the screen's size failed", e, listener.Target); }
        }
    }

    internal static void Reset()
    {
        Resized = null;
        (Width, Height) = (1920, 1080);
    }
}
