using Player.Judging;

namespace Player.Missions;

// Finishing a step, undoing it, and what the record says of it.
public abstract partial class CommonStepBase
{
    /// <summary>A step that stands alone is judged all the same.</summary>
    private Run Run => MyCommonMissionSrc()?.Run ?? (field ??= new());

    /// <summary>How often it was done.</summary>
    public int repeatCount { get; private set; }

    /// <summary>
    /// The step is done. Doing it again counts as a repetition: it is not judged a second time.
    /// </summary>
    public void FinishSelf()
    {
        repeatCount++;
        finishEvent.Invoke();
        MyCommonMissionSrc()?.FocusStep(this);
        HideHint();
        Run.Finish(run, expectTime);
        Run.Write(run, MyCommonMissionSrc()?.stepsList.IndexOf(this) ?? 0, stepName, tipsContent, expectTime);
        MyCommonMissionSrc()?.UpdateFinishingStep(this);
        uiActionFinishingEvent?.Invoke();
    }

    /// <summary>Takes the step back: it is its turn again.</summary>
    public virtual void Undo()
    {
        HideHint();
        undoEvent.Invoke();
        OnUndoAction();
        if (goToTipsCameraAfterUndo) ShowFromTipCamera();
        Run.Undo(run, judgeAnew: resetScoreAfterUndo);
        MyCommonMissionSrc()?.UndoUpdateFinishingStep(this);
        uiEventActiving?.Invoke();
    }
}
