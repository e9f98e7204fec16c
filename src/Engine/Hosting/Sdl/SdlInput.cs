/*
 * Turns SDL events into the engine's InputEvents. SdlWindow.Pump gives Take each polled event that
 * it doesn't use up itself, and calls Finish once the queue is empty. Take converts keys, button
 * numbers and positions, and hands the result to the one static Buttons, together with the event's
 * time in seconds. Finish adds presses that X11Clicks still reports as dropped, then clears its
 * times and settles Buttons, so it has to follow the last Take of a round. Event types without a
 * case in Take are ignored.
 */
using System.Numerics;
using Engine.Input;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>Translates the system library's events into the engine's.</summary>
internal static unsafe class SdlInput
{
    /// <summary>
    /// A key that is missing here produces no input event at all, because Take returns when the
    /// lookup fails.
    /// </summary>
    private static readonly Dictionary<SDL_Keycode, Key> Keys = MakeKeys();
    private static readonly Bounces Buttons = new();

    /// <summary>What the keypad does without NumLock.</summary>
    private static readonly Dictionary<Key, Key> Arrows = new()
    {
        [Key.Keypad0] = Key.Insert,
        [Key.Keypad1] = Key.End,
        [Key.Keypad2] = Key.Down,
        [Key.Keypad3] = Key.PageDown,
        [Key.Keypad4] = Key.Left,
        [Key.Keypad6] = Key.Right,
        [Key.Keypad7] = Key.Home,
        [Key.Keypad8] = Key.Up,
        [Key.Keypad9] = Key.PageUp,
        [Key.KeypadPeriod] = Key.Delete,
    };

    public static void Take(in SDL_Event happened, SdlWindow window)
    {
        // Needed in real pixels: touches are scaled by it, and Pixel counts rows from the lower
        // edge with the height.
        var (width, height) = window.PixelSize;
        // Counts on the same clock as SDL_GetTicksNS, so these times can be compared with the one
        // that Finish takes.
        var at = Seconds(happened.common.timestamp);
        switch (happened.Type)
        {
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                if (!Keys.TryGetValue(happened.key.key, out var key)) return;
                var down = happened.Type == SDL_EventType.SDL_EVENT_KEY_DOWN;
                // What the keypad means can change while a key of it is held.
                if (Arrows.TryGetValue(key, out var arrow) && (!down || !happened.key.mod.HasFlag(SDL_Keymod.SDL_KMOD_NUM)))
                {
                    // A release lets go of both meanings. If Keypad4 went down with NumLock on and
                    // NumLock is switched off before it comes up, Keypad4 and Left are both told
                    // as up, so the one that was told as down cannot stay held.
                    if (!down) Tell(new(InputKind.KeyUp) { Key = key });
                    key = arrow;
                }
                Tell(new(down ? InputKind.KeyDown : InputKind.KeyUp) { Key = key, Repeated = happened.key.repeat });
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                Tell(new(InputKind.FocusLost));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                Tell(new(InputKind.MouseMove) { Position = At(happened.motion.x, happened.motion.y) });
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                Tell(new(InputKind.MouseLeave));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                // Side buttons and others without a number give -1 and are dropped before anything
                // is told, even the move.
                var button = NumberOf(happened.button.button);
                if (button < 0) return;
                // The button events below carry no position, so the pointer is first moved to
                // where the click happened.
                Tell(new(InputKind.MouseMove) { Position = At(happened.button.x, happened.button.y) });
                var pressed = happened.Type == SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN;
                // TakeDropped stands first so that it is called for presses as well, where its
                // answer changes nothing. On a release, a dropped press is told first, with its
                // own time, so that the engine gets the press before the release.
                if (X11Clicks.TakeDropped(happened.button.button) && !pressed) Tell(new(InputKind.MouseDown) { Number = button }, X11Clicks.TimeOf(happened.button.button, true));
                Tell(new(pressed ? InputKind.MouseDown : InputKind.MouseUp) { Number = button }, X11Clicks.TimeOf(happened.button.button, pressed));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                // SDL reports a flipped wheel with inverted values; the factor undoes that, so (0,
                // 1) becomes (0, -1).
                var sign = happened.wheel.direction == SDL_MouseWheelDirection.SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
                Tell(new(InputKind.Wheel) { Position = new Vector2(happened.wheel.x, happened.wheel.y) * sign });
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN or SDL_EventType.SDL_EVENT_FINGER_MOTION or SDL_EventType.SDL_EVENT_FINGER_UP or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                var kind = happened.Type switch
                {
                    SDL_EventType.SDL_EVENT_FINGER_DOWN => InputKind.TouchDown,
                    SDL_EventType.SDL_EVENT_FINGER_MOTION => InputKind.TouchMove,
                    SDL_EventType.SDL_EVENT_FINGER_UP => InputKind.TouchUp,
                    _ => InputKind.TouchCancel,
                };
                // Touches come as fractions of the window, so 1.0 would land one past the last
                // pixel. With a height of 720, y = 1.0 is limited to 719 and becomes row 0, while
                // y = 0 becomes row 719.
                var finger = Pixel(Math.Min(happened.tfinger.x * width, width - 1), Math.Min(happened.tfinger.y * height, height - 1));
                Tell(new(kind) { Number = (long)happened.tfinger.fingerID, Position = finger });
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                // The event's strings live only as long as the event.
                Tell(new(InputKind.Text) { Text = PtrToStringUTF8(happened.text.text) ?? "" });
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                Tell(new(InputKind.Composition) { Text = PtrToStringUTF8(happened.edit.text) ?? "", Start = happened.edit.start, Length = happened.edit.length });
                break;
        }

        // Each event of one Take shares the time of the SDL event; only mouse buttons add a time
        // from X11Clicks.
        void Tell(InputEvent told, double? exactly = null) => Buttons.Take(told, at, exactly);

        // Pointer events come in window units, touches do not, so only this one scales by the
        // density. With density 2 and height 1000, y = 10.3 becomes 20.6, is floored to 20 and
        // ends as row 979.
        Vector2 At(float x, float y) => Pixel(x * window.PixelDensity, y * window.PixelDensity);

        // The uppermost row is height - 1: a point at the full height would lie outside of everything.
        Vector2 Pixel(float x, float y) => new(MathF.Floor(x), height - 1 - MathF.Floor(y));
    }

    /// <summary>All that has happened was taken: what is left are buttons that were pressed unnoticed, and are still held, and what has waited.</summary>
    public static void Finish()
    {
        var now = Seconds(SDL_GetTicksNS());
        // Counts in SDL's button numbers, exactly the three that NumberOf knows, so -1 cannot come
        // out here.
        for (var button = 1; button <= 3; button++)
            if (X11Clicks.TakeDropped(button)) Buttons.Take(new(InputKind.MouseDown) { Number = NumberOf(button) }, now, X11Clicks.TimeOf(button, true));
        // Only now, since Take and the loop above still read these times.
        X11Clicks.ForgetTimes();
        // Comes last, so that the presses added above are already in Buttons when it settles.
        Buttons.Settle(now);
    }

    private static double Seconds(ulong nanoseconds) => nanoseconds / 1e9;

    /// <summary>
    /// SDL counts left, middle, right as 1, 2, 3; the engine has left 0, right 1, middle 2.
    /// </summary>
    private static int NumberOf(int button) => button switch { 1 => 0, 3 => 1, 2 => 2, _ => -1 };

    /// <summary>
    /// Runs once, when Keys is initialised. Single keys are listed, and runs of neighbouring codes
    /// are filled in by the loops.
    /// </summary>
    private static Dictionary<SDL_Keycode, Key> MakeKeys()
    {
        var keys = new Dictionary<SDL_Keycode, Key>
        {
            [SDL_Keycode.SDLK_LEFT] = Key.Left,
            [SDL_Keycode.SDLK_RIGHT] = Key.Right,
            [SDL_Keycode.SDLK_UP] = Key.Up,
            [SDL_Keycode.SDLK_DOWN] = Key.Down,
            [SDL_Keycode.SDLK_PAGEUP] = Key.PageUp,
            [SDL_Keycode.SDLK_PAGEDOWN] = Key.PageDown,
            [SDL_Keycode.SDLK_HOME] = Key.Home,
            [SDL_Keycode.SDLK_END] = Key.End,
            [SDL_Keycode.SDLK_RETURN] = Key.Enter,
            [SDL_Keycode.SDLK_ESCAPE] = Key.Escape,
            [SDL_Keycode.SDLK_SPACE] = Key.Space,
            [SDL_Keycode.SDLK_TAB] = Key.Tab,
            [SDL_Keycode.SDLK_BACKSPACE] = Key.Backspace,
            [SDL_Keycode.SDLK_DELETE] = Key.Delete,
            [SDL_Keycode.SDLK_INSERT] = Key.Insert,
            [SDL_Keycode.SDLK_PLUS] = Key.Plus,
            [SDL_Keycode.SDLK_EQUALS] = Key.Equals,
            [SDL_Keycode.SDLK_MINUS] = Key.Minus,
            [SDL_Keycode.SDLK_COMMA] = Key.Comma,
            [SDL_Keycode.SDLK_PERIOD] = Key.Period,
            [SDL_Keycode.SDLK_SLASH] = Key.Slash,
            [SDL_Keycode.SDLK_LCTRL] = Key.LeftCtrl,
            [SDL_Keycode.SDLK_RCTRL] = Key.RightCtrl,
            [SDL_Keycode.SDLK_LSHIFT] = Key.LeftShift,
            [SDL_Keycode.SDLK_RSHIFT] = Key.RightShift,
            [SDL_Keycode.SDLK_LALT] = Key.LeftAlt,
            [SDL_Keycode.SDLK_RALT] = Key.RightAlt,
            [SDL_Keycode.SDLK_KP_PLUS] = Key.KeypadPlus,
            [SDL_Keycode.SDLK_KP_MINUS] = Key.KeypadMinus,
            [SDL_Keycode.SDLK_KP_ENTER] = Key.KeypadEnter,
            [SDL_Keycode.SDLK_KP_0] = Key.Keypad0,
            [SDL_Keycode.SDLK_KP_PERIOD] = Key.KeypadPeriod,
        };
        // These loops rely on both enums numbering each run without gaps and in the same order: i
        // = 2 maps SDLK_C to Key.A + 2.
        for (var i = 0; i < 26; i++) keys[SDL_Keycode.SDLK_A + (uint)i] = Key.A + i;
        for (var i = 0; i < 10; i++) keys[SDL_Keycode.SDLK_0 + (uint)i] = Key.Digit0 + i;
        // SDL places the keypad's 0 after its 9, so it is listed above and this run starts at 1.
        for (var i = 0; i < 9; i++) keys[SDL_Keycode.SDLK_KP_1 + (uint)i] = Key.Keypad1 + i;
        for (var i = 0; i < 12; i++) keys[SDL_Keycode.SDLK_F1 + (uint)i] = Key.F1 + i;
        return keys;
    }
}
