using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Frames a card while the pointer is on it, and makes its button the primary one.</summary>
public sealed class HoverFrame : Component, IHoverHandler, IPointerClickHandler
{
    public SceneObject? frame;
    public Button? button;

    public void OnHover(bool inside)
    {
        if (frame != null) frame.Active = inside;
        if (button != null) button.Look = inside ? ButtonLook.Primary : ButtonLook.Plain;
    }

    /// <summary>A click beside the button means it, too.</summary>
    public void OnPointerClick(PointerEvent pointer)
    {
        if (button != null) button.OnPointerClick(pointer);
    }

    protected internal override void OnDisable() => OnHover(false);
}
