using System.Runtime.InteropServices;

namespace Engine.Scenes;

/// <summary>Everything that exists: the outermost objects, and quick ways to find any object or component.</summary>
public static class World
{
    internal static readonly List<SceneObject> RootList = [];
    private static readonly Dictionary<string, List<SceneObject>> ByName = [];
    private static readonly Dictionary<Type, List<Component>> ByType = [];
    private static readonly Dictionary<Type, List<List<Component>>> Answering = [];

    private static int numbered = -1;

    /// <summary>The outermost objects.</summary>
    public static ReadOnlySpan<SceneObject> Roots => CollectionsMarshal.AsSpan(RootList);

    /// <summary>How many objects exist, the hidden ones included.</summary>
    public static int ObjectCount { get; private set; }

    /// <summary>
    /// The first active object of a name, or at a path such as "[BaseManager]/Canvases/Desktop" whose first name may
    /// stand anywhere. Quick enough to be asked every frame.
    /// </summary>
    /// <param name="counts">Passes over objects that are not meant.</param>
    public static SceneObject? Find(string path, Predicate<SceneObject>? counts = null)
    {
        var slash = path.IndexOf('/');
        var first = slash < 0 ? path : path[..slash];
        if (!ByName.TryGetValue(first, out var candidates)) return null;
        foreach (var candidate in candidates)
        {
            if (!candidate.ActiveInHierarchy) continue;
            if ((slash < 0 ? candidate : candidate.Find(path.AsSpan(slash + 1))) is { ActiveInHierarchy: true } found && counts?.Invoke(found) != false) return found;
        }
        return null;
    }

    /// <summary>
    /// The first component that is a T, in the order of the tree: an object, then all below it. The loaded scene comes
    /// before what survived earlier ones.
    /// </summary>
    public static T? First<T>(bool inactiveToo = false) where T : class
    {
        Component? first = null;
        foreach (var list in ListsOf(typeof(T)))
            foreach (var component in list)
                if ((inactiveToo || component.Owner.ActiveInHierarchy) && (first is null || InTreeOrder(component, first) < 0)) first = component;
        return (T?)(object?)first;
    }

    /// <summary>The T that woke last. Quick enough to be asked every frame.</summary>
    public static T? Latest<T>() where T : Component
    {
        Component? latest = null;
        foreach (var list in ListsOf(typeof(T)))
            foreach (var component in list)
                if (component.Awake && (latest is null || component.WakeNumber > latest.WakeNumber)) latest = component;
        return (T?)latest;
    }

    /// <summary>Every component that is a T, in the same order.</summary>
    public static List<T> All<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        Collect(found, inactiveToo);
        return found;
    }

    /// <summary>The same without a new list: clears and fills the one given.</summary>
    public static void Collect<T>(List<T> into, bool inactiveToo = false) where T : class
    {
        into.Clear();
        var sorted = true;
        foreach (var list in ListsOf(typeof(T)))
            foreach (var component in list)
            {
                if (!inactiveToo && !component.Owner.ActiveInHierarchy) continue;
                sorted &= into.Count == 0 || InTreeOrder((Component)(object)into[^1], component) < 0;
                into.Add((T)(object)component);
            }
        if (!sorted) into.Sort(static (a, b) => InTreeOrder((Component)(object)a, (Component)(object)b));
    }

    private static int InTreeOrder(Component a, Component b)
    {
        if (ReferenceEquals(a.Owner, b.Owner)) return a.Owner.ComponentList.IndexOf(a).CompareTo(a.Owner.ComponentList.IndexOf(b));
        if (numbered != SceneObject.TreeVersion)
        {
            numbered = SceneObject.TreeVersion;
            var last = 0;
            foreach (var root in RootList) if (!root.Survives) Number(root, ref last);
            foreach (var root in RootList) if (root.Survives) Number(root, ref last);
        }
        return a.Owner.TreeNumber.CompareTo(b.Owner.TreeNumber);

        static void Number(SceneObject at, ref int last)
        {
            at.TreeNumber = ++last;
            foreach (var child in at.Children) Number(child, ref last);
        }
    }

    internal static SceneObject[] ObjectsOf(Opening opening) => [.. ByName.Values.SelectMany(list => list).Where(one => ReferenceEquals(one.Opening, opening))];

    internal static IEnumerable<Component> EveryComponent() => ByType.Values.SelectMany(list => list).ToArray();

    internal static void Register(SceneObject target)
    {
        ObjectCount++;
        Crowd.Join(target);
        ref var list = ref CollectionsMarshal.GetValueRefOrAddDefault(ByName, target.Name, out _);
        (list ??= []).Add(target);
    }

    internal static void Unregister(SceneObject target)
    {
        ObjectCount--;
        Crowd.Leave(target);
        if (!ByName.TryGetValue(target.Name, out var list)) return;
        list.Remove(target);
        if (list.Count == 0) ByName.Remove(target.Name);
    }

    internal static void Register(Component component)
    {
        var type = component.GetType();
        if (!ByType.TryGetValue(type, out var list))
        {
            ByType[type] = list = [];
            foreach (var (asked, lists) in Answering)
                if (asked.IsAssignableFrom(type)) lists.Add(list);
        }
        list.Add(component);
    }

    /// <summary>Takes out those that were destroyed together, from a place on.</summary>
    internal static void Unregister(List<Component> destroyed, int first)
    {
        // Each is looked for among all of its type, which are thousands where thousands go.
        const int few = 100;
        var gone = CollectionsMarshal.AsSpan(destroyed)[first..];
        if (gone.Length <= few)
        {
            foreach (var component in gone)
                if (component.Owner.InWorld) ByType[component.GetType()].Remove(component);
            return;
        }
        var types = new HashSet<Type>();
        foreach (var component in gone)
            if (component.Owner.InWorld && types.Add(component.GetType())) ByType[component.GetType()].RemoveAll(static one => one.Destroyed);
    }

    internal static void Reset()
    {
        RootList.Clear();
        ByName.Clear();
        ByType.Clear();
        Answering.Clear();
        ObjectCount = 0;
        Crowd.Reset();
    }

    private static List<List<Component>> ListsOf(Type asked) => Answering.TryGetValue(asked, out var lists) ? lists : Answering[asked] = Gather(asked);

    // On its own, or the closure would be made anew for each question.
    private static List<List<Component>> Gather(Type asked) => [.. ByType.Where(pair => asked.IsAssignableFrom(pair.Key)).Select(pair => pair.Value)];
}
