using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// What surfaces are like, pixel by pixel, before any light falls on them. A processor lights sixteen pixels at a time, even
/// where a triangle covers only two of them; with notes it lights each pixel once, whatever stands there.
/// </summary>
internal static class Notes
{
    private static CardObject? picture, framebuffer;
    private static (int Width, int Height, uint Depths) made;

    /// <summary>Draws the things of a list that can be noted into a part of the target.</summary>
    /// <param name="lights">What the view's programs must be able to do.</param>
    public static void Draw(DrawList list, Target target, in CameraView view, ShaderFeatures lights, Area part)
    {
        if (list.NotedCount == 0) return;
        var gl = Card.Gl;
        Prepare(target);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer!.Id);
        Card.Limit(part);
        ItemDrawer.Draw(list, 0, list.NotedCount, ShaderFeatures.Noted, view: view, only: part);
        target.Use();
        gl.ActiveTexture(TextureUnit.Texture0 + ShaderProgram.NotesSlot);
        gl.BindTexture(TextureTarget.Texture2D, picture!.Id);
        var program = ShaderProgram.Surface(lights | ShaderFeatures.FromNotes);
        program.Use();
        program.Set("fromScreen", FromScreen(view));
        // Only where something stands: notes of earlier pictures lie beside that.
        Card.Limit(part);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthFunc(DepthFunction.Greater);
        gl.DepthRange(1, 1);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        gl.Disable(EnableCap.Blend);
        Card.BindEmptyArray();
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthRange(0, 1);
        gl.DepthMask(true);
    }

    /// <summary>Takes a pixel and its depth into the world.</summary>
    private static Matrix4x4 FromScreen(in CameraView view)
    {
        Matrix4x4.Invert(view.WorldToClip, out var toWorld);
        var size = new Vector3(2f / view.Width, 2f / view.Height, 2);
        return Matrix4x4.CreateScale(size) * Matrix4x4.CreateTranslation(new Vector3(-view.X, -view.Y, 0) * size - Vector3.One) * toWorld;
    }

    /// <summary>They share the depths of the scene.</summary>
    private static unsafe void Prepare(Target target)
    {
        if (framebuffer is { IsCurrent: true } && made == (target.Width, target.Height, target.DepthBuffer)) return;
        made = (target.Width, target.Height, target.DepthBuffer);
        picture?.Dispose();
        framebuffer?.Dispose();
        var gl = Card.Gl;
        picture = Card.Create(CardObjectKind.Texture);
        gl.ActiveTexture(TextureUnit.Texture0 + ShaderProgram.NotesSlot);
        gl.BindTexture(TextureTarget.Texture2D, picture.Id);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32i, (uint)target.Width, (uint)target.Height, 0, PixelFormat.RgbaInteger, PixelType.Int, null);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Nearest);
        framebuffer = Card.Create(CardObjectKind.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, picture.Id, 0);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment, RenderbufferTarget.Renderbuffer, target.DepthBuffer);
    }
}
