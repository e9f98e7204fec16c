using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Something in a picture: a number for its look, its box in the world, and how many pixels it reaches beyond that.</summary>
internal readonly record struct DrawnThing(int Look, Bounds Box, float Edge = 0);

/// <summary>Remembers the things of a picture, so that the next one need be drawn only where they differ.</summary>
internal sealed class DrawnThings
{
    private readonly List<DrawnThing> changed = [];
    private List<DrawnThing> now = [], drawn = [];

    /// <summary>Notes the first items of a list as what there is now.</summary>
    /// <param name="shape">Only where they are counts, as for maps.</param>
    public void See(DrawList list, int count, bool shape = false)
    {
        now.Clear();
        list.Tell(this, count, shape);
    }

    public void Add(int look, in Bounds box, float edge = 0) => now.Add(new(look, box, edge));

    /// <summary>All that came, went or changed since the last picture: the old ones and the new ones.</summary>
    public List<DrawnThing> Compare()
    {
        changed.Clear();
        now.Sort(static (a, b) => a.Look.CompareTo(b.Look));
        int i = 0, j = 0;
        while (i < now.Count || j < drawn.Count)
        {
            var order = i == now.Count ? 1 : j == drawn.Count ? -1 : now[i].Look.CompareTo(drawn[j].Look);
            if (order < 0) changed.Add(now[i++]);
            else if (order > 0) changed.Add(drawn[j++]);
            else (i, j) = (i + 1, j + 1);
        }
        return changed;
    }

    /// <summary>What there is now has been drawn.</summary>
    public void Keep()
    {
        now.Sort(static (a, b) => a.Look.CompareTo(b.Look));
        (now, drawn) = (drawn, now);
    }
}
