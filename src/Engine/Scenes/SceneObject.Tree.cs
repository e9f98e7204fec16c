using System.Runtime.InteropServices;

namespace Engine.Scenes;

public sealed partial class SceneObject
{
    /// <summary>So many objects may hang in one another. Whatever goes through a tree calls itself at each level, and the end of the stack ends the program.</summary>
    internal const int MostLevels = 1000;

    private readonly List<SceneObject> children = [];
    private SceneObject? parent;

    public SceneObject? Parent
    {
        get => parent;
        set => SetParent(value, keepWorldPose: true);
    }

    public ReadOnlySpan<SceneObject> Children => CollectionsMarshal.AsSpan(children);

    public int ChildCount => children.Count;

    public SceneObject Child(int index) => children[index];

    /// <summary>The outermost object above this one, or itself.</summary>
    public SceneObject Root
    {
        get
        {
            var root = this;
            while (root.parent is { } above) root = above;
            return root;
        }
    }

    /// <summary>Whether this is the other object or lies somewhere below it.</summary>
    public bool IsAtOrBelow(SceneObject other)
    {
        for (var at = this; at is not null; at = at.parent)
            if (ReferenceEquals(at, other)) return true;
        return false;
    }

    /// <summary>How many levels this object has with all below it.</summary>
    internal int CountLevels()
    {
        var most = 0;
        foreach (var child in children) most = Math.Max(most, child.CountLevels());
        return most + 1;
    }

    /// <summary>Whether a tree of so many levels may hang below this object.</summary>
    internal bool HasRoomBelow(int levels)
    {
        for (var at = this; at is not null; at = at.parent) levels++;
        return levels <= MostLevels;
    }

    /// <summary>Hangs the object elsewhere: where it stands in the world, or with its local values unchanged.</summary>
    public void SetParent(SceneObject? newParent, bool keepWorldPose = true)
    {
        if (Life.RefuseIfDestroyed(this, "moved in the tree")) return;
        if (newParent is not null && Life.RefuseIfDestroyed(newParent, $"given {name} as a child")) return;
        if (ReferenceEquals(newParent, parent)) return;
        if (newParent is not null && newParent.IsAtOrBelow(this))
        {
            Base.Log.Error($"{Name} cannot hang below itself", this);
            return;
        }
        // Only a lesson can want it.
        if (newParent is not null && Origin.Length > 0 && !newParent.HasRoomBelow(CountLevels()))
        {
            Base.Log.Error($"{Name} would hang below more than {MostLevels} others", this);
            return;
        }
        // Who stands on a canvas does not move when it hangs elsewhere.
        keepWorldPose &= frame is null;
        var (position, rotation, scale) = keepWorldPose ? (Position, Rotation, WorldScale) : default;
        Siblings.Remove(this);
        parent?.Driver?.ChildrenChanged();
        parent = newParent;
        Siblings.Add(this);
        MarkMoved();
        Driver?.ParentChanged();
        if (keepWorldPose)
        {
            var above = newParent?.WorldScale ?? System.Numerics.Vector3.One;
            LocalScale = new(Ratio(scale.X, above.X), Ratio(scale.Y, above.Y), Ratio(scale.Z, above.Z));
            SetPose(position, rotation);
        }
        newParent?.Driver?.ChildrenChanged();
        TreeVersion++;
        Life.RefreshActive(this);

        static float Ratio(float a, float b) => b == 0 ? a : a / b;
    }

    /// <summary>The place among the siblings; in a canvas the last one lies in front.</summary>
    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            if (Life.RefuseIfDestroyed(this, "moved among its siblings")) return;
            var row = Siblings;
            // Long lists are mostly in order already.
            if (value >= 0 && value < row.Count && ReferenceEquals(row[value], this)) return;
            var from = row.IndexOf(this);
            var to = Math.Clamp(value, 0, row.Count - 1);
            if (from == to) return;
            row.RemoveAt(from);
            row.Insert(to, this);
            parent?.Driver?.ChildrenChanged();
            TreeVersion++;
        }
    }

    public void SetAsFirstSibling() => SiblingIndex = 0;

    public void SetAsLastSibling() => SiblingIndex = int.MaxValue;

    /// <summary>Goes up whenever a child comes, goes or changes its place anywhere in the world.</summary>
    internal static int TreeVersion { get; private set; }

    internal void RemoveFromRow()
    {
        Siblings.Remove(this);
        parent?.Driver?.ChildrenChanged();
        TreeVersion++;
    }

    private List<SceneObject> Siblings => parent is { } above ? above.children : World.RootList;

    /// <summary>
    /// Brings trees that were built dormant into the world, each below its parent if it has one. All that is active in
    /// them wakes together.
    /// </summary>
    internal static void EnterWorld(ReadOnlySpan<(SceneObject Tree, SceneObject? Parent)> trees)
    {
        foreach (var (tree, newParent) in trees)
        {
            tree.parent = newParent;
            tree.Siblings.Add(tree);
            tree.Dormant = false;
            tree.MarkMoved();
            tree.RegisterAll();
            tree.Driver?.ParentChanged();
            newParent?.Driver?.ChildrenChanged();
        }
        TreeVersion++;
        Life.Activate(trees);
    }

    internal void EnterWorld(SceneObject? newParent) => EnterWorld([(this, newParent)]);

    /// <summary>Takes a dormant child out, so that it can enter the world on its own.</summary>
    internal void ReleaseDormant()
    {
        parent?.children.Remove(this);
        parent = null;
        Dormant = true;
    }

    /// <summary>Hangs a dormant tree below another one that is still being built.</summary>
    internal void HangDormant(SceneObject under)
    {
        parent = under;
        under.children.Add(this);
        Dormant = false;
        Driver?.ParentChanged();
    }

    private void RegisterAll()
    {
        InWorld = true;
        World.Register(this);
        foreach (var component in ComponentList) World.Register(component);
        foreach (var child in children) child.RegisterAll();
    }
}
