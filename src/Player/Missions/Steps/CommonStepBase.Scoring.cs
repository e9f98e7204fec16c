using System.Globalization;
using Engine.Base;
using Player.Core;

namespace Player.Missions;

// Points: what a step is worth, what it costs to get it wrong, and what is left when it is done.
public abstract partial class CommonStepBase
{
    /// <summary>The points were taken; later deductions change nothing.</summary>
    private bool lockScore;

    /// <summary>Deductions so far, never more than the step is worth.</summary>
    public float minusScoreOfStep { get; private set; }
    public float scoreOfStep { get; protected set; }

    public float GetScore => Culture.Round(scoreOfStep, 1);
    public float GetFullScoreOfStep => Culture.Round(fullScoreOfStep, 1);
    public float percentScoreOfStepPercent => fullScoreOfStep > 0 ? scoreOfStep / fullScoreOfStep : 0;

    public void SetFullScoreOfStep(float value) => fullScoreOfStep = value;

    /// <summary>Takes a share of the step's points and tells the learner why.</summary>
    public void MinusOperateScoreOfStepByRatio(float ratio, string reason)
    {
        Deduct(Culture.Round(Math.Clamp(ratio, 0, 1) * fullScoreOfStep, 1));
        Explain(reason, $"操作错误扣分：从本步骤总分（{Culture.Text(GetFullScoreOfStep)}分）中扣除{OneDecimal(minusScoreOfStep)}分；", "操作错误扣分");
    }

    /// <summary>Takes points and tells the learner why.</summary>
    public void MinusScoreOfStep(float points, string reason)
    {
        Deduct(points);
        Explain(reason, $"操作错误扣分，扣除{Culture.Text(points)}分;", "操作错误。");
    }

    public static string OneDecimal(float points) => points.ToString("F1", CultureInfo.InvariantCulture);

    private void CalScoreOfStep()
    {
        scoreOfStep = fullScoreOfStep - minusScoreOfStep;
        if (minusScoreOfStep < 1e-6f) srcOpStep.scoringModel = "本步操作合理。";
        if (expectTime > 0) CalScoreForTime();
        scoreOfStep = Math.Clamp(scoreOfStep, 0, Math.Max(0, fullScoreOfStep));
    }

    /// <summary>Taking longer than expected costs up to half of the points, all of that at twice the time.</summary>
    private void CalScoreForTime()
    {
        var elapsed = (Time.UtcMilliseconds - (MyCommonMissionSrc()?.StepTimeOrigin ?? Time.UtcMilliseconds)) / 1000;
        var late = Math.Clamp((elapsed - expectTime) / (float)expectTime, 0, 1) * 0.5f;
        scoreOfStep -= late * fullScoreOfStep;
        srcOpStep.scoringModel += late > 0 ? "本步操作时间未在期望时段内，按偏离比例扣除部分分数。" : "在要求时间内完成本步。";
    }

    private string Grade()
    {
        var grade = percentScoreOfStepPercent switch { > 0.9f => "优", > 0.7f => "良", > 0.5f => "中", _ => "差" };
        return $"【{OneDecimal(scoreOfStep)}({grade})】";
    }

    private void Deduct(float points) => minusScoreOfStep = Math.Clamp(minusScoreOfStep + points, 0, Math.Max(0, fullScoreOfStep));

    /// <summary>An exam does not say how many points it was, unless the reason does.</summary>
    private void Explain(string reason, string usual, string inExam)
    {
        var note = reason.Length > 0 ? reason : usual;
        srcOpStep.scoringModel += note;
        TipsWinManager.Tell(MyCommonMissionSrc() is { IsExamine: true } && reason.Length == 0 ? inExam : note);
    }
}
