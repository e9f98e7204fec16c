using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Stands beside a button that matters while it is held: tells when it is pressed, held on, released and let go of.</summary>
public sealed class MultiButton : RepeatButton
{
    /// <summary>The button of the same object.</summary>
    public Button? myButton;

    public SceneEvent onClickDown = new(), onClickUp = new();

    /// <summary>In place of the release: the pointer left, or the button was locked or hidden while it was held.</summary>
    public SceneEvent onClickCancel = new();

    public void SetInteractable(bool value)
    {
        if (myButton != null) myButton.Interactable = value;
    }

    protected override void OnStart()
    {
        if (myButton == null) myButton = Owner.Get<Button>();
    }

    protected override bool IsUsable => myButton != null && myButton.IsInteractable;

    protected override void OnPressed() => onClickDown.Invoke();

    protected override void OnEnded(bool released) => (released ? onClickUp : onClickCancel).Invoke();
}
