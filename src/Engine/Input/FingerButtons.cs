namespace Engine.Input;

/// <summary>
/// What the mouse's buttons are to the scene, fingers are on a touch screen: one is the left button, two are the right one.
/// The interface takes fingers for themselves.
/// </summary>
internal static class FingerButtons
{
    private const int None = -1, Left = 0, Right = 1;

    private static int held = None;
    private static long finger;

    /// <summary>After two fingers, those that are lifted later press nothing.</summary>
    private static bool spent;

    public static void Update()
    {
        var (down, only, mine) = (0, default(Touch), default(Touch));
        for (var i = 0; i < Touches.Count; i++)
        {
            var touch = Touches.All[i];
            if (touch.Id == finger) mine = touch;
            if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled) continue;
            (down, only) = (down + 1, touch);
        }
        // The first of two makes no click, nor does one that the system took away.
        if (held == Left && (down != 1 || only!.Id != finger)) Release(isGivenUp: down > 1 || mine is not { Phase: TouchPhase.Ended });
        else if (held == Right && down != 2)
        {
            Release(isGivenUp: false);
            spent = true;
        }
        if (down == 0) spent = false;
        else if (held == None && !spent && (down == 2 || down == 1 && only!.Phase == TouchPhase.Began))
        {
            (held, finger) = (down == 2 ? Right : Left, only!.Id);
            // A pen may come as mouse and finger at once, and has pressed it already.
            Mouse.Buttons.Turn(held, true);
        }
    }

    public static void Reset() => (held, spent) = (None, false);

    private static void Release(bool isGivenUp)
    {
        if (Mouse.Buttons.Turn(held, false)) Mouse.GaveUp |= isGivenUp;
        held = None;
    }
}
