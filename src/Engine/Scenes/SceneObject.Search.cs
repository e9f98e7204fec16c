namespace Engine.Scenes;

public sealed partial class SceneObject
{
    /// <summary>The first component of this object that is a T (a class, a base class or an interface).</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in ComponentList)
            if (component is T found) return found;
        return null;
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() is { } found ? found : Add<T>();

    /// <summary>All components of this object that are a T.</summary>
    public List<T> GetAll<T>() where T : class
    {
        var found = new List<T>();
        foreach (var component in ComponentList)
            if (component is T match) found.Add(match);
        return found;
    }

    /// <summary>The first T on this object or, depth first, below it; on active objects only unless told otherwise.</summary>
    public T? GetBelow<T>(bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && !ActiveInHierarchy) return null;
        if (Get<T>() is { } own) return own;
        foreach (var child in children)
            if (child.GetBelow<T>(inactiveToo) is { } found) return found;
        return null;
    }

    /// <summary>Every T on this object and, depth first, below it; on active objects only unless told otherwise.</summary>
    public List<T> GetAllBelow<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        CollectBelow(found, inactiveToo);
        return found;
    }

    /// <summary>The same without a new list: adds to the one given.</summary>
    public void CollectBelow<T>(List<T> into, bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && !ActiveInHierarchy) return;
        foreach (var component in ComponentList)
            if (component is T match) into.Add(match);
        foreach (var child in children) child.CollectBelow(into, inactiveToo);
    }

    /// <summary>The nearest T on this object or above it, switched on or not.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var at = this; at is not null; at = at.parent)
            if (at.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>Every T on this object and above it, nearest first.</summary>
    public List<T> GetAllAbove<T>() where T : class
    {
        var found = new List<T>();
        for (var at = this; at is not null; at = at.parent)
            foreach (var component in at.ComponentList)
                if (component is T match) found.Add(match);
        return found;
    }

    /// <summary>How many objects this is with all below it.</summary>
    internal int CountTree()
    {
        var count = 1;
        foreach (var child in children) count += child.CountTree();
        return count;
    }

    /// <summary>The object at a path of child names such as "Body/Label (1)", switched on or not.</summary>
    public SceneObject? Find(string path) => Find(path.AsSpan());

    internal SceneObject? Find(ReadOnlySpan<char> path)
    {
        foreach (var child in children)
        {
            if (!path.StartsWith(child.name)) continue;
            var rest = path[child.name.Length..];
            if (rest.IsEmpty) return child;
            // Siblings may share a name: the path may lead on below the next one. Drawings have parts called "1/2".
            if (rest[0] == '/' && child.Find(rest[1..]) is { } found) return found;
        }
        return null;
    }
}
