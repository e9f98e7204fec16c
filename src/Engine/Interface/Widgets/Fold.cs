using Engine.Scenes;

namespace Engine.Interface;

/// <summary>The heading of a branch: shows or hides everything that follows it under the same parent.</summary>
public sealed class Fold : Widget, IPointerClickHandler, ISubmitHandler
{
    /// <summary>Points down while the branch is open.</summary>
    public Icon? arrow;

    public SceneEvent<bool> onValueChanged = new();

    /// <summary>Whether what follows is shown. Setting it tells the listeners.</summary>
    [Authored]
    public bool IsOpen
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (!Awake) return;
            Apply();
            onValueChanged.Invoke(value);
        }
    } = true;

    public void OnPointerClick(PointerEvent pointer)
    {
        // What the first of several quick clicks opens, the others do not close.
        if (pointer is { Button: PointerEvent.Left, Clicks: 1 }) Submit();
    }

    public void Submit()
    {
        if (IsActiveAndEnabled && IsInteractable) IsOpen = !IsOpen;
    }

    protected internal override void OnWake()
    {
        if (!IsOpen) Apply();
    }

    protected override void ShowState()
    {
        var look = Looks.ListRow(State);
        if (Owner.Get<Box>() is { } box) box.Show(look, State);
        if (arrow != null) (arrow.Glyph, arrow.Color) = (IsOpen ? "fold" : "unfold", look.Icon);
    }

    private void Apply()
    {
        if (Owner.Parent != null)
            foreach (var follower in Owner.Parent.Children[(Owner.SiblingIndex + 1)..].ToArray()) follower.Active = IsOpen;
        RefreshLook();
    }
}

/// <summary>Moves what is in a row of a tree to the right by how deep the row lies; its ground keeps the whole width.</summary>
public sealed class Indent : Component
{
    /// <summary>0 for the outermost rows.</summary>
    [Authored] public int Level { get; set { field = value; Apply(); } }

    protected internal override void OnWake() => Apply();

    private void Apply()
    {
        if (Owner != null && Owner.Get<Stack>() is { } row) row.Inset = row.Inset with { X = Level switch { <= 0 => 8, 1 => 36, _ => 4 + 32 * Level } };
    }
}
