using System.ComponentModel;

namespace Engine.Scenes;

// For the programs that resources bring along the world ends at their resource. Whoever loads such a program cuts the first
// letter off the names that it calls, so these must be called like the members that they stand for, but for that letter.
// A part may hang from the learner's hand, and from there everything could be reached.
public sealed partial class SceneObject
{
    /// <summary>The outermost object of a resource, as its bundle brings it.</summary>
    internal bool EndsWorld;

    [EditorBrowsable(EditorBrowsableState.Never)]
    public SceneObject? et_Parent() => EndsWorld || parent is { } above && above.Origin != Origin ? null : parent;

    [EditorBrowsable(EditorBrowsableState.Never)]
    public SceneObject et_Root()
    {
        var root = this;
        while (root.et_Parent() is { } above) root = above;
        return root;
    }

    [EditorBrowsable(EditorBrowsableState.Never)]
    public T? etAbove<T>() where T : class
    {
        for (var at = this; at is not null; at = at.et_Parent())
            if (at.Get<T>() is { } found) return found;
        return null;
    }

    [EditorBrowsable(EditorBrowsableState.Never)]
    public List<T> etAllAbove<T>() where T : class
    {
        var found = new List<T>();
        for (var at = this; at is not null; at = at.et_Parent()) found.AddRange(at.GetAll<T>());
        return found;
    }
}
