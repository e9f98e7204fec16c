using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel.Records;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>A graded step of a task. Its kinds differ in what finishes them.</summary>
public abstract partial class QVStep : FlowStep, IOperatedStep
{
    private const float HintSeconds = 3;

    /// <summary>What is outlined while the hint is shown.</summary>
    public List<Outline> tipsHighlightersList = [];

    /// <summary>The learner says himself that the step is done.</summary>
    public bool switchNextStepNeedManual;

    private Routine? hiding;

    public QVTask? MyTask() => OfTask() as QVTask;

    public TaskFlowSrc? MyTaskFlowSrc() => MyTask()?.MyTaskFlowSrc();

    /// <summary>The submit button finishes the step. One that nothing else can finish is not left to hold the learner up.</summary>
    public virtual bool MaySubmit => switchNextStepNeedManual;

    public SrcOpStep srcOpStep => Judged.Record;

    /// <summary>What the learner did is judged, and he may still be reading why: help is neither needed nor paid for.</summary>
    internal virtual bool IsJudged => IsAnswering || IsFinished;

    public override void Enter()
    {
        srcOpStep.startTime = Run.Clock.Moment;
        base.Enter();
    }

    /// <summary>Does the step for the learner, which costs its points. What is judged already was the learner's own work.</summary>
    public void AutoExecute()
    {
        if (IsJudged) return;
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
        if (IsJudged) return;
        Log.Info("提示：" + tipsContent, this);
        // What stands there is paid for: many learners double-click everything.
        if (!Hint.IsShown) MinusOperateScoreOfTask(Scoring.Hint, "");
        if (!Hint.Show(this, MyTaskFlowSrc() is { } mission ? mission.myTaskStepViewer : null, static () => { }) && TipsWinManager.Instance != null) TipsWinManager.Instance.AddTips(tipsContent);
        ShowHighLighter(HintSeconds);
    }

    /// <summary>Shows all that the step has on the screen in the language that the learner has chosen now.</summary>
    internal virtual void RefreshLanguage() => Hint.RefreshLanguage();

    /// <param name="duration">Seconds; 0 until they are hidden.</param>
    public virtual void ShowHighLighter(float duration)
    {
        Highlight(true);
        StopRoutine(hiding);
        hiding = duration > 0 ? StartRoutine(HideLater(duration)) : null;
    }

    public virtual void HideHighLighter() => Highlight(false);

    /// <summary>Performs the step as if the learner had done it, and finishes it.</summary>
    protected virtual void OnAutoExecute() { }

    protected virtual void OnSubmitStep() { }

    private void Highlight(bool on)
    {
        foreach (var outline in tipsHighlightersList)
            if (outline != null) (outline.FrontColor, outline.HiddenColor, outline.Enabled) = (Actor.Shown(Actor.yellowHighlightColor), Actor.yellowHighlightBackColor, on);
    }

    private IEnumerator<IWait?> HideLater(float seconds)
    {
        yield return Wait.Seconds(seconds);
        HideHighLighter();
    }
}
