using System.Numerics;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

/// <summary>Shows one picture of a list at a time, as large as there is room, with a strip of all of them.</summary>
public sealed class QVImageWindow : QVWindow
{
    private Texture?[] sprites = [];
    private bool loaded;
    private Routine? loading;
    private static readonly Vector2 LargeSize = new(1176, 740);
    private (Vector2 Low, Vector2 Size) beside;

    [Part] public Image mainImg = null!;
    [Part] public PageStrip previewPanel = null!;
    [Part] public SceneObject turnBar = null!;
    [Part] public Button lastBtn = null!, nextBtn = null!;

    /// <summary>As large as a deck, for a picture that is opened by itself; one that belongs to a part stays small beside it.</summary>
    internal bool IsLarge
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (value) beside = Area;
            StandAt(value ? (new(Panel.LocalMin.X, Panel.LocalMax.Y - LargeSize.Y), LargeSize) : beside);
        }
    }

    public int currentIndex { get; private set; }

    public override WindowType winType => WindowType.ImageWindow;

    public override void setContent(string url) => setContent([url]);

    public override void setContent(IReadOnlyList<string> urls)
    {
        Begin(new Texture?[urls.Count], own: true);
        if (urls.Count == 0) return;
        setWindowTitle(Address.NameWithoutEnding(urls[0]));
        loading = StartRoutine(loadTexture(urls));
    }

    public void SetContent(Texture? texture) => SetContent([texture]);

    /// <summary>Pictures that belong to somebody else.</summary>
    public void SetContent(IReadOnlyList<Texture?> textures)
    {
        Begin([.. textures], own: false);
        ListPages();
        switchImage(0);
    }

    /// <summary>Where there is no picture, the one before stays.</summary>
    public void switchImage(int index)
    {
        currentIndex = Math.Clamp(index, 0, Math.Max(0, sprites.Length - 1));
        (lastBtn.Interactable, nextBtn.Interactable) = (currentIndex > 0, currentIndex < sprites.Length - 1);
        previewPanel.Current = currentIndex;
        if (currentIndex < sprites.Length && sprites[currentIndex] is { } picture) (mainImg.Texture, mainImg.Enabled) = (picture, true);
    }

    public void ShowLast() => switchImage(currentIndex - 1);

    public void ShowNext() => switchImage(currentIndex + 1);

    public void showHidePreview() => previewPanel.Shown = !previewPanel.Shown;

    protected override void OnWake()
    {
        base.OnWake();
        mainImg.Enabled = false;
    }

    protected override void OnDestroy() => Clear();

    private void Begin(Texture?[] slots, bool own)
    {
        StopRoutine(loading);
        // An old picture must not stand under a new name.
        (mainImg.Texture, mainImg.Enabled) = (null, false);
        Clear();
        (sprites, loaded, currentIndex) = (slots, own, 0);
        previewPanel.Shown = turnBar.Active = slots.Length > 1;
        // Alone it reaches into the corners of the window.
        mainImg.Radius = slots.Length > 1 ? 0 : 17;
        ListPages();
    }

    private void Clear()
    {
        if (!loaded) return;
        foreach (var old in sprites) old?.Dispose();
    }

    private IEnumerator<IWait?> loadTexture(IReadOnlyList<string> urls)
    {
        for (var i = 0; i < urls.Count; i++)
        {
            using var load = MediaFile.Read(this, urls[i], bytes => Texture.FromFile(bytes, DeckFolder.MostPoints));
            // The others come while the first is looked at.
            if (i == 0) Awaited(load);
            yield return load;
            if (load.Take() is { } picture) sprites[i] = picture;
            else TipsWinManager.TellWhole($"加载图片-{urls[i]}失败。{load.Reason}");
            ListPages();
            if (i == currentIndex) switchImage(i);
        }
    }

    /// <summary>What has not come, or never will, has no small picture.</summary>
    private void ListPages() => previewPanel.Show([.. Enumerable.Range(0, sprites.Length).Where(i => sprites[i] is not null)], switchImage, i => sprites[i]);
}
