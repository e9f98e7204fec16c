using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Shows on its image element what lies at an address, on this machine or on a server, and says when it waits or finds nothing.</summary>
public sealed class AddressedImage : Component
{
    /// <summary>Seen while the picture is on its way, and when there is none.</summary>
    public SceneObject? waiting, missing;

    /// <summary>Seen together with the picture.</summary>
    public SceneObject? shownWith;

    private Texture? shown;
    private Routine? loading;
    private bool isSeen;

    /// <summary>The last one that was set wins. Empty for no picture.</summary>
    [Authored]
    public string Address
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Clear();
            if (isSeen) Begin();
        }
    } = "";

    protected override void OnEnable()
    {
        isSeen = true;
        // What was on its way when the element was hidden is asked for again.
        Begin();
    }

    protected override void OnDisable() => isSeen = false;

    protected override void OnDestroy()
    {
        StopRoutine(loading);
        shown?.Dispose();
    }

    private void Begin()
    {
        if (shown is null) loading = StartRoutine(Show());
    }

    private void Clear()
    {
        StopRoutine(loading);
        if (shown is not null) Show(null);
    }

    private IEnumerator<IWait?> Show()
    {
        Mark(waiting: Address.Length > 0, missing: false);
        if (Address.Length == 0) yield break;
        using var load = ResManager.Instance.LoadPicture(Address);
        yield return load;
        Show(load.Take());
        Mark(waiting: false, missing: shown is null);
    }

    private void Show(Texture? picture)
    {
        // Without a picture the element would be a white sheet.
        if (Owner.Get<Image>() is { } image) (image.Texture, image.Enabled) = (picture, picture is not null);
        if (shownWith != null) shownWith.Active = picture is not null;
        shown?.Dispose();
        shown = picture;
    }

    private void Mark(bool waiting, bool missing)
    {
        if (this.waiting != null) this.waiting.Active = waiting;
        if (this.missing != null) this.missing.Active = missing;
    }
}
