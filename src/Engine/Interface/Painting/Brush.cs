using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>The few shapes that everything in the interface is drawn with.</summary>
public static class Brush
{
    /// <summary>How far the largest shadow reaches.</summary>
    public const float ShadowReach = 76;

    private static readonly Dictionary<(ShadowKind, int, int), SKImage> Shadows = [];

    public static void Fill(SKCanvas canvas, SKRect area, float radius, Color color)
    {
        if (color.A <= 0) return;
        using var paint = new SKPaint { IsAntialias = true, Color = color.ToSkia() };
        canvas.DrawRoundRect(area, radius, radius, paint);
    }

    /// <summary>A line along the inside of an area's edge.</summary>
    public static void Edge(SKCanvas canvas, SKRect area, float radius, Color color, float width)
    {
        if (color.A <= 0 || width <= 0) return;
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = width, Color = color.ToSkia() };
        canvas.DrawRoundRect(SKRect.Inflate(area, -width / 2, -width / 2), Math.Max(0, radius - width / 2), Math.Max(0, radius - width / 2), paint);
    }

    public static void Line(SKCanvas canvas, float x0, float y0, float x1, float y1, Color color, float width, bool round = false)
    {
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = width, Color = color.ToSkia(), StrokeCap = round ? SKStrokeCap.Round : SKStrokeCap.Butt };
        canvas.DrawLine(x0, y0, x1, y1, paint);
    }

    /// <summary>The ring around whatever has the keyboard's focus.</summary>
    public static void FocusRing(SKCanvas canvas, SKRect area, float radius) => Edge(canvas, SKRect.Inflate(area, 4.5f, 4.5f), radius + 4.5f, Color.White, 2.5f);

    /// <summary>The light line along the top of every panel.</summary>
    public static void TopLight(SKCanvas canvas, SKRect area, float radius)
    {
        canvas.Save();
        canvas.ClipRect(new(area.Left, area.Top, area.Right, area.Top + Math.Max(1, radius * 0.5f)));
        Edge(canvas, area, radius, new(1, 1, 1, 0.07f), 1);
        canvas.Restore();
    }

    /// <summary>A soft shadow, blurred once for each kind and radius and stretched ever after.</summary>
    public static void Shadow(SKCanvas canvas, SKRect area, float radius, ShadowKind kind)
    {
        if (kind == ShadowKind.None) return;
        var scale = Math.Clamp((int)MathF.Ceiling(canvas.TotalMatrix.ScaleX), 1, 3);
        var margin = Reach(kind);
        // The middle that is stretched must be wider than two blurred corners.
        var (corner, side) = ((int)(radius + margin), 8);
        if (!Shadows.TryGetValue((kind, (int)radius, scale), out var image)) Shadows[(kind, (int)radius, scale)] = image = Make(kind, radius, scale, corner, side);
        var outside = SKRect.Inflate(area, margin, margin);
        canvas.Save();
        using (var hole = new SKRoundRect(SKRect.Inflate(area, -1, -1), radius))
            canvas.ClipRoundRect(hole, SKClipOperation.Difference, true);
        var edge = (corner + (int)margin) * scale;
        using var paint = new SKPaint { IsAntialias = true };
        if (outside.Width < 2 * (corner + margin) || outside.Height < 2 * (corner + margin)) DrawDirect(canvas, area, radius, kind);
        else DrawNinePart(canvas, image, edge, outside, edge / (float)scale, paint);
        canvas.Restore();
    }

    internal static float Reach(ShadowKind kind) => kind switch { ShadowKind.Window => ShadowReach, ShadowKind.PopUp => 40, ShadowKind.Behind => 12, ShadowKind.Tip => 28, _ => 0 };

    internal static void Reset()
    {
        foreach (var image in Shadows.Values) image.Dispose();
        Shadows.Clear();
    }

    private static void DrawNinePart(SKCanvas canvas, SKImage image, int edge, SKRect to, float edgeTo, SKPaint paint)
    {
        float[] x = [0, edge, image.Width - edge, image.Width], y = [0, edge, image.Height - edge, image.Height];
        float[] tx = [to.Left, to.Left + edgeTo, to.Right - edgeTo, to.Right], ty = [to.Top, to.Top + edgeTo, to.Bottom - edgeTo, to.Bottom];
        var sampling = new SKSamplingOptions(SKFilterMode.Linear);
        for (var i = 0; i < 3; i++)
            for (var j = 0; j < 3; j++)
                canvas.DrawImage(image, new SKRect(x[i], y[j], x[i + 1], y[j + 1]), new SKRect(tx[i], ty[j], tx[i + 1], ty[j + 1]), sampling, paint);
    }

    private static SKImage Make(ShadowKind kind, float radius, int scale, int corner, int side)
    {
        var margin = Reach(kind);
        var length = (int)(2 * (corner + margin) + side);
        using var surface = SKSurface.Create(new SKImageInfo(length * scale, length * scale, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(scale);
        DrawDirect(surface.Canvas, new(margin, margin, length - margin, length - margin), radius, kind);
        return surface.Snapshot();
    }

    private static void DrawDirect(SKCanvas canvas, SKRect area, float radius, ShadowKind kind)
    {
        (float Down, float Blur, float Alpha)[] parts = kind switch
        {
            ShadowKind.Window => [(18, 48, 0.34f), (2, 6, 0.28f)],
            ShadowKind.PopUp => [(8, 24, 0.36f)],
            ShadowKind.Tip => [(6, 18, 0.36f)],
            _ => [(2, 8, 0.30f)],
        };
        foreach (var (down, blur, alpha) in parts)
        {
            using var filter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur / 2);
            using var paint = new SKPaint { IsAntialias = true, MaskFilter = filter, Color = new SKColor(6, 14, 17, (byte)(alpha * 255)) };
            canvas.DrawRoundRect(SKRect.Create(area.Left, area.Top + down, area.Width, area.Height), radius, radius, paint);
        }
    }
}

public enum ShadowKind { None, Window, PopUp, Behind, Tip }
