using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel.Records;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>A graded step of a task. Its kinds differ in what finishes them.</summary>
public abstract partial class QVStep : Component, IOperatedStep
{
    private const float HintSeconds = 3;

    /// <summary>The object's name if not set.</summary>
    public string stepName = "";

    /// <summary>The hint; without one the learner cannot ask.</summary>
    public string tipsContent = "";

    /// <summary>What is outlined while the hint is shown.</summary>
    public List<Outline> tipsHighlightersList = [];
    public SceneEvent enterEvent = new(), finishEvent = new();

    /// <summary>The learner says himself that the step is done.</summary>
    public bool switchNextStepNeedManual;

    // The step's row in the list keeps itself up to date through these.
    [NotAuthored] public Action? uiEventEntering, uiEventExit;

    private Camera? enterCam;
    private SceneObject? enterCamTarget;
    private Routine? hiding;
    private QVTask? task;

    /// <summary>From where the trigger is seen while it works, and what it looks at.</summary>
    public Camera? TriggerCam { get; private set; }
    protected SceneObject? TriggerCamTarget { get; private set; }

    /// <summary>Asked for at any time: the mission uses a step before that wakes.</summary>
    public QVTask? MyTask() => task != null ? task : task = Owner.GetAbove<QVTask>();

    public bool IsFinished { get; private set; }
    public TaskFlowSrc? MyTaskFlowSrc() => MyTask()?.MyTaskFlowSrc();

    public int NumInTask => MyTask() is { } own ? Array.IndexOf(own.steps, this) : -1;

    /// <summary>The scene answers what the learner did, and then the step is finished. Nothing costs points any more.</summary>
    public bool IsAnswering { get; private set; }

    /// <summary>The submit button finishes the step. One that nothing else can finish is not left to hold the learner up.</summary>
    public virtual bool MaySubmit => switchNextStepNeedManual;

    public SrcOpStep srcOpStep { get; } = new();

    /// <summary>The first camera below is where the learner looks when it is his turn, the second one is the trigger's.</summary>
    protected override void OnWake()
    {
        if (stepName.Length == 0) stepName = Owner.Name;
        CtrllerUtility.ParsePreCams(Owner, out var cameras, out var targets);
        if (cameras is null || targets is null) return;
        (enterCam, enterCamTarget) = (cameras[0], targets[0]);
        if (cameras.Length > 1) (TriggerCam, TriggerCamTarget) = (cameras[1], targets[1]);
    }

    protected override void OnStart() => InitializeStep();

    /// <summary>It is the step's turn.</summary>
    public void Enter()
    {
        srcOpStep.startTime = Time.UtcMilliseconds;
        uiEventEntering?.Invoke();
        PreView.Align(enterCam, enterCamTarget, fade: false, locked: false);
        OnEnter();
        enterEvent.Invoke();
    }

    /// <summary>Does the step for the learner, which costs its points. What the scene answers already was the learner's own work.</summary>
    public void AutoExecute()
    {
        if (IsAnswering || IsFinished) return;
        MinusScoreOfStep(fullScoreOfStep * Scoring.DoneForLearner, "");
        TipsWinManager.Tell(Scoring.DoneNote);
        OnAutoExecute();
    }

    /// <summary>The learner or the scene says that the step is done.</summary>
    public void SubmitStepManuall()
    {
        if (IsAnswering || IsFinished) return;
        OnSubmitStep();
        FinishSelf();
    }

    /// <summary>Shows how it is done, which costs points.</summary>
    public void ShowTips()
    {
        if (IsAnswering || IsFinished) return;
        Log.Info("提示：" + tipsContent, this);
        MinusOperateScoreOfTask(Scoring.Hint, "");
        if (TipsWinManager.Instance != null) TipsWinManager.Instance.AddTips(tipsContent);
        ShowHighLighter(HintSeconds);
    }

    /// <param name="duration">Seconds; 0 until they are hidden.</param>
    public virtual void ShowHighLighter(float duration)
    {
        Highlight(true);
        StopRoutine(hiding);
        hiding = duration > 0 ? StartRoutine(HideLater(duration)) : null;
    }

    public virtual void HideHighLighter() => Highlight(false);

    /// <summary>From now on the scene answers; whoever says so finishes the step.</summary>
    internal void BeginAnswer() => IsAnswering = true;

    protected virtual void InitializeStep() { }

    protected virtual void OnEnter() { }

    /// <summary>Performs the step as if the learner had done it, and finishes it.</summary>
    protected virtual void OnAutoExecute() { }

    protected virtual void OnSubmitStep() { }

    private void Highlight(bool on)
    {
        foreach (var outline in tipsHighlightersList)
            if (outline != null) outline.Enabled = on;
    }

    private IEnumerator<IWait?> HideLater(float seconds)
    {
        yield return Wait.Seconds(seconds);
        HideHighLighter();
    }
}
