using System.Globalization;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A part of a timeline to be played.</summary>
public sealed class BehaviourTimeLineUnit
{
    public TimelinePlayer? playableDirector;
    public float startTime, stopTime;

    public void Play()
    {
        if (playableDirector == null) return;
        playableDirector.Hold = true;
        playableDirector.InitialTime = playableDirector.CurrentTime = startTime;
        playableDirector.Evaluate();
        playableDirector.Play();
    }

    public void Pause()
    {
        if (playableDirector != null) playableDirector.Pause();
    }

    public void Stop()
    {
        if (playableDirector != null) playableDirector.Stop();
    }
}

/// <summary>A clip to be played; the usual one if none is named.</summary>
public sealed class BehaviourAnimationUnit
{
    public ClipPlayer? animation;
    public string clipName = "";

    public void Play()
    {
        if (animation == null) return;
        if (clipName.Length == 0) animation.Play();
        else animation.Play(clipName);
    }
}

public enum AnimatorParaType { Float, Int, Bool, Trigger }

/// <summary>A parameter of an animator to be set.</summary>
public sealed class BehaviourAnimatorUnit
{
    public Animator? animator;
    public AnimatorParaType paraType;
    public string paraName = "", value = "";
    public float behaviourTime = 1;

    public void Play()
    {
        if (animator == null) return;
        switch (paraType)
        {
            case AnimatorParaType.Float when float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out var number): animator.SetFloat(paraName, number); break;
            case AnimatorParaType.Int when int.TryParse(value, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number): animator.SetInteger(paraName, number); break;
            // Older content spells it "ture".
            case AnimatorParaType.Bool: animator.SetBool(paraName, value.ToLowerInvariant() is "true" or "ture"); break;
            case AnimatorParaType.Float or AnimatorParaType.Int: Log.Error($"\"{value}\" is no number for {paraName}", animator); break;
        }
    }
}

/// <summary>A ready-made move to be played.</summary>
public sealed class BehaviourTweenUnit
{
    public TweenPlayer? targetTweener;

    public void Play()
    {
        if (targetTweener != null) targetTweener.Play();
    }
}

/// <summary>An object to be moved along a path.</summary>
public sealed class BehaviourTweenPathUnit
{
    public SceneObject? targetTran;
    public TweenPath? targetPath;

    public void Play()
    {
        if (targetTran != null && targetPath != null) Tween.Path(targetTran, [.. targetPath.waypoints], targetPath.duration);
    }
}
