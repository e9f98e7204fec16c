using System.Diagnostics;
using Engine.Base;

namespace Engine.Devices.OpenXr;

/// <summary>
/// Watches the calls of a headset's runtime from another thread. They run on the thread that draws, and one that never returns
/// holds the whole program: the learner could neither go on nor leave.
/// </summary>
internal static class HangWatch
{
    /// <summary>Seconds in which a runtime that is well has long answered, and those that it may take to begin.</summary>
    public const double Usual = 2, Beginning = 10;

    private static readonly Lock Gate = new();
    private static Timer? timer;
    private static long since;
    private static double patience;
    private static bool isTold;

    /// <summary>
    /// Called once for each call that hangs, on another thread. Until it returns the program does not go on, so it may read
    /// whatever that holds; what it hands back is done afterwards.
    /// </summary>
    public static Func<Action>? Hangs { get; set; }

    /// <summary>Whether a call has hung since this was last set.</summary>
    public static bool HasHung { get; set; }

    public static void Start()
    {
        // Where a test drives the clock, the test looks.
        if (!Time.Driven) timer ??= new(static _ => Look(), null, 250, 250);
    }

    public static void Stop()
    {
        timer?.Dispose();
        (timer, Hangs, HasHung) = (null, null, false);
    }

    /// <summary>The runtime is asked for something, until what this returns is disposed.</summary>
    public static Call Ask(double seconds = Usual)
    {
        lock (Gate) (since, patience, isTold) = (Stopwatch.GetTimestamp(), seconds, false);
        return default;
    }

    /// <param name="inHurry">Whatever is under way has taken too long.</param>
    public static void Look(bool inHurry = false)
    {
        var then = default(Action);
        lock (Gate)
        {
            if (since == 0 || isTold || !inHurry && Stopwatch.GetElapsedTime(since).TotalSeconds < patience) return;
            isTold = true;
            try { then = Hangs?.Invoke(); }
            catch (Exception e) { Log.Error("What the learner has cannot be kept while the headset hangs", e); }
        }
        then?.Invoke();
    }

    public readonly struct Call : IDisposable
    {
        public void Dispose()
        {
            lock (Gate) (HasHung, since) = (HasHung || isTold, 0);
        }
    }
}
