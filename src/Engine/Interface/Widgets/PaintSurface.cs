using System.Numerics;
using System.Runtime.InteropServices;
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

    /// <summary>Where something was drawn, perhaps taken back since.</summary>
    private SKRectI inked;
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

    /// <summary>What no stroke may begin on, though the sheet lies over it.</summary>
    public Func<SceneObject, bool>? Spares { get; set; }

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
        inked = SKRectI.Empty;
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

    /// <summary>A drawing that was put aside: the part of a sheet that has something.</summary>
    public sealed class Drawing
    {
        internal (int Width, int Height) Sheet { get; init; }
        internal SKRectI Area { get; init; }
        internal byte[] Pixels { get; init; } = [];
    }

    /// <summary>Begins a new sheet, and keeps what is on this one; none if nothing is.</summary>
    public Drawing? PutAside()
    {
        FinishStroke();
        var drawing = shown is null || inked.IsEmpty ? null : new Drawing { Sheet = (shown.Width, shown.Height), Area = inked, Pixels = Copy(shown, inked) };
        Clear();
        return drawing;
    }

    /// <summary>Shows a drawing again. Its strokes stay: they cannot be taken back one by one any more.</summary>
    public void Take(Drawing drawing)
    {
        Make(drawing.Sheet.Width, drawing.Sheet.Height);
        Clear();
        inked = drawing.Area;
        Put(shown!, inked, drawing.Pixels);
        Put(kept!, inked, drawing.Pixels);
        Send(inked);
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
            inked = inked.IsEmpty ? changed : SKRectI.Union(inked, changed);
            done.Add(new(changed, Copy(kept!, changed)));
            if (done.Count > MostSteps) done.RemoveAt(0);
            Put(kept!, changed, Copy(shown!, changed));
        }
        onHistoryChanged.Invoke();
    }

    public void OnPointerDown(PointerEvent pointer)
    {
        if (!Draws || pointer.Button != PointerEvent.Left) return;
        if (Spares is { } spares && HitTest.Topmost(Pointers.Get(pointer.PointerId), Owner.GetAbove<Canvas>()) is { } below && spares(below.Graphic.Owner)) return;
        Prepare();
        (drawing, changed, stroke, last) = (true, SKRectI.Empty, new(), Point(pointer.PressedIn(Area)));
        stroke.MoveTo(last.X, last.Y);
        stroke.LineTo(last.X + 0.01f, last.Y); // a mere click leaves a dot
        Draw(SKRect.Create(last.X, last.Y, 0, 0));
    }

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer)
    {
        if (!drawing) return;
        var grown = SKRect.Create(last.X, last.Y, 0, 0);
        foreach (var place in pointer.WayIn(Area))
        {
            last = Point(place);
            stroke.LineTo(last.X, last.Y);
            grown = new(MathF.Min(grown.Left, last.X), MathF.Min(grown.Top, last.Y), MathF.Max(grown.Right, last.X), MathF.Max(grown.Bottom, last.Y));
        }
        Draw(grown);
        // What is drawn below the pen's own tools would come to light when these go.
        if (pointer.Target != null && pointer.Target != Owner) FinishStroke();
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
        if (shown is not null && !Card.IsOpen) canvas.DrawBitmap(shown, PlaceOf(shown, width, height), new SKSamplingOptions(SKFilterMode.Linear));
    }

    /// <summary>Until the next stroke it stays as fine as it was drawn, however often the element changes its size.</summary>
    protected internal override void ShapeLive(ref Quad quad)
    {
        var place = PlaceOf(shown!, quad.Area.Z - quad.Area.X, quad.Area.W - quad.Area.Y);
        quad.Area = new(quad.Area.X + place.Left, quad.Area.W - place.Bottom, quad.Area.X + place.Right, quad.Area.W - place.Top);
    }

    /// <summary>As large as the element is now.</summary>
    private void Prepare()
    {
        var (width, height) = (Math.Max(1, (int)Area.Size.X), Math.Max(1, (int)Area.Size.Y));
        if (shown is not null && (shown.Width, shown.Height) == (width, height)) return;
        var before = kept;
        kept = null;
        Make(width, height);
        if (before is null)
        {
            Clear();
            return;
        }
        var (all, place) = (new SKRectI(0, 0, width, height), PlaceOf(before, width, height));
        var rest = Moved(new(inked, Copy(before, inked)), place, all);
        inked = rest?.Area ?? SKRectI.Empty;
        if (rest is not null)
        {
            Put(kept!, inked, rest.Pixels);
            Put(shown!, inked, rest.Pixels);
        }
        foreach (var steps in new[] { done, undone })
        {
            var moved = steps.Select(step => Moved(step, place, all)).OfType<Change>().ToList();
            steps.Clear();
            steps.AddRange(moved);
        }
        before.Dispose();
        Send(all);
    }

    /// <summary>An empty sheet of a size.</summary>
    private void Make(int width, int height)
    {
        texture?.Dispose();
        shown?.Dispose();
        kept?.Dispose();
        var form = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        (shown, kept, texture) = (new(form), new(form), new(width, height) { Name = "Sheet", Premultiplied = true, Smaller = false });
        // From now on the card shows it, in place of a sheet.
        Rect.StructureVersion++;
    }

    /// <summary>Where a drawing lies on a sheet of another size: the picture below it keeps its middle and, in units of the interface, its size.</summary>
    private static SKRectI PlaceOf(SKBitmap drawing, float width, float height) =>
        SKRectI.Create((int)MathF.Round((width - drawing.Width) / 2), (int)MathF.Round((height - drawing.Height) / 2), drawing.Width, drawing.Height);

    /// <summary>What is left of a change on a sheet that the drawing was laid on, if anything.</summary>
    private static Change? Moved(Change change, SKRectI place, SKRectI all)
    {
        var area = change.Area;
        area.Offset(place.Left, place.Top);
        if (!area.IntersectsWith(all)) return null;
        var left = SKRectI.Intersect(area, all);
        var pixels = new byte[left.Width * left.Height * 4];
        for (var row = 0; row < left.Height; row++) Array.Copy(change.Pixels, ((row + left.Top - area.Top) * area.Width + left.Left - area.Left) * 4, pixels, row * left.Width * 4, left.Width * 4);
        return new(left, pixels);
    }

    /// <summary>Draws the whole stroke anew, but only where it has grown: so no part of it is drawn twice over itself.</summary>
    private void Draw(SKRect grown)
    {
        var (soft, reach) = ((1 - Math.Clamp(Hardness, 0, 1)) * BrushSize / 4, BrushSize);
        var area = SKRectI.Ceiling(SKRect.Inflate(grown, reach, reach));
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
