using Engine.Base;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Notices when the learner's body comes in, stays and leaves, and can move the view to a preset camera.</summary>
public sealed class GeneralTrigger : Component, IVolumeListener
{
    public Camera? triggerCam;
    public bool fadeTriggerCam, lockTriggerCam;
    public SceneEvent enterEvent = new(), stayEvent = new(), exitEvent = new();

    private SceneObject? triggerCamTarget;

    protected override void OnWake()
    {
        if (Owner.Get<Collider>() is { } volume) volume.IsTrigger = true;
        if (triggerCam == null) CtrllerUtility.ParsePreCam(Owner, out triggerCam, out triggerCamTarget);
        else triggerCamTarget = CtrllerUtility.ParsePreCamTarget(triggerCam, 1);
    }

    public void OnVolumeEnter(Collider other)
    {
        Log.Info(other.Owner.Name, this);
        if (IsLearner(other)) enterEvent.Invoke();
        PreView.Align(triggerCam, triggerCamTarget, fadeTriggerCam, lockTriggerCam);
    }

    public void OnVolumeStay(Collider other)
    {
        if (IsLearner(other)) stayEvent.Invoke();
    }

    public void OnVolumeExit(Collider other)
    {
        if (IsLearner(other)) exitEvent.Invoke();
    }

    private static bool IsLearner(Collider other)
    {
        if (!CtrllerManager.TryGetRig(out var rig)) return false;
        return other.Owner == (rig.IsFirstPerson ? rig.firstPersonBody : rig.head != null ? rig.head.Owner : null);
    }
}
