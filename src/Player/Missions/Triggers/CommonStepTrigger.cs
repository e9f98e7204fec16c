using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// A scene object that the learner operates to do a step. It checks that it is the step's turn and that the right tools
/// are in the hand, lets the scene respond, and then finishes the step.
/// </summary>
public abstract class CommonStepTrigger : HoverActor
{
    /// <summary>What must be in the hand.</summary>
    public CommonTool?[] conditionTools = [];
    public CommonResponseBehaviour? responseBehaviourWhenTrigger;

    /// <summary>Stays operable after it has fired.</summary>
    public bool allwaysActive;

    private readonly Answer<CommonStepBase> answer;

    protected CommonStepTrigger() => answer = new(this);

    /// <summary>The step that it works for now; the next one when that is finished.</summary>
    public CommonStepBase? targetStep => answer.Step;
    public bool triggerIsExecuting => answer.IsRunning;
    public bool triggered => answer.HasFired;
    public SceneObject MyGameObject => Owner;
    public string MyTriggerName => actorName;
    public bool ResponseBehaviourHaveFinished => responseBehaviourWhenTrigger == null || responseBehaviourWhenTrigger.HaveFinished;

    /// <summary>A second click while the scene still answers the first is no mistake. Other things may share the answer, and are operated all the same.</summary>
    protected bool IsAnswering => answer.IsRunning && responseBehaviourWhenTrigger != null;

    /// <summary>Whether the scene responds to what was done for a step.</summary>
    internal bool AnswersFor(CommonStepBase step) => IsAnswering && answer.IsFor(step);

    /// <summary>What the learner has to reach to operate it: first the tools that he has not taken yet.</summary>
    internal virtual IEnumerable<Actor?> ToClick => [this, .. conditionTools.Where(static tool => tool != null && tool.curHand == null)];

    /// <summary>The values that it sets, each with all that it can set it to.</summary>
    internal virtual IEnumerable<(CommonDatum? Datum, IEnumerable<float> Settings)> Sets => [];

    protected override void OnStart()
    {
        base.OnStart();
        AimAtNextStep();
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (triggerIsExecuting) UpdateTrigger();
    }

    /// <summary>One trigger can serve several steps; it finishes them one after the other.</summary>
    public void SetTargetStep(SceneObject stepGObj)
    {
        if (stepGObj.Get<CommonStepBase>() is { } step) answer.Serve(step);
    }

    /// <summary>A step was taken back: the trigger can be operated and fires again.</summary>
    internal void Reopen(CommonStepBase step)
    {
        answer.Reopen(step);
        SetColliderActive(true);
        OnReopen(step);
        AimAtNextStep();
    }

    /// <summary>The first step that is not done; an undone one gets its trigger back that way.</summary>
    private void AimAtNextStep() => answer.AimAt(answer.Steps.FirstOrDefault(step => !step.IsFinished) is { } open ? open : answer.Steps.LastOrDefault());

    /// <summary>The step was taken back: if the scene still answers, it stops, and the tools lie where they were.</summary>
    internal void CallOff(CommonStepBase step)
    {
        if (!answer.CallOff(step)) return;
        if (responseBehaviourWhenTrigger != null) responseBehaviourWhenTrigger.CallOff();
        foreach (var tool in conditionTools)
            if (tool != null) tool.UngrabTool();
    }

    /// <summary>Who opens a valve may have to close it in a later step: it is done when all its steps are.</summary>
    protected bool IsNeededAgain => answer.Steps.Any(step => step != targetStep && !step.IsFinished);

    /// <summary>The learner's gesture is complete.</summary>
    public void ExecuteTrigger(Hand? hand)
    {
        if (IsAnswering || !JudgeSpecialCondition(hand)) return;
        // Not before: whoever has only taken hold of it may still choose how he wants to work.
        if (hand != null) Mission()?.Operated();
        foreach (var tool in conditionTools)
            if (tool != null) tool.Work();
        answer.Run(Respond, OnExecuteTrigger, allwaysActive, OnTriggerAfterResponse);
    }

    /// <summary>Does the step for the learner, whatever is in the hand.</summary>
    public void AutoExecute(SceneObject? stepGObj)
    {
        if (!IsTargetStepActiving(stepGObj)) Log.Info("目标步骤尚不可执行。", this);
        // Not another one that it serves: that would be finished with all its points.
        if (StepOn(stepGObj) is { } asked) answer.AimAt(asked);
        ShowHighlight(3, 1);
        answer.Run(Respond, OnAutoExecute, allwaysActive, OnTriggerAfterResponse);
    }

    // For scenes that end an answer themselves.

    /// <summary>Finishes the step that it works for, and goes on to the next.</summary>
    public void DriveStep()
    {
        if (targetStep != null) targetStep.FinishSelf();
        AimAtNextStep();
    }

    public void ActionAfterResponsing()
    {
        if (targetStep != null) answer.CallOff(targetStep);
        OnTriggerAfterResponse();
        DriveStep();
        FinishTools();
    }

    protected CommonMissionSrc? Mission() => targetStep != null ? targetStep.MyCommonMissionSrc() : null;

    /// <summary>Whether the learner has not begun, so that nothing is a mistake yet; then he has been told.</summary>
    internal bool RefuseEarly() => Mission() is { } mission && mission.RefuseEarly();

    public void ShowTips() => ShowHighlight(3, 3);

    public void SetTriggerActive(bool active) => SetColliderActive(active);

    public bool IsInteractable() => Array.Exists(colliders, collider => collider != null && collider.Enabled && collider.Owner.ActiveInHierarchy);

    public bool IsTargetStepActiving(SceneObject? stepGObj) =>
        stepGObj == null || StepOn(stepGObj) is { IsActiveStep: true };

    public bool ConditionToolIsInHand(Hand? hand) => hand == null || Array.TrueForAll(conditionTools, tool => tool == null || tool.curHand == hand);

    public void UpdateTrigger() => OnUpdateTrigger();

    /// <summary>The trigger's share of doing a step for the learner.</summary>
    protected abstract void OnAutoExecute();

    protected bool IsInTurn => targetStep == null || targetStep.IsActiveStep;

    public override bool WaitsForClick => !IsAnswering && targetStep != null && targetStep.IsActiveStep;

    /// <summary>Whether this hand may fire the trigger now. Nobody hears or pays anything: the learner may only be looking round.</summary>
    protected bool IsReady(Hand? hand) => IsInTurn && ConditionToolIsInHand(hand);

    /// <summary>Whether this hand may fire the trigger now; if not, the learner hears why and pays for it.</summary>
    protected virtual bool JudgeSpecialCondition(Hand? hand)
    {
        if (IsReady(hand)) return true;
        if (hand != null && (answer.HasJustEnded || hand.ClicksByChance(this))) return false;
        if (!IsInTurn)
        {
            targetStep!.RefuseOutOfTurn(free: answer.IsSettled);
            return false;
        }
        if (RefuseEarly()) return false;
        var names = string.Join(';', conditionTools.Where(tool => tool != null).Select(tool => tool!.actorName));
        // The right one was chosen, and is only not in the hand: something else was.
        var isChosen = Array.TrueForAll(conditionTools, tool => tool == null || tool.curHand == hand || tool.IsWanted);
        if (isChosen && hand != null && hand.curGrabActor != null) CommonTool.TellToPutDown();
        // With an empty hand he may only make sure of what he has just done, though the thing waits for its tool again.
        else if (targetStep != null && !isChosen && !(answer.IsSettled && hand != null && hand.curGrabActor == null))
        {
            // What the author says of the step is plainer than what is told of any.
            targetStep.HintAfterMistake();
            Answer<CommonStepBase>.Refuse(targetStep, Scoring.WithoutTool, $"操作该触发器，需要先拾取工具({names})，{Scoring.Price(targetStep.fullScoreOfStep, Scoring.WithoutTool)}");
        }
        else
        {
            SoundManager.TellMistake();
            TipsWinManager.Tell($"操作该触发器，需要先拾取工具【{names}】");
        }
        return false;
    }

    /// <summary>Every frame while the scene responds.</summary>
    protected virtual void OnUpdateTrigger() { }

    /// <summary>The trigger's share of firing; `triggered` still tells whether it did before.</summary>
    protected virtual void OnExecuteTrigger() { }

    protected virtual void OnTriggerAfterResponse() { }

    /// <summary>The trigger's share of taking a step back.</summary>
    protected virtual void OnReopen(CommonStepBase step) { }

    private CommonStepBase? StepOn(SceneObject? owner) => answer.Steps.FirstOrDefault(step => step.Owner == owner);

    /// <summary>Two responses can run at once when the learner has a step done meanwhile: each finishes its own step.</summary>
    private void Respond(Action done)
    {
        if (responseBehaviourWhenTrigger == null) return;
        // The scene may have put one back already, and a quick learner takes it again for the next step while this one ends.
        var taken = Array.ConvertAll(conditionTools, static tool => tool == null ? 0 : tool.TimesTaken);
        foreach (var tool in conditionTools)
            if (tool != null) tool.Spend();
        responseBehaviourWhenTrigger.Execute(() =>
        {
            done();
            if (this == null) return;
            // Even if the end of its step has removed the trigger, the tools are free.
            AimAtNextStep();
            FinishTools((tool, i) => tool.statusAfterUsing != CommonToolStatus.OriPose || i < taken.Length && tool.TimesTaken == taken[i]);
        });
    }

    /// <param name="isDone">Whether this one has been put to its last use here; without it, all have.</param>
    private void FinishTools(Func<CommonTool, int, bool>? isDone = null)
    {
        foreach (var (i, tool) in conditionTools.Index())
            if (tool != null && isDone?.Invoke(tool, i) != false) tool.Finish();
    }
}
