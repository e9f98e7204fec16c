using Engine.Base;

namespace Engine.Audio;

/// <summary>
/// Everything that is playing, mixed into one stream for the sound device. Without a device, and while a test drives
/// the clock, it is mixed for nobody, so that all times stay right.
/// </summary>
internal static class Mixer
{
    public const int Rate = 48000;

    private static readonly List<Voice> Voices = [];
    private static readonly float[] Unheard = new float[2048];
    private static IDisposable? speaker;
    private static Task<IDisposable>? opening;
    private static double nextTry;
    private static long clock;

    /// <summary>Gives left and right of the next piece, on the device's thread.</summary>
    public delegate void Fill(Span<float> stereo);

    /// <summary>Opens the system's sound output, or throws with the reason when there is none. Takes long enough to be called beside the frames.</summary>
    public static Func<int, Fill, IDisposable> OpenSpeaker { get; set; } = null!;

    /// <summary>Gets left and right of every piece that is mixed, on the thread that mixes it.</summary>
    public static event Fill? Mixed;

    public static void Play(Voice voice)
    {
        Update();
        if (speaker is null && !Time.Driven && Time.Real >= nextTry) opening ??= Task.Run(() => OpenSpeaker(Rate, Mix));
        lock (Voices) Voices.Add(voice);
    }

    /// <summary>Left and right of the next piece of the mix. The sound device asks on a thread of its own.</summary>
    public static void Mix(Span<float> stereo)
    {
        stereo.Clear();
        lock (Voices)
        {
            foreach (var voice in Voices) voice.AddTo(stereo);
            Voices.RemoveAll(static voice => voice.IsOver);
        }
        Mixed?.Invoke(stereo);
    }

    /// <summary>Once a frame: lets the time pass for sounds that nobody hears.</summary>
    public static void Update()
    {
        var now = (long)Math.Round(Time.Real * Rate);
        // After a night's sleep nobody wants to hear the night.
        var due = Math.Min(now - clock, Rate);
        clock = now;
        if (opening is { IsCompleted: true }) TakeSpeaker(opening);
        // While the device opens the sounds wait for it, or their beginning would be lost.
        if (speaker is not null || opening is not null || Voices.Count == 0) return;
        for (; due > 0 && Voices.Count > 0; due -= Unheard.Length / 2) Mix(Unheard.AsSpan(0, (int)Math.Min(due * 2, Unheard.Length)));
    }

    public static void Reset()
    {
        if (opening is not null)
        {
            Task.WaitAny(opening);
            TakeSpeaker(opening);
        }
        speaker?.Dispose();
        speaker = null;
        lock (Voices) Voices.Clear();
        (clock, nextTry, AudioListener.Volume) = (0, 0, 1);
    }

    private static void TakeSpeaker(Task<IDisposable> opened)
    {
        opening = null;
        if (opened.IsCompletedSuccessfully)
        {
            speaker = opened.Result;
            return;
        }
        if (nextTry == 0) Log.Info($"Sounds play silently: {opened.Exception?.InnerException?.Message}");
        // A headset may be plugged in at any time.
        nextTry = Time.Real + 5;
    }
}
