using Engine.Base;

namespace Engine.Scenes;

/// <summary>What a routine can wait for, beside `null` (the next frame), another routine, a request or a load.</summary>
public static class Wait
{
    /// <summary>Until this frame has been drawn.</summary>
    public static IWait EndOfFrame { get; } = new EndOfFrame();

    /// <summary>Seconds of scaled time, and at least one frame.</summary>
    public static IWait Seconds(float seconds) => new TimeWait(Time.Now + seconds);

    /// <summary>Until the condition, asked once a frame, is true.</summary>
    public static IWait Until(Func<bool> condition) => new Condition(condition);

    /// <summary>Until the task has ended, however it ended.</summary>
    public static IWait For(Task task) => new Condition(() => task.IsCompleted);

    /// <summary>Runs other steps as a part of this routine: they end with it, and it goes on in the step in which they end.</summary>
    public static IWait For(IEnumerator<IWait?> steps) => new InnerSteps(steps);

    private sealed class TimeWait(float until) : IWait
    {
        public bool IsDone => Time.Now >= until;
    }

    private sealed class Condition(Func<bool> condition) : IWait
    {
        public bool IsDone => condition();
    }
}

internal sealed class EndOfFrame : IWait
{
    public bool IsDone => true;
}

internal sealed class InnerSteps(IEnumerator<IWait?> steps) : IWait
{
    public IEnumerator<IWait?> Steps => steps;
    public bool IsDone => false;
}
