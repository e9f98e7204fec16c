using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Parts of a picture that may have any shape, made of small squares.</summary>
internal sealed class Mosaic
{
    private const int Side = 16;

    private readonly List<Area> areas = [];
    private Area all;
    private int columns;
    private bool[] squares = [];

    /// <summary>How many pixels it holds.</summary>
    public long Pixels => (long)Count * Side * Side;

    /// <summary>How many squares it holds, and the picture has.</summary>
    public int Count { get; private set; }
    public int Squares => squares.Length;

    public bool IsEmpty => Count == 0;

    public bool this[int square]
    {
        get => squares[square];
        set
        {
            if (squares[square] == value) return;
            squares[square] = value;
            Count += value ? 1 : -1;
        }
    }

    /// <summary>Empties it, for a picture that lies here.</summary>
    public void Clear(Area picture)
    {
        (all, columns, Count) = (picture, (picture.Width + Side - 1) / Side, 0);
        var count = columns * ((picture.Height + Side - 1) / Side);
        if (squares.Length != count) squares = new bool[count];
        else Array.Clear(squares);
    }

    public void Add(Area part)
    {
        var (left, bottom, right, top) = Around(part);
        for (var row = bottom; row < top; row++)
            for (var column = left; column < right; column++) this[At(column, row)] = true;
    }

    /// <summary>Takes out what a part touches.</summary>
    /// <returns>All that was taken out.</returns>
    public Area Remove(Area part)
    {
        var (left, bottom, right, top) = Around(part);
        for (var row = bottom; row < top; row++)
            for (var column = left; column < right; column++) this[At(column, row)] = false;
        return new Area(all.X + left * Side, all.Y + bottom * Side, (right - left) * Side, (top - bottom) * Side).Cut(all);
    }

    /// <summary>Adds where a view shows a box: of a shaft that lies aslant that is far less than the rectangle around it.</summary>
    /// <param name="edge">So many pixels more on each side.</param>
    /// <param name="way">Along this, the box is drawn out, as a shade is.</param>
    public void Add(in CameraView view, in Bounds box, float edge = 0, Vector3 way = default)
    {
        var around = Area.Of(view, box, edge, way);
        if (around.IsEmpty) return;
        Span<Vector2> corners = stackalloc Vector2[way == default ? 8 : 16];
        for (var i = 0; i < corners.Length; i++)
            if (!Area.TrySee(view, box, way, i, out corners[i]))
            {
                Add(around);
                return;
            }
        var (left, bottom, right, top) = Around(around);
        edge++;
        for (var row = bottom; row < top; row++)
        {
            // The outermost places of its edges between the lower and the upper side of this row.
            float low = all.Y + row * Side - edge, high = low + Side + 2 * edge, from = float.MaxValue, to = float.MinValue;
            for (var i = 0; i < corners.Length; i++)
                for (var side = 1; side < corners.Length; side <<= 1)
                {
                    if ((i & side) != 0) continue;
                    var (a, b) = (corners[i], corners[i | side]);
                    if (a.Y > b.Y) (a, b) = (b, a);
                    if (b.Y < low || a.Y > high) continue;
                    var slope = b.Y > a.Y ? (b.X - a.X) / (b.Y - a.Y) : 0;
                    var (first, last) = (a.Y < low ? a.X + (low - a.Y) * slope : a.X, b.Y > high ? b.X - (b.Y - high) * slope : b.X);
                    (from, to) = (MathF.Min(from, MathF.Min(first, last)), MathF.Max(to, MathF.Max(first, last)));
                }
            if (from > to) continue;
            var begin = Math.Max(left, (int)MathF.Floor((MathF.Max(from, around.X) - edge - all.X) / Side));
            var end = Math.Min(right - 1, (int)MathF.Floor((MathF.Min(to, around.X + around.Width) + edge - all.X) / Side));
            for (var column = begin; column <= end; column++) this[At(column, row)] = true;
        }
    }

    /// <summary>Moves what lies wholly in a part into another one.</summary>
    public void MoveTo(Mosaic other, Area part)
    {
        if (IsEmpty) return;
        var (left, bottom, right, top) = Around(part);
        for (var row = bottom; row < top; row++)
            for (var column = left; column < right; column++)
                if (At(column, row) is var square && this[square] && part.Holds(Square(square))) (this[square], other[square]) = (false, true);
    }

    /// <summary>Moves some of its squares into another one, from below, until that has so many pixels more.</summary>
    public void MoveTo(Mosaic other, int pixels)
    {
        for (var i = 0; i < squares.Length && !IsEmpty && pixels > 0; i++)
        {
            if (!squares[i]) continue;
            this[i] = false;
            if (other[i]) continue;
            other[i] = true;
            pixels -= Side * Side;
        }
    }

    /// <summary>The squares that a part touches, from the lower left.</summary>
    public (int Left, int Bottom, int Right, int Top) Around(Area part)
    {
        part = part.Cut(all);
        if (part.IsEmpty) return default;
        var (x, y) = (part.X - all.X, part.Y - all.Y);
        return (x / Side, y / Side, (x + part.Width + Side - 1) / Side, (y + part.Height + Side - 1) / Side);
    }

    public int At(int column, int row) => row * columns + column;

    public Area Square(int square) => new Area(all.X + square % columns * Side, all.Y + square / columns * Side, Side, Side).Cut(all);

    /// <summary>The same as rectangles, none of which lies over another. The list is used again for the next answer.</summary>
    public List<Area> Areas()
    {
        areas.Clear();
        for (var i = 0; i < squares.Length && !IsEmpty; i++)
        {
            if (!squares[i]) continue;
            var from = i;
            while ((i + 1) % columns != 0 && squares[i + 1]) i++;
            var run = Square(from).Union(Square(i));
            // Together with the same squares of the row below. A search with a lambda would leave something to collect for every square.
            var below = areas.Count - 1;
            while (below >= 0 && (areas[below].X, areas[below].Width, areas[below].Y + areas[below].Height) != (run.X, run.Width, run.Y)) below--;
            if (below < 0) areas.Add(run);
            else areas[below] = areas[below].Union(run);
        }
        return areas;
    }
}
