using Engine.Base;

namespace Engine.Rendering;

/// <summary>The first part of a map of shades, drawn over several frames before the first picture of a scene: that may have hundreds of things.</summary>
internal sealed class HeadStart
{
    /// <summary>Fewer would not be worth the wait for the driver.</summary>
    private const int ThingsAtOnce = 12;

    /// <summary>A few parts of a machine can have as many as a whole room.</summary>
    private const int TrianglesAtOnce = 6_000;

    private int things, map;

    /// <summary>What the map held before is gone.</summary>
    public bool HasBegun => map != 0;

    /// <summary>Draws more things of a map, as long as there is time.</summary>
    /// <param name="wanted">The number of the map. Another one means that something moves: then the rest is drawn in one go.</param>
    /// <param name="count">How many of the things in the list belong to it.</param>
    /// <param name="fill">Draws the things from one place in the list to another.</param>
    /// <returns>Whether the turn of the map itself has come.</returns>
    public bool Draw(int wanted, DrawList list, int count, FrameShare share, Action<int, int> fill)
    {
        if (HasBegun && map != wanted) return true;
        if (!HasBegun)
        {
            map = wanted;
            // Emptied for the first time, it gets its memory.
            fill(0, 0);
            Card.Gl.Finish();
            if (share.IsOver) return false;
        }
        while (things < count)
        {
            var from = things;
            fill(from, things = Next(list, from, count));
            Card.Gl.Finish();
            if (share.IsOver) return false;
        }
        return true;
    }

    /// <summary>Up to which thing they are drawn in one go.</summary>
    public static int Next(DrawList list, int from, int count)
    {
        var to = from;
        for (var triangles = 0; to < count && to - from < ThingsAtOnce && triangles < TrianglesAtOnce; to++) triangles += list[to].Count / 3;
        return to;
    }

    /// <returns>How many things of the map are drawn already.</returns>
    public int End(int wanted)
    {
        var drawn = map == wanted ? things : 0;
        (things, map) = (0, 0);
        return drawn;
    }
}
