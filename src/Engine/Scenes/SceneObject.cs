using Engine.Base;

namespace Engine.Scenes;

/// <summary>
/// A named thing in the world: a place in the tree, a pose, and components that make it do something.
/// </summary>
public sealed partial class SceneObject : EngineObject
{
    private string name;
    private bool active = true, aside, isHolding;
    private double asideSince;
    private int layer;

    internal readonly List<Component> ComponentList = [];
    internal bool WakeBegun;

    /// <summary>While a tree is being built, and in a template, nothing is active, wakes or is found.</summary>
    internal bool Dormant;
    internal bool InWorld;

    /// <summary>Makes an empty object, in the scene's outermost row or below a parent.</summary>
    public SceneObject(string name = "Object", SceneObject? parent = null) : this(name, parent, dormant: false) { }

    internal SceneObject(string name, SceneObject? parent, bool dormant)
    {
        this.name = name;
        Dormant = dormant;
        poseDirty = true;
        if (parent is not null && Life.RefuseIfDestroyed(parent, $"given {name} as a child"))
        {
            Destroyed = true;
            return;
        }
        this.parent = parent;
        Origin = parent?.Origin ?? "";
        if (!dormant && parent is { InWorld: true } && !Crowd.HasRoom(Origin, 1))
        {
            Destroyed = true;
            return;
        }
        Opening = parent?.Opening;
        if (this.parent is not null || !dormant) Siblings.Add(this);
        if (dormant || this.parent is { InWorld: false }) return;
        InWorld = true;
        World.Register(this);
        ActiveInHierarchy = this.parent?.ActiveInHierarchy ?? true;
        TreeVersion++;
        this.parent?.Driver?.ChildrenChanged();
    }

    public string Name
    {
        get => name;
        set
        {
            if (name == value || Life.RefuseIfDestroyed(this, "renamed")) return;
            if (InWorld) World.Unregister(this);
            name = value;
            if (InWorld) World.Register(this);
        }
    }

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value || Life.RefuseIfDestroyed(this, "switched")) return;
            active = value;
            parent?.Driver?.ChildrenChanged();
            Life.RefreshActive(this);
        }
    }

    /// <summary>
    /// Put aside for a while: unseen like what is switched off, but what runs in it is held, not ended, and goes on from
    /// there when it is back. Its own switch stays as it is.
    /// </summary>
    public bool Aside
    {
        get => aside;
        set
        {
            if (aside == value || Life.RefuseIfDestroyed(this, "put aside")) return;
            aside = value;
            if (value) (isHolding, asideSince) = (true, Time.Now);
            parent?.Driver?.ChildrenChanged();
            Life.RefreshActive(this, Time.Now - asideSince);
            isHolding = value;
        }
    }

    /// <summary>Unseen only because it, or something above it, is put aside; true also while that comes back.</summary>
    public bool IsHeld
    {
        get
        {
            var held = false;
            for (var at = this; at is not null; at = at.parent)
            {
                if (!at.active) return false;
                held |= at.isHolding;
            }
            return held;
        }
    }

    /// <summary>Its own switches, whatever is above it.</summary>
    internal bool IsOn => active && !aside && !Dormant;

    /// <summary>Whether this object and all above it are switched on.</summary>
    public bool ActiveInHierarchy { get; internal set; }

    /// <summary>For scene events: the same as <see cref="Active"/>.</summary>
    public void SetActive(bool value) => Active = value;

    /// <summary>
    /// Where the content came from that made it; empty for what the program makes itself. What it makes in turn is from
    /// there, too, wherever it hangs.
    /// </summary>
    public string Origin { get; private set; } = "";

    /// <summary>With what it goes; none for what the program makes itself, and outside the world.</summary>
    internal Opening? Opening { get; private set; }

    internal void Join(Opening opening)
    {
        Opening = opening;
        foreach (var child in children) child.Join(opening);
    }

    /// <summary>Content makes things out of the program's templates, too: they are its own then.</summary>
    internal void TakeOrigin(string origin)
    {
        if (origin.Length == 0) return;
        Origin = origin;
        foreach (var child in children) child.TakeOrigin(origin);
    }

    public int Layer
    {
        get => layer;
        set => layer = Math.Clamp(value, 0, 31);
    }

    public int LayerMask => 1 << layer;

    /// <summary>Puts this object and everything below it into a layer.</summary>
    public void SetLayerOfAll(int value)
    {
        Layer = value;
        foreach (var child in children) child.SetLayerOfAll(value);
    }

    /// <summary>Takes the layer of what it is written below, unless it has one of its own.</summary>
    internal void InheritLayer(int value)
    {
        if (layer != 0 || value == 0) return;
        layer = value;
        foreach (var child in children) child.InheritLayer(value);
    }

    public string Tag { get; set; } = "";

    /// <summary>The names from the outermost object down to this one, joined by "/".</summary>
    public string Path => parent is { } above ? $"{above.Path}/{name}" : name;

    /// <summary>The object's components in their fixed order.</summary>
    public ReadOnlySpan<Component> Components => System.Runtime.InteropServices.CollectionsMarshal.AsSpan(ComponentList);

    /// <summary>Adds a component. On an active object it has woken when this returns.</summary>
    public T Add<T>() where T : Component, new() => Add(new T());

    /// <summary>Adds a component whose data are set before it wakes.</summary>
    public T Add<T>(Action<T> setUp) where T : Component, new()
    {
        var component = new T { Owner = this };
        setUp(component);
        return Add(component);
    }

    public Component? Add(Type type)
    {
        try { return Add((Component)Activator.CreateInstance(type, nonPublic: true)!); }
        catch (Exception e) when (e is MissingMethodException or InvalidCastException or System.Reflection.TargetInvocationException or MemberAccessException)
        {
            Log.Error($"{type.Name} cannot be added", e, this);
            return null;
        }
    }

    internal T Add<T>(T component) where T : Component
    {
        component.Owner = this;
        if (Life.RefuseIfDestroyed(this, "given a component"))
        {
            component.Destroyed = true;
            return component;
        }
        ComponentList.Add(component);
        if (InWorld) World.Register(component);
        if (component.Traits.Parts.Length > 0) Part.Fill(component, problem => Log.Error(problem, component));
        if (ActiveInHierarchy) Life.WakeAll(component);
        return component;
    }

    /// <summary>Removes this object and everything below it: at once for whoever looks, for good at the end of the frame.</summary>
    public void Destroy() => Life.Destroy(this);

    /// <summary>Lets the outermost object above this one, and all below that, stay when another scene is loaded, or no longer.</summary>
    public void KeepAcrossScenes(bool keep = true) => Root.Survives = keep;

    /// <summary>Whether it stays when another scene comes.</summary>
    public bool Survives { get; internal set { field = value; TreeVersion++; } }

    /// <summary>Its place in the whole tree, as the world last counted it.</summary>
    internal int TreeNumber;

    public override string ToString() => Path;
}
