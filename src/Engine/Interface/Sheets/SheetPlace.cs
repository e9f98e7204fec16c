using System.Numerics;
using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>Where a graphic was drawn last, to know what has to be drawn again.</summary>
internal sealed class SheetPlace
{
    public bool Stale = true;
    public Sheet? Sheet;
    public int Index;
    public Matrix3x2 Matrix;
    public Vector2 Size, Min;

    /// <summary>Shows the graphic's own texture, if it has one.</summary>
    public QuadBatch? Live;

    /// <summary>The frame in which that was seen last.</summary>
    public long SeenLive = -2;

    /// <summary>What it covers, in pixels of the sheet's layer.</summary>
    public SKRect Area;
}
