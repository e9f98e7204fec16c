using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>A picture that neighbouring graphics of one layer are drawn into, kept until something in it changes.</summary>
internal sealed class Sheet(Layer layer) : IDisposable
{
    /// <summary>What lies in the scene has a pixel for each of its units, and a lesson may give it any size. It takes eight bytes a pixel, and time.</summary>
    private const int MostInScene = 32_000_000;

    private readonly List<SKRectI> damage = [];
    private List<Graphic> graphics = [], before = [];
    private List<SKRect> areas = [], areasBefore = [];
    private SKSurface? surface;
    private SKRectI region;
    private readonly List<(SKRect Before, SKRect Now)> moves = [];
    private bool anyStood, wholeUpload, cutToScreen;

    /// <summary>How many rows of a new picture are there, while it comes over several frames.</summary>
    private int? come;

    public bool IsComing => come is not null;
    private (System.Numerics.Vector2, System.Numerics.Vector2)? drawnCut;

    public Layer Layer { get; } = layer;

    /// <summary>Shows the texture on the graphics card.</summary>
    public QuadBatch Batch { get; } = new();
    public Texture? Texture { get; private set; }

    /// <summary>Pixels a unit.</summary>
    public float Density { get; private set; }

    /// <summary>What the texture covers, in pixels from the layer's origin, y downwards.</summary>
    public SKRectI Region => region;

    /// <summary>Where there is something on it, in the same pixels: of a page with a few icons that is far less than all of it.</summary>
    public List<Area> Parts { get; } = [];

    public IReadOnlyList<Graphic> Graphics => graphics;

    /// <summary>Some of it was seen on another sheet until now.</summary>
    public bool TakesOver { get; private set; }

    /// <summary>Begins to collect what the sheet holds now.</summary>
    public void Begin(float density)
    {
        (graphics, before) = (before, graphics);
        graphics.Clear();
        (areas, areasBefore) = (areasBefore, areas);
        areas.Clear();
        if (density != Density)
        {
            Density = density;
            foreach (var graphic in before) graphic.Place.Stale = true;
            Drop();
        }
        anyStood = TakesOver = false;
    }

    /// <summary>Adds a graphic and notes what it covers and covered before.</summary>
    public void Add(Graphic graphic, in Matrix3x2 matrix, Rect rect)
    {
        var place = graphic.Place;
        var area = AreaOf(graphic, matrix, rect);
        var isNew = place.Sheet != this;
        TakesOver |= isNew && place.Sheet is { Batch.IsShown: true };
        var moved = isNew || place.Matrix != matrix || place.Size != rect.Size || place.Min != rect.LocalMin;
        if (isNew || moved && place.Size != rect.Size)
        {
            if (!isNew) Damage(place.Area);
            Damage(area);
        }
        else if (moved) moves.Add((place.Area, area));
        else
        {
            anyStood = true;
            // A shadow or the ring of the focus went, and with it the room that it took.
            if (place.Area != area) Damage(place.Area);
        }
        (place.Sheet, place.Index, place.Matrix, place.Size, place.Min, place.Area) = (this, graphics.Count, matrix, rect.Size, rect.LocalMin, area);
        graphics.Add(graphic);
        areas.Add(area);
    }

    /// <summary>Closes the list: what is gone leaves a hole, what moved as one is moved as pixels.</summary>
    public void End()
    {
        var order = -1;
        for (var i = 0; i < before.Count; i++)
        {
            var graphic = before[i];
            if (graphic.Place.Sheet == this && graphic.Place.Index < graphics.Count && ReferenceEquals(graphics[graphic.Place.Index], graphic))
            {
                // Whoever changed places with a neighbour is drawn again.
                if (graphic.Place.Index < order) Damage(graphic.Place.Area);
                order = Math.Max(order, graphic.Place.Index);
                continue;
            }
            Damage(areasBefore[i]);
            if (graphic.Place.Sheet == this) graphic.Place.Sheet = null;
        }
        before.Clear();
        Move();
    }

    /// <summary>What moved is drawn again, unless everything moved by the same whole pixels, as when a list is scrolled.</summary>
    private void Move()
    {
        if (moves.Count == 0) return;
        var (x, y) = ((int)MathF.Round(moves[0].Now.Left - moves[0].Before.Left), (int)MathF.Round(moves[0].Now.Top - moves[0].Before.Top));
        var asOne = surface is not null && !anyStood && Math.Abs(x) < region.Width && Math.Abs(y) < region.Height;
        foreach (var (old, now) in moves)
            asOne &= MathF.Abs(now.Left - old.Left - x) < 0.02f && MathF.Abs(now.Top - old.Top - y) < 0.02f;
        if (asOne) Shift(x, y);
        else
            foreach (var (old, now) in moves)
            {
                Damage(old);
                Damage(now);
            }
        moves.Clear();
    }

    private unsafe void Shift(int x, int y)
    {
        if (come is not null)
        {
            come = 0;
            return;
        }
        for (var i = 0; i < damage.Count; i++)
        {
            // What was to be drawn anew has moved along, and may show in both places.
            var part = damage[i];
            damage[i] = SKRectI.Union(part, new(part.Left + x, part.Top + y, part.Right + x, part.Bottom + y));
        }
        using var pixels = surface!.PeekPixels();
        var rowBytes = pixels.RowBytes;
        var first = (byte*)pixels.GetPixels();
        var (rows, bytes) = (region.Height - Math.Abs(y), (region.Width - Math.Abs(x)) * 4);
        for (var i = 0; i < rows; i++)
        {
            var row = y > 0 ? rows - 1 - i : i;
            var from = first + (long)(row + Math.Max(0, -y)) * rowBytes + Math.Max(0, -x) * 4;
            var to = first + (long)(row + Math.Max(0, y)) * rowBytes + Math.Max(0, x) * 4;
            Buffer.MemoryCopy(from, to, bytes, bytes);
        }
        wholeUpload = true;
        if (y != 0) Damage(new(region.Left, y > 0 ? region.Top : region.Bottom + y, region.Right, y > 0 ? region.Top + y : region.Bottom));
        if (x != 0) Damage(new(x > 0 ? region.Left : region.Right + x, region.Top, x > 0 ? region.Left + x : region.Right, region.Bottom));
    }

    /// <summary>Nothing was added: the sheet is empty now.</summary>
    public void Clear()
    {
        foreach (var graphic in graphics)
            if (graphic.Place.Sheet == this) graphic.Place.Sheet = null;
        graphics.Clear();
        Drop();
    }

    /// <summary>Nobody can see it now. Pages that one goes to and fro between keep their pictures; of others the oldest go, and the next painting makes them anew.</summary>
    public void Rest()
    {
        if (surface is null || Resting.Contains(this)) return;
        Resting.Add(this);
        while (Resting.Sum(static sheet => (long)sheet.region.Width * sheet.region.Height) > ScreensAtRest * Screen.Width * Screen.Height) Resting[0].Drop();
    }

    private const long ScreensAtRest = 4;

    private static readonly List<Sheet> Resting = [];

    /// <summary>Draws what changed. Returns whether there is anything to show.</summary>
    public bool Paint(bool onScreen)
    {
        Resting.Remove(this);
        foreach (var graphic in graphics)
        {
            if (!graphic.Place.Stale) continue;
            graphic.Place.Stale = false;
            Damage(graphic.Place.Area);
        }
        if (graphics.Count == 0) { Drop(); return false; }
        // What it is seen through may have grown, though nothing on it changed.
        if (damage.Count == 0 && come is null && surface is not null && !cutToScreen && drawnCut == Layer.Cut) return true;
        drawnCut = Layer.Cut;

        var wanted = WantedRegion();
        var roomy = wanted;
        // A row that goes on far outside, or an element parked there, would take a picture of that size.
        cutToScreen = onScreen && (wanted.Width > 2 * Screen.Width || wanted.Height > 2 * Screen.Height);
        if (cutToScreen)
        {
            roomy = SKRectI.Intersect(wanted, Seen(Screen.Width / 2));
            wanted = SKRectI.Intersect(wanted, Seen(0));
        }
        else if (!onScreen && (long)wanted.Width * wanted.Height > MostInScene)
        {
            var width = Math.Min(wanted.Width, 8000);
            roomy = wanted = SKRectI.Create(wanted.Left, wanted.Top, width, Math.Min(wanted.Height, MostInScene / width));
        }
        if (wanted.Width <= 0 || wanted.Height <= 0) { damage.Clear(); Drop(); return false; }
        if (surface is null || !region.Contains(wanted) || (long)region.Width * region.Height > 4L * roomy.Width * roomy.Height + 65536)
        {
            var isNew = surface is null;
            Make(roomy);
            if (isNew && onScreen && !TakesOver && IsMuch(region) && Composer.MayTakeFrames)
            {
                come = 0;
                damage.Clear();
            }
        }
        if (come is not null && !Come()) return false;

        foreach (var part in damage)
        {
            var rect = part;
            if (!rect.IntersectsWith(region)) continue;
            rect.Intersect(region);
            PaintQuickly(rect);
            if (!wholeUpload) Upload(rect);
        }
        if (wholeUpload) Upload(region);
        wholeUpload = false;
        damage.Clear();
        FindParts(onScreen);
        return true;
    }

    /// <summary>Paints more of a new picture, as much as this frame has time for; tells whether that was all. What changes meanwhile is drawn again at the end.</summary>
    private bool Come()
    {
        var rows = region.Height / BandsOfNew + 1;
        do
        {
            PaintQuickly(SKRectI.Intersect(region, SKRectI.Create(region.Left, region.Top + come!.Value, region.Width, rows)));
            come += rows;
            if (come < region.Height) continue;
            (come, wholeUpload) = (null, true);
            return true;
        }
        // Something that moves beside it may take all of every frame.
        while (!Composer.IsLate);
        return false;
    }

    private const int BandsOfNew = 4;

    /// <summary>Below so much of the picture it is worth to show its parts one by one.</summary>
    private const float FewPixels = 0.8f;

    private void FindParts(bool onScreen)
    {
        Parts.Clear();
        var all = new Area(region.Left, region.Top, region.Width, region.Height);
        if (onScreen && all.Pixels > SmallPicture)
        {
            filled.Clear(all);
            foreach (var graphic in graphics)
            {
                if (graphic.IsClear) continue;
                var area = SKRectI.Ceiling(graphic.Place.Area, outwards: true);
                filled.Add(new(area.Left, area.Top, area.Width, area.Height));
            }
            if (filled.Pixels < all.Pixels * FewPixels) Parts.AddRange(filled.Areas());
        }
        if (Parts.Count == 0) Parts.Add(all);
    }

    private const int SmallPicture = 65_536;

    private static readonly Mosaic filled = new();

    public void Dispose() => Drop();

    /// <summary>From so many pixels on, several processors take less time, though everything is noted first.</summary>
    private const int MuchToPaint = 200_000;

    private static bool IsMuch(SKRectI part) => (long)part.Width * part.Height > MuchToPaint;

    private void PaintQuickly(SKRectI part)
    {
        if (IsMuch(part) && Environment.ProcessorCount > 1) PaintTogether(part);
        else PaintPart(surface!.Canvas, part);
    }

    /// <summary>Paints a large part, such as a page that opens, with more than one processor: a strip each.</summary>
    private unsafe void PaintTogether(SKRectI part)
    {
        using var recorder = new SKPictureRecorder();
        PaintPart(recorder.BeginRecording(new(0, 0, region.Width, region.Height)), part);
        using var picture = recorder.EndRecording();
        using var pixels = surface!.PeekPixels();
        var (first, rowBytes, info) = (pixels.GetPixels(), pixels.RowBytes, pixels.Info);
        var strips = Math.Min(Environment.ProcessorCount, MostStrips);
        var rows = (part.Height + strips - 1) / strips;
        Parallel.For(0, strips, strip =>
        {
            var top = part.Top - region.Top + strip * rows;
            var height = Math.Min(rows, part.Bottom - region.Top - top);
            if (height <= 0) return;
            // A letter that is cut off is smoothed otherwise: each strip has whole ones, and gives only its own rows.
            using var own = SKSurface.Create(info.WithSize(info.Width, height + 2 * Edge));
            own.Canvas.Translate(0, Edge - top);
            own.Canvas.DrawPicture(picture);
            using var made = own.PeekPixels();
            var from = (byte*)made.GetPixels(part.Left - region.Left, Edge);
            var to = (byte*)first + (long)top * rowBytes + (part.Left - region.Left) * 4L;
            for (var row = 0; row < height; row++) Buffer.MemoryCopy(from + (long)row * made.RowBytes, to + (long)row * rowBytes, part.Width * 4L, part.Width * 4L);
        });
    }

    private const int MostStrips = 4, Edge = 40;

    private void PaintPart(SKCanvas canvas, SKRectI part)
    {
        canvas.Save();
        canvas.ResetMatrix();
        canvas.ClipRect(new(part.Left - region.Left, part.Top - region.Top, part.Right - region.Left, part.Bottom - region.Top));
        canvas.Clear(SKColors.Transparent);
        var covered = new SKRect(part.Left, part.Top, part.Right, part.Bottom);
        foreach (var graphic in graphics)
        {
            if (!graphic.Place.Area.IntersectsWith(covered)) continue;
            canvas.Save();
            canvas.SetMatrix(ToPixels(graphic.Place, Density, region.Left, region.Top));
            try { graphic.Paint(canvas, graphic.Place.Size.X, graphic.Place.Size.Y); }
            catch (Exception e) { Log.Error($"{graphic.GetType().Name} could not be drawn", e, graphic); }
            canvas.Restore();
        }
        canvas.Restore();
    }

    private void Upload(SKRectI part)
    {
        using var pixels = surface!.PeekPixels();
        var (x, y) = (part.Left - region.Left, part.Top - region.Top);
        Texture!.Update(x, y, part.Width, part.Height, pixels.GetPixels(x, y), pixels.RowBytes);
    }

    /// <summary>From the graphic's own corner (y downwards) to pixels of a picture whose corner lies at (left, top).</summary>
    internal static SKMatrix ToPixels(SheetPlace place, float density, float left, float top)
    {
        var m = place.Matrix;
        var (minX, maxY) = (place.Min.X, place.Min.Y + place.Size.Y);
        return new(
            m.M11 * density, -m.M21 * density, (minX * m.M11 + maxY * m.M21 + m.M31) * density - left,
            -m.M12 * density, m.M22 * density, -(minX * m.M12 + maxY * m.M22 + m.M32) * density - top,
            0, 0, 1);
    }

    private SKRect AreaOf(Graphic graphic, in Matrix3x2 matrix, Rect rect)
    {
        var (min, max) = (rect.LocalMin - new Vector2(graphic.Overflow), rect.LocalMax + new Vector2(graphic.Overflow));
        Vector2 a = Vector2.Transform(min, matrix), b = Vector2.Transform(max, matrix),
            c = Vector2.Transform(new(min.X, max.Y), matrix), d = Vector2.Transform(new(max.X, min.Y), matrix);
        var low = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)) * Density;
        var high = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)) * Density;
        return new(low.X, -high.Y, high.X, -low.Y);
    }

    private SKRectI WantedRegion()
    {
        var all = SKRect.Empty;
        foreach (var graphic in graphics)
            if (!graphic.IsClear) all = all.IsEmpty ? graphic.Place.Area : SKRect.Union(all, graphic.Place.Area);
        if (all.IsEmpty) return default;
        if (Layer.Cut is { } cut) all.Intersect(new(cut.Min.X * Density, -cut.Max.Y * Density, cut.Max.X * Density, -cut.Min.Y * Density));
        return SKRectI.Ceiling(SKRect.Inflate(all, 1, 1), outwards: true);
    }

    /// <summary>What the screen shows of the layer, and so many pixels around it.</summary>
    private SKRectI Seen(int around)
    {
        if (!Matrix4x4.Invert(Layer.Root.LocalToWorld, out var back)) return default;
        var corners = (Span<Vector3>)[new(-around, -around, 0), new(Screen.Width + around, -around, 0), new(-around, Screen.Height + around, 0), new(Screen.Width + around, Screen.Height + around, 0)];
        var (low, high) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        foreach (var corner in corners)
        {
            var at = Vector3.Transform(corner, back) * Density;
            (low, high) = (Vector3.Min(low, at), Vector3.Max(high, at));
        }
        return new((int)MathF.Floor(low.X), (int)MathF.Floor(-high.Y), (int)MathF.Ceiling(high.X), (int)MathF.Ceiling(-low.Y));
    }

    private void Make(SKRectI wanted)
    {
        Drop();
        // A little room to grow, so that a list that gets longer does not need a new picture for each row.
        region = new(wanted.Left, wanted.Top, wanted.Left + (wanted.Width + 31 & ~31), wanted.Top + (wanted.Height + 31 & ~31));
        var largest = Card.IsOpen ? Card.MaxTextureSize : 16384;
        region = new(region.Left, region.Top, Math.Min(region.Right, region.Left + largest), Math.Min(region.Bottom, region.Top + largest));
        surface = SKSurface.Create(new SKImageInfo(region.Width, region.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        Texture = new(region.Width, region.Height) { Name = $"Sheet of {Layer.Root.Name}", Premultiplied = true, Smaller = false };
        damage.Clear();
        damage.Add(region);
    }

    private void Drop()
    {
        Batch.Hide();
        Resting.Remove(this);
        surface?.Dispose();
        Texture?.Dispose();
        (surface, Texture, region, come) = (null, null, default, null);
    }

    private void Damage(SKRect area)
    {
        // A picture that has no width yet shows nothing, and nothing of it can be sent to the card.
        if (area.Width <= 0 || area.Height <= 0) return;
        var rect = SKRectI.Ceiling(area, outwards: true);
        for (var i = damage.Count - 1; i >= 0; i--)
        {
            if (!damage[i].IntersectsWithInclusive(rect)) continue;
            rect = SKRectI.Union(rect, damage[i]);
            damage.RemoveAt(i);
        }
        if (damage.Count >= 8)
        {
            rect = SKRectI.Union(rect, damage[^1]);
            damage.RemoveAt(damage.Count - 1);
        }
        damage.Add(rect);
    }
}
