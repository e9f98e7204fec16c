using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Shell;

/// <summary>Shows the learner's own views with their pictures: a click leads there.</summary>
public sealed class FastViewListWin : Component
{
    /// <summary>So many rows of two are seen at once; further ones are scrolled to.</summary>
    private const int MostRows = 3;

    private readonly Dictionary<View, SceneObject> entries = [];
    private ViewManager? views;

    /// <summary>Keeps the present view; always the last in the list.</summary>
    public Button? addFastViewBtn;

    /// <summary>Where the entries go.</summary>
    public SceneObject? fastViewParent;

    /// <summary>As high as the entries, as far as there is room.</summary>
    public Rect? list;

    protected override void OnStart()
    {
        FitList();
        views = ViewManager.Instance;
        if (views == null) return;
        if (addFastViewBtn != null) addFastViewBtn.onClick.Add(views.AddCustomPresetView);
        views.actionAddViewUI += CreateCustomViewUI;
        views.actionRemoveViewUI += RemoveCustomViewUI;
        views.actionResetViewUI += ResetCustomViewListUI;
    }

    protected override void OnDestroy()
    {
        if (views == null) return;
        views.actionAddViewUI -= CreateCustomViewUI;
        views.actionRemoveViewUI -= RemoveCustomViewUI;
        views.actionResetViewUI -= ResetCustomViewListUI;
    }

    private void CreateCustomViewUI(View view)
    {
        if (Store.Create("PresetView", fastViewParent) is not { } entry) return;
        entries[view] = entry;
        if (addFastViewBtn != null) addFastViewBtn.Owner.SetAsLastSibling();
        entry.Find("Text")!.Get<Label>()!.Text = view.name;
        entry.Find("FastViewImg")!.Get<Image>()!.Texture = view.thumbnail;
        entry.Get<Button>()!.onClick.Add(() =>
        {
            Log.Info("切换到该视点");
            views!.GotoView(view);
            if (SysMenuManager.Instance != null) SysMenuManager.Instance.HideViewListWin();
        });
        entry.Find("RemoveBtn")!.Get<Button>()!.onClick.Add(() =>
        {
            Log.Info("移除该视点");
            views!.RemoveCustomView(view);
        });
        FitList();
        if (list != null) list.Owner.Get<ScrollView>()!.VerticalPosition = 0;
    }

    private void RemoveCustomViewUI(View view)
    {
        if (entries.Remove(view, out var entry)) entry.Destroy();
        FitList();
    }

    private void ResetCustomViewListUI()
    {
        foreach (var entry in entries.Values) entry.Destroy();
        entries.Clear();
        FitList();
    }

    private void FitList()
    {
        if (list == null || addFastViewBtn == null || fastViewParent == null) return;
        var (cell, gap) = (addFastViewBtn.Owner.Get<Rect>()!.WantedHeight, fastViewParent.Get<Grid>()!.Gap);
        list.Height = Math.Min(entries.Count / 2 + 1, MostRows) * (cell + gap) - gap;
    }
}
