using System.ComponentModel;

namespace Engine.Scenes;

// For the programs that resources bring along the world ends at their resource. Whoever loads such a program cuts the first
// letter off the names that it calls, so these must be called like the members that they stand for, but for that letter.
// A part may hang from the learner's hand, and the program's windows and lights from a part: what did not come with a stranger's
// lesson is not there for its programs.
public sealed partial class SceneObject
{
    /// <summary>The outermost object of a resource, as its bundle brings it.</summary>
    internal bool EndsWorld;

    [EditorBrowsable(EditorBrowsableState.Never)]
    public SceneObject? et_Parent() => EndsWorld || parent is null || !Fence.LetsReach(Origin, parent) ? null : parent;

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

    [EditorBrowsable(EditorBrowsableState.Never)]
    public ReadOnlySpan<SceneObject> et_Children() => children.TrueForAll(child => Fence.LetsReach(Origin, child)) ? Children : children.FindAll(child => Fence.LetsReach(Origin, child)).ToArray();

    [EditorBrowsable(EditorBrowsableState.Never)]
    public int et_ChildCount() => et_Children().Length;

    [EditorBrowsable(EditorBrowsableState.Never)]
    public SceneObject hild(int index) => et_Children()[index];

    [EditorBrowsable(EditorBrowsableState.Never)]
    public SceneObject? ind(string path) => Find(path) is var found && found != null && Fence.LetsReach(Origin, found) ? found : null;

    [EditorBrowsable(EditorBrowsableState.Never)]
    public T? etBelow<T>(bool inactiveToo = false) where T : class => etAllBelow<T>(inactiveToo).FirstOrDefault();

    [EditorBrowsable(EditorBrowsableState.Never)]
    public List<T> etAllBelow<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        ollectBelow(found, inactiveToo);
        return found;
    }

    [EditorBrowsable(EditorBrowsableState.Never)]
    public void ollectBelow<T>(List<T> into, bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && !ActiveInHierarchy) return;
        into.AddRange(GetAll<T>());
        foreach (var child in et_Children()) child.ollectBelow(into, inactiveToo);
    }
}
