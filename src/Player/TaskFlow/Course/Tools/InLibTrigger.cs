using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow.Course;

/// <summary>A tool of the library, hidden as long as it is there. If it can be carried too, it stands beside a <see cref="GrabTrigger"/>.</summary>
public sealed class InLibTrigger : Component
{
    /// <summary>What its button says.</summary>
    public string triggerName = "";

    /// <summary>What is hidden and shown; the tool's own object if not set.</summary>
    public SceneObject? myBody;

    /// <summary>It is in the library now.</summary>
    public bool isInLib = true;

    /// <summary>The picture on its button; a general one if not set.</summary>
    public Texture? myIcon;
    public TriggerResponseBehaviour[] responseBehavioursAfterEnteringScene = [], responseBehavioursAfterReturningLib = [];
    public float behaviourTimeOfEnteringScene, behaviourTimeOfReturningLib;

    private readonly Answer<QVStep> answer;
    private Camera? triggerCam;
    private SceneObject? triggerCamTarget;

    public InLibTrigger() => answer = new(this);

    public TaskFlowSrc? myTaskFlowSrc { get; private set; }
    public IReadOnlyList<QVStep> TargetSteps => answer.Steps;
    public bool ResponseBehaviourHaveFinished => !answer.IsRunning;

    protected override void OnWake()
    {
        myTaskFlowSrc = Owner.GetAbove<TaskFlowSrc>();
        if (triggerName.Length == 0) triggerName = Owner.Name;
        if (myBody == null) myBody = Owner;
        Show(!isInLib);
    }

    protected override void OnStart() => ParseBehaviourTime();

    public void AddTargetStep(QVStep step) => answer.Serve(step);

    public void SetTriggerCam(Camera? camera, SceneObject? target) => (triggerCam, triggerCamTarget) = (camera, target);

    public void ParseBehaviourTime()
    {
        behaviourTimeOfEnteringScene = Responses.Longest(responseBehavioursAfterEnteringScene, behaviourTimeOfEnteringScene);
        behaviourTimeOfReturningLib = Responses.Longest(responseBehavioursAfterReturningLib, behaviourTimeOfReturningLib);
    }

    /// <summary>Whether the current step asks for the move that the tool can make now.</summary>
    public bool IsInTargetStep() =>
        answer.AimAt(myTaskFlowSrc == null ? null : myTaskFlowSrc.CurStep()) && answer.Step is QVTriggerLibStep step && step.finishStepByFetchingFromLib == isInLib;

    /// <summary>Whoever clicks once more the tool that he has just moved makes sure.</summary>
    internal bool RefuseDone() => answer.RefuseDone();

    /// <summary>The tool comes into the scene, which does the step.</summary>
    public void ExecuteTriggerAfterEnteringScene() => Move(ShowBody, responseBehavioursAfterEnteringScene, behaviourTimeOfEnteringScene, triggerCamTarget == null ? null : triggerCam);

    /// <summary>The tool goes back, which does the step.</summary>
    public void ExecuteTriggerAfterReturningLib() => Move(HideBody, responseBehavioursAfterReturningLib, behaviourTimeOfReturningLib, null);

    public void ShowBody() => Show(true);

    public void HideBody()
    {
        // Out of the hand first, or it would be carried unseen.
        if (Owner.Get<GrabTrigger>() is { } held && held.curHand != null) held.UngrabMe();
        Show(false);
    }

    private void Show(bool shown)
    {
        isInLib = !shown;
        TriggerResponseShowHideObj.ShowOrHideByRendererCollider(myBody!, shown);
    }

    private void Move(Action move, TriggerResponseBehaviour[] responses, float seconds, Camera? camera)
    {
        var step = answer.Step;
        answer.Run(done =>
        {
            PreView.Align(camera, triggerCamTarget, fade: false, locked: false);
            move();
            Responses.Play(responses);
            ResponseHost.Wait(this, seconds, static () => { }, done);
        }, () => { if (step != null) step.BeginAnswer(); }, again: true);
    }
}
