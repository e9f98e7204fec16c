using System.Numerics;

namespace Engine.Input;

internal enum InputKind { KeyDown, KeyUp, MouseMove, MouseLeave, MouseDown, MouseUp, FocusLost, Wheel, TouchDown, TouchMove, TouchUp, TouchCancel, Text, Composition }

/// <summary>One thing that a device, or a script in its place, reported. Positions are real pixels from the lower left.</summary>
internal readonly record struct InputEvent(InputKind Kind)
{
    public Key Key { get; init; }

    /// <summary>A mouse button (0 left, 1 right, 2 middle) or the number of a finger.</summary>
    public long Number { get; init; }
    public Vector2 Position { get; init; }
    public string Text { get; init; } = "";

    /// <summary>The part of a half-typed text that the input method is working on.</summary>
    public int Start { get; init; }
    public int Length { get; init; }

    /// <summary>A key that repeats itself while it is held.</summary>
    public bool Repeated { get; init; }
}
