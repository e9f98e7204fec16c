using Engine.Content;

namespace Engine.Audio;

/// <summary>A sound: decoded whole, written while it plays, or made by a reader when it is wanted.</summary>
/// <param name="data">The samples from -1 to 1, those of all channels side by side.</param>
/// <param name="rate">Samples a second.</param>
public sealed class AudioClip(string name, float[] data, int channels, int rate)
{
    /// <summary>Gives the next samples of all channels. Runs on the sound device's thread, which must not wait long.</summary>
    public delegate void Reader(Span<float> samples);

    /// <summary>A sound without an end, whose samples are asked for a moment before they are heard.</summary>
    public AudioClip(string name, int channels, int rate, Reader read) : this(name, [], channels, rate) => Read = read;

    public string Name { get; } = name;
    public int Channels { get; } = channels;

    /// <summary>Samples a second.</summary>
    public int Rate { get; } = rate;

    /// <summary>The samples from -1 to 1, those of all channels side by side. What is written here while it plays is heard.</summary>
    public float[] Data { get; } = data;

    /// <summary>How many samples each channel has; none when a reader makes them.</summary>
    public int Samples => Data.Length / Channels;

    public float Seconds => (float)Samples / Rate;

    internal Reader? Read { get; }

    /// <summary>Reads a WAV, OGG or MP3 file, told apart by their content. Throws when it is none of them or damaged.</summary>
    public static AudioClip Decode(string name, byte[] file)
    {
        var (data, channels, rate) = AudioFile.Decode(file);
        return new(name, data, channels, rate);
    }

    /// <summary>Lets scene files name sounds.</summary>
    internal static void Register() => Assets.Register((source, name) =>
        source.Read(name) is { } file ? Decode(Path.GetFileNameWithoutExtension(name), file) : null);
}
