namespace Engine.Interface;

// A tree in a list: what its open entries hold lies below them, a row each.
public sealed partial class ListView
{
    private Action? unfold;
    private IReadOnlyList<object> unfolded = [];

    /// <summary>
    /// Lists a tree; a click inside a row brings its entry along. Who owns the entries knows which of them are open, and
    /// calls <see cref="Unfold"/> after opening, closing, adding, moving or removing one.
    /// </summary>
    /// <param name="inside">What an entry holds; nothing while it is closed.</param>
    /// <param name="fill">Gets a row, its entry and how deep that lies, 0 for the outermost.</param>
    public void ShowTree<TRow, T>(IEnumerable<T> outermost, Func<T, IEnumerable<T>> inside, Action<TRow, T, int> fill) where TRow : class where T : class
    {
        unfold = () =>
        {
            List<T> entries = [];
            List<int> depths = [];
            Add(outermost, 0);
            unfolded = entries;
            Show(entries.Count, (made, index) =>
            {
                Entry.Put(made, entries[index]);
                fill(Entry.RowAs<TRow>(made), entries[index], depths[index]);
            });

            void Add(IEnumerable<T> some, int depth)
            {
                foreach (var entry in some)
                {
                    entries.Add(entry);
                    depths.Add(depth);
                    Add(inside(entry), depth + 1);
                }
            }
        };
        unfold();
    }

    /// <summary>Lists the tree as it is now. What was scrolled to stays.</summary>
    public void Unfold() => unfold?.Invoke();

    /// <summary>Scrolls to an entry of the tree, if nothing closed lies above it.</summary>
    public void Reveal(object entry)
    {
        for (var i = 0; i < unfolded.Count; i++)
        {
            if (!unfolded[i].Equals(entry)) continue;
            Reveal(i);
            return;
        }
    }
}
