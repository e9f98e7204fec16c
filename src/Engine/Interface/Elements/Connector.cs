using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Joins two elements with a soft line, from the middle of one edge to that of another. Its own element reaches over both.</summary>
public sealed class Connector : Graphic
{
    private const float Width = 2;

    public Connector() => AcceptsPointers = false;

    public Rect? from, to;

    private (SKRect From, SKRect To) drawn;
    private int seen;

    [Authored] public Color Color { get; set { field = value; Repaint(); } } = Theme.ColorOf("pControl");

    /// <summary>For what belongs together without leading from one to the other.</summary>
    [Authored] public bool Dotted { get; set { field = value; Repaint(); } }

    /// <summary>What it joins may move while its own element stays as it is, also where nobody sees it.</summary>
    protected internal override void OnUpdate()
    {
        if (seen == Rect.PlaceVersion || from == null || to == null) return;
        seen = Rect.PlaceVersion;
        if (drawn != (Area(from), Area(to))) Repaint();
    }

    protected internal override void Paint(SKCanvas canvas, float width, float height)
    {
        if (from == null || to == null) return;
        var (a, b) = drawn = (Area(from), Area(to));
        using var line = new SKPathBuilder();
        // Those above one another are joined straight, others by a line that leaves and arrives level.
        if (a.Left < b.Right && b.Left < a.Right)
        {
            var x = (MathF.Max(a.Left, b.Left) + MathF.Min(a.Right, b.Right)) / 2;
            line.MoveTo(x, a.MidY < b.MidY ? a.Bottom : a.Top);
            line.LineTo(x, a.MidY < b.MidY ? b.Top : b.Bottom);
        }
        else
        {
            var (start, end) = a.MidX < b.MidX ? (new SKPoint(a.Right, a.MidY), new SKPoint(b.Left, b.MidY)) : (new SKPoint(a.Left, a.MidY), new SKPoint(b.Right, b.MidY));
            var bend = (start.X + end.X) / 2;
            line.MoveTo(start);
            line.CubicTo(bend, start.Y, bend, end.Y, end.X, end.Y);
        }
        using var path = line.Detach();
        using var dots = Dotted ? SKPathEffect.CreateDash([0, 3 * Width], 0) : null;
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = Width, StrokeCap = SKStrokeCap.Round, Color = Color.ToSkia(), PathEffect = dots };
        canvas.DrawPath(path, paint);
    }

    /// <summary>Where an element lies on this one, measured from the upper left corner.</summary>
    private SKRect Area(Rect element)
    {
        var own = Owner.Get<Rect>()!;
        var (low, _, high, _) = element.WorldCorners;
        Vector3 min = Owner.PointToLocal(low), max = Owner.PointToLocal(high);
        return new(min.X - own.LocalMin.X, own.LocalMax.Y - max.Y, max.X - own.LocalMin.X, own.LocalMax.Y - min.Y);
    }
}
