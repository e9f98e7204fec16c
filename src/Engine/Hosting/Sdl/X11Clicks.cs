using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>
/// Under X11 each press and release comes twice: from the mouse itself, then from the pointer that it moves. Window
/// managers hold the second back for a moment, and a short click is over by then: down, up, down, up. This drops it.
/// </summary>
internal static unsafe class X11Clicks
{
    private const int GenericEvent = 35, Press = 4, Release = 5;

    private static uint last;

    /// <summary>Presses that the system library drops, by its number of the button: it still takes that one for held when a drag has ended in another program.</summary>
    private static uint dropped;

    /// <summary>Whether a press was dropped since this was last asked.</summary>
    public static bool TakeDropped(int button)
    {
        var was = (dropped & Mask(button)) != 0;
        dropped &= ~Mask(button);
        return was;
    }

    /// <summary>
    /// Presses and releases as the display dates them. The system library dates them when it reads them: after a frame that
    /// took long, all clicks that were made meanwhile would have the same time.
    /// </summary>
    private static readonly Queue<(int Button, bool Pressed, uint Time)> times = [];

    /// <summary>When the next press or release of a button was, in seconds; null where nobody has told.</summary>
    public static double? TimeOf(int button, bool pressed)
    {
        // Of some the system library makes nothing.
        while (times.TryDequeue(out var told))
            if ((told.Button, told.Pressed) == (button, pressed)) return told.Time / 1000.0;
        return null;
    }

    /// <summary>All events have been read.</summary>
    public static void ForgetTimes() => times.Clear();

    private static uint Mask(int button) => 1u << button - 1;

    public static void Install() => SDL_SetX11EventHook(&IsWanted, 0);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool IsWanted(nint self, nint happened)
    {
        var cookie = (GenericEventCookie*)happened;
        if (cookie->Type != GenericEvent || cookie->Kind is not (Press or Release) || cookie->Data == 0) return true;
        var data = (DeviceEvent*)cookie->Data;
        // In milliseconds that start anew after 49 days.
        if (data->Device != data->Source && (int)((uint)data->Time - last) <= 0) return false;
        times.Enqueue((data->Button, cookie->Kind == Press, (uint)data->Time));
        if (data->Device != data->Source) return true;
        // The click that brings the window to the front is not taken from the mouse itself, so the second one has to count.
        if (SDL_GetKeyboardFocus() is not null) last = (uint)data->Time;
        if (cookie->Kind == Press && data->Button is > 0 and <= 3 && ((uint)SDL_GetMouseState(null, null) & Mask(data->Button)) != 0) dropped |= Mask(data->Button);
        return true;
    }

    /// <summary>XGenericEventCookie; all other kinds of event are as long or longer.</summary>
    private readonly record struct GenericEventCookie(int Type, nint Serial, int SendEvent, nint Display, int Extension, int Kind, uint Cookie, nint Data);

    /// <summary>The beginning of XIDeviceEvent.</summary>
    private readonly record struct DeviceEvent(int Type, nint Serial, int SendEvent, nint Display, int Extension, int Kind, nint Time, int Device, int Source, int Button);
}
