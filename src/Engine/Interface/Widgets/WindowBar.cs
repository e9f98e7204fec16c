using Engine.Content;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>The bar with an entry for each minimised window; seen only while there are any.</summary>
public sealed class WindowBar : Component
{
    /// <summary>Adds the entry of a window. A click on it opens the window again, its cross closes it for good.</summary>
    internal void Add(WindowFrame window)
    {
        if (window.bar == null || Store.Create("MinimizedWindow", Owner) is not { } entry) return;
        var titleBar = window.bar.Owner;
        if (titleBar.GetBelow<Icon>() is { } icon) entry.Find("Icon")!.Get<Icon>()!.Glyph = icon.Glyph;
        if (titleBar.GetBelow<Label>() is { } title) entry.Find("Label")!.Get<Label>()!.Text = title.Text;
        entry.Get<Button>()!.onClick.Add(() =>
        {
            if (window != null) window.Owner.Get<Window>()!.Open();
            Remove(entry);
        });
        entry.Find("CloseBtn")!.Get<Button>()!.onClick.Add(() =>
        {
            // The window's own button knows what closing means.
            if (window != null && window.bar.Owner.Find("CloseBtn") is var found && found != null) found.Get<Button>()!.onClick.Invoke();
            Remove(entry);
        });
        Owner.Active = true;
    }

    protected internal override void OnWake() => Owner.Active = Owner.ChildCount > 0;

    private void Remove(SceneObject entry)
    {
        entry.Destroy();
        Owner.Active = Owner.ChildCount > 0;
    }
}
