using System.Numerics;

namespace Engine.Input;

/// <summary>The mouse, as it was when the frame began; without one, the first finger.</summary>
public static class Mouse
{
    internal static readonly Switches Buttons = new(3);

    /// <summary>Whether it is over the window.</summary>
    internal static bool Present { get; set; } = true;

    /// <summary>Real pixels from the lower left corner of the window.</summary>
    public static Vector2 Position { get; internal set; }

    /// <summary>Whether it, or a finger in its place, points into the window; a drag that began there goes on outside.</summary>
    public static bool IsThere => Present || Touches.Count > 0;

    /// <summary>Every place that it reported since the frame before; the last one is where it is.</summary>
    internal static readonly List<Vector2> Way = [];

    /// <summary>How far it moved since the frame before.</summary>
    public static Vector2 Delta { get; internal set; }

    /// <summary>Notches turned in this frame: y positive away from the user.</summary>
    public static Vector2 Wheel { get; internal set; }

    /// <summary>Whether the left (0), right (1) or middle (2) button is down.</summary>
    public static bool Held(int button) => Buttons.Held(button);

    public static bool Pressed(int button) => Buttons.Pressed(button);

    public static bool Released(int button) => Buttons.Released(button);

    /// <summary>Whether what was released in this frame was let go by nobody, as when another program came to the front: that is no click.</summary>
    public static bool GaveUp { get; internal set; }

    /// <summary>What it looks like, to say what a press would do.</summary>
    public static MouseShape Shape
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            IInputWindow.Open()?.ShapeCursor(value);
        }
    }

    public static bool CursorVisible
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            IInputWindow.Open()?.ShowCursor(value);
        }
    } = true;

    internal static void Reset()
    {
        Buttons.Clear();
        Way.Clear();
        GaveUp = false;
        (Present, Position, Delta, Wheel, CursorVisible, Shape) = (true, default, default, default, true, MouseShape.Arrow);
    }
}

/// <summary>Looks of the mouse, those that size something by the direction in which they do.</summary>
public enum MouseShape { Arrow, Across, UpAndDown, Falling, Rising }
