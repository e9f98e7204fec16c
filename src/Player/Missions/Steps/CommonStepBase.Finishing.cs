using Engine.Base;
using Player.CourseModel.Records;

namespace Player.Missions;

// Finishing a step, undoing it, and what the record says of it.
public abstract partial class CommonStepBase
{
    private long startStamp;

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
        if (!Points.AreTaken)
        {
            TakePoints();
            MyCommonMissionSrc()?.AddScore(scoreOfStep);
        }
        if (autoShowTips) HideHint();
        IsFinished = true;
        RecordSrcOpStepInfo();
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
        if (resetScoreAfterUndo)
        {
            MyCommonMissionSrc()?.AddScore(-scoreOfStep);
            Points.Reset();
        }
        IsFinished = false;
        MyCommonMissionSrc()?.UndoUpdateFinishingStep(this);
        uiEventActiving?.Invoke();
    }

    private void RecordSrcOpStepInfo()
    {
        if (startStamp == 0) startStamp = MyCommonMissionSrc()?.Clock.StepOrigin ?? Time.UtcMilliseconds;
        var record = srcOpStep;
        record.seq = MyCommonMissionSrc()?.stepsList.IndexOf(this) ?? 0;
        record.title = stepName;
        (record.startTime, record.endTime) = (startStamp, Time.UtcMilliseconds);
        record.timeUsed = FrozenRun.Seconds(record.startTime, record.endTime);
        record.expectTime = expectTime > 0 ? expectTime : record.timeUsed;
        (record.maxScore, record.score) = ((int)fullScoreOfStep, (int)scoreOfStep);
        (record.OriMaxScore, record.OriScore) = (fullScoreOfStep, scoreOfStep);
        record.repeatCount = repeatCount;
        record.evaluation = $"【{OneDecimal(scoreOfStep)}({Points.Grade})】";
        record.remarks = tipsContent;
    }
}
