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
    private readonly TextLook look;
    private readonly float width;

    /// <summary>For each index where the letter begins, measured along its paragraph without breaks.</summary>
    private readonly float[] edges;

    private TextBlock(string text, in TextLook look, float width)
    {
        (Text, this.look, this.width) = (text, look, width);
        edges = new float[text.Length + 1];
    }

    public string Text { get; }
    public int LineCount => lines.Count;

    /// <summary>The width of the longest line.</summary>
    public float Width { get; private set; }

    public float Height { get; private set; }

    /// <summary>Whether something was left out for lack of room.</summary>
    public bool IsCut { get; private set; }

    /// <summary>Lays a text out in a width; without one, lines end only where the text says so.</summary>
    public static TextBlock Set(string source, in TextLook look, float width = float.PositiveInfinity)
    {
        var (text, spans) = RichText.Parse(source, look);
        if (text.Contains('\r')) (text, spans) = RichText.Parse(source.Replace("\r", ""), look);
        var block = new TextBlock(text, look, width);
        foreach (var span in spans) block.Shape(span);
        block.SumUp();
        block.Break();
        return block;
    }

    /// <summary>Draws the text with its upper left corner at a place, or only its first letters while it is being typed in.</summary>
    public void Draw(SKCanvas canvas, float x, float y, float alpha = 1, int letters = int.MaxValue)
    {
        using var paint = new SKPaint { IsAntialias = true };
        var seen = canvas.LocalClipBounds;
        foreach (var line in lines)
        {
            // Letters may reach a little out of their line.
            if (y + line.Top - line.Height > seen.Bottom || y + line.Top + 2 * line.Height < seen.Top) continue;
            var left = x + Left(line);
            for (var i = line.FirstPiece; i < pieces.Count && pieces[i].Start < Math.Min(line.End, letters); i++)
                Draw(canvas, paint, pieces[i], line, left - edges[line.Start], y + line.Baseline, alpha, letters);
            if (line.Ellipsis is not { } dots || letters < line.End) continue;
            paint.Color = dots.Color.WithAlpha((byte)(dots.Color.Alpha * alpha));
            Outlines.Draw(canvas, paint, dots.Font, [dots.Font.GetGlyph('…')], [default], left + edges[line.End] - edges[line.Start], y + line.Baseline);
        }
    }

    private static void Draw(SKCanvas canvas, SKPaint paint, Piece piece, in Line line, float x, float y, float alpha, int letters)
    {
        var first = piece.GlyphAt(Math.Max(piece.Start, line.Start));
        var count = piece.GlyphAt(Math.Min(Math.Min(piece.End, line.End), letters)) - first;
        if (count <= 0) return;
        paint.Color = piece.Color.WithAlpha((byte)(piece.Color.Alpha * alpha));
        Outlines.Draw(canvas, paint, piece.Font, piece.Glyphs.AsSpan(first, count), piece.Points.AsSpan(first, count), x + piece.Offset, y);
    }

    /// <summary>The upper end of the caret before a letter.</summary>
    /// <param name="atLineEnd">Where a line was broken before that letter: at the end of that line, not before the letter on the next.</param>
    public SKPoint Caret(int index, bool atLineEnd = false)
    {
        index = Math.Clamp(index, 0, Text.Length);
        for (var i = lines.Count - 1; i >= 0; i--)
        {
            if (index < lines[i].Start || atLineEnd && index == lines[i].Start && i > 0 && lines[i - 1].End == index) continue;
            var x = Left(lines[i]) + edges[Math.Min(index, lines[i].End)] - edges[lines[i].Start];
            // Spaces at the end of a full line take no room, so the caret waits at the margin.
            return new(look.Wrap ? MathF.Min(x, width) : x, lines[i].Top);
        }
        return default;
    }

    /// <summary>The index before which a caret nearest to a place stands; never inside a letter of two parts.</summary>
    public int IndexAt(float x, float y)
    {
        if (lines.Count == 0) return 0;
        var at = 0;
        while (at < lines.Count - 1 && y >= lines[at + 1].Top) at++;
        var line = lines[at];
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
            yield return new(left + edges[start], line.Top, left + edges[end] + (to > line.End ? line.Height / 4 : 0), line.Top + line.Height);
        }
    }

    /// <summary>The index after the letter at an index; a letter may have several parts.</summary>
    public int Next(int index) => Letters.Next(Text, index);

    public int Previous(int index) => Letters.Previous(Text, index);

    private float Left(Line line)
    {
        var room = (float.IsFinite(width) ? width : Width) - line.Width;
        // The ink of this sign stands half its width to the right; moved, it meets the margin.
        var hang = look.Align == TextAlign.Left && line.Start < line.End && Text[line.Start] is '【' or '“' ? -(edges[line.Start + 1] - edges[line.Start]) / 2 : 0;
        return hang + look.Align switch { TextAlign.Center => room / 2, TextAlign.Right => room, _ => 0 };
    }

    private void Shape(TextSpan span)
    {
        for (int start = span.Start, end = span.Start + span.Length; start < end;)
        {
            var face = FaceAt(start, span.Bold);
            var stop = start;
            // A sign of several parts stays in the face of its first.
            while (stop < end && Text[stop] != '\n' && ReferenceEquals(FaceAt(stop, span.Bold), face)) stop = Math.Min(Next(stop), end);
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

    private void Break()
    {
        var most = look.MostLines > 0 ? look.MostLines : int.MaxValue;
        var metrics = Shaper.Metrics(look);
        var (start, end) = (0, -1);
        while (true)
        {
            // A long word has many lines, and looking for its end from each would take minutes.
            if (end < start) end = Text.IndexOf('\n', start);
            if (end < 0) end = Text.Length;
            var tooLong = edges[end] - edges[start] > width + 0.01f;
            var stop = look.Wrap && tooLong ? LastFit(start, end) : end;
            if (lines.Count == most - 1 && (stop < Text.Length || tooLong && !look.Wrap))
            {
                AddCut(start, end, metrics);
                return;
            }
            Add(start, stop, null, metrics);
            if (stop >= Text.Length) return;
            start = Text[stop] == '\n' ? stop + 1 : stop;
            while (stop != end && start < end && Text[start] == ' ') start++;
        }
    }

    /// <summary>The last place within the width where a line may end.</summary>
    private int LastFit(int start, int end)
    {
        var (best, anywhere) = (start, Next(start));
        for (var i = start; i < end;)
        {
            var next = Next(i);
            if (Text[i] != ' ' && edges[next] - edges[start] > width + 0.01f) break;
            i = next;
            anywhere = i;
            if (i == end || MayBreak(i)) best = i;
        }
        // A word longer than the line is broken anywhere.
        return best > start ? best : anywhere;
    }

    private bool MayBreak(int before)
    {
        var (last, next) = (Text[before - 1], Text[before]);
        if (next == ' ' || NotFirst.Contains(next) || NotLast.Contains(last)) return false;
        // A number keeps its unit: 1.5 mL.
        if (last == ' ' && before > 1 && char.IsAsciiDigit(Text[before - 2]) && !IsWide(next) && !char.IsAsciiDigit(next)) return false;
        return last is ' ' or '-' || IsWide(last) || IsWide(next);
    }

    private static bool IsWide(char sign) => sign >= 0x2E80;

    private void AddCut(int start, int end, in SKFontMetrics metrics)
    {
        var piece = pieces.Find(p => p.End > start) ?? pieces.LastOrDefault();
        if (piece is null) { Add(start, end, null, metrics); return; }
        var room = width - piece.Font.MeasureText("…");
        var stop = start;
        while (stop < end && edges[Next(stop)] - edges[start] <= room) stop = Next(stop);
        while (stop > start && Text[stop - 1] == ' ') stop--;
        IsCut = true;
        Add(start, stop, piece, metrics);
    }

    private void Add(int start, int end, Piece? ellipsis, in SKFontMetrics metrics)
    {
        var first = lines.Count > 0 ? lines[^1].FirstPiece : 0;
        while (first < pieces.Count && pieces[first].End <= start) first++;
        // Lines share the style's height whatever faces they mix; only enlarged letters make theirs higher.
        var larger = 1f;
        for (var i = first; i < pieces.Count && pieces[i].Start < end; i++) larger = MathF.Max(larger, pieces[i].Font.Size / look.Size);
        var visible = end;
        while (visible > start && Text[visible - 1] == ' ') visible--;
        var lineWidth = edges[look.Wrap ? visible : end] - edges[start] + (ellipsis is null ? 0 : ellipsis.Font.MeasureText("…"));
        var height = look.LineHeight * larger;
        // In whole units, or the letters of neighbouring styles would stand on different heights.
        var (above, below) = (MathF.Round(-metrics.Ascent * larger), MathF.Round(metrics.Descent * larger));
        var baseline = Height + MathF.Floor((height - above - below) / 2) + above;
        lines.Add(new(start, end, first, Height, height, baseline, lineWidth, ellipsis));
        Width = MathF.Max(Width, lineWidth);
        Height += height;
    }

    /// <param name="FirstPiece">Where its pieces begin in the list.</param>
    /// <param name="Ellipsis">The piece whose look the closing "…" has, where the text is cut.</param>
    private readonly record struct Line(int Start, int End, int FirstPiece, float Top, float Height, float Baseline, float Width, Piece? Ellipsis);
}
