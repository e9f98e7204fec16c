using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Shows a text in one of the theme's styles.</summary>
public sealed class Label : Graphic, IText, IMeasured
{
    private string style = "body";
    private TextLook look = new(18, 28) { Rich = true, Wrap = true };
    private string text = "";
    private Color color = Theme.ColorOf("text1");
    private TextBlock? block, measured;
    private float blockWidth = -1, measuredWidth = -1, below = Around;

    /// <summary>Letters reach out of their lines a little.</summary>
    private const float Around = 4;

    /// <summary>What goes on for longer than a screen is read by nobody.</summary>
    private const float MostBelow = 1000;

    public Label() => AcceptsPointers = false;

    [Authored]
    public string Text
    {
        get => text;
        set
        {
            if (text == (value ?? "")) return;
            text = value ?? "";
            Change(size: true);
        }
    }

    /// <summary>The style's name: note, body, strong, title, heading and so on.</summary>
    [Authored]
    public string Style
    {
        get => style;
        set
        {
            if (!Theme.TryStyle(value, out var found)) throw new FormatException($"there is no text style {value}{Nearest.Hint(value, Theme.StyleNames)}");
            style = value;
            look = look with { Size = found.Size, LineHeight = found.LineHeight, Bold = found.Bold };
            Change(size: true);
        }
    }

    [Authored]
    public Color Color
    {
        get => color;
        set
        {
            if (color == value) return;
            color = value;
            Change(size: false);
        }
    }

    /// <summary>Keeps its colour whatever state the widget shows that it stands on, as a note in a row does.</summary>
    [Authored] public bool OwnColor { get; set; }

    /// <summary>The size of the letters, where it differs from the style's.</summary>
    [Authored]
    public float FontSize
    {
        get => look.Size;
        set
        {
            if (look.Size == value || value <= 0) return;
            look = look with { Size = value, LineHeight = MathF.Round(value * 1.5f) };
            Change(size: true);
        }
    }

    [Authored] public bool Bold { get => look.Bold; set { look = look with { Bold = value }; Change(size: true); } }

    [Authored] public TextAlign Align { get => look.Align; set { look = look with { Align = value }; Change(size: false); } }

    /// <summary>Whether long lines are broken; otherwise they are cut with "…".</summary>
    [Authored] public bool Wrap { get => look.Wrap; set { look = look with { Wrap = value, MostLines = value ? 0 : 1 }; Change(size: true); } }

    /// <summary>Cut with "…" after so many lines; 0 never cuts.</summary>
    [Authored] public int MostLines { get => look.MostLines; set { look = look with { MostLines = value }; Change(size: true); } }

    /// <summary>Whether tags such as &lt;b&gt; are read.</summary>
    [Authored] public bool Rich { get => look.Rich; set { look = look with { Rich = value }; Change(size: true); } }

    /// <summary>In the middle of its height instead of at the top.</summary>
    [Authored] public bool Centered { get; set { field = value; Repaint(); } } = true;

    /// <summary>Shows only so many letters, as if they were being typed in; -1 shows all.</summary>
    [Authored] public int VisibleLetters { get; set { if (field != value) { field = value; Repaint(); } } } = -1;

    /// <summary>The colour is a signal set by logic: it is shown in the form that can be read on this ground.</summary>
    [Authored] public bool Signal { get; set { field = value; Change(size: false); } }
    [Authored] public bool OnPaper { get; set { field = value; Change(size: false); } }

    /// <summary>Whether part of the text did not fit.</summary>
    public bool IsCut => Owner.Driver is Rect rect && Block(rect.Size.X).IsCut;

    public float PreferredWidth => MathF.Ceiling(Measure(float.PositiveInfinity).Width + 0.5f);

    public float PreferredHeight(float width) => Measure(look.Wrap ? width : float.PositiveInfinity).Height;

    /// <summary>A text that needs more lines than it has room for goes on below that: how far is known once it is drawn.</summary>
    protected internal override float Overflow => below;

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        var shown = Block(width);
        var reach = Math.Clamp(shown.Height - height, Around, MostBelow);
        if (reach != below)
        {
            below = reach;
            Repaint();
            Rect.PlaceVersion++;
        }
        shown.Draw(canvas, 0, Centered ? MathF.Max(0, (height - shown.Height) / 2) : 0, letters: VisibleLetters < 0 ? int.MaxValue : VisibleLetters);
    }

    private TextBlock Block(float width)
    {
        if (block is not null && blockWidth == width) return block;
        blockWidth = width;
        return block = TextBlock.Set(text, look with { Color = Signal ? Theme.Signal(color, OnPaper) : color }, width);
    }

    private TextBlock Measure(float width)
    {
        if (measured is not null && measuredWidth == width) return measured;
        measuredWidth = width;
        return measured = TextBlock.Set(text, look, width);
    }

    private void Change(bool size)
    {
        block = null;
        if (size) measured = null;
        Repaint();
        if (size && Owner != null && Owner.Driver is Rect rect) Layouts.MarkDirty(rect);
    }
}
