using System.Numerics;

namespace Engine.Input;

/// <summary>
/// Lets the mouse play a finger, so that what is made for tablets can be tried without one. With Ctrl a second finger mirrors
/// it, to pinch; with Shift a second one goes beside it, to push.
/// </summary>
public static class MouseFinger
{
    private const long First = 1, Second = 2;
    private const float Beside = 120;

    private static Vector2 place, center;
    private static bool isDown, hasSecond, mirrors;

    public static bool IsPlayed { get; set; }

    internal static void Reset() => (IsPlayed, isDown, hasSecond) = (false, false, false);

    /// <summary>What a finger would have reported in place of this; false for what is no matter of the mouse.</summary>
    internal static bool Take(in InputEvent happened, List<InputEvent> into)
    {
        switch (happened.Kind)
        {
            case InputKind.MouseMove:
                place = happened.Position;
                if (isDown) into.Add(new(InputKind.TouchMove) { Number = First, Position = place });
                if (hasSecond) into.Add(new(InputKind.TouchMove) { Number = Second, Position = Other });
                return true;
            case InputKind.MouseDown or InputKind.MouseUp:
                if (happened.Number != 0) return true;
                isDown = happened.Kind == InputKind.MouseDown;
                into.Add(new(isDown ? InputKind.TouchDown : InputKind.TouchUp) { Number = First, Position = place });
                if (isDown && (Keyboard.Ctrl || Keyboard.Shift))
                {
                    (hasSecond, mirrors, center) = (true, Keyboard.Ctrl, place + new Vector2(Beside / 2, 0));
                    into.Add(new(InputKind.TouchDown) { Number = Second, Position = Other });
                }
                else if (hasSecond)
                {
                    hasSecond = false;
                    into.Add(new(InputKind.TouchUp) { Number = Second, Position = Other });
                }
                return true;
            case InputKind.MouseLeave or InputKind.Wheel:
                return true;
            default:
                return false;
        }
    }

    private static Vector2 Other => mirrors ? center * 2 - place : place + new Vector2(Beside, 0);
}
