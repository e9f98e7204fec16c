using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A picture with a name that opens something.</summary>
public sealed class DesktopIcon : Widget, IPointerClickHandler, ISubmitHandler
{
    /// <summary>The tile with the picture.</summary>
    public Image? tile;

    /// <summary>Shows the ring of the keyboard's focus.</summary>
    public Box? ground;

    public SceneEvent onClick = new();

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.Button == PointerEvent.Left) Submit();
    }

    public void Submit()
    {
        if (IsActiveAndEnabled && IsInteractable) onClick.Invoke();
    }

    protected override void ShowState()
    {
        if (tile != null) tile.Brightness = State.HasFlag(WidgetState.Pressed) ? 0.9f : State.HasFlag(WidgetState.Hovered) ? 1.08f : 1;
        if (ground != null) ground.FocusRing = State.HasFlag(WidgetState.Focused);
    }
}
