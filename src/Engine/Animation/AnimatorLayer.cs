using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>States of which an animator is in one at a time.</summary>
public sealed class AnimatorLayer
{
    private float blended, blendSeconds;

    [Authored] public string Name { get; set; } = "";

    /// <summary>How far its states move things away from what earlier layers say, 0 to 1.</summary>
    [Authored] public float Weight { get; set; } = 1;

    /// <summary>It begins in the first one.</summary>
    [Authored] public List<AnimatorState> States { get; set; } = [];

    /// <summary>Ways to other states that are open in every state.</summary>
    [Authored] public List<AnimatorExit> AnyState { get; set; } = [];

    internal AnimatorState? Current { get; private set; }

    /// <summary>The state before, while it still fades out.</summary>
    internal AnimatorState? Leaving { get; private set; }

    /// <summary>Something has changed since the pose was last shown.</summary>
    internal bool Stale { get; set; } = true;

    internal void Begin() => Current ??= States.FirstOrDefault();

    internal void Enter(AnimatorState state, float time, float seconds = 0)
    {
        Leaving = seconds > 0 && state != Current ? Current : null;
        (Current, blended, blendSeconds, Stale) = (state, 0, seconds, true);
        state.Time = time;
    }

    internal void Pass(Animator animator, float seconds)
    {
        Begin();
        if (Current is not { } current) return;
        Stale |= current.Pass(seconds);
        if (Leaving is not null)
        {
            Leaving.Pass(seconds);
            blended += seconds;
            Stale = true;
            if (blended >= blendSeconds) Leaving = null;
        }
        else if ((Open(AnyState) ?? Open(current.Exits)) is { } exit)
        {
            if (States.Find(state => state.Name == exit.To) is { } next) Enter(next, 0, exit.Seconds);
            else Log.Warn($"There is no state {exit.To} to go to", animator);
        }

        AnimatorExit? Open(List<AnimatorExit> exits)
        {
            foreach (var exit in exits)
                // A pose that is held at the end is no end: nothing has played.
                if (exit.To != current.Name && !(exit.AtEnd && seconds == 0) && animator.IsMet(exit, current)) return exit;
            return null;
        }
    }

    internal void Show(SceneObject owner)
    {
        Leaving?.Show(owner, Weight);
        Current?.Show(owner, Leaving is null ? Weight : Weight * blended / blendSeconds);
        Stale = false;
    }
}

/// <summary>One way to be for a layer of an animator.</summary>
public sealed class AnimatorState
{
    private BoundClip? bound;

    [Authored] public string Name { get; set; } = "";

    /// <summary>What moves in this state; a state without one leaves everything as it is.</summary>
    [Authored] public AnimationClip? Clip { get; set; }

    [Authored] public bool Loop { get; set; }

    [Authored] public float Speed { get; set; } = 1;

    /// <summary>Ways to other states, the first one that is open is taken.</summary>
    [Authored] public List<AnimatorExit> Exits { get; set; } = [];

    /// <summary>A number that stands for the name, the same in every run.</summary>
    public int Hash
    {
        get
        {
            var hash = 2166136261;
            foreach (var letter in Name) hash = (hash ^ letter) * 16777619;
            return (int)hash;
        }
    }

    /// <summary>The seconds that its clip lasts.</summary>
    public float Length => bound?.Length ?? Clip?.Length ?? 0;

    internal float Time { get; set; }

    /// <summary>Whether that changed anything.</summary>
    internal bool Pass(float seconds)
    {
        var before = Time;
        Time += seconds * Speed;
        if (Loop && Length > 0)
        {
            // One that was moved to its end stays there.
            if (seconds != 0) Time %= Length;
        }
        else Time = Math.Clamp(Time, 0, Length);
        return Time != before;
    }

    internal void Show(SceneObject owner, float weight)
    {
        if (Clip is null) return;
        bound ??= new(Clip, owner);
        bound.Apply(Time, weight);
    }
}

/// <summary>A way from one state to another.</summary>
public sealed class AnimatorExit
{
    /// <summary>The name of the other state.</summary>
    [Authored] public string To { get; set; } = "";

    /// <summary>Open only when the clip has reached its end.</summary>
    [Authored] public bool AtEnd { get; set; }

    /// <summary>How long the two poses blend.</summary>
    [Authored] public float Seconds { get; set; } = 0.2f;

    /// <summary>What must be true of the parameters, all of it: "Close", "!Busy", "Level > 0.5", "Mode = 2".</summary>
    [Authored]
    public string When
    {
        get => string.Join(", ", Conditions.Select(c => string.Create(CultureInfo.InvariantCulture, $"{c.Name} {c.Comparison} {c.Value}")));
        set => Conditions = [.. value.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries).Select(Condition)];
    }

    internal (string Name, char Comparison, float Value)[] Conditions { get; private set; } = [];

    private static (string, char, float) Condition(string text)
    {
        var at = text.IndexOfAny(['>', '<', '=', '!'], 1);
        if (at < 0) return text[0] == '!' ? (text[1..].Trim(), '=', 0) : (text, '!', 0);
        var number = text.AsSpan(text[at] == '!' && text[at..].StartsWith("!=", StringComparison.Ordinal) ? at + 2 : at + 1);
        if (!float.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var value))
            throw new FormatException($"\"{text}\" is no condition such as \"Level > 0.5\"");
        return (text[..at].Trim(), text[at], value);
    }
}
