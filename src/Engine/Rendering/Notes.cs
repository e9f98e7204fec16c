using System.Numerics;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// What surfaces are like, pixel by pixel, before any light falls on them. A processor lights whole squares of pixels at a
/// time, even where a triangle covers only two of them; with notes it lights each pixel once, whatever stands there.
/// </summary>
internal sealed class Notes : IDisposable
{
    /// <summary>One for all: what is noted is lit before anything else is drawn, and its memory takes longer than a frame may.</summary>
    private static CardObject? shared;
    private static (int Width, int Height) room;

    private readonly Target target;
    private readonly CardObject framebuffer;

    /// <summary>For a target that is larger than the screen.</summary>
    private CardObject? own;
    private CardObject? picture;

    /// <param name="target">The picture that is lit with them, whose depths they share.</param>
    public Notes(Target target)
    {
        this.target = target;
        framebuffer = Card.Create(CardObjectKind.Framebuffer);
        Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        Card.Gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment, RenderbufferTarget.Renderbuffer, target.DepthBuffer);
    }

    /// <returns>Whether there was room already.</returns>
    public static bool MakeRoom()
    {
        if (shared is { IsCurrent: true } && room == (Screen.Width, Screen.Height)) return true;
        shared?.Dispose();
        room = (Screen.Width, Screen.Height);
        shared = Make(room.Width, room.Height);
        return false;
    }

    private static unsafe CardObject Make(int width, int height)
    {
        var (gl, made) = (Card.Gl, Card.Create(CardObjectKind.Texture));
        Bind(made);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32i, (uint)width, (uint)height, 0, PixelFormat.RgbaInteger, PixelType.Int, null);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Nearest);
        return made;
    }

    /// <summary>All that is drawn now is noted.</summary>
    public void Use()
    {
        MakeRoom();
        var wanted = target.Width > room.Width || target.Height > room.Height ? own ??= Make(target.Width, target.Height) : shared;
        Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        if (picture == wanted) return;
        picture = wanted;
        Card.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, picture!.Id, 0);
    }

    /// <summary>Lights a part of the picture, wherever anything stands by now.</summary>
    /// <param name="features">Those of the whole view, such as shadows.</param>
    /// <param name="way">As for what is drawn into the picture itself.</param>
    public void Light(in CameraView view, ShaderFeatures features, int way, Area part)
    {
        var gl = Card.Gl;
        target.Use();
        Bind(picture!);
        var program = ShaderProgram.Surface(features | ShaderFeatures.FromNotes, way);
        program.Use();
        program.Set("fromScreen", FromScreen(view));
        Card.Limit(part);
        gl.Disable(EnableCap.CullFace);
        gl.Disable(EnableCap.Blend);
        gl.Enable(EnableCap.DepthTest);
        // From behind everything: where nothing is nearer than that, there are only notes of earlier pictures.
        gl.DepthRange(1, 1);
        gl.DepthFunc(DepthFunction.Greater);
        gl.DepthMask(false);
        Card.BindEmptyArray();
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        gl.DepthMask(true);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthRange(0, 1);
        Card.Limit(null);
    }

    /// <summary>Takes a pixel and its depth to a place beside the eye. One in the world would be a millimetre off where tours stand, and shade itself in stripes.</summary>
    private static Matrix4x4 FromScreen(in CameraView view)
    {
        Matrix4x4.Invert(view.WorldToView with { Translation = default } * view.ViewToClip, out var toPlace);
        var size = new Vector3(2f / view.Width, 2f / view.Height, 2 / (1 - view.First));
        return Matrix4x4.CreateScale(size) * Matrix4x4.CreateTranslation(new Vector3(-view.X, -view.Y, -view.First) * size - Vector3.One) * toPlace;
    }

    private static void Bind(CardObject picture)
    {
        Card.Gl.ActiveTexture(TextureUnit.Texture0 + ShaderProgram.NotesSlot);
        Card.Gl.BindTexture(TextureTarget.Texture2D, picture.Id);
    }

    public void Dispose()
    {
        framebuffer.Dispose();
        own?.Dispose();
    }
}
