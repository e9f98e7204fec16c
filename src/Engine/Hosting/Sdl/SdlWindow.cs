using System.ComponentModel;
using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>The window as the system library sees it. All calls to that library stay in this folder.</summary>
internal sealed unsafe class SdlWindow : IInputWindow, IDisposable
{
    private const int SmallestWidth = 1024, SmallestHeight = 576;

    /// <summary>What title bars and edges take at most, on both sides: the system sets a new window into the middle.</summary>
    private const int FrameWidth = 32, FrameHeight = 80;

    private readonly SDL_Window* window;
    private readonly SDL_GLContextState* context;
    private readonly GCHandle self;
    private bool pumping, isSecret;
    private (int Width, int Height) shown;

    private SdlWindow(SDL_Window* window, SDL_GLContextState* context)
    {
        this.window = window;
        this.context = context;
        Context = new(window, context);
        self = GCHandle.Alloc(this);
        SDL_AddEventWatch(&Watch, GCHandle.ToIntPtr(self));
    }

    /// <summary>Called while the system holds <see cref="Pump"/> back: Windows does as long as the title bar or an edge is held.</summary>
    public Action? Held { get; set; }

    public bool IsMinimized => SDL_GetWindowFlags(window).HasFlag(SDL_WindowFlags.SDL_WINDOW_MINIMIZED);

    /// <summary>Whether what the window showed is lost, or was never shown.</summary>
    public bool IsStale { get; private set; } = true;

    public SDL_Window* Handle => window;

    public SdlContext Context { get; }

    /// <summary>Whether a picture waits for the display's next turn.</summary>
    public bool KeepsPace
    {
        private get;
        set
        {
            if (field != value) SDL_GL_SetSwapInterval(value ? 1 : 0);
            field = value;
        }
    } = true;

    public (int Width, int Height) PixelSize
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(window, &width, &height);
            return (width, height);
        }
    }

    /// <summary>Real pixels for each unit that pointer events are given in.</summary>
    public float PixelDensity => SDL_GetWindowPixelDensity(window);

    public static SdlWindow Open(string title, int width, int height, bool fullScreen, bool isHidden)
    {
        // The program draws half-typed text itself; the candidate list stays the system's.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");
        // A touch would otherwise also be a click.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        // The click that brings the window to the front counts, too.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        if (OperatingSystem.IsLinux())
        {
            X11Clicks.Install();
            LargePages.Prepare();
            DriverCache.Prepare();
        }
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO)) throw new MissingException($"这里无法打开窗口：{SDL_GetError()}", $"No window can be opened here: {SDL_GetError()}");
        // Nothing takes a file that is dragged here, and the pointer has to say so before it is let go.
        SDL_SetEventEnabled(SDL_EventType.SDL_EVENT_DROP_FILE, false);
        SDL_SetEventEnabled(SDL_EventType.SDL_EVENT_DROP_TEXT, false);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 0);
        var flags = SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        // Shown only when there is something to draw with; until then it would be black.
        flags |= SDL_WindowFlags.SDL_WINDOW_HIDDEN;
        // Where windows are measured in real pixels, a display with small ones has a scale.
        var display = SDL_GetPrimaryDisplay();
        var scale = MathF.Max(1, SDL_GetDisplayContentScale(display));
        var wished = (Width: width, Height: height);
        (width, height) = ((int)(width * scale), (int)(height * scale));
        SDL_Rect room;
        if (fullScreen) flags |= SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;
        else if (SDL_GetCurrentVideoDriver() != "offscreen" && SDL_GetDisplayUsableBounds(display, &room))
        {
            // A window that is too large starts maximised; made smaller again, its frame has to lie on the display, too.
            if (width >= room.w || height >= room.h) flags |= SDL_WindowFlags.SDL_WINDOW_MAXIMIZED;
            (width, height) = (Math.Min(width, room.w - (int)(FrameWidth * scale)), Math.Min(height, room.h - (int)(FrameHeight * scale)));
        }
        var window = SDL_CreateWindow(title, width, height, flags);
        if (window is null && OperatingSystem.IsLinux() && SDL_GetHint(SDL_HINT_VIDEO_FORCE_EGL) is null)
        {
            // Screens of thin clients may only know the other way to OpenGL, which is chosen when the system library starts.
            SDL_SetHint(SDL_HINT_VIDEO_FORCE_EGL, "1");
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            return Open(title, wished.Width, wished.Height, fullScreen, isHidden);
        }
        var context = window is null ? null : SDL_GL_CreateContext(window);
        var reason = SDL_GetError();
        if (window is not null && context is null)
        {
            // Whatever the machine has instead tells its version, for a message that helps.
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 1);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 0);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, 0);
            context = SDL_GL_CreateContext(window);
        }
        if (context is null)
        {
            if (window is not null) SDL_DestroyWindow(window);
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            throw new MissingException($"这台计算机不提供 OpenGL，程序无法显示画面：{reason}\n{Window.Remedy.Chinese}", $"This computer offers no OpenGL, so the program has nothing to draw with: {reason}\n{Window.Remedy.English}");
        }
        // Without the scale: the next display may be a small projector.
        SDL_SetWindowMinimumSize(window, Math.Min(width, SmallestWidth), Math.Min(height, SmallestHeight));
        SDL_GL_SetSwapInterval(1);
        if (OperatingSystem.IsLinux()) X11Ground.Set(window);
        // The window manager may still give it another size, which comes as an event: waiting for that costs up to a second.
        if (!isHidden) SDL_ShowWindow(window);
        return new(window, context);
    }

    /// <summary>Whether a message can be written in Chinese: Linux has its letters only where a program of the desktop shows it.</summary>
    public static bool ShowsChinese => !OperatingSystem.IsLinux()
        || (Environment.GetEnvironmentVariable("PATH") ?? "").Split(':').Any(static folder => File.Exists(Path.Combine(folder, "zenity"))) && Fonts.MachineHasChinese;

    /// <summary>Tells the learner something before there is a window, or when there can be none.</summary>
    public static void ShowMessage(string title, string text)
    {
        try { SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null); }
        catch (DllNotFoundException)
        {
            // The library itself may be what the machine cannot load. It would have called the same program.
            try { Process.Start("zenity", ["--error", "--no-markup", "--no-wrap", "--title", title, "--text", text]).WaitForExit(); }
            catch (Win32Exception) { /* The terminal and the log tell it. */ }
        }
    }

    /// <param name="file">May hold the picture in several sizes.</param>
    public void SetIcon(Stream file)
    {
        const int side = 64;
        using var picture = new SKBitmap(new SKImageInfo(side, side, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        using var codec = SKCodec.Create(file);
        if (codec?.GetPixels(picture.Info, picture.GetPixels()) != SKCodecResult.Success)
        {
            Log.Warn("The window's icon cannot be read");
            return;
        }
        var surface = SDL_CreateSurfaceFrom(side, side, SDL_PIXELFORMAT_RGBA32, picture.GetPixels(), picture.RowBytes);
        SDL_SetWindowIcon(window, surface);
        SDL_DestroySurface(surface);
    }

    public static void Wait(double seconds) => SDL_DelayNS((ulong)(seconds * 1e9));

    public static nint GetProcAddress(string name) => SDL_GL_GetProcAddress(name);

    /// <summary>Hands all events over; returns whether the window is to be closed.</summary>
    public bool Pump()
    {
        var close = false;
        SDL_Event happened;
        pumping = true;
        while (SDL_PollEvent(&happened))
        {
            if (happened.Type is SDL_EventType.SDL_EVENT_WINDOW_EXPOSED or SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED) IsStale = true;
            else if (happened.Type is SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED) close = true;
            else SdlInput.Take(happened, this);
            // With the focus the system library has turned text input on again.
            if (isSecret && happened.Type == SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED) Passwords.KeepMethodOut(window);
        }
        pumping = false;
        SdlInput.Finish();
        return close;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool Watch(nint self, SDL_Event* happened)
    {
        var live = happened->Type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED && happened->window.data1 == 1;
        if (!live || GCHandle.FromIntPtr(self).Target is not SdlWindow { pumping: true } window) return true;
        // What is called may ask for events itself.
        window.pumping = false;
        window.IsStale = true;
        try { window.Held?.Invoke(); }
        catch (Exception e) { Log.Error("A frame failed while the window was held", e); }
        window.pumping = true;
        return true;
    }

    public Vector2[] DisplaySizes
    {
        get
        {
            using var displays = SDL_GetDisplays();
            var sizes = new Vector2[displays?.Count ?? 0];
            for (var i = 0; i < sizes.Length; i++)
                if (SDL_GetDesktopDisplayMode(displays![i]) is var mode && mode is not null) sizes[i] = new Vector2(mode->w, mode->h) * mode->pixel_density;
            return sizes;
        }
    }

    /// <summary>Covers all displays with the one window, and returns when it has its new size.</summary>
    public void FillDisplays()
    {
        using var displays = SDL_GetDisplays();
        int left = int.MaxValue, top = int.MaxValue, right = int.MinValue, bottom = int.MinValue;
        for (var i = 0; i < (displays?.Count ?? 0); i++)
        {
            SDL_Rect place;
            if (!SDL_GetDisplayBounds(displays![i], &place)) return;
            (left, top, right, bottom) = (Math.Min(left, place.x), Math.Min(top, place.y), Math.Max(right, place.x + place.w), Math.Max(bottom, place.y + place.h));
        }
        if (right <= left) return;
        SDL_SetWindowFullscreen(window, false);
        SDL_SetWindowBordered(window, false);
        SDL_SetWindowPosition(window, left, top);
        SDL_SetWindowSize(window, right - left, bottom - top);
        SDL_SyncWindow(window);
    }

    public void ComeToFront()
    {
        // One that is not minimised would lose its full size.
        if (IsMinimized) SDL_RestoreWindow(window);
        SDL_RaiseWindow(window);
    }

    public void ShowCursor(bool visible)
    {
        if (visible) SDL_ShowCursor();
        else SDL_HideCursor();
    }

    public void ShapeCursor(MouseShape shape)
    {
        var old = SDL_GetCursor();
        SDL_SetCursor(shape == MouseShape.Arrow ? SDL_GetDefaultCursor() : SDL_CreateSystemCursor(shape switch
        {
            MouseShape.Across => SDL_SystemCursor.SDL_SYSTEM_CURSOR_EW_RESIZE,
            MouseShape.UpAndDown => SDL_SystemCursor.SDL_SYSTEM_CURSOR_NS_RESIZE,
            MouseShape.Falling => SDL_SystemCursor.SDL_SYSTEM_CURSOR_NWSE_RESIZE,
            _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_NESW_RESIZE,
        }));
        if (old != SDL_GetDefaultCursor()) SDL_DestroyCursor(old);
    }

    public void StartTextInput(bool secret)
    {
        var kind = SDL_CreateProperties();
        if (secret) SDL_SetNumberProperty(kind, SDL_PROP_TEXTINPUT_TYPE_NUMBER, (long)SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_PASSWORD_HIDDEN);
        SDL_StartTextInputWithProperties(window, kind);
        SDL_DestroyProperties(kind);
        isSecret = secret;
        if (secret) Passwords.KeepMethodOut(window);
    }

    public void StopTextInput()
    {
        isSecret = false;
        SDL_StopTextInput(window);
    }

    /// <summary>In real pixels from the upper left.</summary>
    public void PlaceCaret(int x, int y, int width, int height)
    {
        var scale = 1 / PixelDensity;
        var area = new SDL_Rect { x = (int)(x * scale), y = (int)(y * scale), w = (int)(width * scale), h = (int)(height * scale) };
        SDL_SetTextInputArea(window, &area, 0);
    }

    public string ClipboardText
    {
        get => SDL_HasClipboardText() ? SDL_GetClipboardText() ?? "" : "";
        set
        {
            if (!SDL_SetClipboardText(value)) throw new InvalidOperationException(SDL_GetError());
        }
    }

    public void Swap()
    {
        // Where the processor draws, what is drawn into gets the window's new size only with this: the picture is cut off once.
        IsStale = shown != PixelSize;
        shown = PixelSize;
        SDL_GL_SwapWindow(window);
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&Watch, GCHandle.ToIntPtr(self));
        self.Free();
        SDL_GL_DestroyContext(context);
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
