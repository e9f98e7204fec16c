using System.Numerics;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// Draws outlines: the shape goes into a picture of its own that tells where it is and where it can be seen; a line is
/// then laid around that. Only the part of the screen that holds the shape is touched. The line is smooth even where the
/// scene is not: where the shape is needs none of the scene's depths, and is always sampled.
/// </summary>
internal static class OutlineDrawer
{
    private const int SamplesOfShape = 4;

    private static readonly DrawList List = new();
    private static readonly Outline Usual = new();
    private static readonly List<Outline> Left = [];
    private static CardObject? picture, framebuffer, samples, sampled;
    private static (int Width, int Height, uint Depth) made;

    public static void Reset()
    {
        (picture, framebuffer, samples, sampled) = (null, null, null, null);
        made = default;
    }

    /// <summary>Draws all outlines; says whether there were any in sight.</summary>
    /// <param name="within">The part of the picture that is drawn anew.</param>
    public static bool Draw(in CameraView view, Target target, int layerMask, float scale, Area within)
    {
        Left.Clear();
        Left.AddRange(Outline.Drawn);
        var any = false;
        // Outlines of one look are drawn together.
        while (Left.Count > 0)
        {
            var look = Left[^1];
            var bounds = default(Bounds);
            List.Begin(view);
            for (var i = Left.Count - 1; i >= 0; i--)
            {
                var outline = Left[i];
                if ((outline.FrontColor, outline.HiddenColor, outline.Width) != (look.FrontColor, look.HiddenColor, look.Width)) continue;
                Left.RemoveAt(i);
                foreach (var renderer in outline.Renderers)
                {
                    if (renderer == null || !renderer.IsActiveAndEnabled || (renderer.Owner.LayerMask & layerMask) == 0 || !view.Sees(renderer.Bounds)) continue;
                    renderer.Collect(List, view);
                    bounds = bounds.Union(renderer.Bounds);
                }
            }
            if (List.Count == 0) continue;
            var line = Area.Of(view, bounds, look.Width * scale + 2).Cut(within);
            // For a strip of something large, most of the shape need not be drawn.
            var area = Area.Of(view, bounds, look.Width * scale * 2 + 3).Cut(line.Grown((int)MathF.Ceiling(look.Width * scale) + 2));
            if (!line.IsEmpty) Draw(view, target, look, line, area, scale);
            any = true;
        }
        return any;
    }

    /// <summary>Draws a line where nobody sees it: the first one would hold up whoever points at something.</summary>
    public static void GetReady(in CameraView view, Target target, Renderer thing)
    {
        List.Begin(view);
        thing.Collect(List, view);
        Draw(view, target, Usual, default, default, 1);
    }

    /// <param name="line">Where the line can lie.</param>
    /// <param name="area">What the line looks at to find the shape: farther out, the picture holds shapes of earlier frames.</param>
    private static void Draw(in CameraView view, Target target, Outline look, Area line, Area area, float scale)
    {
        var gl = Card.Gl;
        Prepare(target);
        Area? only = area.IsEmpty ? null : area;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, sampled!.Id);
        Card.Limit(area);
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit);
        List.Sort();
        ItemDrawer.Send(List);
        gl.Disable(EnableCap.Blend);
        gl.DepthMask(false);
        gl.DepthFunc(DepthFunction.Always);
        ItemDrawer.Draw(List, 0, List.Count, ShaderFeatures.Flat, new(1, 0, 0, 1), view, only);
        if (target.Samples == 1)
        {
            Mix();
            gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer!.Id);
            gl.ColorMask(false, true, false, false);
        }
        gl.DepthMask(false);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(-1, -4);
        ItemDrawer.Draw(List, 0, List.Count, ShaderFeatures.Flat, new(1, 1, 0, 1), view, only);
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.ColorMask(true, true, true, true);
        if (target.Samples > 1) Mix();

        target.Use();
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha);
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.BindTexture(TextureTarget.Texture2D, picture!.Id);
        var program = ShaderProgram.Of("screen outline");
        program.Use();
        program.Set("front", Outline.Shown(look.FrontColor));
        program.Set("hidden", Outline.Shown(look.HiddenColor));
        program.Set("size", new Vector4(1f / target.Width, 1f / target.Height, look.Width * scale, 0));
        Card.BindEmptyArray();
        Card.Limit(line);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        Card.Limit(null);

        void Mix()
        {
            gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, sampled!.Id);
            gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, framebuffer!.Id);
            var (right, top) = (area.X + area.Width, area.Y + area.Height);
            gl.BlitFramebuffer(area.X, area.Y, right, top, area.X, area.Y, right, top, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        }
    }

    /// <summary>Makes the picture of the shape, which shares the depths of the scene.</summary>
    private static unsafe void Prepare(Target target)
    {
        if (framebuffer is { IsCurrent: true } && made == (target.Width, target.Height, target.DepthBuffer)) return;
        made = (target.Width, target.Height, target.DepthBuffer);
        picture?.Dispose();
        framebuffer?.Dispose();
        samples?.Dispose();
        sampled?.Dispose();
        var gl = Card.Gl;
        picture = Card.Create(CardObjectKind.Texture);
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.BindTexture(TextureTarget.Texture2D, picture.Id);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.RG8, (uint)target.Width, (uint)target.Height, 0, PixelFormat.RG, PixelType.UnsignedByte, null);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Linear);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToEdge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToEdge);
        framebuffer = Card.Create(CardObjectKind.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer.Id);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, picture.Id, 0);
        if (target.Samples == 1) ShareDepths();
        samples = Card.Create(CardObjectKind.Renderbuffer);
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, samples.Id);
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)(target.Samples > 1 ? target.Samples : SamplesOfShape), InternalFormat.RG8, (uint)target.Width, (uint)target.Height);
        sampled = Card.Create(CardObjectKind.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, sampled.Id);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, RenderbufferTarget.Renderbuffer, samples.Id);
        if (target.Samples > 1) ShareDepths();

        void ShareDepths() => gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment, RenderbufferTarget.Renderbuffer, target.DepthBuffer);
    }
}
