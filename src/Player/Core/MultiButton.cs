using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Stands beside a button that matters while it is held: tells when it is pressed, held on, released and let go of.</summary>
public sealed class MultiButton : Component, IPointerDownHandler, IPointerUpHandler, IPointerExitHandler
{
    private bool isPointDown;
    private double pressed, lastInvokeTime = double.NegativeInfinity;

    /// <summary>The button of the same object.</summary>
    public Button? myButton;

    /// <summary>Seconds from the press to the first long press, and from one to the next.</summary>
    public float delay = 0.1f, interval = 0.1f;

    public SceneEvent onClickDown = new(), onClickUp = new();

    /// <summary>Raised again and again while it is held.</summary>
    public SceneEvent onLongPress = new();

    /// <summary>In place of the release: the pointer left, or the button was locked or hidden while it was held.</summary>
    public SceneEvent onClickCancel = new();

    public void SetInteractable(bool value)
    {
        if (myButton != null) myButton.Interactable = value;
    }

    public void OnPointerDown(PointerEvent pointer)
    {
        if (pointer.Button != PointerEvent.Left || !IsUsable) return;
        (isPointDown, pressed) = (true, Time.Now);
        onClickDown.Invoke();
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (pointer.Button == PointerEvent.Left) End(IsUsable ? onClickUp : onClickCancel);
    }

    public void OnPointerExit(PointerEvent pointer) => End(onClickCancel);

    protected override void OnStart()
    {
        if (myButton == null) myButton = Owner.Get<Button>();
    }

    protected override void OnUpdate()
    {
        if (!isPointDown) return;
        if (!IsUsable) End(onClickCancel);
        else if (Time.Now - pressed >= delay && Time.Now - lastInvokeTime > interval)
        {
            lastInvokeTime = Time.Now;
            onLongPress.Invoke();
        }
    }

    protected override void OnDisable() => End(onClickCancel);

    private bool IsUsable => myButton != null && myButton.IsInteractable;

    private void End(SceneEvent how)
    {
        if (!isPointDown) return;
        isPointDown = false;
        how.Invoke();
    }
}
