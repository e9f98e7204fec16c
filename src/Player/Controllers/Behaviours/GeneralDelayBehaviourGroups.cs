using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Plays a list of responses one after the other, each with a time of its own.</summary>
public sealed class GeneralDelayBehaviourGroups : Component
{
    public string showName = "";
    public BehaviourUnitsForGeneralDelayBehaviourGroups[] behaviourUnits = [];
    public SceneEvent eventAfterBehaviour = new();
    public Camera? preCamAfterBehaviour;
    public bool fadePreCamAfterBehaviour, lockPreCamAfterBehaviour;

    public bool HaveFinished { get; private set; }

    protected override void OnWake()
    {
        foreach (var unit in behaviourUnits) unit.Initialize(Owner);
    }

    public void Execute()
    {
        HaveFinished = false;
        StartRoutine(Run());
    }

    /// <summary>Each run keeps its own place in the list, so that a second one does not skip units of the first.</summary>
    private IEnumerator<IWait?> Run()
    {
        foreach (var unit in behaviourUnits)
        {
            unit.Execute();
            // At least one frame, and the view follows in each of them.
            var until = Now + unit.behaviourTime;
            do
            {
                unit.Follow();
                yield return null;
            }
            while (unit.behaviourTime > 0 && Now < until);
            unit.Follow();
            yield return null;
        }
        yield return null;
        eventAfterBehaviour.Invoke();
        PreView.Align(preCamAfterBehaviour, fadePreCamAfterBehaviour, lockPreCamAfterBehaviour);
        HaveFinished = true;
    }
}

/// <summary>One response of such a list.</summary>
public sealed class BehaviourUnitsForGeneralDelayBehaviourGroups
{
    public float behaviourTime = 0.5f;
    public Camera? preCamera;
    public bool preCamAlignAlways;
    public bool fadePreCamera, lockPreCamera;
    public SceneObject?[] willShowGameObjects = [], willHideGameObjects = [];
    public SceneEvent eventTrigger = new();

    internal SceneObject? preCameraTarget;

    public void Initialize(SceneObject transform)
    {
        if (preCamera == null) preCamera = CtrllerUtility.ParsePreCam(transform);
        if (preCamera != null) preCameraTarget = CtrllerUtility.ParsePreCamTarget(preCamera, 1);
    }

    public void Execute()
    {
        if (!preCamAlignAlways) PreView.Align(preCamera, preCameraTarget, fadePreCamera, lockPreCamera);
        PreView.Switch(willShowGameObjects, willHideGameObjects);
        eventTrigger.Invoke();
    }

    internal void Follow()
    {
        if (preCamAlignAlways) PreView.Follow(preCamera, preCameraTarget);
    }
}
