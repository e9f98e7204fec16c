using Engine.Scenes;

namespace Engine.Audio;

/// <summary>Plays a sound. Hiding its object or switching it off ends the sound.</summary>
public sealed class AudioSource : PlayedComponent
{
    private Voice? voice;
    private double start;

    /// <summary>What <see cref="Play"/> plays, such as "sounds/click.wav". Another clip ends the one that plays.</summary>
    [Authored]
    public AudioClip? Clip
    {
        get;
        set
        {
            if (field == value) return;
            Stop();
            field = value;
        }
    }

    /// <summary>0 to 1.</summary>
    [Authored] public float Volume { get; set { field = float.IsFinite(value) ? Math.Clamp(value, 0, 1) : field; Tune(); } } = 1;

    /// <summary>Nothing is heard, but the sound goes on.</summary>
    [Authored] public bool Mute { get; set { field = value; Tune(); } }

    /// <summary>Begins again at its end.</summary>
    [Authored] public bool Loop { get; set { field = value; Tune(); } }

    /// <summary>As loud as ever when everything else is turned down.</summary>
    [Authored] public bool IgnoresListenerVolume { get; set { field = value; Tune(); } }

    /// <summary>False again when the sound is held or has ended.</summary>
    public override bool IsPlaying => voice is { IsPlaying: true, Paused: false };

    /// <summary>The place in the clip, in seconds. Set before playing, it is where the sound will begin.</summary>
    public float Time
    {
        get => (float)(voice is { IsPlaying: true } ? voice.Position / Clip!.Rate : start);
        set
        {
            if (!float.IsFinite(value)) return;
            start = Math.Clamp(value, 0, Clip?.Seconds ?? 0);
            if (voice is { IsPlaying: true }) voice.Position = start * Clip!.Rate;
        }
    }

    /// <summary>Goes on after a pause; otherwise plays the clip from its start, cutting off what this source was playing. Does nothing without a clip or while switched off.</summary>
    public override void Play()
    {
        if (voice is { IsPlaying: true, Paused: true })
        {
            voice.Paused = false;
            return;
        }
        voice?.Stop();
        voice = null;
        if (Clip is null || !IsActiveAndEnabled) return;
        voice = new Voice(Clip) { Position = start * Clip.Rate };
        start = 0;
        Tune();
        Mixer.Play(voice);
    }

    public override void Pause()
    {
        if (voice is not null) voice.Paused = true;
    }

    public override void Stop()
    {
        voice?.Stop();
        (voice, start) = (null, 0);
    }

    /// <summary>
    /// How strong each pitch of the first channel is now, from the lowest to half the clip's rate, also while muted.
    /// Zeros while nothing plays.
    /// </summary>
    /// <param name="values">Room for a power of two, such as 128.</param>
    public void ReadSpectrum(Span<float> values, SpectrumWindow window = SpectrumWindow.Rectangular)
    {
        Span<float> samples = stackalloc float[values.Length * 2];
        samples.Clear();
        if (IsPlaying) voice!.ReadLatest(samples);
        Spectrum.Of(samples, window, values);
    }

    /// <summary>The samples of the first channel that were heard last, also while muted; zeros while nothing plays.</summary>
    public void ReadSamples(Span<float> values)
    {
        values.Clear();
        if (IsPlaying) voice!.ReadLatest(values);
    }

    private void Tune()
    {
        if (voice is null) return;
        (voice.Volume, voice.Loop, voice.IgnoresListener) = (Mute ? 0 : Volume, Loop, IgnoresListenerVolume);
    }
}
