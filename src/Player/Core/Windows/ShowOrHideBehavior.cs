using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Shows and hides an object; its kinds add what is seen of that.</summary>
public abstract class ShowOrHideBehavior : Component
{
    private Routine? hiding;

    public bool isVisible = true;
    public float behaviorTime = 0.3f;

    public bool IsVisible => isVisible;

    public void SetBehaviorTime(float f) => behaviorTime = f;

    public virtual void Hide(bool immediately)
    {
        StopRoutine(hiding);
        if (immediately) Owner.Active = false;
        else if (Owner.ActiveInHierarchy) hiding = StartRoutine(HideLater());
    }

    /// <summary>Also calls off a hiding that is under way.</summary>
    public virtual void Show()
    {
        StopRoutine(hiding);
        Owner.Active = true;
    }

    public void SwitchShowOrHide()
    {
        isVisible = !Owner.ActiveInHierarchy;
        if (isVisible) Show();
        else Hide(false);
    }

    private IEnumerator<IWait?> HideLater()
    {
        yield return Wait.Seconds(behaviorTime);
        yield return null;
        Owner.Active = false;
    }
}

/// <summary>Fades.</summary>
public class UIShowHideViaAlpha : ShowOrHideBehavior
{
    public Group? myCanvasGroup;

    /// <summary>The window that the object is; anything else only fades like one.</summary>
    protected Window? Window { get; private set; }

    protected override void OnWake()
    {
        Window = Owner.Get<Window>() is { } own ? own : Owner.Add<Window>(added => added.InPlace = true);
        myCanvasGroup = Owner.GetOrAdd<Group>();
    }

    public override void Hide(bool immediately)
    {
        Window!.Seconds = behaviorTime;
        Window.Close(immediately);
        base.Hide(immediately);
    }

    public override void Show()
    {
        base.Show();
        Window!.Seconds = behaviorTime;
        Window.Open();
    }
}

/// <summary>Fades while it shrinks to nothing and grows from there.</summary>
public sealed class UIShowOrHideViaScaleAlpha : UIShowHideViaAlpha
{
    public Rect? myRectTran;
    public float oriScaleValue = 1;

    protected override void OnWake()
    {
        base.OnWake();
        myRectTran = Owner.Get<Rect>();
        oriScaleValue = Owner.LocalScale.X;
    }

    /// <summary>What was hidden at once comes back at its full size.</summary>
    public override void Hide(bool immediately)
    {
        Window!.Motion = immediately ? WindowMotion.Fade : WindowMotion.FadeAndShrink;
        if (immediately) Owner.LocalScale = new(oriScaleValue);
        base.Hide(immediately);
    }
}

/// <summary>Shrinks an object of the scene and lets it grow again.</summary>
public sealed class ObjScaleBehavior : ShowOrHideBehavior
{
    public Vector3 oriScale = Vector3.One;
    public Vector3 hideScale = new(0.1f);

    protected override void OnWake() => oriScale = Owner.LocalScale;

    public void SetTarget(Vector3 hideScale) => this.hideScale = hideScale;

    public override void Hide(bool immediately)
    {
        if (immediately) Tween.Set(Owner, Animatable.LocalScale, hideScale);
        else Tween.Scale(Owner, hideScale, behaviorTime);
        base.Hide(immediately);
    }

    public override void Show()
    {
        base.Show();
        Tween.Scale(Owner, oriScale / 10, behaviorTime * 0.8f).Then(() => Tween.Scale(Owner, oriScale, behaviorTime * 0.2f));
    }
}

/// <summary>Moves an object of the scene down when it hides and up again when it shows.</summary>
public sealed class ObjUpDownScaleBehavior : ShowOrHideBehavior
{
    private Vector3? place;

    public float yDelta = 0.1f;

    public override void Hide(bool immediately)
    {
        place ??= Owner.Position;
        if (!immediately) Tween.Position(Owner, place.Value - Vector3.UnitY * yDelta, behaviorTime);
        base.Hide(immediately);
    }

    public override void Show()
    {
        base.Show();
        if (place is not { } home) return;
        Tween.Position(Owner, home, behaviorTime).Then(() => place = null);
    }
}
