using System.Collections.Concurrent;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>
/// The outlines of letters, kept for each font. Drawn as letters, the edges of a text would be corrected by its colour:
/// light text on dark comes out too fat, dark text too thin.
/// </summary>
internal static class Outlines
{
    /// <summary>About 10 MB; a long lesson in several sizes has half as many.</summary>
    private const int MostKept = 10_000;

    private static readonly ConcurrentDictionary<(SKFont Font, ushort Glyph), SKPath?> Kept = [];

    /// <summary>Draws letters at their points.</summary>
    public static void Draw(SKCanvas canvas, SKPaint paint, SKFont font, ReadOnlySpan<ushort> glyphs, ReadOnlySpan<SKPoint> points, float x, float y)
    {
        if (Kept.Count > MostKept) Kept.Clear();
        var before = canvas.TotalMatrix;
        for (var i = 0; i < glyphs.Length; i++)
        {
            var path = Kept.GetOrAdd((font, glyphs[i]), static key => key.Font.GetGlyphPath(key.Glyph));
            var (left, top) = (x + points[i].X, y + points[i].Y);
            if (path is null) DrawPicture(canvas, paint, font, glyphs[i], left, top);
            else if (!path.IsEmpty)
            {
                canvas.Translate(left, top);
                canvas.DrawPath(path, paint);
                canvas.SetMatrix(before);
            }
        }
    }

    /// <summary>Signs that are pictures, such as faces, have no outline.</summary>
    private static void DrawPicture(SKCanvas canvas, SKPaint paint, SKFont font, ushort glyph, float x, float y)
    {
        using var builder = new SKTextBlobBuilder();
        builder.AddPositionedRun([glyph], font, [new(x, y)]);
        using var blob = builder.Build();
        canvas.DrawText(blob, 0, 0, paint);
    }
}
