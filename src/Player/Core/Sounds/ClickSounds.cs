using Engine.Audio;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Lets a widget be heard when it is clicked: with a sound of its own or the common one.</summary>
public abstract class ClickSound : Component, IPointerClickHandler
{
    public AudioClip? soundAudioClip;

    protected abstract Widget? Clicked { get; }

    public void OnPointerClick(PointerEvent pointer)
    {
        var (clicked, sounds) = (Clicked, SoundManager.Instance);
        if (clicked == null || !clicked.IsInteractable || sounds == null) return;
        if (soundAudioClip is not null) sounds.PlayAudioClip(soundAudioClip);
        else sounds.PlayInteractiveAudioClip();
    }
}

public sealed class ButtonSound : ClickSound
{
    public Button? myButton;

    protected override Widget? Clicked => myButton;

    protected override void OnWake() => myButton = Owner.Get<Button>();
}

public sealed class ToggleSound : ClickSound
{
    public Toggle? myToggle;

    protected override Widget? Clicked => myToggle;

    protected override void OnWake() => myToggle = Owner.Get<Toggle>();
}
