/*
 * Describes the window's OpenGL context in the terms of its platform, and makes it current again
 * when another has taken its place. Windows goes by WGL; elsewhere the EGL function looked up at
 * construction decides between EGL and GLX, for Binding and Retake alike. Both ask for what is
 * current on the calling thread, so they belong on the thread that draws.
 */
using System.Runtime.InteropServices;
using Engine.Devices.OpenXr;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>The window's graphics context, as it is known to the system below: a headset's runtime draws with it.</summary>
internal sealed unsafe partial class SdlContext(SDL_Window* window, SDL_GLContextState* context) : IGraphicsContext
{
    private const int VisualId = 0x800B, ScreenOfContext = 0x800C, ConfigId = 0x8013, None = 0;

    /// <summary>Wayland always has it, X11 when asked for; the functions of the other kind would crash there.</summary>
    private readonly delegate* unmanaged<nint> eglGetCurrentContext =
        SDL_EGL_GetCurrentDisplay() != 0 ? (delegate* unmanaged<nint>)SDL_EGL_GetProcAddress("eglGetCurrentContext") : null;

    public GraphicsBinding Binding => OperatingSystem.IsWindows() ? GraphicsBinding.Windows(wglGetCurrentDC(), wglGetCurrentContext())
        : eglGetCurrentContext is not null ? GraphicsBinding.Egl(SDL_EGL_GetProcAddress("eglGetProcAddress"), SDL_EGL_GetCurrentDisplay(), SDL_EGL_GetCurrentConfig(), (nint)context)
        : X11();

    /// <summary>
    /// The context only tells the number of its configuration, while the binding needs the handle.
    /// So the number is read first, and the screen's configurations are then searched for it.
    /// </summary>
    private GraphicsBinding X11()
    {
        var display = glXGetCurrentDisplay();
        int id, count, visual, screen;
        _ = glXQueryContext(display, (nint)context, ConfigId, &id);
        _ = glXQueryContext(display, (nint)context, ScreenOfContext, &screen);
        // Pairs of attribute and value, closed by None: for number 33 the list is 0x8013, 33, 0.
        var wanted = stackalloc int[] { ConfigId, id, None };
        var all = glXChooseFBConfig(display, screen, wanted, &count);
        var config = all is null || count == 0 ? 0 : *all;
        _ = glXGetFBConfigAttrib(display, config, VisualId, &visual);
        // Only the array is freed; the configuration handle taken from it stays valid with the
        // display.
        if (all is not null) _ = XFree(all);
        return GraphicsBinding.X11(display, (uint)visual, config, glXGetCurrentDrawable(), (nint)context);
    }

    public void Retake()
    {
        // The system is asked rather than SDL, which answers from its own notes and misses a
        // change made behind its back.
        var current = OperatingSystem.IsWindows() ? wglGetCurrentContext() : eglGetCurrentContext is not null ? eglGetCurrentContext() : glXGetCurrentContext();
        if (current == (nint)context) return;
        // It believes that nothing has changed.
        SDL_GL_MakeCurrent(window, null);
        // SDL skips a call for the pair it has noted as current. Only because the null before
        // changed that note does this one reach the system.
        SDL_GL_MakeCurrent(window, context);
    }

    /// <summary>
    /// A library is loaded at the first call into it, so those of other platforms may be missing as
    /// long as the branches above keep away from them.
    /// </summary>
    [LibraryImport("opengl32")] private static partial nint wglGetCurrentDC();

    [LibraryImport("opengl32")] private static partial nint wglGetCurrentContext();

    [LibraryImport("libGL.so.1")] private static partial nint glXGetCurrentDisplay();

    [LibraryImport("libGL.so.1")] private static partial nint glXGetCurrentDrawable();

    [LibraryImport("libGL.so.1")] private static partial nint glXGetCurrentContext();

    [LibraryImport("libGL.so.1")] private static partial int glXQueryContext(nint display, nint context, int attribute, int* value);

    [LibraryImport("libGL.so.1")] private static partial nint* glXChooseFBConfig(nint display, int screen, int* wanted, int* count);

    [LibraryImport("libGL.so.1")] private static partial int glXGetFBConfigAttrib(nint display, nint config, int attribute, int* value);

    [LibraryImport("libX11.so.6")] private static partial int XFree(void* data);
}
