using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// The content of a scroll view that may be of any length: rows exist only where they can be seen, and go on to other
/// entries as the learner scrolls. All rows are of one height.
/// </summary>
public sealed partial class ListView : Component
{
    /// <summary>The rows in their order, the first standing for the entry <see cref="first"/>.</summary>
    private readonly List<SceneObject> rows = [];
    private readonly Stack<SceneObject> spare = [];
    private Action<SceneObject, int>? fill;
    private int first;
    private float width;

    /// <summary>What the rows are seen through.</summary>
    public Rect? viewport;

    /// <summary>What every row is a copy of.</summary>
    public SceneObject? row;

    [Authored] public float RowHeight { get; set; } = 44;

    /// <summary>Room left and right of the rows.</summary>
    [Authored] public float SideRoom { get; set; }

    public int Count { get; private set; }

    /// <summary>Lists so many entries. Rows are filled now, and later whenever they come to stand for another entry.</summary>
    public void Show(int count, Action<SceneObject, int> fill)
    {
        (Count, this.fill) = (count, fill);
        Owner.Get<Rect>()!.Height = count * RowHeight;
        var shown = Math.Min(rows.Count, count - first);
        while (rows.Count > Math.Max(0, shown)) PutAside(rows.Count - 1);
        Refresh();
        Arrange();
    }

    /// <summary>Lists these entries; a click inside a row brings its entry along.</summary>
    public void Show<TRow, T>(IReadOnlyList<T> entries, Action<TRow, T> fill) where TRow : class where T : notnull => Show(entries.Count, (made, index) =>
    {
        Entry.Put(made, entries[index]);
        fill(Entry.RowAs<TRow>(made), entries[index]);
    });

    /// <summary>Fills all rows that can be seen anew.</summary>
    public void Refresh()
    {
        for (var i = 0; i < rows.Count; i++) fill!(rows[i], first + i);
    }

    /// <summary>Fills the row of one entry anew, if it can be seen.</summary>
    public void Refresh(int index)
    {
        if (index >= first && index < first + rows.Count) fill!(rows[index - first], index);
    }

    /// <summary>Scrolls as far as it takes to see all of an entry's row.</summary>
    public void Reveal(int index)
    {
        if (Owner.GetAbove<ScrollView>() is not { } view || viewport == null) return;
        var (top, seen) = (index * RowHeight, Owner.Get<Rect>()!.Offset.Y);
        view.ScrollBy(0, top < seen ? top - seen : MathF.Max(0, top + RowHeight - seen - viewport.Size.Y));
    }

    protected internal override void OnLateUpdate() => Arrange();

    /// <summary>One row more than can be seen stands at either end, for the arrow keys to go on to.</summary>
    private void Arrange()
    {
        if (Owner.Driver is not Rect content || viewport == null || row == null || fill is null) return;
        var top = content.Offset.Y;
        var to = Math.Min(Count, (int)MathF.Ceiling((top + viewport.Size.Y) / RowHeight) + 1);
        var from = Math.Clamp((int)(top / RowHeight) - 1, 0, to);
        if (from == first && to == first + rows.Count && width == content.Size.X) return;

        for (; rows.Count > 0 && first < from; first++) PutAside(0);
        while (rows.Count > 0 && first + rows.Count > to) PutAside(rows.Count - 1);
        if (rows.Count == 0) first = from;
        if (width != content.Size.X)
        {
            width = content.Size.X;
            for (var i = 0; i < rows.Count; i++) Place(rows[i], first + i);
        }
        while (first > from) Take(0, --first);
        while (first + rows.Count < to) Take(rows.Count, first + rows.Count);
    }

    private void PutAside(int place)
    {
        var old = rows[place];
        rows.RemoveAt(place);
        // Switched off, it also loses the keyboard's focus, which was meant for its entry.
        old.Active = false;
        spare.Push(old);
    }

    private void Take(int place, int index)
    {
        if (!spare.TryPop(out var taken)) taken = row!.Copy(Owner)!;
        rows.Insert(place, taken);
        if (place == 0) taken.SetAsFirstSibling();
        else taken.SetAsLastSibling();
        taken.Active = true;
        Place(taken, index);
        fill!(taken, index);
    }

    private void Place(SceneObject taken, int index)
    {
        var rect = taken.Get<Rect>()!;
        rect.Free = true;
        rect.PlaceFromUpperLeft(SideRoom, index * RowHeight, width - 2 * SideRoom, RowHeight);
    }
}
