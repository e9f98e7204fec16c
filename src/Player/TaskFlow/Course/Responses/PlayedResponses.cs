/*
 * Starts prepared motion when a response executes: animations, animators, tweens, tween paths,
 * particle systems and timelines. Each class passes its units to Longest with a rule for how long
 * one lasts, 0 if its target is missing, and OnExecute starts them all. Only the timeline response
 * follows its run afterwards: OnExecute notes the start, and OnUpdate measures progress against
 * behaviourTime and pauses the units at the end.
 */
using Engine.Base;
using Engine.Rendering;
using Player.Controllers;

namespace Player.TaskFlow.Course;

// The kinds of responses that play something made before.

public sealed class TriggerResponseByAnimation : TriggerResponseBehaviour
{
    public BehaviourAnimationUnit[] animationUnits = [];

    /// <summary>
    /// A unit with a clip name counts that clip's length, one without a name the first state's;
    /// where no state is found it counts 0.
    /// </summary>
    protected override float Length => Longest(animationUnits, static unit =>
        unit.animation == null ? 0 : (unit.clipName.Length > 0 ? unit.animation.State(unit.clipName) : unit.animation.States.FirstOrDefault())?.Length ?? 0);

    protected override void OnExecute()
    {
        if (animationUnits.Length == 0) Log.Info(NothingToPlay, this);
        foreach (var unit in animationUnits) unit.Play();
    }
}

public sealed class TriggerResponseByAnimator : TriggerResponseBehaviour
{
    public BehaviourAnimatorUnit[] animatorUnits = [];

    /// <summary>
    /// Measures the state the animator is in when this is read, so the result depends on the moment
    /// of asking.
    /// </summary>
    protected override float Length => Longest(animatorUnits, static unit => unit.animator == null ? 0 : unit.animator.CurrentState()?.Length ?? 0);

    protected override void OnExecute()
    {
        if (animatorUnits.Length == 0) Log.Info(NothingToPlay, this);
        foreach (var unit in animatorUnits) unit.Play();
    }
}

public sealed class TriggerResponseByTweenAnimation : TriggerResponseBehaviour
{
    public BehaviourTweenUnit[] behaviourOTweenUnits = [];

    /// <summary>
    /// The delay counts too: a delay of 1 and a duration of 2 make 3.
    /// </summary>
    protected override float Length => Longest(behaviourOTweenUnits, static unit => unit.targetTweener == null ? 0 : unit.targetTweener.delay + unit.targetTweener.duration);

    protected override void OnExecute()
    {
        foreach (var unit in behaviourOTweenUnits) unit.Play();
    }
}

public sealed class TriggerResponseByTweenPath : TriggerResponseBehaviour
{
    public BehaviourTweenPathUnit[] behaviourOTweenUnits = [];

    protected override float Length => Longest(behaviourOTweenUnits, static unit => unit.targetPath == null ? 0 : unit.targetPath.delay + unit.targetPath.duration);

    protected override void OnExecute()
    {
        foreach (var unit in behaviourOTweenUnits) unit.Play();
    }
}

public sealed class TriggerResponseByParticle : TriggerResponseBehaviour
{
    public ParticleSystem?[] particles = [];

    protected override float Length => Longest(particles, static system => system == null ? 0 : system.Duration);

    protected override void OnExecute()
    {
        foreach (var system in particles)
            if (system != null) system.Play();
    }
}

/// <summary>Plays parts of timelines, and holds them where they end.</summary>
public sealed class TriggerResponseByTimeLine : TriggerResponseBehaviour
{
    public BehaviourTimeLineUnit[] timelineUnits = [];

    private double startTime;

    public bool isPlaying { get; private set; }
    public float progress { get; private set; }

    /// <summary>
    /// Differing times mark out a part, so 2 to 5 lasts 3; equal ones, such as 0 and 0, stand for
    /// the whole timeline.
    /// </summary>
    protected override float Length => Longest(timelineUnits, static unit =>
        unit.stopTime != unit.startTime ? unit.stopTime - unit.startTime : unit.playableDirector == null ? 0 : unit.playableDirector.Duration);

    protected override void OnExecute()
    {
        if (timelineUnits.Length == 0)
        {
            Log.Info(NothingToPlay, this);
            return;
        }
        foreach (var unit in timelineUnits) unit.Play();
        (isPlaying, startTime) = (true, Now);
    }

    protected override void OnUpdate()
    {
        // A behaviourTime of 0 or less cannot be divided by; progress then stays as it is.
        if (!isPlaying || behaviourTime <= 0) return;
        // With a behaviourTime of 4, a moment 1 after startTime gives 0.25; a late frame is held
        // at 1.
        progress = (float)Math.Clamp((Now - startTime) / behaviourTime, 0, 1);
        if (progress < 1) return;
        isPlaying = false;
        // The units pause together, once per run, because isPlaying is already false by the next
        // update.
        foreach (var unit in timelineUnits) unit.Pause();
    }
}
