using Engine.Base;

namespace Engine.Audio;

/// <summary>One playing of a clip. Set by the main thread, mixed on the sound device's.</summary>
internal sealed class Voice(AudioClip clip)
{
    /// <summary>What is cut off, held or turned down fades within 5 ms, or there would be a crack.</summary>
    private const float FadeStep = 1 / (0.005f * Mixer.Rate);

    /// <summary>How much of a sound that a reader makes is kept for <see cref="ReadLatest"/>.</summary>
    private const int Kept = 2048;

    private readonly double step = (double)clip.Rate / Mixer.Rate;
    private readonly Lock moving = new();

    // The samples that are at hand, and the number of the first one and of the one behind the last.
    private float[] data = clip.Data;
    private long first, end = clip.Samples;

    private double position;
    private float gain = -1;
    private volatile bool stopped;
    private volatile bool over;

    public float Volume { get; set; } = 1;
    public bool Loop { get; set; }
    public bool Paused { get; set; }
    public bool IgnoresListener { get; set; }

    public bool IsPlaying => !stopped && !over;

    /// <summary>Whether nothing more is to be heard.</summary>
    public bool IsOver => over;

    /// <summary>The sample that is heard next. What a reader makes can only go on.</summary>
    public double Position
    {
        get { lock (moving) return position; }
        set { lock (moving) if (clip.Read is null) position = value; }
    }

    public void Stop() => stopped = true;

    /// <summary>Adds the next piece of the sound to left and right.</summary>
    public void AddTo(Span<float> stereo)
    {
        lock (moving)
        {
            var wanted = stopped || Paused ? 0 : IgnoresListener ? Volume : Volume * AudioListener.Volume;
            if (gain < 0) gain = wanted;
            if (clip.Read is not null && !ReadAhead((int)(stereo.Length / 2 * step) + 4)) return;
            for (var i = 0; i < stereo.Length; i += 2)
            {
                gain += Math.Clamp(wanted - gain, -FadeStep, FadeStep);
                if (gain == 0 && (stopped || Paused))
                {
                    over = stopped;
                    return;
                }
                var sample = (long)position;
                if (sample >= end && Loop && clip.Samples > 0)
                {
                    position -= clip.Samples;
                    sample = (long)position;
                }
                if (sample >= end)
                {
                    over = true;
                    return;
                }
                var between = (float)(position - sample);
                if (clip.Channels == 2)
                {
                    stereo[i] += gain * At(sample, between, 0);
                    stereo[i + 1] += gain * At(sample, between, 1);
                }
                else
                {
                    // One channel is heard on both sides, and so are more than two, all at once.
                    var sum = 0f;
                    for (var channel = 0; channel < clip.Channels; channel++) sum += At(sample, between, channel);
                    stereo[i] += gain * sum / clip.Channels;
                    stereo[i + 1] += gain * sum / clip.Channels;
                }
                position += step;
            }
        }
    }

    /// <summary>The samples of the first channel that were heard last.</summary>
    public void ReadLatest(Span<float> samples)
    {
        lock (moving)
            for (var i = 0; i < samples.Length; i++) samples[i] = Sample((long)position - samples.Length + i, 0);
    }

    /// <summary>Has the reader make what the next piece needs. Returns whether there is anything to play.</summary>
    private bool ReadAhead(int count)
    {
        if (Paused && gain == 0) return !stopped || !(over = true);
        var keep = Math.Max(first, (long)position - Kept);
        var until = Math.Max(end, (long)position + count);
        var (have, room) = ((int)(end - keep) * clip.Channels, (int)(until - keep) * clip.Channels);
        var old = data.AsSpan((int)(keep - first) * clip.Channels, have);
        if (room > data.Length)
        {
            var larger = new float[room * 2];
            old.CopyTo(larger);
            data = larger;
        }
        else old.CopyTo(data);
        (first, end) = (keep, until);
        try { clip.Read!(data.AsSpan(have, room - have)); }
        catch (Exception e)
        {
            Log.Error($"The sound {clip.Name} cannot go on", e);
            over = true;
        }
        return !over;
    }

    /// <summary>The value between two samples, on a smooth curve through them and their neighbours.</summary>
    private float At(long sample, float between, int channel)
    {
        var (a, b, c, d) = (Sample(sample - 1, channel), Sample(sample, channel), Sample(sample + 1, channel), Sample(sample + 2, channel));
        return b + between / 2 * (c - a + between * (2 * a - 5 * b + 4 * c - d + between * (3 * (b - c) + d - a)));
    }

    private float Sample(long sample, int channel) => sample >= first && sample < end ? data[(sample - first) * clip.Channels + channel] : 0;
}
