using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>One of the things that happen in a part of a process. It ends by itself, whatever the part does.</summary>
public abstract class InterAniUnitBody : InterAniPlayed
{
    protected InterAniUnitBody() => length = 0.5f;

    /// <summary>Finds what it plays, and how long that takes. May be called again.</summary>
    public virtual void InitializeAtStart() { }

    public virtual void Play() => Begin();

    /// <summary>Back to how it was before it played, where that can be.</summary>
    public virtual void Resume() { }

    public virtual void Stop() => isPlaying = false;
}

/// <summary>Plays a clip.</summary>
public sealed class QVIAAnimationBody : InterAniUnitBody
{
    /// <summary>Who has the clip; this object if not said.</summary>
    public SceneObject? transformWithAni;

    public string animationName = "";

    [NotAuthored] public ClipPlayer? mainAnimation;

    private ClipState? State => mainAnimation == null ? null : mainAnimation.State(animationName);

    public override void InitializeAtStart()
    {
        mainAnimation = (transformWithAni == null ? Owner : transformWithAni).Get<ClipPlayer>();
        length = Math.Max(length, State?.Length ?? 0);
    }

    public override void Play()
    {
        base.Play();
        if (State is not { } state) return;
        CompleteOther(state);
        state.Speed = 1;
        mainAnimation!.Play(animationName);
    }

    public override void Resume()
    {
        if (State is not null) mainAnimation!.Rewind(animationName);
    }

    /// <summary>Whoever hurries on finds everything where the part before would have left it, not halfway.</summary>
    private void CompleteOther(ClipState mine)
    {
        if (mainAnimation!.loop || mainAnimation.States.FirstOrDefault(state => state.Enabled) is not { } other || other == mine) return;
        other.Time = other.Length;
        mainAnimation.Sample();
    }
}

/// <summary>Fires a trigger of an animator.</summary>
public sealed class QVIAAnimatorBody : InterAniUnitBody
{
    /// <summary>Who has the animator; this object if not said.</summary>
    public SceneObject? transformWithAnimator;

    public string triggerName = "";

    [NotAuthored] public Animator? mainAnimator;

    public override void InitializeAtStart() => mainAnimator = (transformWithAnimator == null ? Owner : transformWithAnimator).Get<Animator>();

    public override void Play()
    {
        base.Play();
        if (mainAnimator == null) return;
        for (var i = 0; i < mainAnimator.layers.Count; i++) length = Math.Max(length, mainAnimator.CurrentState(i)?.Length ?? 0);
        mainAnimator.SetTrigger(triggerName);
    }
}

/// <summary>Plays a ready-made move.</summary>
public sealed class QVIATweenBody : InterAniUnitBody
{
    /// <summary>The one on this object if not said.</summary>
    public TweenPlayer? tweenAnimation;

    public string tweenID = "";

    public override void InitializeAtStart()
    {
        if (tweenAnimation == null) tweenAnimation = Owner.Get<TweenPlayer>();
        if (tweenAnimation != null) length = Math.Max(length, tweenAnimation.duration);
    }

    public override void Play()
    {
        base.Play();
        if (tweenAnimation == null) return;
        foreach (var player in tweenAnimation.Owner.GetAll<TweenPlayer>())
            if (player.id == tweenID) player.Play();
    }

    public override void Stop()
    {
        base.Stop();
        Tween.Pause(tweenID);
    }
}

/// <summary>Shows and hides objects; one that is in both lists is hidden.</summary>
public sealed class QVIAObjectShowBody : InterAniUnitBody
{
    public SceneObject[] willShowGObjs = [];
    public SceneObject[] willHideGObjs = [];

    public override void Play()
    {
        base.Play();
        foreach (var shown in willShowGObjs.OfType<SceneObject>()) shown.Active = true;
        foreach (var hidden in willHideGObjs.OfType<SceneObject>()) hidden.Active = false;
    }
}

/// <summary>Plays a piece of a timeline and holds its last picture.</summary>
public sealed class QVIAPalyableDirectorBody : InterAniUnitBody
{
    public TimelinePlayer? playableDirector;

    /// <summary>On the timeline, in seconds.</summary>
    public float timeOfStarting;
    public float timeOfEnding;

    public override void InitializeAtStart() => length = timeOfEnding - timeOfStarting;

    public override void Play()
    {
        base.Play();
        if (playableDirector == null) return;
        playableDirector.Hold = true;
        playableDirector.InitialTime = playableDirector.CurrentTime = timeOfStarting;
        playableDirector.Evaluate();
        playableDirector.Play();
        playableDirector.Speed = 1;
    }

    public override void Stop()
    {
        base.Stop();
        if (playableDirector != null) playableDirector.Pause();
    }

    protected override void OnUpdate()
    {
        if (isPlaying && Elapsed >= length) Stop();
    }
}

/// <summary>Starts clouds of particles.</summary>
public sealed class QVIAParticleBody : InterAniUnitBody
{
    public ParticleSystem[] targetParticles = [];

    public override void InitializeAtStart()
    {
        foreach (var system in targetParticles.OfType<ParticleSystem>()) length = Math.Max(length, system.Duration);
    }

    public override void Play()
    {
        base.Play();
        foreach (var system in targetParticles.OfType<ParticleSystem>()) system.Play();
    }
}
