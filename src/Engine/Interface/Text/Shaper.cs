using HarfBuzzSharp;
using SkiaSharp;
using SkiaSharp.HarfBuzz;
using Buffer = HarfBuzzSharp.Buffer;

namespace Engine.Interface;

/// <summary>A run of letters in one face, size and colour, turned into shapes and places.</summary>
internal sealed class Piece
{
    public required int Start, End;
    public required SKFont Font;
    public required SKColor Color;
    public required ushort[] Glyphs;
    public required SKPoint[] Points;
    public required int[] Clusters;
    public required float[] Edges;
    public required float Width;
    public float Offset;

    /// <summary>The first shape that belongs to a letter at or after an index.</summary>
    public int GlyphAt(int index)
    {
        var wanted = index - Start;
        var (from, to) = (0, Clusters.Length);
        while (from < to)
        {
            var middle = (from + to) / 2;
            if (Clusters[middle] < wanted) from = middle + 1;
            else to = middle;
        }
        return from;
    }
}

internal static class Shaper
{
    /// <summary>Counted in letters: whoever types a long text makes a new one with each key.</summary>
    private const int MostKept = 200_000;

    private static readonly Lock Gate = new();
    private static readonly Dictionary<(SKTypeface Face, float Size, bool Bold, bool Italic), (SKFont Font, SKShaper Shaper)> Fonts = [];
    private static readonly Dictionary<(string Text, SKFont Font), Shaped> Kept = [];
    private static int kept;

    private sealed record Shaped(ushort[] Glyphs, SKPoint[] Points, int[] Clusters, float[] Edges, float Width);

    public static Piece Shape(string text, int start, int end, SKTypeface face, TextSpan span)
    {
        lock (Gate)
        {
            var (font, shaper) = FontOf(face, span.Size, span.Bold, span.Italic);
            var part = Printable(start == 0 && end == text.Length ? text : text[start..end]);
            if (!Kept.TryGetValue((part, font), out var shaped))
            {
                if ((kept += part.Length + 20) > MostKept)
                {
                    Kept.Clear();
                    kept = part.Length;
                }
                Kept[(part, font)] = shaped = Work(part, font, shaper);
            }
            return new()
            {
                Start = start,
                End = end,
                Font = font,
                Color = new(Byte(span.Color.R), Byte(span.Color.G), Byte(span.Color.B), Byte(span.Color.A)),
                Glyphs = shaped.Glyphs,
                Points = shaped.Points,
                Clusters = shaped.Clusters,
                Edges = shaped.Edges,
                Width = shaped.Width,
            };
        }

        static byte Byte(float value) => (byte)Math.Clamp(value * 255 + 0.5f, 0, 255);
    }

    /// <summary>The measures of the usual face, which place the letters of every line.</summary>
    public static SKFontMetrics Metrics(in TextLook look)
    {
        lock (Gate) return FontOf(Interface.Fonts.Face(look.Bold), look.Size, look.Bold, false).Font.Metrics;
    }

    /// <summary>Tabs as wide spaces and other control signs as nothing, since fonts draw them as boxes.</summary>
    private static string Printable(string part) =>
        part.AsSpan().IndexOfAnyInRange('\0', '\x1F') < 0 ? part : string.Create(part.Length, part, (to, from) =>
        {
            for (var i = 0; i < to.Length; i++) to[i] = from[i] == '\t' ? '\u2003' : from[i] < ' ' ? '\u200B' : from[i];
        });

    private static Shaped Work(string part, SKFont font, SKShaper shaper)
    {
        using var buffer = new Buffer();
        buffer.AddUtf16(part);
        buffer.GuessSegmentProperties();
        buffer.Direction = Direction.LeftToRight;
        var result = shaper.Shape(buffer, font);
        var clusters = Array.ConvertAll(result.Clusters, cluster => (int)cluster);
        var width = result.Width - CloseUpQuotes(part, clusters, result.Points, result.Width, font.Size);
        // Letters that share a shape share its width evenly, so that a caret can stand between them.
        var edges = new float[part.Length];
        for (var i = 0; i < clusters.Length; i++)
        {
            var (from, x) = (clusters[i], result.Points[i].X);
            var next = i + 1;
            while (next < clusters.Length && clusters[next] == from) next++;
            var (to, right) = next < clusters.Length ? (clusters[next], result.Points[next].X) : (part.Length, width);
            for (var j = from; j < to && j < edges.Length; j++) edges[j] = x + (right - x) * (j - from) / (to - from);
            i = next - 1;
        }
        return new(Array.ConvertAll(result.Codepoints, glyph => (ushort)glyph), result.Points, clusters, edges, width);
    }

    /// <summary>Chinese fonts give quotes a whole square, and the blank half of it would part them from the text around them.</summary>
    /// <returns>How much shorter the run has become.</returns>
    private static float CloseUpQuotes(string part, int[] clusters, SKPoint[] points, float width, float size)
    {
        var saved = 0f;
        for (var i = 0; i < points.Length; i++)
        {
            var sign = part[clusters[i]];
            var blank = sign is '“' or '”' or '‘' or '’' && (i + 1 < points.Length ? points[i + 1].X : width) - points[i].X > 0.9f * size ? size * (IsApostrophe(part, clusters[i]) ? 0.72f : 0.5f) : 0;
            if (sign is '“' or '‘') saved += blank;
            points[i].X -= saved;
            if (sign is '”' or '’') saved += blank;
        }
        return saved;
    }

    /// <summary>Stands within an English word, where half a square is still a gap.</summary>
    private static bool IsApostrophe(string part, int at) => part[at] == '’' && at > 0 && char.IsAsciiLetter(part[at - 1]);

    private static (SKFont Font, SKShaper Shaper) FontOf(SKTypeface face, float size, bool bold, bool italic)
    {
        if (Fonts.TryGetValue((face, size, bold, italic), out var known)) return known;
        var font = new SKFont(face, size)
        {
            Subpixel = true,
            Edging = SKFontEdging.Antialias,
            Hinting = SKFontHinting.Slight,
            SkewX = italic ? -0.2f : 0,
            // Several of the fonts that machines bring have one weight only.
            Embolden = bold && !face.IsBold,
        };
        return Fonts[(face, size, bold, italic)] = (font, new SKShaper(face));
    }
}
