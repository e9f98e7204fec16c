using Engine.Base;

namespace Engine.Rendering;

/// <summary>Where the scene's picture has smooth edges already, while things still move elsewhere.</summary>
internal sealed class Patches
{
    private readonly Mosaic rough = new(), some = new();
    private Area all;

    /// <summary>The frame in which something was last drawn quickly in each square.</summary>
    private long[] changed = [];

    /// <summary>Whether all of the picture is as good as it can be.</summary>
    public bool AreSmooth => rough.IsEmpty;

    /// <summary>A whole new picture, without smooth edges.</summary>
    public void Reset(int width, int height)
    {
        rough.Clear(all = new(0, 0, width, height));
        if (changed.Length != rough.Squares) changed = new long[rough.Squares];
        Change(all);
    }

    /// <summary>Something was drawn quickly here, or has still to be drawn.</summary>
    public void Change(Area part)
    {
        rough.Add(part);
        var (left, bottom, right, top) = rough.Around(part);
        for (var row = bottom; row < top; row++) changed.AsSpan(rough.At(left, row), right - left).Fill(Time.Frame);
    }

    /// <summary>The area around all that has no smooth edges, and has rested for so many frames.</summary>
    public Area Rough(int frames)
    {
        var around = default(Area);
        for (var i = 0; i < changed.Length && !AreSmooth; i++)
            if (rough[i] && changed[i] <= Time.Frame - frames) around = around.Union(rough.Square(i));
        return around;
    }

    /// <summary>Where something has changed after a frame.</summary>
    public List<Area> ChangedAfter(long frame)
    {
        some.Clear(all);
        for (var i = 0; i < changed.Length; i++) some[i] = changed[i] > frame;
        return some.Areas();
    }

    /// <summary>A fine picture of an area, begun in a frame, is there.</summary>
    /// <returns>Where nothing has changed since.</returns>
    public List<Area> Smooth(Area area, long begun)
    {
        some.Clear(all);
        some.Add(area);
        for (var i = 0; i < changed.Length; i++)
        {
            if (!some[i]) continue;
            if (changed[i] > begun) some[i] = false;
            else rough[i] = false;
        }
        return some.Areas();
    }
}
