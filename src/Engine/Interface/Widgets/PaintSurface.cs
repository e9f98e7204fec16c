using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>
/// A transparent sheet as large as its element, to be drawn on with the pointer. Strokes can be taken back one by one: each
/// keeps only the rectangle that it changed.
/// </summary>
public sealed class PaintSurface : Graphic, IPointerDownHandler, IPointerUpHandler, IDragHandler
{
    /// <summary>Older strokes stay for good.</summary>
    private const int MostSteps = 50;

    private readonly List<Change> done = [], undone = [];
    private readonly SKPaint brush = new() { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeCap = SKStrokeCap.Round, StrokeJoin = SKStrokeJoin.Round };
    private SKPathBuilder stroke = new();
    private SKPoint last;

    /// <summary>What is seen, and how it was before the present stroke.</summary>
    private SKBitmap? shown, kept;
    private Texture? texture;
    private SKRectI changed;
    private bool drawing;

    /// <summary>A changed rectangle, as it is in the other state.</summary>
    private sealed record Change(SKRectI Area, byte[] Pixels);

    /// <summary>With its alpha: a stroke covers what lies below it evenly, however often it crosses itself.</summary>
    [Authored] public Color Color { get; set; } = Color.White;

    /// <summary>The width of a stroke, in units of the interface.</summary>
    [Authored] public float BrushSize { get; set; } = 8;

    /// <summary>From 0, a brush that fades to its edge, to 1.</summary>
    [Authored] public float Hardness { get; set; } = 1;

    /// <summary>Takes away in place of drawing.</summary>
    [Authored] public bool Erases { get; set; }

    /// <summary>Whether a pointer draws now.</summary>
    [Authored] public bool Draws { get; set; } = true;

    /// <summary>Whether something can be taken back, or done again, has changed.</summary>
    public SceneEvent onHistoryChanged = new();

    public bool CanUndo => done.Count > 0;
    public bool CanRedo => undone.Count > 0;

    public bool DragsAtOnce => true;

    protected internal override Texture? Live => Card.IsOpen ? texture : null;

    private Rect Area => (Rect)Owner.Driver!;

    /// <summary>Begins a new sheet.</summary>
    public void Clear()
    {
        drawing = false;
        done.Clear();
        undone.Clear();
        if (shown is not null)
        {
            shown.Erase(SKColor.Empty);
            kept!.Erase(SKColor.Empty);
            Send(new(0, 0, shown.Width, shown.Height));
        }
        onHistoryChanged.Invoke();
    }

    public void Undo() => Exchange(done, undone);

    public void Redo() => Exchange(undone, done);

    /// <summary>Ends the present stroke where it is.</summary>
    public void FinishStroke()
    {
        if (!drawing) return;
        drawing = false;
        if (!changed.IsEmpty)
        {
            undone.Clear();
            done.Add(new(changed, Copy(kept!, changed)));
            if (done.Count > MostSteps) done.RemoveAt(0);
            Put(kept!, changed, Copy(shown!, changed));
        }
        onHistoryChanged.Invoke();
    }

    public void OnPointerDown(PointerEvent pointer)
    {
        if (!Draws || pointer.Button != PointerEvent.Left) return;
        Prepare();
        (drawing, changed, stroke, last) = (true, SKRectI.Empty, new(), Point(pointer.PressedIn(Area)));
        stroke.MoveTo(last.X, last.Y);
        stroke.LineTo(last.X + 0.01f, last.Y); // a mere click leaves a dot
        Draw(last, last);
    }

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer)
    {
        if (!drawing) return;
        var (from, to) = (last, Point(pointer.In(Area)));
        stroke.LineTo(to.X, to.Y);
        Draw(from, last = to);
    }

    public void OnDragEnd(PointerEvent pointer) => FinishStroke();

    public void OnPointerUp(PointerEvent pointer) => FinishStroke();

    protected internal override void OnDestroy()
    {
        texture?.Dispose();
        shown?.Dispose();
        kept?.Dispose();
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        // Without a graphics card nothing else shows it.
        if (shown is not null && !Card.IsOpen) canvas.DrawBitmap(shown, SKRect.Create(width, height), SKSamplingOptions.Default);
    }

    /// <summary>As large as the element is now. What was drawn on a sheet of another size cannot stay where it was meant.</summary>
    private void Prepare()
    {
        var (width, height) = (Math.Max(1, (int)Area.Size.X), Math.Max(1, (int)Area.Size.Y));
        if (shown is not null && (shown.Width, shown.Height) == (width, height)) return;
        texture?.Dispose();
        shown?.Dispose();
        kept?.Dispose();
        var form = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        (shown, kept, texture) = (new(form), new(form), new(width, height) { Name = "Sheet", Premultiplied = true, Smaller = false });
        // From now on the card shows it, in place of a sheet.
        Rect.StructureVersion++;
        Clear();
    }

    /// <summary>Draws the whole stroke anew, but only where it has grown: so no part of it is drawn twice over itself.</summary>
    private void Draw(SKPoint from, SKPoint to)
    {
        var (soft, reach) = ((1 - Math.Clamp(Hardness, 0, 1)) * BrushSize / 4, BrushSize);
        var area = SKRectI.Ceiling(new(MathF.Min(from.X, to.X) - reach, MathF.Min(from.Y, to.Y) - reach, MathF.Max(from.X, to.X) + reach, MathF.Max(from.Y, to.Y) + reach));
        if (!area.IntersectsWith(new(0, 0, shown!.Width, shown.Height))) return;
        area.Intersect(new(0, 0, shown.Width, shown.Height));
        brush.StrokeWidth = MathF.Max(1, BrushSize - 2 * soft);
        brush.Color = Erases ? SKColors.Black.WithAlpha((byte)(Color.A * 255)) : new((byte)(Color.R * 255), (byte)(Color.G * 255), (byte)(Color.B * 255), (byte)(Color.A * 255));
        brush.BlendMode = Erases ? SKBlendMode.DstOut : SKBlendMode.SrcOver;
        using (var blur = soft > 0.2f ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, soft) : null)
        using (var canvas = new SKCanvas(shown))
        {
            brush.MaskFilter = blur;
            canvas.ClipRect(area);
            canvas.Clear();
            canvas.DrawBitmap(kept, 0, 0, SKSamplingOptions.Default);
            using var path = stroke.Snapshot();
            canvas.DrawPath(path, brush);
            brush.MaskFilter = null;
        }
        changed = changed.IsEmpty ? area : SKRectI.Union(changed, area);
        Send(area);
    }

    private void Exchange(List<Change> from, List<Change> to)
    {
        FinishStroke();
        if (from.Count == 0) return;
        var (area, pixels) = from[^1];
        from.RemoveAt(from.Count - 1);
        to.Add(new(area, Copy(shown!, area)));
        Put(shown!, area, pixels);
        Put(kept!, area, pixels);
        Send(area);
        onHistoryChanged.Invoke();
    }

    private void Send(SKRectI area)
    {
        texture!.Update(area.Left, area.Top, area.Width, area.Height, shown!.GetAddress(area.Left, area.Top), shown.RowBytes);
        if (!Card.IsOpen) Repaint();
    }

    private SKPoint Point(Vector2 at) => new(at.X - Area.LocalMin.X, Area.LocalMax.Y - at.Y);

    private static byte[] Copy(SKBitmap from, SKRectI area)
    {
        var pixels = new byte[area.Width * area.Height * 4];
        for (var row = 0; row < area.Height; row++) Marshal.Copy(from.GetAddress(area.Left, area.Top + row), pixels, row * area.Width * 4, area.Width * 4);
        return pixels;
    }

    private static void Put(SKBitmap into, SKRectI area, byte[] pixels)
    {
        for (var row = 0; row < area.Height; row++) Marshal.Copy(pixels, row * area.Width * 4, into.GetAddress(area.Left, area.Top + row), area.Width * 4);
    }
}
