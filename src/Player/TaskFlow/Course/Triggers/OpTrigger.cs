using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Judging;

namespace Player.TaskFlow.Course;

/// <summary>Something in the scene of an older task flow that does a step when it is operated, after the scene has answered.</summary>
public abstract class OpTrigger : Actor
{
    /// <summary>What can be seen of it; the first child, or the object itself, if not set.</summary>
    public SceneObject? myBody;

    /// <summary>What the learner reads; the object's name if not set.</summary>
    public string triggerName = "";

    /// <summary>The tool is kept in the tool library.</summary>
    public bool inLib;
    public TriggerResponseBehaviour[] responseBehaviours = [];

    /// <summary>Seconds from the operation to the end of the step; at least what the longest response takes.</summary>
    public float behaviourTime;

    private readonly Answer<QVStep> answer;
    private Camera? triggerCam;
    private SceneObject? triggerCamTarget;

    protected OpTrigger() => answer = new(this);

    public TaskFlowSrc? myTaskFlowSrc { get; private set; }
    public bool InLib { get => inLib; set => inLib = value; }
    public bool Visible { get; private set; }
    public IReadOnlyList<QVStep> TargetSteps => answer.Steps;
    public bool ResponseBehaviourHaveFinished => !answer.IsRunning;

    /// <summary>What the learner has to reach to do its step.</summary>
    internal virtual IEnumerable<Actor?> ToClick => [this];

    protected override void OnWake()
    {
        if (triggerName.Length == 0) triggerName = Owner.Name;
        if (actorName.Length == 0) actorName = triggerName;
        base.OnWake();
        myTaskFlowSrc = Owner.GetAbove<TaskFlowSrc>();
        if (myBody == null) myBody = Owner.ChildCount > 0 ? Owner.Child(0) : Owner;
        Visible = myBody.ActiveInHierarchy;
    }

    protected override void OnStart()
    {
        base.OnStart();
        ParseBehaviourTime();
    }

    public void AddTargetStep(QVStep step) => answer.Serve(step);

    public void SetTriggerCam(Camera? camera, SceneObject? target) => (triggerCam, triggerCamTarget) = (camera, target);

    public void ParseBehaviourTime() => behaviourTime = Responses.Longest(responseBehaviours, behaviourTime);

    /// <summary>Whether it is the turn of one of its steps.</summary>
    public bool IsInTargetStep() => answer.AimAt(myTaskFlowSrc == null ? null : myTaskFlowSrc.CurStep());

    public override bool WaitsForClick => ResponseBehaviourHaveFinished && IsInTargetStep();

    /// <summary>The learner's gesture is complete. While the scene answers, it counts for nothing.</summary>
    public void ExecuteTrigger()
    {
        if (myTaskFlowSrc == null || myTaskFlowSrc.CurStep() is not { IsAnswering: false }) return;
        if (IsInTargetStep()) answer.Run(Respond, answer.Step!.BeginAnswer, again: true);
        else if (!answer.HasJustEnded && !answer.RefuseDone()) myTaskFlowSrc.Refuse();
    }

    public new virtual void ShowBody() => Show(true);

    public new virtual void HideBody() => Show(false);

    private void Respond(Action done)
    {
        PreView.Align(triggerCamTarget == null ? null : triggerCam, triggerCamTarget, fade: false, locked: false);
        Responses.Play(responseBehaviours);
        ResponseHost.Wait(this, behaviourTime, static () => { }, done);
    }

    private void Show(bool shown)
    {
        Visible = shown;
        if (myBody == null) return;
        if (myBody != Owner && myBody.ChildCount > 0) myBody.Active = shown;
        else
        {
            if (myBody.Get<Renderer>() is { } renderer) renderer.Enabled = shown;
            if (myBody.Get<Collider>() is { } collider) collider.Enabled = shown;
        }
    }
}

public enum OperatingType { General, ByTrigger, ByTool }

/// <summary>The learner clicks it.</summary>
public sealed class ClickTrigger : OpTrigger
{
    /// <summary>Kept with the scenes that have it; nothing acts on it.</summary>
    public OperatingType operatingType;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed && (IsInTargetStep() || !hand.ClicksByChance(this))) ExecuteTrigger();
    }
}

/// <summary>The learner presses on it and lets go, wherever he points by then. It stays where it is.</summary>
public sealed class DragTrigger : OpTrigger
{
    private bool isDragging;

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        isDragging = true;
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        // A hand that is lost has decided nothing, and whoever drags on a wrong thing looks round.
        if (isDragging && hand.IsPresent && hand.HandInput is not { funcBtnCancelled: true } && (IsInTargetStep() || hand.ReleasedOnPressed && !hand.ClicksByChance(this))) ExecuteTrigger();
        isDragging = false;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        isDragging = false;
    }
}
