using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>A component that draws something in its element's rectangle and can be met by the pointer.</summary>
public abstract class Graphic : Component
{
    internal readonly SheetPlace Place = new();

    /// <summary>Whether the pointer meets it, or goes through to what lies behind.</summary>
    [Authored] public bool AcceptsPointers { get; set; } = true;

    /// <summary>The pointer meets it outside its rectangle too, so that nothing behind a question can be pressed.</summary>
    [Authored] public bool Modal { get; set; }

    /// <summary>How far it draws beyond its rectangle: a shadow, a focus ring.</summary>
    protected internal virtual float Overflow => 0;

    /// <summary>How far the pointer meets it beyond its left and right side: a grip that stands out at the ends.</summary>
    protected internal virtual float Reach => 0;

    /// <summary>Draws nothing as it is now, and is there only to be met by the pointer or to be filled later.</summary>
    protected internal virtual bool IsClear => false;

    /// <summary>A texture on the graphics card that is shown in place of drawing: video, a camera's view.</summary>
    protected internal virtual Texture? Live => null;

    /// <summary>Changes how that texture is laid into the element.</summary>
    protected internal virtual void ShapeLive(ref Quad quad) { }

    /// <summary>Draws at (0, 0), the upper left corner, with y downwards, in units. Called only when something changed.</summary>
    protected internal abstract void Paint(SKCanvas canvas, float width, float height);

    /// <summary>Says that it would draw itself differently now.</summary>
    public void Repaint() => Place.Stale = true;

    protected internal override void OnEnable() => Rect.StructureVersion++;

    protected internal override void OnDisable()
    {
        Place.Live?.Hide();
        Rect.StructureVersion++;
    }
}
