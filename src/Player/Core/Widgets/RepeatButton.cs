using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Does something again and again while it is held.</summary>
public class RepeatButton : Component, IPointerDownHandler, IPointerUpHandler, IPointerExitHandler
{
    private bool isPointDown;
    private double pressed, lastInvokeTime = double.NegativeInfinity;

    /// <summary>Seconds from the press to the first long press, and from one to the next.</summary>
    public float delay = 0.1f, interval = 0.1f;

    /// <summary>Raised again and again while it is held.</summary>
    public SceneEvent onLongPress = new();

    public void OnPointerDown(PointerEvent pointer)
    {
        if (pointer.Button != PointerEvent.Left || !IsUsable) return;
        (isPointDown, pressed) = (true, Time.Now);
        OnPressed();
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (pointer.Button == PointerEvent.Left) End(released: IsUsable);
    }

    public void OnPointerExit(PointerEvent pointer) => End(released: false);

    protected virtual bool IsUsable => true;

    protected virtual void OnPressed() { }

    /// <param name="released">False if the pointer left, or the button was locked or hidden while it was held.</param>
    protected virtual void OnEnded(bool released) { }

    protected override void OnUpdate()
    {
        if (!isPointDown) return;
        if (!IsUsable) End(released: false);
        else if (Time.Now - pressed >= delay && Time.Now - lastInvokeTime > interval)
        {
            lastInvokeTime = Time.Now;
            onLongPress.Invoke();
        }
    }

    protected override void OnDisable() => End(released: false);

    private void End(bool released)
    {
        if (!isPointDown) return;
        isPointDown = false;
        OnEnded(released);
    }
}
