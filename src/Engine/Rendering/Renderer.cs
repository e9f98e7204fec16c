using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>What makes an object visible: a surface, a line, a cloud of particles, and what they are made of.</summary>
public abstract class Renderer : Component
{
    /// <summary>All that may be seen now.</summary>
    internal static readonly List<Renderer> Shown = [];

    private static readonly Material Plain = new(name: "Plain");

    /// <summary>A stranger's lesson has its own of what stands in for a missing material: painted on the program's, it would be seen in every later lesson.</summary>
    private static readonly Dictionary<(string Origin, Material Of), Material> StandIns = [];

    private Material?[] materials = [];
    private bool[] own = [];
    private int place = -1;

    /// <summary>Materials by the parts of the surface. A single one covers all parts.</summary>
    [Authored]
    internal Material?[] Materials
    {
        get
        {
            // Whoever copies the object reads this: from then on the materials have two users.
            Array.Clear(own);
            return materials;
        }
        set => (materials, own) = (value, new bool[value.Length]);
    }

    /// <summary>The first material, as a copy of this renderer's own: a change shows on no other object.</summary>
    [Authored(Shorthand = true)]
    public Material Material
    {
        get => GetMaterial(0);
        set => SharedMaterial = value;
    }

    /// <summary>The first material as it is, possibly used by others too.</summary>
    public Material SharedMaterial
    {
        get => GetSharedMaterial(0);
        set => Materials = [value];
    }

    /// <summary>How many materials it has.</summary>
    public virtual int MaterialCount => Math.Max(1, materials.Length);

    public Material GetSharedMaterial(int index)
    {
        var found = MaterialAt(index);
        if (index >= MaterialCount || !ReferenceEquals(found, Plain) && !ReferenceEquals(found, Usual(index)) || Fence.IsFree(Owner.Origin)) return found;
        if (!StandIns.TryGetValue((Owner.Origin, found), out var standIn)) StandIns[(Owner.Origin, found)] = standIn = new(found);
        Fill();
        return materials[index] = standIn;
    }

    /// <summary>A material as a copy of this renderer's own, made when first asked for.</summary>
    public Material GetMaterial(int index)
    {
        Fill();
        if (!own[index]) (materials[index], own[index]) = (new(MaterialAt(index)), true);
        return materials[index]!;
    }

    /// <summary>Decides what is drawn over what before distance does; see <see cref="SortingLayers"/>.</summary>
    [Authored] public string SortingLayer { get; set { field = value; LayerNumber = SortingLayers.Number(value); } } = "Default";

    /// <summary>Within a sorting layer, higher numbers lie in front.</summary>
    [Authored] public int SortingOrder { get; set; }

    /// <summary>Shows even where other things stand before it.</summary>
    [Authored] public bool AlwaysInFront { get; set; }

    /// <summary>The world-aligned box around it, also while it is switched off.</summary>
    public abstract Bounds Bounds { get; }

    internal int LayerNumber { get; private set; }

    /// <summary>What this renderer is made of where the author says nothing.</summary>
    internal virtual Material? Usual(int index) => null;

    /// <summary>Adds what a view shows of it.</summary>
    internal abstract void Collect(DrawList list, in CameraView view);

    internal Material MaterialAt(int index) =>
        (materials.Length == 1 ? materials[0] : index < materials.Length ? materials[index] : null) ?? Usual(index) ?? Plain;

    protected internal override void OnEnable()
    {
        place = Shown.Count;
        Shown.Add(this);
    }

    protected internal override void OnDisable()
    {
        if (place < 0) return;
        var last = Shown[^1];
        Shown[last.place = place] = last;
        Shown.RemoveAt(Shown.Count - 1);
        place = -1;
    }

    private void Fill()
    {
        var count = MaterialCount;
        if (materials.Length == count) return;
        var all = new Material?[count];
        for (var i = 0; i < count; i++) all[i] = MaterialAt(i);
        Materials = all;
    }
}
