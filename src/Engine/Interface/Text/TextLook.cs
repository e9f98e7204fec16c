using Engine.Rendering;

namespace Engine.Interface;

public enum TextAlign { Left, Center, Right }

/// <summary>How a text is set. Sizes are in units.</summary>
public readonly record struct TextLook(float Size, float LineHeight, bool Bold = false)
{
    public Color Color { get; init; } = Color.White;
    public TextAlign Align { get; init; }

    /// <summary>Breaks lines at the given width; otherwise only where the text does.</summary>
    public bool Wrap { get; init; }

    /// <summary>Cut with "…" after so many lines; 0 never cuts.</summary>
    public int MostLines { get; init; }

    /// <summary>Reads the tags b, i, color and size; otherwise they are shown as they are.</summary>
    public bool Rich { get; init; }
}
