using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>
/// Keeps input methods out of passwords on Windows, where the system library tells nobody what a field is for. They would show
/// the letters, and take a digit behind them for a choice among words: "abc1" becomes Chinese, unseen behind its dots.
/// </summary>
internal static unsafe partial class Passwords
{
    /// <summary>To be said whenever text input was turned on for one; the next time it is, the method is there again.</summary>
    public static void KeepMethodOut(SDL_Window* window)
    {
        if (!OperatingSystem.IsWindows()) return;
        var place = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0);
        if (place != 0) ImmAssociateContext(place, 0);
    }

    [LibraryImport("imm32")]
    private static partial nint ImmAssociateContext(nint window, nint context);
}
