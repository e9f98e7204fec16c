using Engine.Base;

namespace Player.Judging;

/// <summary>Times a run. It goes on while frames stall, as a clock on the wall does.</summary>
public sealed class RunClock
{
    private readonly long opened = Time.UtcMilliseconds;
    private double begun;

    public bool HasBegun { get; private set; }

    /// <summary>Seconds since the beginning; 0 before.</summary>
    public float Elapsed => HasBegun ? (float)(Time.Real - begun) : 0;

    /// <summary>What had passed when the run ended last.</summary>
    public float Total { get; private set; }

    /// <summary>From here the next step counts; 0 until the run begins.</summary>
    public long StepStamp { get; private set; }

    /// <summary>What is done before the beginning is timed from when the clock was made.</summary>
    public long StepOrigin => StepStamp > 0 ? StepStamp : opened;

    public void Begin()
    {
        (begun, HasBegun) = (Time.Real, true);
        BeginStep();
    }

    public void BeginStep() => StepStamp = Time.UtcMilliseconds;

    public void End() => Total = Elapsed;

    /// <summary>How far the step is over its time: 0 within it, 1 at twice the time and later.</summary>
    public float Lateness(int expectedSeconds)
    {
        var elapsed = (Time.UtcMilliseconds - StepOrigin) / 1000;
        return expectedSeconds > 0 ? Math.Clamp((elapsed - expectedSeconds) / (float)expectedSeconds, 0, 1) : 0;
    }
}
