using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

public enum ImageFit
{
    /// <summary>As large as the element, whatever becomes of its proportions.</summary>
    Stretch,

    /// <summary>As a whole, in its own proportions.</summary>
    Whole,

    /// <summary>Fills the element in its own proportions; what does not fit is cut off.</summary>
    Cover,
}

/// <summary>Shows a picture. Small ones are drawn with their neighbours, large ones are shown by the graphics card as they are.</summary>
public sealed class Image : Graphic, IMeasured
{
    private const int LargeArea = 512 * 512;

    private SKImage? pixels;
    private Texture? pixelsOf;

    [Authored] public Texture? Texture { get; set { if (!ReferenceEquals(field, value)) { field = value; Changed(); } } }

    /// <summary>The same picture with a size of its own.</summary>
    [Authored(Shorthand = true)]
    public Sprite? Sprite
    {
        get => Texture is { } texture ? new(texture, Sprite.Center) : null;
        set => Texture = value?.Texture;
    }

    /// <summary>Its colour is multiplied into the picture too. Pictures that share a material change together.</summary>
    [Authored] public Material? Material { get; set { if (!ReferenceEquals(field, value)) { field = value; Changed(); } } }

    /// <summary>Multiplied into the picture; without a picture, the element is filled with it.</summary>
    [Authored] public Color Color { get; set { if (field != value) { field = value; Repaint(); } } } = Color.White;

    /// <summary>Brightens the picture beyond its colour, as a flash does; no channel shows more than full light.</summary>
    [Authored] public float Brightness { get; set { if (field != value) { field = value; Repaint(); } } } = 1;

    [Authored] public ImageFit Fit { get; set { field = value; Repaint(); } }
    [Authored] public float Radius { get; set { field = value; Repaint(); } }
    [Authored] public Corners Corners { get; set { field = value; Repaint(); } }

    /// <summary>How much of the picture is shown from its left end on, 0 to 1.</summary>
    [Authored] public float FillAmount { get; set { if (field != value) { field = Math.Clamp(value, 0, 1); Repaint(); } } } = 1;

    /// <summary>The colour is a signal set by logic: it is shown in the form that can be read on this ground.</summary>
    [Authored] public bool Signal { get; set { field = value; Repaint(); Rect.StructureVersion++; } }
    [Authored] public bool OnPaper { get; set { field = value; Repaint(); } }

    public float PreferredWidth => Texture?.Width ?? 0;

    public float PreferredHeight(float width) => Texture is not { } texture ? 0 : Fit == ImageFit.Stretch ? texture.Height : texture.Height * MathF.Min(1, width / texture.Width);

    /// <summary>What is large, changes all the time or has a material that others may change is not drawn into the page.</summary>
    protected internal override Texture? Live => !Card.IsOpen ? null
        : Texture is not { } texture ? Material is null && !IsGround ? null : Texture.White
        : texture.Changes || Material is not null || texture.Width * texture.Height > LargeArea || IsLarge(this) ? texture : null;

    /// <summary>A small picture that is stretched over a whole page would take the processor long, and the page the room of all its pixels.</summary>
    internal static bool IsLarge(Graphic graphic) => graphic.Owner is { Driver: Rect rect } && rect.Size.X * rect.Size.Y > LargeArea;

    /// <summary>One colour behind a whole page needs no pixels of its own.</summary>
    private bool IsGround => !Signal && IsLarge(this);

    protected internal override void ShapeLive(ref Quad quad)
    {
        var (left, top) = (quad.Area.X, quad.Area.W);
        var size = Texture is null ? new(quad.Area.Z - quad.Area.X, quad.Area.W - quad.Area.Y) : new Vector2(quad.Texture.Width, quad.Texture.Height);
        var (area, source) = Places(quad.Area.Z - quad.Area.X, quad.Area.W - quad.Area.Y, size);
        var round = Brush.RoundedAs(area, Radius, Corners);
        if (FillAmount < 1) (area, source) = (Filled(area), Filled(source));
        quad.Area = new(left + area.Left, top - area.Bottom, left + area.Right, top - area.Top);
        quad.Source = new(source.Left / size.X, source.Top / size.Y, source.Right / size.X, source.Bottom / size.Y);
        quad.Mask = new(left + round.Left, top - round.Bottom, left + round.Right, top - round.Top);
        (quad.MaskRadius, quad.Tint) = (Radius, Shown * Brightness);
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        var image = Texture is null ? null : Pixels();
        if (Texture is not null && image is null) return;
        var (area, source) = Places(width, height, image is null ? new(width, height) : new(image.Width, image.Height));
        canvas.Save();
        canvas.ClipRect(Filled(area), antialias: true);
        area = Brush.RoundedAs(area, Radius, Corners);
        if (image is null)
        {
            // White as a signal means "not yet": only the outline.
            if (Signal && Color == Color.White) Brush.Edge(canvas, area, Radius, Shown, 2);
            else Brush.Fill(canvas, area, Radius, Shown * Brightness);
        }
        else Draw(canvas, image, source, area);
        canvas.Restore();
    }

    protected internal override void OnDestroy() => Drop();

    private Color Shown => (Signal ? Theme.Signal(Color, OnPaper) : Color) * (Material?.Color ?? Color.White);

    private void Draw(SKCanvas canvas, SKImage image, SKRect source, SKRect area)
    {
        if (Radius > 0)
        {
            using var round = new SKRoundRect(area, Radius);
            canvas.ClipRoundRect(round, antialias: true);
        }
        if (Corners == Corners.Upper) area.Bottom -= Radius;
        else if (Corners == Corners.Lower) area.Top += Radius;
        using var paint = new SKPaint { IsAntialias = true };
        var tint = Shown;
        if (tint != Color.White || Brightness != 1)
            paint.ColorFilter = SKColorFilter.CreateColorMatrix([tint.R * Brightness, 0, 0, 0, 0, 0, tint.G * Brightness, 0, 0, 0, 0, 0, tint.B * Brightness, 0, 0, 0, 0, 0, tint.A, 0]);
        canvas.DrawImage(image, source, area, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
        paint.ColorFilter?.Dispose();
    }

    private SKRect Filled(SKRect whole) => new(whole.Left, whole.Top, whole.Left + whole.Width * FillAmount, whole.Bottom);

    /// <summary>Where in the element (y downwards) which part of the picture goes.</summary>
    private (SKRect Area, SKRect Source) Places(float width, float height, Vector2 picture)
    {
        var (area, source) = (SKRect.Create(width, height), SKRect.Create(picture.X, picture.Y));
        if (Fit == ImageFit.Stretch || width <= 0 || height <= 0) return (area, source);
        var (across, down) = (width / picture.X, height / picture.Y);
        var scale = Fit == ImageFit.Whole ? MathF.Min(across, down) : MathF.Max(across, down);
        var (w, h) = (MathF.Min(width, picture.X * scale), MathF.Min(height, picture.Y * scale));
        return (SKRect.Create((width - w) / 2, (height - h) / 2, w, h), SKRect.Create((picture.X - w / scale) / 2, (picture.Y - h / scale) / 2, w / scale, h / scale));
    }

    private SKImage? Pixels()
    {
        if (pixels is not null && ReferenceEquals(pixelsOf, Texture)) return pixels;
        Drop();
        var picture = (pixelsOf = Texture)!.Look();
        return pixels = picture.Lend(from =>
        {
            if (pixelsOf!.Premultiplied) return SKImage.FromPixelCopy(from.WithAlphaType(SKAlphaType.Premul));
            // Made smaller as it is, it would get dark edges from what its transparent pixels hold.
            using var surface = SKSurface.Create(from.Info.WithAlphaType(SKAlphaType.Premul));
            using (var to = surface.PeekPixels()) from.ReadPixels(to);
            return surface.Snapshot();
        });
    }

    private void Changed()
    {
        Repaint();
        Rect.StructureVersion++;
        if (Owner != null && Owner.Driver is Rect rect) Layouts.MarkDirty(rect);
    }

    private void Drop()
    {
        pixels?.Dispose();
        (pixels, pixelsOf) = (null, null);
    }
}
