using Engine.Scenes;

namespace Engine.Audio;

/// <summary>Plays a sound. Hiding its object or switching it off ends the sound.</summary>
public sealed class AudioSource : Component
{
    private Voice? voice;

    /// <summary>What <see cref="Play"/> plays, such as "sounds/click.wav".</summary>
    [Authored] public AudioClip? Clip { get; set; }

    /// <summary>False again when the sound has ended.</summary>
    public bool IsPlaying => voice is { IsPlaying: true };

    /// <summary>Plays the clip from its start, cutting off what this source was playing. Does nothing without a clip or while switched off.</summary>
    public void Play()
    {
        Stop();
        if (Clip is not null && IsActiveAndEnabled) voice = Mixer.Play(Clip);
    }

    public void Stop()
    {
        voice?.Stop();
        voice = null;
    }

    protected internal override void OnDisable() => Stop();
}
