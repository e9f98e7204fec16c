namespace Engine.Devices.OpenXr;

/// <summary>The window's graphics context as a runtime wants to hear of it: its pictures are made in there.</summary>
/// <param name="Extension">What the runtime has to speak for it, beside OpenGL.</param>
internal readonly record struct GraphicsBinding(WindowContext Context, string? Extension = null)
{
    public static GraphicsBinding Windows(nint deviceContext, nint context) => new(new() { Kind = new(1000023000), First = deviceContext, Second = context });

    public static GraphicsBinding X11(nint display, uint visual, nint config, nint drawable, nint context) =>
        new(new() { Kind = new(1000023001), First = display, Second = (nint)visual, Third = config, Fourth = drawable, Fifth = context });

    public static GraphicsBinding Egl(nint getFunction, nint display, nint config, nint context) =>
        new(new() { Kind = new(1000048004), First = getFunction, Second = display, Third = config, Fourth = context }, "XR_MNDX_egl_enable");
}

/// <summary>The window's side of it.</summary>
internal interface IGraphicsContext
{
    GraphicsBinding Binding { get; }

    /// <summary>Takes the context back: some runtimes leave another one behind where they have drawn.</summary>
    void Retake();
}
