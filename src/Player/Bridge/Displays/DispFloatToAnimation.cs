using Engine.Animation;

namespace Player.Bridge;

/// <summary>Moves a clip to and fro: the number is the second whose pose is shown.</summary>
public sealed class DispFloatToAnimation : DisplayBase
{
    public float valueRatio = 1;

    /// <summary>Without one that on the same object.</summary>
    public ClipPlayer? targetAnimation;
    public string targetClipName = "";

    public string TargetClipName { get => targetClipName; set => targetClipName = value ?? ""; }

    protected override void OnWake()
    {
        if (targetAnimation == null) targetAnimation = Owner.Get<ClipPlayer>();
    }

    public void Show(float value)
    {
        OnStartShow();
        Hold(value * valueRatio, speed: 0);
        OnEndShow();
    }

    /// <summary>Back to the clip's start, where nothing plays.</summary>
    public override void Reset()
    {
        if (Hold(0, speed: 1)) targetAnimation!.Stop();
    }

    private bool Hold(float time, float speed)
    {
        if (targetAnimation == null) Warn(" 没有可用的 targetAnimation");
        else if (targetClipName.Length == 0) Warn(".targetClipName 为空");
        else if (targetAnimation.State(targetClipName) is not { } state) Warn($" 找不到剪辑: \"{targetClipName}\"");
        else
        {
            targetAnimation.Play(targetClipName);
            (state.Speed, state.Time) = (speed, Math.Clamp(time, 0, state.Length));
            targetAnimation.Sample();
            return true;
        }
        return false;
    }
}

/// <summary>The same for the state in which an animator is.</summary>
public sealed class DispFloatToAnimator : DisplayBase
{
    public float valueRatio = 1;

    /// <summary>Without one that on the same object.</summary>
    public Animator? targetAnimator;

    protected override void OnWake()
    {
        if (targetAnimator == null) targetAnimator = Owner.Get<Animator>();
    }

    public void Show(float value)
    {
        OnStartShow();
        if (targetAnimator == null) Warn(" 没有可用的 targetAnimator");
        else Hold(value * valueRatio, speed: 0);
        OnEndShow();
    }

    public override void Reset()
    {
        if (targetAnimator != null) Hold(0, speed: 1);
    }

    private void Hold(float time, float speed)
    {
        if (targetAnimator!.CurrentState() is not { } state) return;
        targetAnimator.Play(state.Hash, 0, state.Length > 0 ? Math.Clamp(time, 0, state.Length) / state.Length : 0);
        targetAnimator.Speed = speed;
        targetAnimator.Advance(0);
    }
}
