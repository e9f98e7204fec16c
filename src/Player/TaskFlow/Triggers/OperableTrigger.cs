using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>Performs itself when the learner submits its step by hand.</summary>
public interface ISubmitTriggerManually
{
    void OnSubmitTriggerManually();
}

/// <summary>
/// A scene object that the learner operates to do a step. It checks that it is the turn of one of its steps, lets the scene
/// answer, and then finishes that step. Idle ones cost nothing: what runs every frame does so only while the scene answers.
/// </summary>
public abstract class OperableTrigger : Actor
{
    private const float ShortestAnswer = 0.5f, HighlightSeconds = 3;

    /// <summary>What can be seen of it; the first child, or the object itself, if not set.</summary>
    public SceneObject? myBody;

    // Kept with the scenes that have them; nothing raises them.
    public SceneEvent enterEvent = new(), exitEvent = new();

    /// <summary>While the scene answers, the view goes with the trigger's camera instead of going there once.</summary>
    public bool followTriggerCamera;
    public ResponseBehaviour? responseBehaviourWhenTrigger;

    /// <summary>It goes on setting its value, however often it has fired.</summary>
    public bool allwaysActive;

    private readonly Answer<QVStep> answer;
    private Camera? triggerCam;
    private SceneObject? triggerCamTarget;

    protected OperableTrigger() => answer = new(this);

    public TaskFlowSrc? myTaskFlowSrc { get; private set; }
    public IReadOnlyList<QVStep> TargetSteps => answer.Steps;

    /// <summary>The one of its steps whose turn it is; known when <see cref="IsInTargetStep"/> has said so.</summary>
    public QVStep? targetStep => answer.Step;

    /// <summary>The values that it sets, each with all that it can set it to.</summary>
    internal virtual IEnumerable<(TaskDatum? Datum, IEnumerable<float> Settings)> Sets => [];

    /// <summary>From the operation until its step is finished.</summary>
    public bool triggerIsExecuting => answer.IsRunning;
    public bool triggered => answer.HasFired;
    public bool ResponseBehaviourHaveFinished => responseBehaviourWhenTrigger == null || responseBehaviourWhenTrigger.HaveFinished;

    /// <summary>What the learner has to reach to do its step.</summary>
    internal virtual IEnumerable<Actor?> ToClick => [this];

    protected override void OnWake()
    {
        base.OnWake();
        myTaskFlowSrc = Owner.GetAbove<TaskFlowSrc>();
        if (myBody == null) myBody = Owner.ChildCount > 0 ? Owner.Child(0) : Owner;
        CtrllerUtility.ParsePreCams(Owner, out var cameras, out var targets);
        if (cameras is not null) (triggerCam, triggerCamTarget) = (cameras[0], targets![0]);
    }

    /// <summary>One trigger can serve several steps.</summary>
    public virtual void AddTargetStep(QVStep step) => answer.Serve(step);

    /// <summary>The step's camera, for triggers that bring none of their own.</summary>
    public void SetTriggerCam(Camera camera, SceneObject? target)
    {
        if (triggerCam != null) Log.Info("触发器已自行设置了触发Camera，因此Step中设置的TriggerCamera自动忽略。", this);
        else (triggerCam, triggerCamTarget) = (camera, target);
    }

    public void SetTriggerActive(bool active) => SetColliderActive(active);

    /// <summary>Whether it is the turn of one of its steps.</summary>
    public bool IsInTargetStep() => answer.AimAt(myTaskFlowSrc == null ? null : myTaskFlowSrc.CurStep());

    public override bool WaitsForClick => !triggerIsExecuting && IsInTargetStep();

    /// <summary>The learner has not begun.</summary>
    private protected bool IsEarly => myTaskFlowSrc != null && !myTaskFlowSrc.Started && myTaskFlowSrc.myTaskStepViewer != null;

    /// <summary>Before the start nothing is a mistake.</summary>
    /// <returns>Whether it is too early; then the learner has been told, and sees how to begin.</returns>
    internal bool RefuseEarly()
    {
        if (!IsEarly) return false;
        TipsWinManager.Tell("请先点“开始任务”");
        myTaskFlowSrc!.myTaskStepViewer!.OpenMission();
        return true;
    }

    /// <summary>The learner's gesture is complete. While the scene still answers the last one, it counts for nothing.</summary>
    public void ExecuteTrigger(Hand? hand)
    {
        if (triggerIsExecuting || !JudgeSpecialCondition(hand)) return;
        Fire(OnExecuteTrigger);
    }

    /// <summary>For scenes: ends the step whose turn it is, if it is one of its own.</summary>
    public void DriveStep()
    {
        if (IsInTargetStep()) targetStep!.FinishSelf();
    }

    /// <summary>For scenes.</summary>
    public void UpdateTrigger() => OnUpdateTrigger();

    /// <summary>Does the step for the learner.</summary>
    public void AutoExecute()
    {
        if (triggerIsExecuting) return;
        if (!IsInTargetStep())
        {
            TipsWinManager.Tell("还没有执行到这一步，不能操作位自动执行");
            Log.Info("还没有执行到这一步，不能操作位自动执行", this);
            return;
        }
        ShowHighlight(HighlightSeconds, 1);
        Fire(OnAutoExecute);
    }

    /// <summary>Whether this hand may fire the trigger now; if not, the learner hears why and pays for it.</summary>
    protected virtual bool JudgeSpecialCondition(Hand? hand)
    {
        if (IsInTargetStep()) return true;
        if (hand != null && (answer.HasJustEnded || hand.ClicksByChance(this))) return false;
        var step = myTaskFlowSrc == null ? null : myTaskFlowSrc.CurStep();
        // Whoever has answered is only early.
        if (step != null && step.IsJudged) return false;
        if (RefuseEarly() || answer.RefuseDone()) return false;
        Answer<QVStep>.Refuse(step, Scoring.OutOfTurn, step == null ? "" : $"当前步骤不应该做此操作，扣除该步骤内{Culture.Text(step.PriceOf(Scoring.OutOfTurn))}分，该步骤共{Culture.Text(step.GetFullScoreOfStep)}分");
        return false;
    }

    /// <summary>The trigger's share of firing: it sets its value here and judges it. `triggered` still tells whether it did before.</summary>
    protected virtual void OnExecuteTrigger() { }

    /// <summary>The trigger's share of doing a step for the learner.</summary>
    protected abstract void OnAutoExecute();

    /// <summary>Every frame while the scene answers.</summary>
    protected virtual void OnUpdateTrigger() { }

    protected virtual void OnTriggerAfterResponse() { }

    /// <summary>Shows where to act, for some seconds.</summary>
    public virtual void ShowHint(float duration) => ShowHighlight(duration, 3);

    public virtual void HideHint() => HideHighlight();

    private void Fire(Action operate)
    {
        var step = targetStep!;
        answer.Run(Respond, () =>
        {
            operate();
            step.BeginAnswer();
        }, allwaysActive, OnTriggerAfterResponse);
    }

    private void Respond(Action done)
    {
        if (!followTriggerCamera) PreView.Align(triggerCam, triggerCamTarget, fade: false, locked: false);
        if (responseBehaviourWhenTrigger != null) responseBehaviourWhenTrigger.Execute();
        var seconds = responseBehaviourWhenTrigger != null && responseBehaviourWhenTrigger.behaviourTime > 0 ? responseBehaviourWhenTrigger.behaviourTime : ShortestAnswer;
        ResponseHost.Wait(this, seconds, () =>
        {
            if (followTriggerCamera) PreView.Follow(triggerCam, triggerCamTarget);
            OnUpdateTrigger();
        }, done);
    }
}
