namespace Engine.Interface;

/// <summary>All pointers: the mouse, and fingers and hands while they are there.</summary>
public static class Pointers
{
    private static readonly List<Pointer> All = [];

    public static Pointer Mouse { get; private set; } = new(-1);

    public static IReadOnlyList<Pointer> List => All;

    /// <summary>The pointer of a number, made when it is first asked for.</summary>
    public static Pointer Get(int id)
    {
        foreach (var pointer in All)
            if (pointer.Id == id) return pointer;
        var made = new Pointer(id);
        All.Add(made);
        return made;
    }

    public static void Remove(int id) => All.RemoveAll(pointer => pointer.Id == id && id != -1);

    /// <summary>
    /// Whether a pointer is over the interface, so that nothing below it may react. A finger counts as the mouse too.
    /// </summary>
    public static bool IsOverInterface(int id = -1)
    {
        foreach (var pointer in All)
            if ((pointer.Id == id || id == -1 && pointer.Id >= 0) && pointer.IsOverInterface) return true;
        return false;
    }

    internal static void Update()
    {
        for (var i = 0; i < All.Count; i++) All[i].Update();
        // A finger that has gone was told to everyone it had been over.
        All.RemoveAll(static pointer => pointer.Id >= 0 && !pointer.Present);
    }

    internal static void Reset()
    {
        All.Clear();
        All.Add(Mouse = new(-1));
        Focus.Reset();
    }
}
