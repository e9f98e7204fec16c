/*
 * Runs an event after a delay, with one pending wait at most, because Show cancels the earlier one
 * through Reset. The ended event follows the firing, not the call of Show, and a cancelled wait
 * raises neither.
 */
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Fires its event after some seconds; a new value begins the waiting again.</summary>
public sealed class DispFloatToDelayEvent : DisplayBase
{
    public float delayTime = 1;
    public SceneEvent drivingEvent = new();

    private Routine? delayCoroutine;

    public void Show() => Show(delayTime);

    /// <summary>
    /// A delay of zero or less fires within this call, without a routine.
    /// </summary>
    public void Show(float delaySeconds)
    {
        OnStartShow();
        Reset();
        if (!IsActiveAndEnabled)
        {
            Warn(" 未激活，无法启动延时协程");
            OnEndShow();
        }
        else if (delaySeconds > 0) delayCoroutine = StartRoutine(FireLater(delaySeconds));
        else Fire();
    }

    public override void Reset() => StopRoutine(delayCoroutine);

    protected override void OnDisable()
    {
        if (!Owner.IsHeld) Reset();
    }

    private IEnumerator<IWait?> FireLater(float seconds)
    {
        yield return Wait.Seconds(seconds);
        Fire();
    }

    private void Fire()
    {
        drivingEvent.Invoke();
        OnEndShow();
    }
}
