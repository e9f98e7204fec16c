using SkiaSharp;

namespace Engine.Interface;

/// <summary>The cap of a key, for texts that explain the keyboard.</summary>
public sealed class KeyCap : Graphic
{
    public KeyCap() => AcceptsPointers = false;

    protected internal override void Paint(SKCanvas canvas, float width, float height) => Controls.KeyCap(canvas, SKRect.Create(width, height));
}
