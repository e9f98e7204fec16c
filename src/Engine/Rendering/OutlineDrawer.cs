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
    private const int LooksAround = 16;

    /// <summary>In which a line is drawn. Each takes the driver long when it is done for the first time.</summary>
    public const int Steps = 4;

    private static readonly DrawList List = new();
    private static readonly Outline Usual = new();
    private static readonly List<Outline> Left = [];
    private static ShapePicture? mixed, sampled, large;

    /// <summary>Whether there was any outline yet, or one was made ready.</summary>
    public static bool IsUsed => mixed is not null;

    public static void Reset() => (mixed, sampled, large) = (null, null, null);

    /// <summary>All that has lines of one look around it, as it stood when the picture was begun: those are drawn together.</summary>
    public sealed class Shapes
    {
        public readonly DrawList List = new();
        public Outline? Look;
        public Bounds Bounds;
    }

    /// <summary>Gathers what some outlines are around.</summary>
    /// <param name="into">Is used again from picture to picture; what has no look is not drawn.</param>
    public static void Gather(List<Outline> outlines, in CameraView view, int layerMask, List<Shapes> into)
    {
        foreach (var shapes in into) shapes.Look = null;
        Left.Clear();
        Left.AddRange(outlines);
        for (var next = 0; Left.Count > 0; next++)
        {
            if (next == into.Count) into.Add(new());
            var (shapes, look) = (into[next], Left[^1]);
            (shapes.Look, shapes.Bounds) = (look, default);
            shapes.List.Begin(view);
            for (var i = Left.Count - 1; i >= 0; i--)
            {
                var outline = Left[i];
                // A width that is no number is none of its own either, and would never leave the list.
                if (outline != look && (outline.FrontColor, outline.HiddenColor, outline.Width) != (look.FrontColor, look.HiddenColor, look.Width)) continue;
                Left.RemoveAt(i);
                foreach (var renderer in outline.Renderers)
                {
                    if (renderer == null || !renderer.IsActiveAndEnabled || (renderer.Owner.LayerMask & layerMask) == 0 || !view.Sees(renderer.Bounds)) continue;
                    renderer.Collect(shapes.List, view);
                    shapes.Bounds = shapes.Bounds.Union(renderer.Bounds);
                }
            }
            shapes.List.Sort();
        }
    }

    /// <summary>Draws lines around what was gathered; says whether there was any in sight.</summary>
    /// <param name="within">The part of the picture that is drawn anew.</param>
    public static bool Draw(List<Shapes> gathered, in CameraView view, Target target, float scale, Area within)
    {
        var any = false;
        foreach (var shapes in gathered)
        {
            if (shapes.Look == null || shapes.List.Count == 0) continue;
            var look = shapes.Look;
            var line = Area.Of(view, shapes.Bounds, look.Width * scale + 2).Cut(within);
            // For a strip of something large, most of the shape need not be drawn.
            var area = Area.Of(view, shapes.Bounds, look.Width * scale * 2 + 3).Cut(line.Grown((int)MathF.Ceiling(look.Width * scale) + 2));
            if (!line.IsEmpty) Draw(view, target, look, shapes.List, line, area, scale);
            any = true;
        }
        return any;
    }

    /// <summary>Draws a line where nobody sees it, up to one of the steps: the first one would hold up whoever points at something.</summary>
    public static void GetReady(in CameraView view, Target target, Renderer thing, int step)
    {
        List.Begin(view);
        thing.Collect(List, view);
        List.Sort();
        Draw(view, target, Usual, List, default, new(0, 0, 1, 1), 1, step);
        // Left off in the middle, it would limit what is copied in this frame to a pixel.
        Card.Limit(null);
    }

    /// <param name="line">Where the line can lie.</param>
    /// <param name="area">What the line looks at to find the shape: farther out, the picture holds shapes of earlier frames.</param>
    private static void Draw(in CameraView view, Target target, Outline look, DrawList list, Area line, Area area, float scale, int steps = Steps)
    {
        var gl = Card.Gl;
        Area? only = line.IsEmpty ? null : area;
        var shape = ShapePicture.For(target, 1, ref mixed);
        ItemDrawer.Send(list);
        if (target.Samples > 1)
        {
            ShapePicture.For(target, target.Samples, ref sampled).Use();
            if (steps == 1) return;
            DrawShape(list, view, area, only, target.Samples);
            DrawSeen(list, view, only, target.Samples);
            if (steps == 2) return;
            gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, sampled!.Framebuffer);
            gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, shape.Framebuffer);
            var (right, top) = (area.X + area.Width, area.Y + area.Height);
            gl.BlitFramebuffer(area.X, area.Y, right, top, area.X, area.Y, right, top, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        }
        else
        {
            // A processor draws many small triangles three times as fast in a picture of twice the size as with samples.
            ShapePicture.Fit(ref large, target.Width * 2, target.Height * 2, 1, both: false);
            if (steps == 1) return;
            large.Use();
            gl.Viewport(view.X * 2, view.Y * 2, (uint)view.Width * 2, (uint)view.Height * 2);
            DrawShape(list, view, new(area.X * 2, area.Y * 2, area.Width * 2, area.Height * 2), only, samples: 1);
            if (steps == 2) return;
            shape.Use();
            gl.Viewport(view.X, view.Y, (uint)view.Width, (uint)view.Height);
            large.Bind();
            var copy = ShaderProgram.Of("screen copy", way: -1);
            copy.Use();
            copy.Set("size", new Vector4(1f / target.Width, 1f / target.Height, 0, 0));
            ShaderProgram.Fill(area);
            Card.Limit(area);
            gl.ColorMask(false, true, false, false);
            DrawSeen(list, view, only, samples: 1);
            gl.ColorMask(true, true, true, true);
        }

        if (steps == 3) return;
        target.Use();
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha);
        shape.Bind();
        var program = ShaderProgram.Of("screen outline", way: target.Samples);
        program.Use();
        program.Set("front", Outline.Shown(look.FrontColor));
        program.Set("hidden", Outline.Shown(look.HiddenColor));
        program.Set("size", new Vector4(1f / target.Width, 1f / target.Height, look.Width * scale, LooksAround));
        Card.BindEmptyArray();
        Card.Limit(line);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        Card.Limit(null);
    }

    private static void DrawShape(DrawList list, in CameraView view, Area place, Area? only, int samples)
    {
        var gl = Card.Gl;
        Card.Limit(place);
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit);
        gl.Disable(EnableCap.Blend);
        gl.DepthMask(false);
        gl.DepthFunc(DepthFunction.Always);
        ItemDrawer.Draw(list, 0, list.Count, ShaderFeatures.Flat, way: 1 + samples, new(1, 0, 0, 1), view, only, asSeen: true);
        gl.DepthFunc(DepthFunction.Lequal);
    }

    private static void DrawSeen(DrawList list, in CameraView view, Area? only, int samples)
    {
        var gl = Card.Gl;
        gl.DepthMask(false);
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(-1, -4);
        ItemDrawer.Draw(list, 0, list.Count, ShaderFeatures.Flat, way: -1 - samples, new(1, 1, 0, 1), view, only, asSeen: true);
        gl.Disable(EnableCap.PolygonOffsetFill);
    }
}
