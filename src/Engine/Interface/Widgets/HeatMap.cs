using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>A table of small fields, coloured by how much of what their row can reach they have.</summary>
public sealed class HeatMap : Chart, IMeasured
{
    private const float High = 24, Gap = 3, Foot = 28;

    private static readonly Color[] Levels = [Theme.ColorOf("err"), Theme.ColorOf("heat2"), Theme.ColorOf("heat3"), Theme.ColorOf("heat4"), Theme.ColorOf("heat5")];

    /// <summary>What the rows are called.</summary>
    [Authored] public string[] Rows { get; set { field = value; Measure(); } } = [];

    /// <summary>What a field of full colour stands for, row by row; where it is missing or 0, the row's highest value.</summary>
    [Authored] public float[] Most { get; set { field = value; Repaint(); } } = [];

    /// <summary>Row by row.</summary>
    [Authored] public float[] Values { get; set { field = value; Measure(); } } = [];

    protected override int Columns => Rows.Length == 0 ? 0 : Values.Length / Rows.Length;

    float IMeasured.PreferredWidth => -1;

    float IMeasured.PreferredHeight(float width) => Rows.Length * (High + Gap) + Foot;

    protected override (int Part, SKRect Area, string Text)? Find(float x, float y, float width, float height)
    {
        var row = (int)(y / (High + Gap));
        if (Columns == 0 || x < 0 || x >= width || y < 0 || row >= Rows.Length) return null;
        // A name that was cut is told whole.
        if (x < Left) return (-2 - row, SKRect.Create(0, row * (High + Gap), Left - 12, High), Rows[row]);
        var column = Math.Clamp((int)((x - Left) / (width - Left) * Columns), 0, Columns - 1);
        return (row * Columns + column, Field(row, column, width), $"{NameOf(column)}　{Rows[row]}　{TextOf(Values[row * Columns + column])}");
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        for (var row = 0; row < Rows.Length; row++)
        {
            Write(canvas, Rows[row], 0, row * (High + Gap), Left - 12, TextAlign.Right, Quiet);
            var most = row < Most.Length && Most[row] > 0 ? Most[row] : Values.AsSpan(row * Columns, Columns).ToArray().DefaultIfEmpty().Max();
            for (var column = 0; column < Columns; column++)
            {
                var index = row * Columns + column;
                var field = Field(row, column, width);
                if (float.IsNaN(Values[index])) Brush.Edge(canvas, field, 4, Line, 1);
                else Brush.Fill(canvas, field, 4, Levels[LevelOf(most > 0 ? Values[index] / most : 0)]);
                if (index == Hovered) Brush.Edge(canvas, field, 4, Lit, 2);
            }
        }
        if (Columns > 0) PaintNumbers(canvas, width, Rows.Length * (High + Gap) + 2);
    }

    /// <summary>The lowest is that of what has failed.</summary>
    private static int LevelOf(float share) => share < 0.6f ? 0 : share < 0.7f ? 1 : share < 0.8f ? 2 : share < 0.95f ? 3 : 4;

    private SKRect Field(int row, int column, float width)
    {
        var (left, room) = Column(column, width);
        return SKRect.Create(left + Gap / 2, row * (High + Gap), MathF.Max(1, room - Gap), High);
    }

    private void Measure()
    {
        Repaint();
        if (Owner != null && Owner.Driver is Rect rect) Layouts.MarkDirty(rect);
    }
}
