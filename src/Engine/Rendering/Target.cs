using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Something on the card that can be drawn into: colours and depths of one size.</summary>
internal sealed class Target : IDisposable
{
    private readonly CardObject framebuffer, color;
    private readonly CardObject? depth;

    /// <param name="deep">Whether things in it can lie before one another.</param>
    public Target(int width, int height, int samples = 1, bool deep = true)
    {
        var gl = Card.Gl;
        (Width, Height, Samples) = (width, height, samples);
        framebuffer = Card.Create(CardObjectKind.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        color = Attach(InternalFormat.Rgba8, FramebufferAttachment.ColorAttachment0);
        if (deep) depth = Attach(InternalFormat.Depth24Stencil8, FramebufferAttachment.DepthStencilAttachment);
        if (gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer) is not GLEnum.FramebufferComplete and var status)
            Log.Error($"The card cannot draw into {width} x {height} with {samples} samples: {status}");

        CardObject Attach(InternalFormat format, FramebufferAttachment place)
        {
            var buffer = Card.Create(CardObjectKind.Renderbuffer);
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer.Id);
            if (samples > 1) gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)samples, format, (uint)width, (uint)height);
            else gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, format, (uint)width, (uint)height);
            gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer.Id);
            return buffer;
        }
    }

    public int Width { get; }
    public int Height { get; }
    public int Samples { get; }
    public uint Framebuffer => framebuffer.Id;
    public uint DepthBuffer => depth!.Id;

    public void Use() => Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);

    /// <summary>Copies the colours into another framebuffer, stretched to its size.</summary>
    public void CopyTo(uint other, int width, int height)
    {
        var gl = Card.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, framebuffer.Id);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, other);
        var filter = (width, height) == (Width, Height) ? BlitFramebufferFilter.Nearest : BlitFramebufferFilter.Linear;
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, filter);
    }

    public void Dispose()
    {
        framebuffer.Dispose();
        color.Dispose();
        depth?.Dispose();
    }
}
