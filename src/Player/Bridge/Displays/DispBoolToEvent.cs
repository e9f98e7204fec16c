using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Fires an event for yes or for no, and another one when the value has changed.</summary>
public sealed class DispBoolToEvent : DisplayBase
{
    public SceneEvent beTrueEvent = new(), beFalseEvent = new(), toTrueEvent = new(), toFalseEvent = new();

    private bool? shown;

    public void Show(bool value)
    {
        OnStartShow();
        var changed = shown == !value;
        if (changed) (value ? toTrueEvent : toFalseEvent).Invoke();
        (value ? beTrueEvent : beFalseEvent).Invoke();
        shown = value;
        OnEndShow();
    }

    /// <summary>Forgets the last value: the next one is no change.</summary>
    public override void Reset() => shown = null;
}
