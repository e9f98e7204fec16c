using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Tells when it is pressed and when it is let go.</summary>
public sealed class PressSwitchButton : Component, IPointerDownHandler, IPointerUpHandler
{
    public SceneEvent pressEvent = new(), releaseEvent = new();

    public void OnPointerDown(PointerEvent pointer) => pressEvent.Invoke();

    public void OnPointerUp(PointerEvent pointer) => releaseEvent.Invoke();
}
