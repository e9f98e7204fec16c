using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>A chart in columns. The part under the mouse is lit, and says what it stands for once the mouse rests on it.</summary>
public abstract class Chart : Graphic
{
    protected static readonly Color Quiet = Theme.ColorOf("text3"), Line = Theme.ColorOf("hair"), Lit = Theme.ColorOf("text1");

    /// <summary>Lies under the mouse and carries the tooltip.</summary>
    private SceneObject? spot;

    /// <summary>Room for texts at the left side. Charts above one another that have the same line up.</summary>
    [Authored] public float Left { get; set { field = value; Repaint(); } } = 60;

    /// <summary>What the tooltips call the columns; those without a name have their number.</summary>
    [Authored] public string[] Names { get; set { field = value; Repaint(); } } = [];

    /// <summary>How values are written.</summary>
    [Authored] public string Format { get; set { field = value; Repaint(); } } = "0";

    /// <summary>Said of a column that has no value (NaN), which is drawn empty.</summary>
    [Authored] public string Missing { get; set { field = value; Repaint(); } } = "";

    protected abstract int Columns { get; }

    /// <summary>The part that is lit; none below 0.</summary>
    protected int Hovered { get; private set; } = -1;

    /// <summary>The part at a place, with its rectangle and what it says.</summary>
    protected abstract (int Part, SKRect Area, string Text)? Find(float x, float y, float width, float height);

    protected string TextOf(float value) => float.IsNaN(value) ? Missing : value.ToString(Format);

    protected string NameOf(int column) => column < Names.Length && Names[column].Length > 0 ? $"{column + 1}　{Names[column]}" : $"{column + 1}";

    protected (float Left, float Width) Column(int index, float width) => (Left + index * (width - Left) / Columns, (width - Left) / Columns);

    protected internal override void OnUpdate()
    {
        var target = Pointers.Mouse.Target;
        var found = Owner.Driver is Rect rect && target != null && (target == Owner || target == spot) && Owner.PointToLocal(Pointers.Mouse.WorldPosition) is var at
            ? Find(at.X - rect.LocalMin.X, rect.LocalMax.Y - at.Y, rect.Size.X, rect.Size.Y) : null;
        if ((found?.Part ?? -1) == Hovered) return;
        Hovered = found?.Part ?? -1;
        Repaint();
        if (spot == null) spot = Store.Create("ChartSpot", Owner);
        if (spot == null) return;
        spot.Active = found is not null;
        if (found is not var (_, area, text)) return;
        var place = spot.Get<Rect>()!;
        place.Free = true;
        place.PlaceFromUpperLeft(area.Left, area.Top, area.Width, area.Height);
        spot.Get<Tooltip>()!.Text = text;
    }

    /// <summary>Writes numbers below the columns, as many as there is room for.</summary>
    protected void PaintNumbers(SKCanvas canvas, float width, float top)
    {
        var step = Columns * 36 <= width - Left ? 1 : 5;
        for (var i = 0; i < Columns; i++)
        {
            if (step > 1 && i > 0 && (i + 1) % step != 0) continue;
            var (left, room) = Column(i, width);
            Write(canvas, $"{i + 1}", left + room / 2 - 30, top, 60, TextAlign.Center, Quiet);
        }
    }

    protected static void Write(SKCanvas canvas, string text, float x, float y, float width, TextAlign align, Color color)
    {
        Theme.TryStyle("note", out var style);
        TextBlock.Set(text, style with { Color = color, Align = align, MostLines = 1 }, width).Draw(canvas, x, y);
    }
}
