using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// A picture laid into a rectangle. Rectangles are (left, bottom, right, top) in the units of the batch, y up.
/// </summary>
public struct Quad(Texture texture, Vector4 area)
{
    public Texture Texture = texture;
    public Vector4 Area = area;

    /// <summary>The part of the picture that is shown, as (left, top, right, bottom) from 0 to 1.</summary>
    public Vector4 Source = new(0, 0, 1, 1);

    /// <summary>Multiplied into the picture; its alpha fades the quad.</summary>
    public Color Tint = Color.White;

    /// <summary>Only what lies in this rectangle is shown; all of it when left alone.</summary>
    public Vector4 Mask = area;

    /// <summary>How round the mask's corners are.</summary>
    public float MaskRadius;

    /// <summary>A turn or a shear within the batch, done before the batch's own place.</summary>
    public Matrix3x2 Turn = Matrix3x2.Identity;
}

/// <summary>
/// Pictures of the interface that are drawn together, one over the other in their order: over the finished scene, or in
/// the world. Fill it when something changes; it is shown in every frame until <see cref="Hide"/> is called.
/// </summary>
public sealed partial class QuadBatch
{
    private static readonly List<QuadBatch> Shown = [];
    private static readonly QuadBatch Behind = new();

    private readonly List<Quad> quads = [];

    /// <summary>From the units of its quads to pixels of the screen (origin lower left), or to places in the world.</summary>
    public Matrix4x4 Place { get; set; } = Matrix4x4.Identity;

    /// <summary>Stands among the things of the scene, which can hide it; otherwise it lies over them all.</summary>
    public bool InWorld { get; set; }

    /// <summary>In the world: nothing hides it, however near.</summary>
    public bool AlwaysInFront { get; set; }

    /// <summary>In the world: the layer by which cameras choose what they show.</summary>
    public int Layer { get; set; } = Layers.UI;

    /// <summary>Batches with higher numbers lie in front; in the world, and when equal, nearer ones do.</summary>
    public int Order { get; set; }
    public string SortingLayer { get; set; } = "Default";

    /// <summary>
    /// In the world: the box of the whole canvas that it belongs to, and its place there. All pieces of a canvas are as far
    /// away as the canvas, and lie over one another by their places from whatever side they are seen.
    /// </summary>
    public (Bounds Canvas, int Place)? Row { get; set; }

    /// <summary>Fades the whole batch.</summary>
    public float Alpha { get; set; } = 1;

    /// <summary>Over the scene: what it fades with as one picture, and how much is seen of that. Neighbours that name the same do not show through one another.</summary>
    public (object Whole, float Alpha)? Fade { get; set; }

    /// <summary>The shader that draws it.</summary>
    internal string Program { get; set; } = "quad";

    public void Clear() => quads.Clear();

    public void Add(in Quad quad) => quads.Add(quad);

    public void Show()
    {
        if (!Shown.Contains(this)) Shown.Add(this);
    }

    public void Hide() => Shown.Remove(this);

    internal bool IsShown => Shown.Contains(this);

    internal static void Reset()
    {
        Shown.Clear();
        Seen.Clear();
        Behind.Clear();
        Backdrop.Reset();
    }

    /// <summary>Changes with everything that it shows.</summary>
    internal int Hash()
    {
        var hash = new HashCode();
        hash.Add(Look());
        foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads)) hash.Add(quad.Texture.Version);
        return hash.ToHashCode();
    }

    /// <summary>The same, whatever its pictures hold.</summary>
    private int Look()
    {
        var look = new HashCode();
        look.Add((Place, Alpha, Fade?.Alpha, quads.Count));
        foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads))
        {
            look.Add((quad.Area, quad.Source, quad.Tint, quad.Mask, quad.MaskRadius, quad.Turn));
            look.Add(quad.Texture);
        }
        return look.ToHashCode();
    }

    internal static bool AnyOverlay
    {
        get
        {
            foreach (var batch in Shown) if (batch is { InWorld: false, Alpha: > 0 }) return true;
            return false;
        }
    }

    /// <summary>Whether some lie over the scene that look at it, and at one another, while they are drawn.</summary>
    internal static bool AnyFades
    {
        get
        {
            foreach (var batch in Shown) if (batch is { InWorld: false, Alpha: > 0, Fade: not null }) return true;
            return false;
        }
    }

    /// <summary>Adds where something lies over the scene, below all that fades.</summary>
    internal static void AddPlaces(Mosaic places)
    {
        foreach (var batch in Shown)
            if (batch is { InWorld: false, Alpha: > 0, rested: true })
                foreach (ref readonly var quad in CollectionsMarshal.AsSpan(batch.quads)) places.Add(batch.OnScreen(quad.Area, quad.Turn));
    }

    internal static int HashOfOverlays()
    {
        var hash = new HashCode();
        foreach (var batch in Shown) if (!batch.InWorld) hash.Add((batch.Order, batch.Hash()));
        return hash.ToHashCode();
    }

    /// <summary>Brings a picture to the card that is not there yet.</summary>
    /// <returns>Whether there was one.</returns>
    internal bool BringNext()
    {
        foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads))
        {
            if (quad.Texture.IsThere) continue;
            quad.Texture.Arrive();
            return true;
        }
        return false;
    }

    /// <summary>The world-aligned box around all quads.</summary>
    internal Bounds Bounds
    {
        get
        {
            var box = default(Bounds);
            foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads))
                box = box.Union(new Bounds(new(quad.Area.X, quad.Area.Y, 0), new(quad.Area.Z, quad.Area.W, 0)).Transformed(new Matrix4x4(quad.Turn)));
            return box.Transformed(Place);
        }
    }

    /// <param name="inPicture">What floats before the learner is for his eyes, and may stand in the way of a camera that takes a picture of the scene.</param>
    internal static void Collect(DrawList list, in CameraView view, in CameraView other, int layerMask, bool inPicture)
    {
        foreach (var batch in Shown)
            if (batch.InWorld && !(inPicture && batch.AlwaysInFront) && (layerMask & 1 << batch.Layer) != 0 && batch.Alpha > 0 && (view.Sees(batch.Bounds) || other.Sees(batch.Bounds))) list.Add(batch);
    }

    /// <summary>Few and nearly always in order already; equal numbers keep the order in which they were shown.</summary>
    private static void Arrange()
    {
        for (var i = 1; i < Shown.Count; i++)
            for (var j = i; j > 0 && Shown[j].Order < Shown[j - 1].Order; j--) (Shown[j], Shown[j - 1]) = (Shown[j - 1], Shown[j]);
    }

    /// <summary>Draws what lies over the scene.</summary>
    /// <param name="only">The part that is wanted.</param>
    /// <param name="rests">Only what lies below all that fades, or only the others.</param>
    internal static void DrawOverlays(int width, int height, Area? only, bool? rests = null)
    {
        Arrange();
        var first = FillGround(only ?? new(0, 0, width, height), rests);
        Card.Limit(only);
        var toClip = ToClip(width, height);
        Card.Gl.Disable(EnableCap.DepthTest);
        for (int i = first, end; i < Shown.Count; i = end)
        {
            end = i + 1;
            if (Shown[i].InWorld || rests is { } wanted && Shown[i].rested != wanted) continue;
            var fade = Shown[i].Fade;
            while (fade is not null && end < Shown.Count && !Shown[end].InWorld && ReferenceEquals(Shown[end].Fade?.Whole, fade.Value.Whole)) end++;
            if (end == i + 1) Shown[i].Draw(toClip, fade?.Alpha ?? 1, only: only);
            else DrawFading(CollectionsMarshal.AsSpan(Shown)[i..end], fade!.Value.Alpha, toClip, width, height, only);
        }
        Card.Limit(null);
    }

    /// <summary>Where a page of one colour hides all that lies below it, only its colour is laid there.</summary>
    /// <returns>The first one above it; the very first where there is no such page.</returns>
    private static int FillGround(Area part, bool? rests)
    {
        for (var i = Shown.Count - 1; i >= 0; i--)
        {
            if (Shown[i] is not { InWorld: false, Alpha: 1, Fade: null, quads: [var quad] } batch || rests is { } wanted && batch.rested != wanted) continue;
            if (quad.Texture != Texture.White || quad.Tint.A < 1 || quad.Mask != quad.Area || quad.MaskRadius > 0 || !quad.Turn.IsIdentity) continue;
            var low = Vector3.Transform(new Vector3(quad.Area.X, quad.Area.Y, 0), batch.Place);
            var high = Vector3.Transform(new Vector3(quad.Area.Z, quad.Area.W, 0), batch.Place);
            if (batch.Place.M12 != 0 || low.X > part.X || low.Y > part.Y || high.X < part.X + part.Width || high.Y < part.Y + part.Height) continue;
            Card.Limit(part);
            Card.Gl.ClearColor(quad.Tint.R, quad.Tint.G, quad.Tint.B, 1);
            Card.Gl.Clear(ClearBufferMask.ColorBufferBit);
            return i + 1;
        }
        return 0;
    }

    /// <summary>From pixels of a picture to the card's own measure.</summary>
    internal static Matrix4x4 ToClip(int width, int height) => Matrix4x4.CreateScale(2f / width, 2f / height, 0) * Matrix4x4.CreateTranslation(-1, -1, 0);

    /// <summary>Draws them as if nothing faded, and then what lay behind them over it, the weaker the more is to be seen.</summary>
    private static void DrawFading(ReadOnlySpan<QuadBatch> batches, float alpha, in Matrix4x4 toClip, int width, int height, Area? only)
    {
        var area = default(Bounds);
        foreach (var batch in batches) area = area.Union(batch.Bounds);
        var behind = Backdrop.Keep(area, width, height);
        foreach (var batch in batches) batch.Draw(toClip, only: only);
        if (behind is not { } quad) return;
        quad.Tint = new(1, 1, 1, 1 - alpha);
        Behind.Clear();
        Behind.Add(quad);
        Behind.Draw(toClip);
    }

    /// <param name="way">As for the surfaces between which they stand; 0 before the scene.</param>
    /// <param name="only">Over the scene: where it is drawn at all. A page has many parts, and the driver takes its time for each.</param>
    internal void Draw(in Matrix4x4 toClip, float seen = 1, int way = 0, Area? only = null)
    {
        if (Alpha <= 0 || quads.Count == 0) return;
        var gl = Card.Gl;
        Card.BindEmptyArray();
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        gl.Disable(EnableCap.CullFace);
        gl.DepthMask(false);
        ShaderProgram? program = null;
        foreach (ref readonly var quad in CollectionsMarshal.AsSpan(quads))
        {
            if (quad.Tint.A <= 0 || only is { } part && !OnScreen(quad.Area, quad.Turn).Meets(part)) continue;
            var wanted = ShaderProgram.Of(Program, HashCode.Combine(way, quad.Texture.Kind));
            if (wanted != program) (program = wanted).Use();
            var turn = quad.Turn;
            var place = Place;
            if (!turn.IsIdentity)
                place = new Matrix4x4(turn.M11, turn.M12, 0, 0, turn.M21, turn.M22, 0, 0, 0, 0, 1, 0, turn.M31, turn.M32, 0, 1) * place;
            program.Set("toClip", place * toClip);
            program.Set("area", quad.Area);
            program.Set("source", quad.Source);
            program.Set("mask", quad.Mask);
            program.Set("tint", new Vector4(quad.Tint.R, quad.Tint.G, quad.Tint.B, quad.Tint.A * Alpha * seen));
            program.Set("look", new Vector4(quad.MaskRadius, quad.Texture.Premultiplied ? 1 : 0, quad.Mask == quad.Area && quad.MaskRadius == 0 ? 0 : 1, 0));
            quad.Texture.Bind(0);
            gl.DrawArrays(PrimitiveType.TriangleStrip, 0, 4);
        }
    }
}
