using Engine.Scenes;
using Player.Judging;

namespace Player.TaskFlow.Course;

/// <summary>One answer of the scene to an operation. Each kind plays one sort of thing; a trigger has several, and waits for the longest.</summary>
public abstract class TriggerResponseBehaviour : Component
{
    protected const string NothingToPlay = "操作触发器触发后应该要有动画响应的，然而并没有指定！";

    /// <summary>Seconds; at least what it plays takes.</summary>
    public float behaviourTime = 1;
    public SceneEvent eventAfterBehaviour = new();

    /// <summary>How long what it plays takes.</summary>
    protected virtual float Length => 0;

    protected override void OnWake() => Measure();

    public void Execute(Action? action = null)
    {
        OnExecute();
        // On an object that stays: it may hide its own.
        ResponseHost.Wait(this, behaviourTime, static () => { }, () =>
        {
            action?.Invoke();
            eventAfterBehaviour.Invoke();
        });
    }

    protected abstract void OnExecute();

    protected static float Longest<T>(T[] played, Func<T, float> seconds) => played.Length == 0 ? 0 : played.Max(seconds);

    /// <summary>Also for one that is switched off and never woke.</summary>
    internal float Measure() => behaviourTime = MathF.Max(behaviourTime, Length);
}

/// <summary>What triggers and tools do with their responses.</summary>
internal static class Responses
{
    public static void Play(TriggerResponseBehaviour?[] responses)
    {
        foreach (var response in responses)
            if (response != null) response.Execute();
    }

    public static float Longest(TriggerResponseBehaviour?[] responses, float atLeast)
    {
        foreach (var response in responses)
            if (response != null) atLeast = MathF.Max(atLeast, response.Measure());
        return atLeast;
    }
}
