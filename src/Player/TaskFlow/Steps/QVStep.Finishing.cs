using Engine.Base;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>Where the learner reads the right value when his own was wrong: in a tip that says what it was set to, as the reason for the lost points, in a tip of its own, or nowhere.</summary>
internal enum RightValue { Reset, Reason, Tip, Untold }

// The points of a step, what the learner is told of them, and what the record says.
public abstract partial class QVStep
{
    public float showFullScoreOfStep => Culture.Round(fullScoreOfStep, 1);
    public float GetFullScoreOfStep => MathF.Truncate(fullScoreOfStep * 10) / 10;

    /// <summary>What share of the points was earned. Of a step without points nobody can say.</summary>
    public float percentScoreOfStepPercent => IsFinished ? ScoreOfStep / fullScoreOfStep : 0;

    /// <summary>Takes points and tells the learner why.</summary>
    /// <param name="reason">Said in place of the usual words, if there is one.</param>
    public void MinusScoreOfStep(float amount, string reason)
    {
        if (!MayLose) return;
        Points.Lose(amount);
        Judged.Explain(reason.Length > 0 ? reason : $"操作错误扣分，从本步骤总分({Culture.Text(showFullScoreOfStep)}分)中扣除{Culture.Text(amount)}分；");
    }

    /// <summary>Takes a share of the step's points and tells the learner why.</summary>
    public void MinusOperateScoreOfStepByRatio(float ratio, string reason)
    {
        if (!MayLose) return;
        Points.LoseShare(ratio);
        Judged.Explain(reason.Length > 0 ? reason : $"操作错误扣分：从本步骤总分({Culture.Text(GetFullScoreOfStep)}分)中扣除{Culture.Text(PriceOf(ratio))}分；");
    }

    /// <summary>The same under the name that older scenes know.</summary>
    public void MinusOperateScoreOfTask(float ratio, string reason) => MinusOperateScoreOfStepByRatio(ratio, reason);

    /// <summary>Judges a value that an operation has set: a wrong one costs the step's points and is put right, so that later steps can rely on it.</summary>
    internal void Judge(TaskDatum datum, RightValue told = RightValue.Reset)
    {
        if (datum.IsRight()) return;
        SoundManager.TellMistake();
        var right = "正确取值应该为： " + datum.GetRightValueString();
        var corrected = right + "，已自动更正以确保后续步骤正常执行";
        MinusOperateScoreOfTask(Scoring.WrongValue, told == RightValue.Reason ? corrected : "");
        datum.SetRightValue();
        if (told == RightValue.Tip) TipsWinManager.Tell(corrected, seconds: 3);
        else if (told == RightValue.Reset) TipsWinManager.Tell($"{right}，已自动帮你重新设置为：{datum.GetValueString()}", seconds: 3);
    }

    /// <summary>Puts a value right for a learner who has the step done.</summary>
    internal static void PutRight(TaskDatum? datum)
    {
        if (datum == null) return;
        datum.SetRightValue();
        TipsWinManager.Tell("该步骤的值已自动设置为" + datum.GetValueString(), seconds: 3);
    }

    /// <summary>How many points a share is, as the learner reads it.</summary>
    internal float PriceOf(float ratio) => MathF.Min(Culture.Round(Math.Clamp(ratio, 0, 1) * fullScoreOfStep, 1), GetFullScoreOfStep);

    protected override void OnFinished()
    {
        if (MyTaskFlowSrc() is not { } mission) return;
        // A step that the scene finished before its turn took no time.
        if (srcOpStep.startTime == 0) srcOpStep.startTime = Run.Clock.Moment;
        Run.Write(Judged, mission.HaveFinishedStepsCount, stepName, tipsContent);
    }
}
