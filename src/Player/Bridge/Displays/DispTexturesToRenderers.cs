using Engine.Rendering;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A wall of pictures that are loaded one after the other. What no place shows any longer is released.</summary>
public abstract class DispTexturesToRenderers : DisplayBase
{
    /// <summary>For places without a picture; without any a white one.</summary>
    public Texture?[] nullTextures = [];

    private readonly List<Texture> owned = [];
    private protected Renderer?[] Slots = [];
    private Routine? loading;
    private bool wasCut, tellEnd;

    private protected bool HasSlots(Renderer?[] named, string field)
    {
        Slots = named.OrAllBelow(Owner);
        lockIn = Slots.Length == 0;
        if (lockIn) Warn($" 没有可用的 {field}");
        return !lockIn;
    }

    /// <summary>Loads what is still missing.</summary>
    private protected abstract IEnumerator<IWait?> Load();

    // What hiding has cut off is begun again.
    protected override void OnEnable()
    {
        if (wasCut) Begin(Load(), tellEnd);
        wasCut = false;
    }

    protected override void OnDisable()
    {
        if (Owner.IsHeld) return;
        wasCut = loading is { IsDone: false };
        if (wasCut) lockIn = false;
        StopRoutine(loading);
    }

    protected override void OnDestroy()
    {
        foreach (var texture in owned) texture.Dispose();
        owned.Clear();
    }

    private protected void Begin(IEnumerator<IWait?> steps, bool tellEnd = true)
    {
        this.tellEnd = tellEnd;
        if (Owner.ActiveInHierarchy) loading = StartRoutine(Run(steps, tellEnd));
    }

    private protected void Own(Texture texture) => owned.Add(texture);

    private protected void Put(int slot, Texture? texture)
    {
        var renderer = Slots[slot];
        if (renderer != null) renderer.Material.MainTexture = texture;
    }

    private protected Texture? ShownIn(int slot)
    {
        var renderer = Slots[slot];
        return renderer == null ? null : renderer.SharedMaterial.MainTexture;
    }

    private protected Texture Placeholder() => (nullTextures.Length == 0 ? null : nullTextures[Random.Shared.Next(nullTextures.Length)]) ?? Texture.White;

    private protected virtual void Released(Texture texture) { }

    private IEnumerator<IWait?> Run(IEnumerator<IWait?> steps, bool tellEnd)
    {
        lockIn = true;
        yield return Wait.For(steps);
        lockIn = false;
        Release();
        if (tellEnd) OnEndShow();
    }

    private void Release() => owned.RemoveAll(texture =>
    {
        for (var i = 0; i < Slots.Length; i++)
            if (ReferenceEquals(ShownIn(i), texture)) return false;
        Released(texture);
        texture.Dispose();
        return true;
    });
}
