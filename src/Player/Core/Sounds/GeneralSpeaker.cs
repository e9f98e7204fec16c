using Engine.Audio;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Speaks a clip that the scene gives it, through the one speaker that all spoken texts share.</summary>
public sealed class GeneralSpeaker : Component
{
    public AudioClip? audioClip;

    public void PlayAudioClip()
    {
        if (audioClip is null) return;
        if (SoundManager.Instance == null) Owner.Add<SoundManager>();
        SoundManager.Instance!.PlayAudioClipToGeneralSpeaker(audioClip);
    }

    public void Stop()
    {
        var sounds = SoundManager.Instance;
        if (sounds != null) sounds.StopGeneralSpeaker();
    }
}
