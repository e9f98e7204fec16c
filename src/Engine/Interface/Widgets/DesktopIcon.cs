using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A picture with a name that opens something. Held for a moment it offers to be removed, until something else is pressed.</summary>
public sealed class DesktopIcon : Widget, IPointerClickHandler, ISubmitHandler
{
    private const double LongPress = 0.6;

    private double pressedAt;
    private bool offered;

    /// <summary>The tile with the picture.</summary>
    public Image? tile;

    /// <summary>Shows the ring of the keyboard's focus.</summary>
    public Box? ground;

    /// <summary>Shown after a long press; without one nothing can be removed.</summary>
    public Button? removeButton;

    public SceneEvent onClick = new();

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        (pressedAt, offered) = (Time.Real, false);
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        // The press that brought the button opens nothing.
        if (pointer.Button == PointerEvent.Left && !offered) Submit();
    }

    public void Submit()
    {
        if (IsActiveAndEnabled && IsInteractable) onClick.Invoke();
    }

    protected internal override void OnUpdate()
    {
        if (removeButton == null) return;
        if (IsPressed && IsHovered && !offered && Time.Real - pressedAt >= LongPress) removeButton.Owner.Active = offered = true;
        else if (Mouse.Pressed(0) && removeButton.Owner.Active && (Pointers.Mouse.Target == null || !Pointers.Mouse.Target.IsAtOrBelow(removeButton.Owner)))
            removeButton.Owner.Active = false;
    }

    protected override void ShowState()
    {
        if (tile != null) tile.Brightness = State.HasFlag(WidgetState.Pressed) ? 0.9f : State.HasFlag(WidgetState.Hovered) ? 1.08f : 1;
        if (ground != null) ground.FocusRing = State.HasFlag(WidgetState.Focused);
    }
}
