using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>A window at the right with three pages, the report at last. Until the learner has begun, only the first can be read.</summary>
public abstract class PagedWindow : QVStaticWindow
{
    protected const int ReportPage = 2;
    private const float Narrow = 520, Wide = 960;

    public Toggle[] titleToggles = [];
    public SceneObject[] mainViewsTran = [];

    /// <summary>The visible window; the report needs more room than the other pages.</summary>
    [Part("Window")] public Rect panel = null!;

    private (Vector2 From, Vector2 To)? movedFrom;
    private Vector4? tabsInset;

    protected override void OnWake()
    {
        base.OnWake();
        for (var i = 0; i < titleToggles.Length; i++)
        {
            var page = i;
            titleToggles[i].Interactable = i == 0;
            titleToggles[i].onValueChanged.Add(on => { if (on) ShowViewer(page); });
        }
    }

    public virtual void ShowViewer(int page)
    {
        for (var i = 0; i < titleToggles.Length; i++) titleToggles[i].SetIsOnWithoutNotify(i == page);
        for (var i = 0; i < mainViewsTran.Length; i++) mainViewsTran[i].Active = i == page;
        Widen(panel, page == ReportPage ? Wide : Narrow);
    }

    public void DestroyViewer(int page)
    {
        if (page < mainViewsTran.Length) titleToggles[page].Owner.Active = mainViewsTran[page].Active = false;
    }

    protected void UnlockPages()
    {
        foreach (var toggle in titleToggles) toggle.Interactable = true;
    }

    /// <summary>A window that was dragged to the left has no room there for the report; afterwards it goes back to its place.</summary>
    private void Widen(Rect window, float width)
    {
        if (window.Width == width || window.Above == null) return;
        var room = window.Above.Size.X;
        var before = Left();
        Fades.Begin(window.Owner, 0.3f);
        window.Width = width;
        if (movedFrom is { } old && window.Offset == old.To) window.Offset = old.From;
        movedFrom = null;
        var left = Left();
        var inside = Math.Clamp(left, 0, Math.Max(0, room - width));
        if (inside != left)
        {
            var from = window.Offset;
            window.Offset += new Vector2(inside - left, 0);
            movedFrom = (from, window.Offset);
        }
        KeepTabs(width == Wide ? before - inside : 0);

        float Left() => room * window.AnchorMin.X + window.Offset.X - window.Pivot.X * window.Width;
    }

    /// <summary>They stay under the pointer that has just pressed one.</summary>
    private void KeepTabs(float fromLeft)
    {
        if (titleToggles[0].Owner.Parent!.Get<Stack>() is not { } row) return;
        tabsInset ??= row.Inset;
        row.Inset = tabsInset.Value with { X = tabsInset.Value.X + MathF.Max(0, fromLeft) };
    }
}
