using System.Runtime.InteropServices;
using Engine.Rendering;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>What X11 shows where the program has not drawn yet: in a new window, and in the area that a growing one gains.</summary>
internal static unsafe partial class X11Ground
{
    private const nuint BackPixel = 1 << 1, BitGravity = 1 << 4;
    private const int UpperLeft = 1;

    /// <summary>Does nothing for a window of another system.</summary>
    public static void Set(SDL_Window* window)
    {
        var all = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(all, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0) return;
        var (red, green, blue) = ((uint)MathF.Round(Graphics.Ground.R * 255), (uint)MathF.Round(Graphics.Ground.G * 255), (uint)MathF.Round(Graphics.Ground.B * 255));
        // What was drawn stays where it is meanwhile, or the whole window would flicker.
        var attributes = new Attributes(0, 0xFFu << 24 | red << 16 | green << 8 | blue, 0, 0, UpperLeft);
        XChangeWindowAttributes(display, (nuint)SDL_GetNumberProperty(all, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0), BackPixel | BitGravity, &attributes);
    }

    [LibraryImport("libX11.so.6")]
    private static partial int XChangeWindowAttributes(nint display, nuint window, nuint which, Attributes* attributes);

    /// <summary>The beginning of XSetWindowAttributes; of the rest nothing is read.</summary>
    private readonly record struct Attributes(nuint Picture, nuint Color, nuint BorderPicture, nuint BorderColor, int Gravity);
}
