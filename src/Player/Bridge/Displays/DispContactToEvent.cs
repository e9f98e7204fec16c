using Engine.Physics;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Fires events when certain things come, stay and go, and others for everything else.</summary>
public abstract class DispContactToEvent : DisplayBase
{
    /// <summary>The names of the right things. Without any nothing happens.</summary>
    public string[] targetObjsNames = [];

    public void SetTargetObjs(string name) => targetObjsNames = string.IsNullOrEmpty(name) ? [] : [name];

    public void SetTargetObjsByGameObject(SceneObject? target) => SetTargetObjs(target == null ? "" : target.Name);

    private protected void Tell(Collider other, SceneEvent right, SceneEvent wrong, bool staying = false)
    {
        if (other == null || targetObjsNames.Length == 0) return;
        if (!staying) OnStartShow();
        // Parts of one body touch for all of it.
        (targetObjsNames.Contains(other.Owner.Name) || other.Owner.GetAbove<MovingBody>() is { } body && targetObjsNames.Contains(body.Owner.Name) ? right : wrong).Invoke();
        if (!staying) OnEndShow();
    }
}

/// <summary>Tells of solid things that touch this one.</summary>
public sealed class DispObjCollisionToEvent : DispContactToEvent, ICollisionListener
{
    public SceneEvent collisionEnterEvent = new(), stayEvent = new(), collisionExitEvent = new();
    public SceneEvent collisionEnterWrongEvent = new(), stayWrongEvent = new(), collisionExitWrongEvent = new();

    void ICollisionListener.OnCollisionEnter(Collider other) => Tell(other, collisionEnterEvent, collisionEnterWrongEvent);

    void ICollisionListener.OnCollisionStay(Collider other) => Tell(other, stayEvent, stayWrongEvent, staying: true);

    void ICollisionListener.OnCollisionExit(Collider other) => Tell(other, collisionExitEvent, collisionExitWrongEvent);
}

/// <summary>Tells of what enters this volume.</summary>
public sealed class DispObjEnterToEvent : DispContactToEvent, IVolumeListener
{
    public SceneEvent enterEvent = new(), stayEvent = new(), exitEvent = new();
    public SceneEvent enterWrongEvent = new(), stayWrongEvent = new(), exitWrongEvent = new();

    void IVolumeListener.OnVolumeEnter(Collider other) => Tell(other, enterEvent, enterWrongEvent);

    void IVolumeListener.OnVolumeStay(Collider other) => Tell(other, stayEvent, stayWrongEvent, staying: true);

    void IVolumeListener.OnVolumeExit(Collider other) => Tell(other, exitEvent, exitWrongEvent);
}
