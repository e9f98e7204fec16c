using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>A rectangle of a picture on the card, in its pixels from the lower left. The default one is empty.</summary>
internal readonly record struct Area(int X, int Y, int Width, int Height)
{
    public bool IsEmpty => Width <= 0 || Height <= 0;
    public long Pixels => IsEmpty ? 0 : (long)Width * Height;

    public Area Union(Area other)
    {
        if (IsEmpty) return other;
        if (other.IsEmpty) return this;
        var (x, y) = (Math.Min(X, other.X), Math.Min(Y, other.Y));
        return new(x, y, Math.Max(X + Width, other.X + other.Width) - x, Math.Max(Y + Height, other.Y + other.Height) - y);
    }

    public Area Cut(Area other)
    {
        var (x, y) = (Math.Max(X, other.X), Math.Max(Y, other.Y));
        return new(x, y, Math.Min(X + Width, other.X + other.Width) - x, Math.Min(Y + Height, other.Y + other.Height) - y);
    }

    /// <summary>With so many pixels more on each side.</summary>
    public Area Grown(int edge) => new(X - edge, Y - edge, Width + 2 * edge, Height + 2 * edge);

    /// <summary>
    /// The next piece where it is drawn one after the other. The processor works on everything that a piece meets, so they are
    /// nearly square, and lie as its own squares do.
    /// </summary>
    /// <param name="done">Where it begins, in pixels counted row by row; behind the last one that is all of them.</param>
    /// <param name="pixels">How many this one should have.</param>
    public Area Piece(ref int done, int pixels)
    {
        const int side = 64;
        var (x, y) = (done % Width, done / Width);
        var height = Math.Min(Height - y, side - (Y + y) % side);
        if (x == 0 && pixels >= Width * (height + side)) height = Math.Min(Height - y, height + (pixels / Width - height) / side * side);
        var width = Math.Min(Width - x, Math.Max(1, pixels / height));
        // Else the next one would be a sliver.
        if (Width - x - width < width / 2) width = Width - x;
        done = x + width == Width ? (y + height) * Width : done + width;
        return new(X + x, Y + y, width, height);
    }

    public bool Meets(Area other) => !Cut(other).IsEmpty;

    public bool Holds(Area other) => other.IsEmpty || Union(other) == this;

    /// <summary>What holds a rectangle that is not in whole pixels, and one more on each side.</summary>
    public static Area Around(Vector2 min, Vector2 max)
    {
        var (x, y) = ((int)MathF.Floor(min.X) - 1, (int)MathF.Floor(min.Y) - 1);
        return new(x, y, (int)MathF.Ceiling(max.X) + 1 - x, (int)MathF.Ceiling(max.Y) + 1 - y);
    }

    /// <summary>Where a view shows a box; all of the view when the box reaches behind the eye, nothing when it lies aside.</summary>
    /// <param name="edge">So many pixels more on each side.</param>
    /// <param name="way">Along this, the box is drawn out, as a shade is.</param>
    public static Area Of(in CameraView view, in Bounds box, float edge = 0, Vector3 way = default)
    {
        if (!view.Sees(way == default ? box : box.Union(new(box.Min + way, box.Max + way)))) return default;
        var whole = new Area(view.X, view.Y, view.Width, view.Height);
        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        for (var i = 0; i < (way == default ? 8 : 16); i++)
        {
            if (!TrySee(view, box, way, i, out var place)) return whole;
            (min, max) = (Vector2.Min(min, place), Vector2.Max(max, place));
        }
        // Numbers of what lies far aside are too large for whole ones.
        Vector2 low = new(view.X - 2, view.Y - 2), high = new(view.X + view.Width + 2, view.Y + view.Height + 2);
        return Around(Vector2.Clamp(min - new Vector2(edge), low, high), Vector2.Clamp(max + new Vector2(edge), low, high)).Cut(whole);
    }

    /// <summary>Where a view shows a corner of a box, the last eight of which are drawn out along a way; false when it lies behind the eye.</summary>
    public static bool TrySee(in CameraView view, in Bounds box, Vector3 way, int number, out Vector2 place)
    {
        var corner = new Vector3((number & 1) == 0 ? box.Min.X : box.Max.X, (number & 2) == 0 ? box.Min.Y : box.Max.Y, (number & 4) == 0 ? box.Min.Z : box.Max.Z);
        var clip = Vector4.Transform(new Vector4((number & 8) == 0 ? corner : corner + way, 1), view.WorldToClip);
        place = new(view.X + (clip.X / clip.W + 1) / 2 * view.Width, view.Y + (clip.Y / clip.W + 1) / 2 * view.Height);
        return clip.W >= 1e-4f;
    }
}
