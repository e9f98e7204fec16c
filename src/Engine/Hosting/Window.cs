using Engine.Base;
using Engine.Hosting.Sdl;
using Engine.Rendering;
using Silk.NET.OpenGL;

namespace Engine.Hosting;

/// <summary>The program's window, with the graphics card behind it. Also works where there is no display.</summary>
public sealed class Window : IDisposable
{
    private readonly SdlWindow sdl;
    private readonly bool isHidden;
    private bool closed;

    private Window(SdlWindow sdl, GL gl, bool isHidden)
    {
        this.sdl = sdl;
        this.isHidden = isHidden;
        sdl.Held = () =>
        {
            Screen.Resize(PixelSize.Width, PixelSize.Height);
            Held?.Invoke();
        };
        Gl = gl;
    }

    /// <summary>The window that is open, if any.</summary>
    public static Window? Current { get; private set; }

    internal GL Gl { get; }

    internal SdlWindow Sdl => sdl;

    /// <summary>Raised when the learner wants to close the window.</summary>
    public event Action? CloseRequested;

    /// <summary>Raised again and again while the system keeps the program from going on, because the learner moves or sizes the window.</summary>
    internal event Action? Held;

    internal bool IsMinimized => sdl.IsMinimized;

    /// <summary>Whether the system lost what the window showed.</summary>
    internal bool IsStale => sdl.IsStale;

    /// <summary>The size of the drawing area in real pixels.</summary>
    public (int Width, int Height) PixelSize => sdl.PixelSize;

    /// <summary>What to do where there is no OpenGL. Windows has none of its own, but what stands in for it can be had.</summary>
    internal static (string Chinese, string English) Remedy => !OperatingSystem.IsWindows() ? ("更新显卡驱动通常可以解决。", "A newer graphics driver mostly helps.")
        : ("更新显卡驱动通常可以解决；没有驱动时，可以试试微软商店里免费的“OpenCL, OpenGL and Vulkan Compatibility Pack”。", "A newer graphics driver mostly helps; where there is none, try Microsoft's free \"OpenCL, OpenGL and Vulkan Compatibility Pack\" from its store.");

    /// <summary>Opens the window, as large as wished at a scale of 100 %; throws a <see cref="MissingException"/> when the machine cannot show one.</summary>
    /// <param name="isHidden">Nobody ever sees it.</param>
    public static Window Open(string title, int width, int height, bool fullScreen = false, bool isHidden = false)
    {
        var sdl = SdlWindow.Open(title, width, height, fullScreen, isHidden);
        try
        {
            var gl = GL.GetApi(SdlWindow.GetProcAddress);
            var offered = gl.GetStringS(StringName.Version) ?? "";
            if (Version.TryParse(offered.Split(' ')[0], out var version) && version < new Version(3, 3))
                throw new MissingException($"这台计算机只提供 OpenGL {offered}，程序需要 3.3。{Remedy.Chinese}",
                    $"This computer offers only OpenGL {offered}; the program needs 3.3. {Remedy.English}");
            // Where the system does not show the ground by itself.
            if (!OperatingSystem.IsLinux())
            {
                gl.ClearColor(Graphics.Ground.R, Graphics.Ground.G, Graphics.Ground.B, 1);
                gl.Clear(ClearBufferMask.ColorBufferBit);
                sdl.Swap();
            }
            return Current = new(sdl, gl, isHidden);
        }
        catch
        {
            sdl.Dispose();
            throw;
        }
    }

    /// <summary>Tells the learner, in a box of the system's own, why the program cannot go on; where none can be shown it does nothing.</summary>
    /// <param name="english">Said where the system's boxes have no Chinese letters.</param>
    public static void ShowProblem((string Title, string Text) chinese, (string Title, string Text) english)
    {
        var (title, text) = SdlWindow.ShowsChinese ? chinese : english;
        SdlWindow.ShowMessage(title, Secrets.Hide(text));
    }

    /// <summary>Shows a picture beside the title and in the list of windows.</summary>
    public void SetIcon(Stream file) => sdl.SetIcon(file);

    /// <summary>Takes in what happened to the window and its devices since the frame before.</summary>
    internal void PumpEvents()
    {
        if (sdl.Pump()) CloseRequested?.Invoke();
        Screen.Resize(PixelSize.Width, PixelSize.Height);
    }

    internal void ComeToFront() => sdl.ComeToFront();

    internal void FillDisplays()
    {
        sdl.FillDisplays();
        Screen.Resize(PixelSize.Width, PixelSize.Height);
    }

    /// <summary>Pauses more exactly than a sleeping thread, which on some systems wakes only every 15 ms.</summary>
    internal static void Wait(double seconds) => SdlWindow.Wait(seconds);

    /// <summary>Shows the finished picture.</summary>
    /// <param name="waits">Whether for the display's next turn; it would slow somebody who has a turn of his own.</param>
    internal void Swap(bool waits = true)
    {
        // Some systems would wait for ever until it is shown.
        if (isHidden) return;
        sdl.KeepsPace = waits;
        sdl.Swap();
    }

    public void Dispose()
    {
        if (closed) return;
        closed = true;
        if (Current == this) Current = null;
        Gl.Dispose();
        sdl.Dispose();
    }
}
