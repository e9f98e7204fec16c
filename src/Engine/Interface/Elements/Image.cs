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

    /// <summary>Multiplied into the picture; without a picture, the element is filled with it.</summary>
    [Authored] public Color Color { get; set { if (field != value) { field = value; Repaint(); } } } = Color.White;

    /// <summary>Brightens the picture beyond its colour, as a flash does; no channel shows more than full light.</summary>
    [Authored] public float Brightness { get; set { if (field != value) { field = value; Repaint(); } } } = 1;

    [Authored] public ImageFit Fit { get; set { field = value; Repaint(); } }
    [Authored] public float Radius { get; set { field = value; Repaint(); } }

    /// <summary>How much of the picture is shown from its left end on, 0 to 1.</summary>
    [Authored] public float FillAmount { get; set { if (field != value) { field = Math.Clamp(value, 0, 1); Repaint(); } } } = 1;

    /// <summary>The colour is a signal set by logic: it is shown in the form that can be read on this ground.</summary>
    [Authored] public bool Signal { get; set { field = value; Repaint(); } }
    [Authored] public bool OnPaper { get; set { field = value; Repaint(); } }

    public float PreferredWidth => Texture?.Width ?? 0;

    public float PreferredHeight(float width) => Texture is not { } texture ? 0 : Fit == ImageFit.Stretch ? texture.Height : texture.Height * MathF.Min(1, width / texture.Width);

    protected internal override Texture? Live => Card.IsOpen && Texture is { } texture && texture.Width * texture.Height > LargeArea ? texture : null;

    /// <summary>Forgets the picture; the texture itself stays with whoever made it.</summary>
    public void Clear() => Texture = null;

    protected internal override void ShapeLive(ref Quad quad)
    {
        var (area, source) = Places(quad.Area.Z - quad.Area.X, quad.Area.W - quad.Area.Y);
        var size = new Vector2(quad.Texture.Width, quad.Texture.Height);
        var (left, top) = (quad.Area.X, quad.Area.W);
        quad.Area = new(left + area.Left, top - area.Bottom, left + area.Right, top - area.Top);
        quad.Source = new(source.Left / size.X, source.Top / size.Y, source.Right / size.X, source.Bottom / size.Y);
        quad.Mask = new(Vector2.Max(new(quad.Mask.X, quad.Mask.Y), new(quad.Area.X, quad.Area.Y)), MathF.Min(quad.Mask.Z, quad.Area.Z), MathF.Min(quad.Mask.W, quad.Area.W));
        (quad.MaskRadius, quad.Tint) = (Radius, Shown * Brightness);
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (Texture is null)
        {
            Brush.Fill(canvas, SKRect.Create(width * FillAmount, height), Radius, Shown * Brightness);
            return;
        }
        if (Pixels() is not { } image) return;
        var (area, source) = Places(width, height);
        canvas.Save();
        if (Radius > 0)
        {
            using var round = new SKRoundRect(area, Radius);
            canvas.ClipRoundRect(round, antialias: true);
        }
        using var paint = new SKPaint { IsAntialias = true };
        var tint = Shown;
        if (tint != Color.White || Brightness != 1)
            paint.ColorFilter = SKColorFilter.CreateColorMatrix([tint.R * Brightness, 0, 0, 0, 0, 0, tint.G * Brightness, 0, 0, 0, 0, 0, tint.B * Brightness, 0, 0, 0, 0, 0, tint.A, 0]);
        canvas.DrawImage(image, source, area, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
        paint.ColorFilter?.Dispose();
        canvas.Restore();
    }

    protected internal override void OnDestroy() => Drop();

    private Color Shown => Signal ? Theme.Signal(Color, OnPaper) : Color;

    /// <summary>Where in the element (y downwards) which part of the picture goes.</summary>
    private (SKRect Area, SKRect Source) Places(float width, float height)
    {
        var (pictureWidth, pictureHeight) = ((float)Texture!.Width, (float)Texture.Height);
        var (area, source) = (SKRect.Create(width, height), SKRect.Create(pictureWidth, pictureHeight));
        if (Fit != ImageFit.Stretch && width > 0 && height > 0)
        {
            var (across, down) = (width / pictureWidth, height / pictureHeight);
            var scale = Fit == ImageFit.Whole ? MathF.Min(across, down) : MathF.Max(across, down);
            var (w, h) = (MathF.Min(width, pictureWidth * scale), MathF.Min(height, pictureHeight * scale));
            area = SKRect.Create((width - w) / 2, (height - h) / 2, w, h);
            source = SKRect.Create((pictureWidth - w / scale) / 2, (pictureHeight - h / scale) / 2, w / scale, h / scale);
        }
        if (FillAmount < 1) (area.Right, source.Right) = (area.Left + area.Width * FillAmount, source.Left + source.Width * FillAmount);
        return (area, source);
    }

    private SKImage? Pixels()
    {
        if (pixels is not null && ReferenceEquals(pixelsOf, Texture)) return pixels;
        Drop();
        var picture = (pixelsOf = Texture)!.Read();
        var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, pixelsOf!.Premultiplied ? SKAlphaType.Premul : SKAlphaType.Unpremul);
        return pixels = SKImage.FromPixelCopy(info, picture.Pixels);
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
