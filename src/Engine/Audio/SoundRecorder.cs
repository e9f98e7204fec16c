namespace Engine.Audio;

/// <summary>Keeps all that is heard for as long as it is there, with or without a sound device.</summary>
public sealed class SoundRecorder : IDisposable
{
    private readonly List<float> samples = [];

    public SoundRecorder() => Mixer.Mixed += Take;

    /// <summary>Left and right in turn, 48,000 of each a second.</summary>
    public float[] Samples { get { lock (samples) return [.. samples]; } }

    /// <summary>The strongest sample so far, from 0 to 1 and beyond.</summary>
    public float Peak => Samples.Aggregate(0f, static (peak, sample) => Math.Max(peak, Math.Abs(sample)));

    public void Clear() { lock (samples) samples.Clear(); }

    public void Dispose() => Mixer.Mixed -= Take;

    private void Take(Span<float> stereo) { lock (samples) samples.AddRange(stereo); }
}
