namespace Engine.Audio;

/// <summary>One playing of a clip.</summary>
internal sealed class Voice(AudioClip clip)
{
    /// <summary>A sound that is cut off fades for 5 ms, or it would end with a crack.</summary>
    private const float FadeStep = 1 / (0.005f * Mixer.Rate);

    private readonly double step = (double)clip.Rate / Mixer.Rate;
    private double position;
    private float gain = 1;
    private volatile bool stopped;
    private volatile bool over;

    public bool IsPlaying => !stopped && !over;

    /// <summary>Whether nothing more is to be heard.</summary>
    public bool IsOver => over;

    public void Stop() => stopped = true;

    /// <summary>Adds the next piece of the sound to left and right.</summary>
    public void AddTo(Span<float> stereo)
    {
        for (var i = 0; i < stereo.Length; i += 2)
        {
            if (stopped) gain -= FadeStep;
            var sample = (int)position;
            if (sample >= clip.Samples || gain <= 0)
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

    /// <summary>The value between two samples, on a smooth curve through them and their neighbours.</summary>
    private float At(int sample, float between, int channel)
    {
        var (a, b, c, d) = (Sample(sample - 1, channel), Sample(sample, channel), Sample(sample + 1, channel), Sample(sample + 2, channel));
        return b + between / 2 * (c - a + between * (2 * a - 5 * b + 4 * c - d + between * (3 * (b - c) + d - a)));
    }

    private float Sample(int sample, int channel) => (uint)sample < (uint)clip.Samples ? clip.Data[sample * clip.Channels + channel] : 0;
}
