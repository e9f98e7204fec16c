using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Shows one of the line icons by its name.</summary>
public sealed class Icon : Graphic, IMeasured
{
    public Icon() => AcceptsPointers = false;

    /// <summary>The icon's name; an empty one shows nothing.</summary>
    [Authored]
    public string Glyph
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Repaint();
            if (Owner != null && Owner.Driver is Rect rect && rect.Above is var above && above != null) Layouts.MarkDirty(above);
        }
    } = "";

    public bool TakesRoom => Glyph.Length > 0;

    /// <summary>The side of the square that it is drawn in: 20, 24, 32 or 64.</summary>
    [Authored]
    public float Size
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Repaint();
            if (Owner != null && Owner.Driver is Rect rect) Layouts.MarkDirty(rect);
        }
    } = 24;

    [Authored] public Color Color { get; set { if (field != value) { field = value; Repaint(); } } } = Theme.ColorOf("text2");

    public float PreferredWidth => Size;

    public float PreferredHeight(float width) => Size;

    /// <summary>It keeps its size in an element that is smaller.</summary>
    protected internal override float Overflow => Owner.Driver is Rect rect ? MathF.Max(0, (Size - MathF.Min(rect.Size.X, rect.Size.Y)) / 2) : 0;

    protected internal override void Paint(SKCanvas canvas, float width, float height) =>
        Icons.Draw(canvas, Glyph, (width - Size) / 2, (height - Size) / 2, Size, Color);
}
