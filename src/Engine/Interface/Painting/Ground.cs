using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>The colours of a widget in one state: of its ground, and of the text and the icon that stand on it.</summary>
public readonly record struct Ground(Color Fill, Color Text, Color Icon, Color Edge = default, float EdgeWidth = 0, bool Bold = false)
{
    public void Paint(SKCanvas canvas, SKRect area, float radius)
    {
        Brush.Fill(canvas, area, radius, Fill);
        Brush.Edge(canvas, area, radius, Edge, EdgeWidth);
    }
}
