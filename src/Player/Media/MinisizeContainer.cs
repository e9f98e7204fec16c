using System.Globalization;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>Keeps the minimised windows of a kind: a badge counts them, and under the pointer they are listed.</summary>
public sealed class MinisizeContainer : Component, IHoverHandler
{
    private const float FadeTime = 0.3f;

    private readonly List<Minimized> kept = [];

    public WindowType winType;

    [Part] public Group itemContainer = null!;
    [Part] public Rows entries = null!;
    [Part("CornerMark/Label")] public Label cornerMark = null!;

    public void OnHover(bool inside) => Show(inside && kept.Count > 0);

    /// <summary>A click where nothing is kept opens a new window.</summary>
    public void OpenNew()
    {
        if (kept.Count == 0 && QVWinManager.instance is var manager && manager != null) manager.getWindow(winType).openSelf();
    }

    public void Restore(Minimized entry)
    {
        kept.Remove(entry);
        if (entry.Window != null) entry.Restore();
        List();
    }

    internal void Add(QVWindow window, Action restore)
    {
        kept.Insert(0, new(window, restore));
        List();
    }

    protected override void OnStart()
    {
        itemContainer.Alpha = 0;
        itemContainer.Owner.Active = false;
        List();
    }

    private void List()
    {
        entries.Show(kept, (Button row, Minimized entry) => row.Label!.Text = entry.Window.titleText.Text);
        cornerMark.Text = kept.Count.ToString(CultureInfo.InvariantCulture);
        cornerMark.Owner.Parent!.Active = kept.Count > 0;
        if (kept.Count == 0) Show(false);
    }

    private void Show(bool shown)
    {
        if (shown) itemContainer.Owner.Active = true;
        Tween.Alpha(itemContainer, shown ? 1 : 0, FadeTime).Then(() => itemContainer.Owner.Active = shown);
    }

    /// <param name="Restore">Brings the window back to where it stood.</param>
    public sealed record Minimized(QVWindow Window, Action Restore);
}
