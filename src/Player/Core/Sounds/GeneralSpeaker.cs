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

    /// <summary>The speaker is the program's: who leaves the lesson would hear it to its end.</summary>
    protected override void OnDestroy()
    {
        if (audioClip is not null && SoundManager.Instance is var sounds && sounds != null && sounds.generalSpeaker is var speaker && speaker != null && speaker.Clip == audioClip) Stop();
    }
}
