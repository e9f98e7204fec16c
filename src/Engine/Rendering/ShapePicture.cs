using System.Diagnostics.CodeAnalysis;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Where something is, in red, and where it can be seen, in green.</summary>
internal sealed class ShapePicture : IDisposable
{
    private readonly CardObject colors, framebuffer;
    private readonly int width, height, samples;
    private Target? scene;

    /// <param name="both">Else it holds only where something is.</param>
    private unsafe ShapePicture(int width, int height, int samples, bool both)
    {
        (this.width, this.height, this.samples) = (width, height, samples);
        var gl = Card.Gl;
        framebuffer = Card.Create(CardObjectKind.Framebuffer);
        Use();
        if (samples > 1)
        {
            colors = Card.Create(CardObjectKind.Renderbuffer);
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, colors.Id);
            gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)samples, InternalFormat.RG8, (uint)width, (uint)height);
            gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, RenderbufferTarget.Renderbuffer, colors.Id);
            return;
        }
        colors = Card.Create(CardObjectKind.Texture);
        Bind();
        gl.TexImage2D(TextureTarget.Texture2D, 0, both ? InternalFormat.RG8 : InternalFormat.R8, (uint)width, (uint)height, 0, both ? PixelFormat.RG : PixelFormat.Red, PixelType.UnsignedByte, null);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Linear);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToEdge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToEdge);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, colors.Id, 0);
    }

    /// <summary>Makes one that fits a scene's picture, unless it does already. If it has as many samples, they share their depths.</summary>
    public static ShapePicture For(Target scene, int samples, ref ShapePicture? picture)
    {
        Fit(ref picture, scene.Width, scene.Height, samples, both: true);
        if (picture.scene == scene || scene.Samples != samples) return picture;
        picture.scene = scene;
        picture.Use();
        Card.Gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment, RenderbufferTarget.Renderbuffer, scene.DepthBuffer);
        return picture;
    }

    public static void Fit([NotNull] ref ShapePicture? picture, int width, int height, int samples, bool both)
    {
        if (picture is not null && (picture.width, picture.height, picture.samples) == (width, height, samples)) return;
        picture?.Dispose();
        picture = new(width, height, samples, both);
    }

    public uint Framebuffer => framebuffer.Id;

    public void Use() => Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);

    public void Bind()
    {
        Card.Gl.ActiveTexture(TextureUnit.Texture0);
        Card.Gl.BindTexture(TextureTarget.Texture2D, colors.Id);
    }

    public void Dispose()
    {
        framebuffer.Dispose();
        colors.Dispose();
    }
}
