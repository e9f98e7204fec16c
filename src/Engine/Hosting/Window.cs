using Engine.Hosting.Sdl;
using Silk.NET.OpenGL;

namespace Engine.Hosting;

/// <summary>The program's window, with the graphics card behind it. Also works where there is no display.</summary>
public sealed class Window : IDisposable
{
    private readonly SdlWindow sdl;

    private Window(SdlWindow sdl, GL gl)
    {
        this.sdl = sdl;
        Gl = gl;
    }

    /// <summary>The window that is open, if any.</summary>
    public static Window? Current { get; private set; }

    internal GL Gl { get; }

    internal SdlWindow Sdl => sdl;

    /// <summary>Raised when the learner wants to close the window.</summary>
    public event Action? CloseRequested;

    /// <summary>The size of the drawing area in real pixels.</summary>
    public (int Width, int Height) PixelSize => sdl.PixelSize;

    /// <summary>Opens the window; throws with a text for the learner when the machine cannot show one.</summary>
    public static Window Open(string title, int width, int height, bool fullScreen = false)
    {
        var sdl = SdlWindow.Open(title, width, height, fullScreen);
        try
        {
            var gl = GL.GetApi(SdlWindow.GetProcAddress);
            var version = gl.GetStringS(StringName.Version) ?? "";
            if (version.StartsWith("1.") || version.StartsWith("2."))
                throw new PlatformNotSupportedException($"This computer offers only OpenGL {version}; version 3.3 is needed. A newer graphics driver usually helps.");
            return Current = new(sdl, gl);
        }
        catch
        {
            sdl.Dispose();
            throw;
        }
    }

    /// <summary>Takes in what happened to the window and its devices since the frame before.</summary>
    internal void PumpEvents()
    {
        if (sdl.Pump()) CloseRequested?.Invoke();
        Screen.Resize(PixelSize.Width, PixelSize.Height);
    }

    /// <summary>Shows the finished picture.</summary>
    internal void Swap() => sdl.Swap();

    public void Dispose()
    {
        if (Current == this) Current = null;
        Gl.Dispose();
        sdl.Dispose();
    }
}
