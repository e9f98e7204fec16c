using Engine.Base;

namespace Player.CourseModel;

/// <summary>
/// Tells when things happen, as milliseconds since 1970. It takes the time from the machine once and goes on by itself: somebody
/// may set that clock meanwhile, by hours where its battery is empty, and a learner has worked no longer. It rests while the machine sleeps.
/// </summary>
public sealed class SteadyClock
{
    private readonly double begun = Time.Awake;

    public long Begun { get; } = Time.UtcMilliseconds;

    public long Now => Begun + (long)Math.Round((Time.Awake - begun) * 1000);
}
