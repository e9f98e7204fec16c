using System.Diagnostics;

namespace Engine.Base;

/// <summary>So many milliseconds of a frame for long work of the main thread that can go on in the next one.</summary>
public readonly struct FrameShare(double milliseconds)
{
    private readonly long begun = Stopwatch.GetTimestamp();

    /// <summary>Never where the clock is driven: what is done in a frame does not depend on how fast the machine is there.</summary>
    public bool IsOver => Left < 0;

    /// <summary>Part of it is gone: what cannot be divided and takes all of it by itself comes better in the next frame.</summary>
    public bool IsBegun => milliseconds - Left > Little;

    /// <summary>Milliseconds.</summary>
    private const double Little = 4;

    /// <summary>Milliseconds.</summary>
    public double Left => Time.Driven ? double.PositiveInfinity : milliseconds - Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
}
