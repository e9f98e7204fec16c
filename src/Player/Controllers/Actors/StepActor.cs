using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>An actor that does something when it is clicked, shows it from a preset camera, and can be what finishes a step.</summary>
public abstract class StepActor : HoverActor, IStepDriver
{
    private const int IgnoredByRays = Layers.IgnoreRaycast;

    public SceneEvent clickEvent = new();

    /// <summary>Where the view goes on a click; the first camera below the actor if none is named.</summary>
    public Camera? triggerCam;
    public bool fadeTriggerCam, lockTriggerCam;

    /// <summary>Whether viewers list the actor as a button.</summary>
    public bool showUIInViewList = true;

    protected SceneObject? triggerCamTarget;
    protected IStep? step;

    public SceneObject MyGameObject => Owner;

    public string MyTriggerName => actorName;

    protected override void OnWake()
    {
        base.OnWake();
        if (triggerCam == null) CtrllerUtility.ParsePreCam(Owner, out triggerCam, out triggerCamTarget);
        else triggerCamTarget = CtrllerUtility.ParsePreCamTarget(triggerCam, 1);
    }

    /// <summary>The click, however it came about.</summary>
    public abstract void ExecuteClickEvent();

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed && (IsInTurn || !hand.ClicksByChance(this))) ExecuteClickEvent();
    }

    public void ShowTips() => ShowHighlight(3, 3);

    public void AutoExecute(SceneObject? stepGObj)
    {
        if (step.IsAlive() && step.IsActive) ExecuteClickEvent();
    }

    public virtual bool IsInteractable() => Array.Exists(colliders, collider => collider != null && collider.Enabled && collider.Owner.ActiveInHierarchy && collider.Owner.Layer != IgnoredByRays);

    /// <summary>Its author has closed it to hands. What has nothing to be hit by is open to whoever finds it in a list.</summary>
    public bool IsLocked => colliders.Length > 0 && !Array.Exists(colliders, collider => collider != null && collider.Enabled && collider.Owner.Layer != IgnoredByRays);

    public void SetTargetStep(SceneObject stepGObj) => step = stepGObj.Get<IStep>();

    public void SetTriggerActive(bool active) => SetColliderActive(active);

    private bool IsInTurn => !step.IsAlive() || step.IsActive;

    public override bool WaitsForClick => step.IsAlive() && step.IsActive;

    /// <summary>Whether the click may go on: without a step always, else only when it is the step's turn.</summary>
    protected bool MayAct()
    {
        if (IsInTurn) return true;
        step!.ShowUnactiveError();
        return false;
    }

    protected void DriveStep()
    {
        if (step.IsAlive()) step.DriveStep();
    }

    /// <summary>Moves the view to the actor's camera, then goes on; at once if there is none. Who leaves the actor's resource meanwhile does not want the rest.</summary>
    protected void AlignView(Action? then, bool fade, bool locked)
    {
        if (triggerCam != null && CtrllerManager.TryGetHead(out var head)) head.AlignHeadToPreCam(triggerCam, triggerCamTarget, () =>
        {
            if (this != null) then?.Invoke();
        }, fade, locked);
        else then?.Invoke();
    }
}

/// <summary>Fires what the resource's author wired to a click.</summary>
public sealed class GeneralEventActor : StepActor
{
    public override void ExecuteClickEvent()
    {
        if (!MayAct()) return;
        clickEvent.Invoke();
        AlignView(null, fadeTriggerCam, lockTriggerCam);
        DriveStep();
    }
}
