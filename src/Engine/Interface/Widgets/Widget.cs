using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What all widgets share: being pointed at, pressed, focused or locked, and looking so.</summary>
public abstract class Widget : Component, IFocusable, IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler
{
    [Authored]
    public bool Interactable
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RefreshLook();
        }
    } = true;

    /// <summary>Told of what was clicked before that acts: it may be gone afterwards.</summary>
    public static event Action<Widget>? Clicked;

    private protected void TellClicked() => Clicked?.Invoke(this);

    /// <summary>Whether it can be used: its own switch, and no group above says no.</summary>
    public bool IsInteractable => Interactable && Enabled && !AnyAbove(static group => group is { Enabled: true, Interactable: false });

    /// <summary>Whether it shows that it cannot be used; what is about to go does not.</summary>
    internal bool LooksLocked => !Interactable || !Enabled || AnyAbove(static group => group.LooksLocked);

    /// <summary>It got the keyboard's focus, or lost it.</summary>
    public SceneEvent onFocusGained = new(), onFocusLost = new();

    /// <summary>Shown as if it were being used in this way: for pages that explain or show what there is.</summary>
    [Authored] public WidgetState Posing { get; set { field = value; RefreshLook(); } }

    public bool IsHovered { get; private set; }
    public bool IsPressed { get; private set; }
    public bool IsFocused { get; private set; }

    /// <summary>All of this as it is to be shown.</summary>
    protected WidgetState State =>
        LooksLocked ? WidgetState.Locked
        : Posing | (IsHovered ? WidgetState.Hovered : 0) | (IsPressed && IsHovered ? WidgetState.Pressed : 0) | (IsFocused && Focus.ByKeys ? WidgetState.Focused : 0);

    public virtual bool CanFocus => IsActiveAndEnabled && IsInteractable;

    protected internal override void OnEnable() => RefreshLook();

    protected internal override void OnDisable()
    {
        (IsHovered, IsPressed) = (false, false);
        if (IsFocused) Focus.Set(null);
    }

    public virtual void OnPointerEnter(PointerEvent pointer) => Set(hovered: true, pressed: IsPressed);

    public virtual void OnPointerExit(PointerEvent pointer) => Set(hovered: false, pressed: IsPressed);

    public virtual void OnPointerDown(PointerEvent pointer) => Set(IsHovered, pressed: pointer.Button == PointerEvent.Left);

    public virtual void OnPointerUp(PointerEvent pointer) => Set(IsHovered, pressed: false);

    public virtual void OnFocusGained()
    {
        IsFocused = true;
        RefreshLook();
        onFocusGained.Invoke();
    }

    public virtual void OnFocusLost()
    {
        IsFocused = false;
        RefreshLook();
        onFocusLost.Invoke();
    }

    /// <summary>Shows the present state; called whenever it may have changed.</summary>
    protected abstract void ShowState();

    /// <summary>Gives the texts and icons on it their colours; widgets and chips that stand on it have their own.</summary>
    protected void Dress(in Ground look, float alpha = 1) => Dress(Owner, look, alpha);

    private static void Dress(SceneObject at, in Ground look, float alpha)
    {
        foreach (var component in at.Components)
            if (component is Label { OwnColor: false } label) (label.Color, label.Bold) = (look.Text with { A = look.Text.A * alpha }, look.Bold);
            else if (component is Icon icon) icon.Color = look.Icon with { A = look.Icon.A * alpha };
        foreach (var child in at.Children)
            if (child.Get<Widget>() == null && child.Get<Chip>() == null) Dress(child, look, alpha);
    }

    internal void RefreshLook()
    {
        if (Owner != null && Awake) ShowState();
    }

    private bool AnyAbove(Func<Group, bool> says)
    {
        for (var at = Owner; at != null; at = at.Parent)
            if (at.Get<Group>() is { } group && says(group)) return true;
        return false;
    }

    private void Set(bool hovered, bool pressed)
    {
        if ((hovered, pressed) == (IsHovered, IsPressed)) return;
        (IsHovered, IsPressed) = (hovered, pressed);
        RefreshLook();
    }
}
