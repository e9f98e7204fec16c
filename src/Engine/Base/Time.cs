using System.Diagnostics;

namespace Engine.Base;

/// <summary>The clocks. All but <see cref="Real"/> are read once a frame, so that everything in a frame agrees.</summary>
public sealed class Time : FormerTime
{
    private Time() { }

    private static double now;
    private static long started = Stopwatch.GetTimestamp();
    private static long lastFrame;

    /// <summary>Seconds since the start, scaled; never 0 once a frame has begun.</summary>
    public static new double Now => now;

    /// <summary>Seconds since the frame before, scaled.</summary>
    public static float Delta { get; private set; }

    public static float UnscaledDelta { get; private set; }

    /// <summary>The same for fades: of a frame that took long they count only a part, or nobody would see them. What opens is often what holds it up.</summary>
    public static float FadeDelta => Driven ? UnscaledDelta : MathF.Min(UnscaledDelta, 1 / 15f);

    public static long Frame { get; private set; }

    /// <summary>How fast <see cref="Now"/> runs; 0 stands still.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>Seconds since the start that run on while a frame stalls.</summary>
    public static double Real => Driven ? drivenReal : Stopwatch.GetElapsedTime(started).TotalSeconds;

    /// <summary>Seconds of <see cref="Real"/> in which nobody could go on, since the machine slept: on Windows that one runs on meanwhile, on Linux it rests.</summary>
    public static double Asleep { get; private set; }

    /// <summary>Seconds of <see cref="Real"/> in which a learner could work, whatever somebody does to the machine's clock.</summary>
    public static double Awake => Real - Asleep;

    // No frame takes so long.
    private const double LongestStall = 30;

    public static long UtcMilliseconds => UtcNow.ToUnixTimeMilliseconds();

    public static DateTimeOffset UtcNow => Driven ? drivenStart.AddSeconds(drivenReal) : DateTimeOffset.UtcNow;

    public static DateTime LocalNow => UtcNow.LocalDateTime;

    /// <summary>True while a test says how long each frame lasts.</summary>
    public static bool Driven { get; private set; }

    private static double drivenReal;
    private static DateTimeOffset drivenStart;

    internal static void Start(bool driven)
    {
        (now, Delta, UnscaledDelta, Frame, Scale, Asleep) = (0, 0, 0, 0, 1, 0);
        started = lastFrame = Stopwatch.GetTimestamp();
        Driven = driven;
        drivenReal = 0;
        drivenStart = DateTimeOffset.UtcNow;
    }

    /// <summary>How long this frame has taken up to now.</summary>
    internal static double MillisecondsOfFrame => Stopwatch.GetElapsedTime(lastFrame).TotalMilliseconds;

    /// <summary>Begins a frame. A stall of more than a third of a second counts as that much, or things would leap.</summary>
    /// <param name="maySleep">Nobody else counts how long the program was held.</param>
    internal static void NextFrame(double? seconds = null, bool maySleep = true)
    {
        var tick = Stopwatch.GetTimestamp();
        var whole = seconds ?? Stopwatch.GetElapsedTime(lastFrame, tick).TotalSeconds;
        if (maySleep && whole > LongestStall) Asleep += whole;
        var passed = seconds ?? Math.Min(whole, 1.0 / 3);
        lastFrame = tick;
        if (Driven) drivenReal += passed;
        UnscaledDelta = (float)Math.Max(passed, 1e-5);
        Delta = UnscaledDelta * Scale;
        now += Frame == 0 ? Math.Max(Delta, 1e-5) : Delta;
        Frame++;
    }
}

/// <summary>What programs of lessons call that were built while a moment was a float. They find it here, since <see cref="Time"/> has no such member of its own.</summary>
public class FormerTime
{
    private protected FormerTime() { }

    public static float Now => (float)Time.Now;
}
