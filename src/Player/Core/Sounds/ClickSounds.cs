using Engine.Audio;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Gives a widget a sound of its own, heard when it is clicked in place of the common one.</summary>
public abstract class ClickSound : Component
{
    public AudioClip? soundAudioClip;
}

public sealed class ButtonSound : ClickSound
{
    public Button? myButton;

    protected override void OnWake() => myButton = Owner.Get<Button>();
}

public sealed class ToggleSound : ClickSound
{
    public Toggle? myToggle;

    protected override void OnWake() => myToggle = Owner.Get<Toggle>();
}
