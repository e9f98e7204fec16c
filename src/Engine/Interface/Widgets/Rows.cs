using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Rows below one another, one for each entry of a list, each as high as its content. What stands before and behind
/// them are ordinary neighbours. For thousands of equal rows there is <see cref="ListView"/>.
/// </summary>
public sealed class Rows : Component
{
    private readonly List<(object Entry, SceneObject Row)> shown = [];
    private Action<SceneObject, object>? fill;

    /// <summary>What every row is a copy of.</summary>
    public SceneObject? row;

    /// <summary>For lists that a template writes itself: the rows' texts, parted by ";".</summary>
    [Authored]
    public string Texts
    {
        get;
        set
        {
            field = value;
            if (Awake) ShowTexts();
        }
    } = "";

    public int Count => shown.Count;

    /// <summary>
    /// Lists these entries. The row of an entry that was listed before and equals it is kept as it is; all others are
    /// filled. Rows may be asked for by a component that they carry.
    /// </summary>
    public void Show<TRow, T>(IEnumerable<T> entries, Action<TRow, T> fill) where TRow : class where T : notnull
    {
        this.fill = (made, entry) => fill(Entry.RowAs<TRow>(made), (T)entry);
        var wanted = entries.Cast<object>().ToList();
        var before = shown.ToList();
        shown.Clear();
        // Kept rows find their entries first, so that one entry more or less changes one row.
        var kept = wanted.ConvertAll(entry =>
        {
            var at = before.FindIndex(old => old.Entry.Equals(entry));
            if (at < 0) return null;
            var found = before[at].Row;
            before.RemoveAt(at);
            return found;
        });
        for (var i = 0; i < wanted.Count; i++)
        {
            var made = kept[i];
            if (made == null)
            {
                if (before.Count > 0)
                {
                    made = before[0].Row;
                    before.RemoveAt(0);
                }
                else made = row!.Copy(Owner);
                made.Active = true;
                Entry.Put(made, wanted[i]);
                shown.Add((wanted[i], made));
                this.fill(made, wanted[i]);
            }
            else shown.Add((wanted[i], made));
            made.SiblingIndex = i;
        }
        foreach (var (_, old) in before) old.Destroy();
    }

    protected internal override void OnWake()
    {
        if (Texts.Length > 0) ShowTexts();
    }

    private void ShowTexts() => Show(Texts.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries),
        (SceneObject made, string text) => made.GetBelow<Label>(inactiveToo: true)!.Text = text);

    /// <summary>Fills the rows of an entry anew whose content has changed.</summary>
    public void Refresh(object entry)
    {
        foreach (var (known, made) in shown.ToArray())
            if (known.Equals(entry)) fill!(made, known);
    }

    /// <summary>The row that stands for an entry.</summary>
    public SceneObject? RowOf(object entry) => shown.Find(one => one.Entry.Equals(entry)).Row;
}

/// <summary>Says which entry of a list a row stands for; a click inside the row brings it along.</summary>
public sealed class Entry : Component
{
    public object Value { get; private set; } = "";

    internal static void Put(SceneObject row, object value) => row.GetOrAdd<Entry>().Value = value;

    /// <summary>The row itself, or its component of the type.</summary>
    internal static T RowAs<T>(SceneObject row) where T : class =>
        row as T ?? row.Get<T>() ?? throw new InvalidOperationException($"The row {row.Name} has no {typeof(T).Name}");

    /// <summary>The nearest entry of a type that an element belongs to.</summary>
    internal static object? Around(SceneObject from, Type wanted)
    {
        for (var at = from; at != null; at = at.Around)
            if (at.Get<Entry>() is { } entry && wanted.IsInstanceOfType(entry.Value)) return entry.Value;
        return null;
    }
}
