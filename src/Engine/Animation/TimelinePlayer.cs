using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Plays several clips on one line of time, each from its own moment on and on its own object.</summary>
public sealed class TimelinePlayer : Component
{
    private BoundClip[]? bound;
    private float shown = -1;

    /// <summary>Later ones overrule earlier ones where both move the same thing.</summary>
    public List<TimelineEntry> entries = [];

    /// <summary>Plays as soon as the object is there.</summary>
    public bool playOnStart;

    /// <summary>At the end the last frame stays; otherwise everything goes back to where it was before.</summary>
    [Authored] public bool Hold { get; set; }

    /// <summary>Where playing begins, in seconds.</summary>
    [Authored] public float InitialTime { get; set; }

    /// <summary>Where the timeline is, in seconds; shown with the next frame it plays or by <see cref="Evaluate"/>.</summary>
    public float CurrentTime { get; set; }

    public float Duration => entries.Where(entry => entry.Clip is not null).Select(entry => entry.Start + entry.Clip!.Length).DefaultIfEmpty().Max();

    public bool IsPlaying { get; private set; }

    /// <summary>1 as it was made; at 0 it stands still and goes on playing.</summary>
    public float Speed { get; set => field = float.IsFinite(value) ? Math.Max(0, value) : field; } = 1;

    /// <summary>Plays on from the current time; from the initial time when it had not begun or was over.</summary>
    public void Play()
    {
        if (!IsPlaying && (shown < 0 || CurrentTime >= Duration)) CurrentTime = Math.Max(CurrentTime < Duration ? CurrentTime : 0, InitialTime);
        IsPlaying = true;
    }

    /// <summary>Everything stays where it is.</summary>
    public void Pause() => IsPlaying = false;

    /// <summary>Back to the initial time, and everything to where it was before the timeline moved it.</summary>
    public void Stop()
    {
        IsPlaying = false;
        CurrentTime = InitialTime;
        Restore();
        bound = null;
    }

    /// <summary>Shows the current time at once.</summary>
    public void Evaluate()
    {
        if (bound is null)
        {
            bound = [.. entries.Select(entry => new BoundClip(entry.Clip ?? new(), entry.Target == null ? Owner : entry.Target))];
            foreach (var clip in bound) clip.Remember();
        }
        // Going back, what began later must be as if it had never moved.
        if (CurrentTime < shown) Restore();
        for (var i = 0; i < bound.Length; i++)
        {
            var (start, length) = (entries[i].Start, bound[i].Length);
            if (CurrentTime < start || shown > start + length) continue;
            bound[i].Apply(Math.Min(CurrentTime - start, length));
        }
        shown = CurrentTime;
    }

    private void Restore()
    {
        for (var i = (bound?.Length ?? 0) - 1; i >= 0; i--) bound![i].Restore();
        shown = -1;
    }

    protected internal override void OnStart()
    {
        if (playOnStart && !IsPlaying) Play();
    }

    protected internal override void OnUpdate()
    {
        if (!IsPlaying) return;
        CurrentTime = Math.Min(CurrentTime + Time.Delta * Speed, Duration);
        Evaluate();
        if (CurrentTime < Duration) return;
        if (Hold) Pause();
        else Stop();
    }
}

/// <summary>A clip's place on a timeline.</summary>
public sealed class TimelineEntry
{
    [Authored] public float Start { get; set; }

    [Authored] public AnimationClip? Clip { get; set; }

    /// <summary>Whose clip it is; the timeline's own object if not said.</summary>
    [Authored] public SceneObject? Target { get; set; }
}
