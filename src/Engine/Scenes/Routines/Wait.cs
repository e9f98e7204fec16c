using Engine.Base;

namespace Engine.Scenes;

/// <summary>What a routine can wait for, beside `null` (the next frame), another routine, a request or a load.</summary>
public static class Wait
{
    /// <summary>Until this frame has been drawn.</summary>
    public static IWait EndOfFrame { get; } = new EndOfFrame();

    /// <summary>Seconds of scaled time, and at least one frame.</summary>
    public static IWait Seconds(float seconds) => new TimeWait(Time.Now + seconds);

    /// <summary>Seconds for a component whose steps are run by another one: they stand still while its object is put aside.</summary>
    public static IWait Seconds(float seconds, Component of)
    {
        var until = of.Now + seconds;
        return new Condition(() => of.Now >= until && !(of != null && of.Owner.IsHeld));
    }

    /// <summary>Until the condition, asked once a frame, is true.</summary>
    public static IWait Until(Func<bool> condition) => new Condition(condition);

    /// <summary>Until the task has ended, however it ended.</summary>
    public static IWait For(Task task) => new Condition(() => task.IsCompleted);

    /// <summary>Runs other steps as a part of this routine: they end with it, and it goes on in the step in which they end.</summary>
    public static IWait For(IEnumerator<IWait?> steps) => new InnerSteps(steps);

    private sealed class Condition(Func<bool> condition) : IWait
    {
        public bool IsDone => condition();
    }
}

/// <summary>A routine that was held meanwhile waits longer.</summary>
internal sealed class TimeWait(double until) : IWait
{
    public double Until => until;
    public bool IsDone => Time.Now >= until;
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
