using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow.Course;

/// <summary>A step of an older task flow. Its hint is free; a mistake costs a third.</summary>
public abstract class QVStep : FlowStep, IOperatedStep
{
    /// <summary>Shown with the hint.</summary>
    public Outline? highlighter;

    private Routine? hiding;

    public QVTask? MyTask() => OfTask() as QVTask;

    protected override bool SeesHiddenCameras => true;

    public void MinusScoreOfStep(float points)
    {
        if (MayLose) Points.Lose(points);
    }

    public void MinusOperateScoreOfTask() => MinusScoreOfStep(fullScoreOfStep * Scoring.OlderMistake);

    public void MinusOperateScoreOfStepByRatio(float ratio, string reason)
    {
        if (!MayLose) return;
        MinusScoreOfStep(fullScoreOfStep * ratio);
        TipsWinManager.Tell(reason, seconds: 3);
    }

    /// <summary>Shows how it is done until the learner has read it.</summary>
    public void ShowTips()
    {
        Log.Info("提示：" + tipsContent, this);
        ShowHighLighter(0);
        var mission = MyTask()?.MyTaskFlowSrc();
        Hint.Show(tipsContent, mission == null ? null : mission.myTaskStepViewer, IsOnScreen, () =>
        {
            if (this != null) HideHighLighter();
        });
    }

    /// <param name="duration">Seconds; 0 until it is hidden.</param>
    public virtual void ShowHighLighter(float duration)
    {
        if (highlighter == null) return;
        // Pointing at the thing may have given it other colours.
        (highlighter.FrontColor, highlighter.HiddenColor, highlighter.Enabled) = (Actor.Shown(Actor.yellowHighlightColor), Actor.yellowHighlightBackColor, true);
        StopRoutine(hiding);
        hiding = duration > 0 ? StartRoutine(HideLater(duration)) : null;
    }

    public virtual void HideHighLighter()
    {
        if (highlighter != null) highlighter.Enabled = false;
    }

    /// <summary>Draws the learner to the button that opens the tool library.</summary>
    /// <param name="seconds">0 ends it.</param>
    protected void FlashToolLibrary(float seconds)
    {
        var mission = MyTask()?.MyTaskFlowSrc();
        if (mission == null || mission.myTaskStepViewer == null) return;
        var button = mission.myTaskStepViewer.triggerLibBtn.Owner.GetOrAdd<ButtonHighLighter>();
        if (seconds > 0) button.FlashOn(seconds);
        else button.FlashOff();
    }

    private IEnumerator<IWait?> HideLater(float seconds)
    {
        yield return Wait.Seconds(seconds);
        HideHighLighter();
    }
}
