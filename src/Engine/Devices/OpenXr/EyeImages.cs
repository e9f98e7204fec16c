using Engine.Rendering;
using Silk.NET.OpenGL;
using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>The pictures that a runtime shows to one eye, in turn.</summary>
internal sealed unsafe class EyeImages
{
    /// <summary>Our colours are as screens show them. In any other format a runtime would take them for amounts of light, and all would be too bright.</summary>
    private const long Format = (long)InternalFormat.Srgb8Alpha8;

    private readonly Instance instance;
    private readonly IGraphicsContext window;
    private readonly uint[] textures;
    private readonly CardObject framebuffer = Card.Create(CardObjectKind.Framebuffer);

    public readonly ulong Chain;
    public readonly int Width, Height;

    public EyeImages(Instance instance, ulong session, IGraphicsContext window, int width, int height)
    {
        (this.instance, this.window, Width, Height) = (instance, window, width, height);
        var xr = instance.Xr;
        uint count;
        Check(xr.EnumerateSwapchainFormats(session, 0, &count, null), "xrEnumerateSwapchainFormats");
        var formats = new long[count];
        fixed (long* first = formats) Check(xr.EnumerateSwapchainFormats(session, count, &count, first), "xrEnumerateSwapchainFormats");
        var info = new ChainInfo { Format = formats.Contains(Format) ? Format : formats.First(), Width = width, Height = height };
        fixed (ulong* made = &Chain) Check(xr.CreateSwapchain(session, &info, made), "xrCreateSwapchain");
        Check(xr.EnumerateSwapchainImages(Chain, 0, &count, null), "xrEnumerateSwapchainImages");
        var images = new ChainImage[count];
        Array.Fill(images, new());
        fixed (ChainImage* first = images) Check(xr.EnumerateSwapchainImages(Chain, count, &count, first), "xrEnumerateSwapchainImages");
        textures = [.. images.Select(static image => image.Texture)];
        window.Retake();
    }

    /// <summary>Hands over what lies so far from the left in a finished picture.</summary>
    public void Show(Target picture, int from)
    {
        var (xr, gl) = (instance.Xr, Card.Gl);
        var (acquire, wait, release) = (new Kind(55), new ImageWait(), new Kind(57));
        uint next;
        Check(xr.AcquireSwapchainImage(Chain, &acquire, &next), "xrAcquireSwapchainImage");
        Check(xr.WaitSwapchainImage(Chain, &wait), "xrWaitSwapchainImage");
        window.Retake();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, textures[next], 0);
        picture.CopyPart(new(from, 0, Width, Height), framebuffer.Id, Width, Height);
        Check(xr.ReleaseSwapchainImage(Chain, &release), "xrReleaseSwapchainImage");
    }
}
