using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>The few shapes that everything in the interface is drawn with.</summary>
public static class Brush
{
    /// <summary>How far the largest shadow reaches.</summary>
    public const float ShadowReach = 76;

    private const int MostShadows = 100;

    private static readonly Dictionary<(ShadowKind, int Radius, int Width, int Height, int Scale), SKImage> Shadows = [];

    /// <summary>An area whose round corners, cut off at the given one, leave only those that are wanted.</summary>
    internal static SKRect RoundedAs(SKRect area, float radius, Corners corners) =>
        new(area.Left, corners == Corners.Lower ? area.Top - radius : area.Top, area.Right, corners == Corners.Upper ? area.Bottom + radius : area.Bottom);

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

    /// <summary>The ring around whatever has the keyboard's focus. On paper its dark edge shows where it is.</summary>
    public static void FocusRing(SKCanvas canvas, SKRect area, float radius)
    {
        Edge(canvas, SKRect.Inflate(area, 6, 6), radius + 6, Theme.ColorOf("ink1"), 2);
        Edge(canvas, SKRect.Inflate(area, 4.5f, 4.5f), radius + 4.5f, Color.White, 2.5f);
    }

    /// <summary>The light line along the top of every panel.</summary>
    public static void TopLight(SKCanvas canvas, SKRect area, float radius)
    {
        canvas.Save();
        canvas.ClipRect(new(area.Left, area.Top, area.Right, area.Top + Math.Max(1, radius * 0.5f)));
        Edge(canvas, area, radius, new(1, 1, 1, 0.07f), 1);
        canvas.Restore();
    }

    /// <summary>A soft shadow around an area, not below it. It is blurred once for each kind and radius, and stretched ever after.</summary>
    public static void Shadow(SKCanvas canvas, SKRect area, float radius, ShadowKind kind)
    {
        if (kind == ShadowKind.None || area.Width <= 0 || area.Height <= 0) return;
        var scale = Math.Clamp((int)MathF.Ceiling(canvas.TotalMatrix.ScaleX), 1, 3);
        var reach = Reach(kind);
        // As far from a corner as this the shadow is even, so larger areas share one picture. Small ones have their own.
        var corner = (int)(radius + reach + 1);
        var (width, height) = (Math.Min((int)MathF.Ceiling(area.Width), 2 * corner), Math.Min((int)MathF.Ceiling(area.Height), 2 * corner));
        var key = (kind, (int)radius, width, height, scale);
        if (!Shadows.TryGetValue(key, out var image))
        {
            if (Shadows.Count >= MostShadows) Reset();
            Shadows[key] = image = Make(kind, radius, width, height, scale);
        }
        canvas.Save();
        using (var hole = new SKRoundRect(SKRect.Inflate(area, -1, -1), radius))
            canvas.ClipRoundRect(hole, SKClipOperation.Difference, true);
        DrawNinePart(canvas, image, SKRect.Inflate(area, reach, reach), MathF.Min(corner, area.Width / 2) + reach, MathF.Min(corner, area.Height / 2) + reach);
        canvas.Restore();
    }

    internal static float Reach(ShadowKind kind) => kind switch { ShadowKind.Window => ShadowReach, ShadowKind.PopUp => 40, ShadowKind.Behind => 12, ShadowKind.Tip => 28, _ => 0 };

    internal static void Reset()
    {
        foreach (var image in Shadows.Values) image.Dispose();
        Shadows.Clear();
    }

    private static void DrawNinePart(SKCanvas canvas, SKImage image, SKRect to, float edgeX, float edgeY)
    {
        // The picture's corners meet in its middle; what lies between them is its middle line, drawn out.
        float[] x = [0, image.Width / 2f, image.Width / 2f, image.Width], y = [0, image.Height / 2f, image.Height / 2f, image.Height];
        float[] toX = [to.Left, to.Left + edgeX, to.Right - edgeX, to.Right], toY = [to.Top, to.Top + edgeY, to.Bottom - edgeY, to.Bottom];
        // Smooth edges would show as lines where the parts meet.
        using var paint = new SKPaint { IsAntialias = false };
        var sampling = new SKSamplingOptions(SKFilterMode.Linear);
        for (var i = 0; i < 3; i++)
            for (var j = 0; j < 3; j++)
            {
                var part = new SKRect(toX[i], toY[j], toX[i + 1], toY[j + 1]);
                if (part.Width <= 0 || part.Height <= 0) continue;
                canvas.DrawImage(image, new SKRect(x[i] - (i == 1 ? 0.5f : 0), y[j] - (j == 1 ? 0.5f : 0), x[i + 1] + (i == 1 ? 0.5f : 0), y[j + 1] + (j == 1 ? 0.5f : 0)), part, sampling, paint);
            }
    }

    private static SKImage Make(ShadowKind kind, float radius, int width, int height, int scale)
    {
        var reach = Reach(kind);
        using var surface = SKSurface.Create(new SKImageInfo((int)(width + 2 * reach) * scale, (int)(height + 2 * reach) * scale, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(scale);
        Blur(surface.Canvas, SKRect.Create(reach, reach, width, height), radius, kind);
        return surface.Snapshot();
    }

    private static void Blur(SKCanvas canvas, SKRect area, float radius, ShadowKind kind)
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

/// <summary>Which corners are round: what fills the lower part of a window has square ones above.</summary>
public enum Corners { All, Upper, Lower }

public enum ShadowKind { None, Window, PopUp, Behind, Tip }
