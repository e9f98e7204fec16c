using System.Runtime.InteropServices;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Remembers the things of a picture, each by its look, so that the next one need be drawn only where they differ.</summary>
internal sealed class DrawnThings
{
    private List<(int Look, Bounds Box)> now = [], drawn = [];

    public void Begin() => now.Clear();

    public void Add(int look, in Bounds box) => now.Add((look, box));

    /// <summary>The boxes of all that came, went or changed since the last picture.</summary>
    public void Compare(List<Bounds> changed)
    {
        now.Sort(static (a, b) => a.Look.CompareTo(b.Look));
        int i = 0, j = 0;
        while (i < now.Count || j < drawn.Count)
        {
            var order = i == now.Count ? 1 : j == drawn.Count ? -1 : now[i].Look.CompareTo(drawn[j].Look);
            if (order < 0) changed.Add(now[i++].Box);
            else if (order > 0) changed.Add(drawn[j++].Box);
            else (i, j) = (i + 1, j + 1);
        }
    }

    /// <summary>What was compared last is drawn now.</summary>
    public void Keep()
    {
        (now, drawn) = (drawn, now);
        now.Clear();
    }
}
