using Engine.Base;

namespace Engine.Audio;

/// <summary>Records what is spoken into a clip, which can be read and played while it fills.</summary>
public static class Microphone
{
    /// <summary>Gives the next samples of one channel, on the device's thread.</summary>
    internal delegate void Taker(ReadOnlySpan<float> samples);

    private static IDisposable? device;
    private static Task<IDisposable>? opening;
    private static AudioClip? clip;
    private static bool loop;
    private static long taken, spoken;
    private static double began;

    /// <summary>Names the system's microphones, and opens one by its name.</summary>
    internal static Func<IReadOnlyList<string>> List { get; set; } = null!;
    internal static Func<string?, int, Taker, IDisposable> Open { get; set; } = null!;

    /// <summary>A recording that is heard in place of the system's microphones, in the time of the frames; silence follows it.</summary>
    public static AudioClip? Spoken { get; set; }

    /// <summary>The microphone of <see cref="Spoken"/> is listed but does not open, as while another program has it.</summary>
    public static bool SpokenIsBusy { get; set; }

    /// <summary>The names of all microphones, the usual one first; none when there is none.</summary>
    public static IReadOnlyList<string> Devices => Spoken is { } file ? [file.Name] : List();

    public static bool IsRecording => clip is not null;

    /// <summary>The last recording has ended without a single sample: its device is listed, but could not be opened.</summary>
    public static bool HeardNothing { get; private set; }

    /// <summary>How many samples the clip has so far; with a loop, where the next one goes.</summary>
    public static int Position => clip is null ? 0 : loop ? (int)(Volatile.Read(ref taken) % clip.Samples) : (int)Math.Min(Volatile.Read(ref taken), clip.Samples);

    /// <summary>How loud it was in the last twentieth of a second, from 0 to 1.</summary>
    public static float Level
    {
        get
        {
            if (clip is not { } recording) return 0;
            var (end, most) = (Position, 0f);
            for (var i = Math.Max(0, end - recording.Rate / 20); i < end; i++) most = MathF.Max(most, MathF.Abs(recording.Data[i]));
            return MathF.Min(most, 1);
        }
    }

    /// <summary>Begins a recording of one channel. It ends by itself when the clip is full, unless it begins there again.</summary>
    /// <param name="name">Which microphone; none for the usual one.</param>
    public static AudioClip Start(float seconds, int rate = 16000, bool loop = false, string? name = null)
    {
        Stop();
        HeardNothing = false;
        var started = new AudioClip("Microphone", new float[Math.Max(1, (int)(seconds * rate))], 1, rate);
        (clip, Microphone.loop, taken, spoken, began) = (started, loop, 0, 0, Time.Real);
        // What an earlier device still hands over belongs to nobody.
        if (Spoken is null) opening = Task.Run(() => Open(name, rate, samples => { if (clip == started) Take(started, samples); }));
        return started;
    }

    public static void Stop()
    {
        if (clip is not null) HeardNothing = Volatile.Read(ref taken) == 0;
        clip = null;
        // A device that is still being opened is given back as soon as it is there.
        opening?.ContinueWith(static opened => opened.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        if (device is { } open) Task.Run(open.Dispose);
        (opening, device) = (null, null);
    }

    /// <summary>Once a frame.</summary>
    internal static void Update()
    {
        if (opening is { IsCompleted: true })
        {
            if (opening.IsCompletedSuccessfully) device = opening.Result;
            else Log.Error("The microphone cannot be opened", opening.Exception!.InnerException!);
            opening = null;
        }
        if (clip is null) return;
        if (Spoken is { } file && !SpokenIsBusy)
        {
            var due = (long)((Time.Real - began) * clip.Rate) - spoken;
            Span<float> piece = stackalloc float[512];
            for (; due > 0; due -= piece.Length)
            {
                if (due < piece.Length) piece = piece[..(int)due];
                for (var i = 0; i < piece.Length; i++)
                {
                    var at = (spoken + i) * file.Rate / clip.Rate;
                    piece[i] = at < file.Samples ? file.Data[at * file.Channels] : 0;
                }
                spoken += piece.Length;
                Take(clip, piece);
            }
        }
        if (!loop && Volatile.Read(ref taken) >= clip.Samples) Stop();
    }

    internal static void Reset()
    {
        Stop();
        (Spoken, SpokenIsBusy) = (null, false);
    }

    private static void Take(AudioClip into, ReadOnlySpan<float> samples)
    {
        foreach (var sample in samples)
        {
            if (taken >= into.Samples && !loop) return;
            into.Data[taken % into.Samples] = sample;
            Volatile.Write(ref taken, taken + 1);
        }
    }
}
