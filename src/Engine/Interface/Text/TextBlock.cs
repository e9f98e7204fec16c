using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>
/// A text broken into lines and ready to be drawn, with the places of its letters for carets and selections. Indices
/// are those of the shown text, without tags.
/// </summary>
public sealed class TextBlock
{
    // Closing signs must not begin a line, opening ones must not end one.
    private const string NotFirst = "，。、；：？！）】》」』〉”’…—·％%,.;:?!)]}>";
    private const string NotLast = "（【《「『〈“‘([{<";

    private readonly List<Line> lines = [];
    private readonly List<Piece> pieces = [];
    private readonly float lineHeight;

    /// <summary>For each index where the letter begins, measured along its paragraph without breaks.</summary>
    private readonly float[] edges;

    private TextBlock(string text, float lineHeight, TextAlign align, float width)
    {
        (Text, this.lineHeight, Align, GivenWidth) = (text, lineHeight, align, width);
        edges = new float[text.Length + 1];
    }

    public string Text { get; }
    public TextAlign Align { get; }
    public int LineCount => lines.Count;

    /// <summary>The width of the longest line.</summary>
    public float Width { get; private set; }

    public float Height { get; private set; }

    /// <summary>Whether something was left out for lack of room.</summary>
    public bool IsCut { get; private set; }

    private float GivenWidth { get; }

    /// <summary>Lays a text out in a width; without one, lines end only where the text says so.</summary>
    public static TextBlock Set(string source, in TextLook look, float width = float.PositiveInfinity)
    {
        var (text, spans) = RichText.Parse(source, look);
        if (text.Contains('\r')) (text, spans) = RichText.Parse(source.Replace("\r", ""), look);
        var block = new TextBlock(text, look.LineHeight, look.Align, width);
        foreach (var span in spans) block.Shape(span);
        block.SumUp();
        block.Break(look, width);
        return block;
    }

    /// <summary>Draws the text with its upper left corner at a place, or only its first letters while it is being typed in.</summary>
    public void Draw(SKCanvas canvas, float x, float y, float alpha = 1, int letters = int.MaxValue)
    {
        using var paint = new SKPaint { IsAntialias = true };
        foreach (var line in lines)
        {
            var left = x + Left(line);
            foreach (var piece in pieces)
            {
                var (from, to) = (Math.Max(piece.Start, line.Start), Math.Min(Math.Min(piece.End, line.End), letters));
                if (from >= to) continue;
                paint.Color = piece.Color.WithAlpha((byte)(piece.Color.Alpha * alpha));
                var (first, last) = (piece.GlyphAt(from), piece.GlyphAt(to));
                if (first == last) continue;
                using var builder = new SKTextBlobBuilder();
                var places = new SKPoint[last - first];
                var origin = edges[line.Start] - left;
                for (var i = first; i < last; i++) places[i - first] = new(piece.Points[i].X + piece.Offset - origin, y + line.Baseline + piece.Points[i].Y);
                builder.AddPositionedRun(piece.Glyphs.AsSpan(first, last - first), piece.Font, places);
                using var blob = builder.Build();
                if (blob is not null) canvas.DrawText(blob, 0, 0, paint);
            }
            if (line.Ellipsis is not { } dots || letters < line.End) continue;
            paint.Color = dots.Color.WithAlpha((byte)(dots.Color.Alpha * alpha));
            canvas.DrawText("…", left + edges[line.End] - edges[line.Start], y + line.Baseline, SKTextAlign.Left, dots.Font, paint);
        }
    }

    /// <summary>The upper end of the caret before a letter.</summary>
    public SKPoint Caret(int index)
    {
        index = Math.Clamp(index, 0, Text.Length);
        for (var i = lines.Count - 1; i >= 0; i--)
            if (index >= lines[i].Start) return new(Left(lines[i]) + edges[Math.Min(index, lines[i].End)] - edges[lines[i].Start], lines[i].Top);
        return default;
    }

    /// <summary>The index before which a caret nearest to a place stands; never inside a letter of two parts.</summary>
    public int IndexAt(float x, float y)
    {
        if (lines.Count == 0) return 0;
        var line = lines[Math.Clamp((int)MathF.Floor(y / lineHeight), 0, lines.Count - 1)];
        x += edges[line.Start] - Left(line);
        var index = line.Start;
        while (index < line.End)
        {
            var next = Next(index);
            if (x < (edges[index] + edges[next]) / 2) break;
            index = next;
        }
        return index;
    }

    /// <summary>The rectangles behind a selected range, one a line.</summary>
    public IEnumerable<SKRect> Selection(int from, int to)
    {
        foreach (var line in lines)
        {
            var (start, end) = (Math.Max(from, line.Start), Math.Min(to, line.End));
            if (start > end || start == end && (from >= line.End || to <= line.End)) continue;
            var left = Left(line) - edges[line.Start];
            yield return new(left + edges[start], line.Top, left + edges[end] + (to > line.End ? lineHeight / 4 : 0), line.Top + lineHeight);
        }
    }

    /// <summary>The index after the letter at an index; a letter may have several parts.</summary>
    public int Next(int index) => index >= Text.Length ? Text.Length : index + StringInfo.GetNextTextElementLength(Text, index);

    public int Previous(int index)
    {
        if (index <= 0) return 0;
        // Letters are short; walking from a little before is enough to meet the right border.
        var at = Math.Max(0, index - 16);
        if (at > 0 && char.IsLowSurrogate(Text[at])) at--;
        for (var next = Next(at); next < index; next = Next(at)) at = next;
        return at;
    }

    private float Left(Line line)
    {
        var room = (float.IsFinite(GivenWidth) ? GivenWidth : Width) - line.Width;
        // The ink of this sign stands half its width to the right; moved, it meets the margin.
        var hang = Align == TextAlign.Left && line.Start < line.End && Text[line.Start] == '【' ? -(edges[line.Start + 1] - edges[line.Start]) / 2 : 0;
        return hang + Align switch { TextAlign.Center => room / 2, TextAlign.Right => room, _ => 0 };
    }

    private void Shape(TextSpan span)
    {
        for (int start = span.Start, end = span.Start + span.Length; start < end;)
        {
            var face = FaceAt(start, span.Bold);
            var stop = start;
            while (stop < end && Text[stop] != '\n' && ReferenceEquals(FaceAt(stop, span.Bold), face)) stop += char.IsHighSurrogate(Text[stop]) && stop + 1 < end ? 2 : 1;
            if (stop > start) pieces.Add(Shaper.Shape(Text, start, stop, face, span));
            if (stop < end && Text[stop] == '\n') stop++;
            start = stop;
        }
    }

    private SKTypeface FaceAt(int index, bool bold) =>
        Rune.TryGetRuneAt(Text, index, out var rune) ? Fonts.FaceFor(rune, bold) : Fonts.Face(bold);

    /// <summary>Sets the pieces one behind the other and notes where each letter begins.</summary>
    private void SumUp()
    {
        var at = 0f;
        var done = 0;
        foreach (var piece in pieces)
        {
            while (done < piece.Start) edges[done++] = at;
            piece.Offset = at;
            for (var i = piece.Start; i < piece.End; i++) edges[i] = at + piece.Edges[i - piece.Start];
            done = piece.End;
            at += piece.Width;
        }
        while (done <= Text.Length) edges[done++] = at;
    }

    private void Break(in TextLook look, float width)
    {
        var most = look.MostLines > 0 ? look.MostLines : int.MaxValue;
        var start = 0;
        while (true)
        {
            var end = Text.IndexOf('\n', start);
            if (end < 0) end = Text.Length;
            var stop = look.Wrap && edges[end] - edges[start] > width + 0.01f ? LastFit(start, end, width) : end;
            if (lines.Count == most - 1 && (stop < Text.Length || edges[stop] - edges[start] > width + 0.01f))
            {
                AddCut(start, Math.Min(end, Text.Length), width, look);
                break;
            }
            Add(start, stop, null);
            if (stop >= Text.Length) break;
            start = Text[stop] == '\n' ? stop + 1 : stop;
            while (stop != end && start < end && Text[start] == ' ') start++;
        }
        Height = lines.Count * lineHeight;
    }

    /// <summary>The last place within the width where a line may end.</summary>
    private int LastFit(int start, int end, float width)
    {
        var best = start;
        for (var i = Next(start); i <= end && edges[i] - edges[start] <= width + 0.01f; i = Next(i))
        {
            if (i == end || MayBreak(i)) best = i;
            if (i == end) break;
        }
        if (best > start) return best;
        // A word longer than the line is broken anywhere.
        best = Next(start);
        while (best < end && edges[Next(best)] - edges[start] <= width) best = Next(best);
        return best;
    }

    private bool MayBreak(int before)
    {
        var (last, next) = (Text[before - 1], Text[before]);
        if (next == ' ' || NotFirst.Contains(next) || NotLast.Contains(last)) return false;
        return last == ' ' || last == '-' || IsWide(last) || IsWide(next);
    }

    private static bool IsWide(char sign) => sign >= 0x2E80;

    private void AddCut(int start, int end, float width, in TextLook look)
    {
        var piece = pieces.Find(p => p.End > start) ?? pieces.LastOrDefault();
        if (piece is null) { Add(start, end, null); return; }
        var room = width - piece.Font.MeasureText("…");
        var stop = start;
        while (stop < end && edges[Next(stop)] - edges[start] <= room) stop = Next(stop);
        if (stop >= end && end >= Text.Length) { Add(start, end, null); return; }
        IsCut = true;
        Add(start, stop, piece);
    }

    private void Add(int start, int end, Piece? ellipsis)
    {
        var size = 0f;
        foreach (var piece in pieces)
            if (piece.Start < Math.Max(end, start + 1) && piece.End > start) size = MathF.Max(size, piece.Font.Size);
        var font = pieces.Count > 0 ? pieces[0].Font : null;
        var metrics = font?.Metrics ?? default;
        // All lines share one height, whatever faces they mix; the letters stand in its middle.
        var scale = font is null || font.Size == 0 ? 1 : MathF.Max(size, 1) / font.Size;
        var (above, below) = (-metrics.Ascent * scale, metrics.Descent * scale);
        var top = lines.Count * lineHeight;
        var width = edges[end] - edges[start] + (ellipsis is null ? 0 : ellipsis.Font.MeasureText("…"));
        lines.Add(new(start, end, top, top + (lineHeight - above - below) / 2 + above, width, ellipsis));
        Width = MathF.Max(Width, width);
    }

    private readonly record struct Line(int Start, int End, float Top, float Baseline, float Width, Piece? Ellipsis);
}
