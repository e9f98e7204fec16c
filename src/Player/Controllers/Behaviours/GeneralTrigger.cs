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

    private readonly List<Collider> within = [];
    private SceneObject? triggerCamTarget;
    private bool greeted;

    protected override void OnWake()
    {
        if (Owner.Get<Collider>() is { } volume) volume.IsTrigger = true;
        if (triggerCam == null) CtrllerUtility.ParsePreCam(Owner, out triggerCam, out triggerCamTarget);
        else triggerCamTarget = CtrllerUtility.ParsePreCamTarget(triggerCam, 1);
    }

    /// <summary>Hidden, it hears of nobody who leaves; only switched off, it does.</summary>
    protected override void OnDisable()
    {
        if (Owner != null && !Owner.ActiveInHierarchy) within.Clear();
    }

    protected override void OnEnable()
    {
        if (greeted) StartRoutine(LookAgain());
    }

    /// <summary>Those who are still there have come in again by then: while a scene arrives, nobody may be told yet.</summary>
    private IEnumerator<IWait?> LookAgain()
    {
        for (var frames = 0; frames < 2; frames += Graphics.IsSceneArriving ? 0 : 1) yield return null;
        Part();
    }

    public void OnVolumeEnter(Collider other)
    {
        Log.Info(other.Owner.Name, this);
        if (IsPartOfLearner(other)) within.Add(other);
        // Who changes between standing in the scene and looking at it from outside has been here all the time.
        if (greeted && IsPartOfLearner(other)) return;
        if (IsLearner(other))
        {
            greeted = true;
            enterEvent.Invoke();
        }
        PreView.Align(triggerCam, triggerCamTarget, fadeTriggerCam, lockTriggerCam);
    }

    public void OnVolumeStay(Collider other)
    {
        if (IsLearner(other)) stayEvent.Invoke();
    }

    public void OnVolumeExit(Collider other)
    {
        within.Remove(other);
        Part();
    }

    private void Part()
    {
        if (!greeted || within.Exists(IsLearner)) return;
        greeted = false;
        exitEvent.Invoke();
    }

    /// <summary>Whether it is the learner himself, however he moves about.</summary>
    public static bool IsLearner(Collider other) =>
        other != null && CtrllerManager.TryGetRig(out var rig) && other.Owner == rig.Body;

    private static bool IsPartOfLearner(Collider other) =>
        CtrllerManager.TryGetRig(out var rig) && rig.IsBody(other.Owner);
}
