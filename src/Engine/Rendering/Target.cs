using System.Numerics;
using Engine.Base;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Something on the card that can be drawn into: colours and depths of one size.</summary>
internal sealed class Target : IDisposable
{
    private readonly CardObject framebuffer, color;
    private readonly bool isPicture;
    private CardObject? depth;
    private Notes? notes;
    private int mark = LastMark;
    private const int LastMark = 255;

    /// <summary>How much of it has been emptied by whoever gets it ready over several frames: its memory comes only then.</summary>
    public int Emptied;

    /// <param name="deep">Whether things in it can lie before one another.</param>
    public Target(int width, int height, int samples = 1, bool deep = true)
    {
        var gl = Card.Gl;
        (Width, Height, Samples) = (width, height, samples);
        framebuffer = Card.Create(CardObjectKind.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        isPicture = Card.IsSoftware && samples == 1;
        color = isPicture ? MakePicture() : Attach(InternalFormat.Rgba8, FramebufferAttachment.ColorAttachment0);
        if (deep) Deepen();
        if (gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer) is not GLEnum.FramebufferComplete and var status)
            Log.Error($"The card cannot draw into {width} x {height} with {samples} samples: {status}");

        unsafe CardObject MakePicture()
        {
            var texture = Card.Create(CardObjectKind.Texture);
            gl.ActiveTexture(TextureUnit.Texture0);
            gl.BindTexture(TextureTarget.Texture2D, texture.Id);
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToEdge);
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToEdge);
            gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture.Id, 0);
            return texture;
        }
    }

    /// <summary>From now on things in it can lie before one another.</summary>
    public void Deepen()
    {
        Use();
        depth = Attach(InternalFormat.Depth24Stencil8, FramebufferAttachment.DepthStencilAttachment);
    }

    private CardObject Attach(InternalFormat format, FramebufferAttachment place)
    {
        var gl = Card.Gl;
        var buffer = Card.Create(CardObjectKind.Renderbuffer);
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer.Id);
        if (Samples > 1) gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)Samples, format, (uint)Width, (uint)Height);
        else gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, format, (uint)Width, (uint)Height);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer.Id);
        return buffer;
    }

    public int Width { get; }
    public int Height { get; }
    public int Samples { get; }
    public bool IsDeep => depth is not null;
    public uint Framebuffer => framebuffer.Id;
    public uint DepthBuffer => depth!.Id;

    public Notes Notes => notes ??= new(this);

    public void Use() => Card.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);

    /// <summary>Empties the squares of a part, or all of it. What is drawn from now on stays within them, until the stencil test ends.</summary>
    public void Open(Mosaic? squares, Area part, Color background)
    {
        var gl = Card.Gl;
        gl.StencilMask(0xFF);
        gl.DepthMask(true);
        gl.ClearColor(background.R, background.G, background.B, 1);
        if (mark == LastMark)
        {
            gl.ClearStencil(mark = 0);
            gl.Clear(ClearBufferMask.StencilBufferBit);
        }
        gl.ClearStencil(++mark);
        if (squares is null) Empty(part);
        else
            foreach (var area in squares.Areas())
                if (area.Meets(part)) Empty(area.Cut(part));
        Card.Limit(null);
        StayWithin();

        void Empty(Area area)
        {
            Card.Limit(area);
            gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit);
        }
    }

    /// <summary>All that is drawn from now on stays within the squares that were opened last, until the stencil test ends.</summary>
    public void StayWithin()
    {
        Card.Gl.Enable(EnableCap.StencilTest);
        Card.Gl.StencilFunc(StencilFunction.Equal, mark, 0xFF);
        Card.Gl.StencilOp(StencilOp.Keep, StencilOp.Keep, StencilOp.Keep);
    }

    /// <summary>Copies the colours into another framebuffer, stretched to its size.</summary>
    /// <param name="only">The part of the other one that is wanted.</param>
    public void CopyTo(uint other, int width, int height, Area? only = null)
    {
        var gl = Card.Gl;
        if (isPicture)
        {
            // Between pictures of one size the driver copies whole rows.
            if (other != 0 && (width, height) == (Width, Height)) CopyRows(only ?? new(0, 0, width, height), other);
            else DrawTo(other, width, height, only);
            return;
        }
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, framebuffer.Id);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, other);
        var filter = (width, height) == (Width, Height) ? BlitFramebufferFilter.Nearest : BlitFramebufferFilter.Linear;
        Card.Limit(only);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, filter);
        Card.Limit(null);
    }

    private void CopyRows(Area part, uint other)
    {
        var gl = Card.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, framebuffer.Id);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, other);
        part = part.Cut(new(0, 0, Width, Height));
        if (part.IsEmpty) return;
        var (right, top) = (part.X + part.Width, part.Y + part.Height);
        gl.BlitFramebuffer(part.X, part.Y, right, top, part.X, part.Y, right, top, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
    }

    /// <summary>Copies a part of the colours, stretched over another framebuffer.</summary>
    public void CopyPart(Area part, uint other, int width, int height)
    {
        Card.Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, framebuffer.Id);
        Card.Gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, other);
        var filter = (width, height) == (part.Width, part.Height) ? BlitFramebufferFilter.Nearest : BlitFramebufferFilter.Linear;
        Card.Gl.BlitFramebuffer(part.X, part.Y, part.X + part.Width, part.Y + part.Height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, filter);
    }

    /// <summary>
    /// Where the processor draws, the driver compiles a program for every kind of copy, each time the player starts; ours it
    /// keeps from run to run.
    /// </summary>
    private void DrawTo(uint other, int width, int height, Area? only)
    {
        var gl = Card.Gl;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, other);
        gl.Viewport(0, 0, (uint)width, (uint)height);
        BeginCopy(width, height, toWindow: other == 0, laid: false);
        ShaderProgram.Fill(only);
    }

    /// <summary>Lays its colours over the framebuffer in use, which has the same size; where they are clear, that stays as it is.</summary>
    /// <param name="places">Elsewhere there is nothing in it.</param>
    public void LayOver(Mosaic places, Area only, bool toWindow = false)
    {
        BeginLaying(toWindow);
        foreach (var place in places.Areas())
        {
            if (!place.Meets(only)) continue;
            Card.Limit(place.Cut(only));
            Card.Gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        }
        Card.Limit(null);
    }

    /// <summary>Has all of that made which the driver needs to stretch a picture over the window and to lay one over it, and does neither.</summary>
    public void GetReadyForWindow()
    {
        DrawTo(0, Width * 2, Height * 2, default(Area));
        BeginLaying(toWindow: true);
        Card.Limit(default(Area));
        Card.Gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        Card.Limit(null);
    }

    private void BeginLaying(bool toWindow)
    {
        var gl = Card.Gl;
        gl.Viewport(0, 0, (uint)Width, (uint)Height);
        BeginCopy(Width, Height, toWindow, laid: true);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        Card.BindEmptyArray();
    }

    /// <param name="toWindow">Its rows count the other way, which the driver does not notice by itself while the program stays the same, with the same values.</param>
    /// <param name="laid">Over what is there already.</param>
    private void BeginCopy(int width, int height, bool toWindow, bool laid)
    {
        var gl = Card.Gl;
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.BindTexture(TextureTarget.Texture2D, color.Id);
        var isSame = (width, height) == (Width, Height);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)(isSame ? TextureMinFilter.Nearest : TextureMinFilter.Linear));
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)(isSame ? TextureMagFilter.Nearest : TextureMagFilter.Linear));
        var program = ShaderProgram.Of("screen copy", (isSame ? 1 : 0) + (toWindow ? 2 : 0) + (laid ? 4 : 0));
        program.Use();
        program.Set("size", new Vector4(1f / width, 1f / height, toWindow ? 1 : 0, 0));
    }

    public void Dispose()
    {
        framebuffer.Dispose();
        color.Dispose();
        depth?.Dispose();
        notes?.Dispose();
    }
}
