using Engine.Base;
using Engine.Devices.OpenXr;
using Player.CourseModel;

namespace Player.Judging;

/// <summary>Times a run. It goes on while frames stall, as a clock on the wall does, and rests while the learner's headset is lost or his laptop closed.</summary>
public sealed class RunClock
{
    private readonly SteadyClock moments = new();
    private readonly double openedAt = Now;
    private double begun, stepBegun;
    private double? rests;

    private static double Now => Time.Awake - Headset.SecondsLost;

    public bool HasBegun { get; private set; }

    /// <summary>Seconds since the beginning; 0 before. It rests from the end on.</summary>
    public float Elapsed => HasBegun ? (float)((rests ?? Now) - begun) : 0;

    /// <summary>What had passed when the run ended last.</summary>
    public float Total { get; private set; }

    /// <summary>Now, as records have it.</summary>
    public long Moment => moments.Now;

    /// <summary>From here the next step counts; 0 until the run begins.</summary>
    public long StepStamp { get; private set; }

    /// <summary>What is done before the beginning is timed from when the clock was made.</summary>
    public long StepOrigin => StepStamp > 0 ? StepStamp : moments.Begun;

    public void Begin()
    {
        (begun, HasBegun) = (Now, true);
        BeginStep();
    }

    public void BeginStep() => (StepStamp, stepBegun) = (Moment, Now);

    public void End()
    {
        rests ??= Now;
        Total = Elapsed;
    }

    /// <summary>Something is to be done again. The rest does not count.</summary>
    public void GoOn()
    {
        if (rests is { } since) begun += Now - since;
        rests = null;
    }

    /// <summary>How far the step is over its time: 0 within it, 1 at twice the time and later.</summary>
    public float Lateness(int expectedSeconds)
    {
        // Somebody may set the date meanwhile.
        var elapsed = Math.Floor(Now - (StepStamp > 0 ? stepBegun : openedAt));
        return expectedSeconds > 0 ? (float)Math.Clamp((elapsed - expectedSeconds) / expectedSeconds, 0, 1) : 0;
    }
}
