namespace Engine.Rendering;

// Solid things may be drawn in any order. What saves pixels is done here, on top of the sorting.
internal sealed partial class DrawList
{
    private int[] looks = [], others = [];
    private bool[] isFirst = [];

    /// <summary>How many of the first items can be noted and lit later.</summary>
    public int NotedCount { get; private set; }

    /// <summary>How many come before what lies behind all solid things, such as the ground around a model.</summary>
    public int NearCount { get; private set; }

    private void PutInOrder()
    {
        if (looks.Length < items.Length) (looks, others, isFirst) = (new int[items.Length], new int[items.Length], new bool[items.Length]);
        // What is drawn first and hides nothing can just as well come when all that stands before it is there: then nobody
        // works out pixels that are never seen.
        var behind = 0;
        while (behind < SolidCount && items[order[behind]] is { Quads: null, State.WritesDepth: false }) behind++;
        NearCount = SolidCount;
        if (behind > 0)
        {
            for (var i = 0; i < SolidCount; i++) isFirst[i] = i >= behind;
            NearCount = PutFirst(SolidCount);
        }
        if (!Card.IsSoftware) return;
        for (var i = 0; i < NearCount; i++) isFirst[i] = items[order[i]] is { Quads: null, State.CanBeNoted: true };
        NotedCount = PutFirst(NearCount);
    }

    /// <summary>Brings the marked ones of so many items to the beginning; both parts keep their order.</summary>
    private int PutFirst(int count)
    {
        int first = 0, left = 0;
        for (var i = 0; i < count; i++)
        {
            if (isFirst[i]) order[first++] = order[i];
            else others[left++] = order[i];
        }
        others.AsSpan(0, left).CopyTo(order.AsSpan(first));
        return first;
    }

    private int Remember(int place, int look) => looks[order[place]] = look;

    /// <summary>The looks of all solid items, as they were told last.</summary>
    public void TellLooks(HashSet<int> all)
    {
        for (var i = 0; i < SolidCount; i++) all.Add(looks[order[i]]);
    }

    /// <summary>Brings solid items with these looks to the beginning.</summary>
    /// <returns>How many they are.</returns>
    public int PutFirst(HashSet<int> wanted)
    {
        for (var i = 0; i < SolidCount; i++) isFirst[i] = wanted.Contains(looks[order[i]]);
        return PutFirst(SolidCount);
    }
}
