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

    /// <summary>Takes out what lies wholly in a part.</summary>
    public void Remove(Area part)
    {
        if (IsEmpty) return;
        var (left, bottom, right, top) = Around(part);
        for (var row = bottom; row < top; row++)
            for (var column = left; column < right; column++)
                if (part.Holds(Square(At(column, row)))) this[At(column, row)] = false;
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
            // Together with the same squares of the row below.
            var below = areas.FindLastIndex(one => one.X == run.X && one.Width == run.Width && one.Y + one.Height == run.Y);
            if (below < 0) areas.Add(run);
            else areas[below] = areas[below].Union(run);
        }
        return areas;
    }
}
