using System.Globalization;
using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel.Records;
using Player.Judging;

namespace Player.Missions;

// What a step tells the learner and the record of its points.
public abstract partial class CommonStepBase
{
    private readonly RunStep run = new();

    internal StepPoints Points => run.Points;
    public SrcOpStep srcOpStep => run.Record;
    public bool IsFinished => run.IsFinished;
    public bool IsLatest => IsFinished && Run.Latest == run;

    [Authored] public float fullScoreOfStep { get => Points.Full; set => Points.Told = value; }
    public float minusScoreOfStep => Points.Lost;
    public float scoreOfStep => Points.Taken;
    public float GetScore => Culture.Round(scoreOfStep, 1);
    public float GetFullScoreOfStep => Culture.Round(fullScoreOfStep, 1);
    public float percentScoreOfStepPercent => Points.Share;

    public void SetFullScoreOfStep(float value) => fullScoreOfStep = value;

    /// <summary>Takes a share of the step's points and tells the learner why.</summary>
    public void MinusOperateScoreOfStepByRatio(float ratio, string reason)
    {
        Points.LoseShare(ratio);
        Explain(reason, $"操作错误扣分：从本步骤总分（{Culture.Text(GetFullScoreOfStep)}分）中扣除{OneDecimal(minusScoreOfStep)}分；", "操作错误扣分");
    }

    /// <summary>Somebody operates what belongs to it when it is not its turn. A step that is done keeps its points: nothing is said of a loss.</summary>
    /// <param name="free">He has just done the same for another step, and makes sure.</param>
    internal void RefuseOutOfTurn(bool free = false)
    {
        const string why = "当前步骤不应该做此操作";
        // Whoever is quick does the right thing too early.
        if (MyCommonMissionSrc() is { } mission)
        {
            if (mission.IsAnswering)
            {
                mission.TellToReadOn();
                return;
            }
            if (mission.RefuseEarly()) return;
        }
        SoundManager.TellMistake();
        if (free || Points.AreTaken) TipsWinManager.Tell(CommonUiLang.Text(MyCommonMissionSrc(), why));
        else MinusOperateScoreOfStepByRatio(Scoring.OutOfTurn, $"{why}，{Scoring.Price(fullScoreOfStep, Scoring.OutOfTurn)}");
    }

    /// <summary>Takes points and tells the learner why.</summary>
    public void MinusScoreOfStep(float points, string reason)
    {
        Points.Lose(points);
        Explain(reason, $"操作错误扣分，扣除{Culture.Text(points)}分;", "操作错误。");
    }

    public static string OneDecimal(float points) => points.ToString("F1", CultureInfo.InvariantCulture);

    /// <summary>An exam does not say how many points it was, unless the reason does.</summary>
    private void Explain(string reason, string usual, string inExam)
    {
        var note = reason.Length > 0 ? reason : usual;
        // What is done keeps its points.
        if (Points.AreTaken) (note, inExam) = (Scoring.WithoutPrice(note), Scoring.WithoutPrice(inExam));
        // The record is written in Chinese, whatever the learner reads.
        run.Explain(note, CommonUiLang.Text(MyCommonMissionSrc(), MyCommonMissionSrc() is { IsExamine: true } && reason.Length == 0 ? inExam : note));
    }
}
