using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Upright bars, one for each value, with their numbers below.</summary>
public sealed class BarChart : Chart
{
    private const float Foot = 28, Head = 28;

    [Authored] public float[] Values { get; set { field = value; Repaint(); } } = [];

    /// <summary>What a bar of full height stands for; with 0 the highest value.</summary>
    [Authored] public float Most { get; set { field = value; Repaint(); } } = 100;

    /// <summary>A dashed line; bars that do not reach it have failed. There is none at 0.</summary>
    [Authored] public float Pass { get; set { field = value; Repaint(); } }

    /// <summary>Writes each value over its bar, where there is room.</summary>
    [Authored] public bool ShowsValues { get; set { field = value; Repaint(); } }

    protected override int Columns => Values.Length;

    protected override (int Part, SKRect Area, string Text)? Find(float x, float y, float width, float height)
    {
        if (Values.Length == 0 || x < Left || x >= width || y < 0 || y > height) return null;
        var index = Math.Clamp((int)((x - Left) / (width - Left) * Values.Length), 0, Values.Length - 1);
        // So that low bars can be met, too.
        var ((left, room), top) = (Column(index, width), MathF.Min(Bar(index, width, height).Top, height - Foot - 24));
        return y < top ? null : (index, new(left, top, left + room, height), $"{NameOf(index)}　{TextOf(Values[index])}");
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        var ground = height - Foot;
        foreach (var mark in Pass > 0 ? [0, Pass, Full] : (float[])[0, Full])
        {
            var y = ground - mark / Full * (ground - Head);
            Write(canvas, mark.ToString(Format), 0, y - 12, Left - 12, TextAlign.Right, Quiet);
            if (mark == Pass && Pass > 0) Dash(canvas, y, width);
            else Brush.Line(canvas, Left, y, width, y, Line, 1);
        }
        for (var i = 0; i < Values.Length; i++)
        {
            if (float.IsNaN(Values[i]))
            {
                PaintMissing(canvas, Column(i, width), ground, i == Hovered ? Lit : Quiet);
                continue;
            }
            var bar = Bar(i, width, height);
            var color = i == Hovered ? Lit : Theme.ColorOf(Values[i] < Pass ? "err" : "accent");
            // Round above, square on the ground.
            canvas.Save();
            canvas.ClipRect(bar);
            Brush.Fill(canvas, new(bar.Left, bar.Top, bar.Right, bar.Bottom + 4), 3, color);
            canvas.Restore();
            if (ShowsValues && Column(i, width).Width >= 32) Write(canvas, Values[i].ToString(Format), bar.MidX - 40, bar.Top - 26, 80, TextAlign.Center, Lit);
        }
        PaintNumbers(canvas, width, ground + 4);
    }

    private float Full => Most > 0 ? Most : Values.Length > 0 && Values.Max() is > 0 and var most ? most : 1;

    private SKRect Bar(int index, float width, float height)
    {
        var (left, room) = Column(index, width);
        var wide = Math.Clamp(room * 0.55f, MathF.Min(12, room * 0.8f), 30);
        var high = float.IsNaN(Values[index]) ? 0 : Math.Clamp(Values[index] / Full, 0, 1) * (height - Foot - Head);
        return SKRect.Create(left + (room - wide) / 2, height - Foot - high, wide, high);
    }

    /// <summary>Letter below letter, since columns are narrow; too narrow ones stay empty.</summary>
    private void PaintMissing(SKCanvas canvas, (float Left, float Width) column, float ground, Color color)
    {
        const float line = 20;
        if (column.Width < line) return;
        for (var i = 0; i < Missing.Length; i++) Write(canvas, Missing[i..(i + 1)], column.Left + column.Width / 2 - 15, ground - (Missing.Length - i) * line - 8, 30, TextAlign.Center, color);
    }

    private void Dash(SKCanvas canvas, float y, float width)
    {
        // Only what is seen: a lesson may make it millions wide, and so far out the next dash is no further.
        var seen = canvas.LocalClipBounds;
        for (var x = Left + MathF.Floor(MathF.Max(0, seen.Left - Left) / 10) * 10; x < MathF.Min(width, seen.Right) && x + 10 > x; x += 10)
            Brush.Line(canvas, x, y, MathF.Min(x + 5, width), y, Theme.ColorOf("warn") with { A = 0.7f }, 1.5f);
    }
}
