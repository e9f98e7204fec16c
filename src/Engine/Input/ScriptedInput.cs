using System.Numerics;

namespace Engine.Input;

/// <summary>Moves the devices by script: what it reports takes the same way as what a learner does.</summary>
public static class ScriptedInput
{
    public static void Move(float x, float y) => InputQueue.Add(new(InputKind.MouseMove) { Position = new(x, y) });

    /// <summary>The mouse goes out of the window.</summary>
    public static void Leave() => InputQueue.Add(new(InputKind.MouseLeave));

    public static void Press(int button = 0) => InputQueue.Add(new(InputKind.MouseDown) { Number = button });

    public static void Release(int button = 0) => InputQueue.Add(new(InputKind.MouseUp) { Number = button });

    /// <summary>Another program comes to the front.</summary>
    public static void LoseFocus() => InputQueue.Add(new(InputKind.FocusLost));

    /// <summary>Notches: y positive away from the user.</summary>
    public static void Wheel(float y, float x = 0) => InputQueue.Add(new(InputKind.Wheel) { Position = new(x, y) });

    public static void KeyDown(Key key) => InputQueue.Add(new(InputKind.KeyDown) { Key = key });

    public static void KeyUp(Key key) => InputQueue.Add(new(InputKind.KeyUp) { Key = key });

    /// <summary>Strikes a key, with others held.</summary>
    public static void Strike(Key key, params ReadOnlySpan<Key> with)
    {
        foreach (var held in with) KeyDown(held);
        KeyDown(key);
        KeyUp(key);
        foreach (var held in with) KeyUp(held);
    }

    /// <summary>Finished letters, as a keyboard or an input method gives them.</summary>
    public static void Type(string text) => InputQueue.Add(new(InputKind.Text) { Text = text });

    /// <summary>Half-typed text of an input method.</summary>
    public static void Compose(string text, int start = 0, int length = 0) =>
        InputQueue.Add(new(InputKind.Composition) { Text = text, Start = start, Length = length });

    public static void Touch(TouchPhase phase, long id, Vector2 position) => InputQueue.Add(new(phase switch
    {
        TouchPhase.Began => InputKind.TouchDown,
        TouchPhase.Ended => InputKind.TouchUp,
        TouchPhase.Cancelled => InputKind.TouchCancel,
        _ => InputKind.TouchMove,
    })
    { Number = id, Position = position });
}
