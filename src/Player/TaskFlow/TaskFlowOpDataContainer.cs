using Engine.Base;
using Player.CourseModel.Records;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>The record and the report of a task flow. Only steps that were done stand in the record, numbered as they were finished.</summary>
public sealed class TaskFlowOpDataContainer : RunContainer
{
    private TaskFlowSrc mission = null!;

    /// <summary>The run ends in the midst of a task. What was done of it brings in its points all the same.</summary>
    private bool isCutOff;

    public override bool HasBegun => mission == null || mission.Started;

    public override bool IsOver => mission != null && mission.FinishedAll;

    protected override bool HasResource => mission != null;

    protected override string ReportContent { get => mission.reportContent; set => mission.SetReportContent(value); }

    protected override void OnWake()
    {
        base.OnWake();
        mission = Owner.Get<TaskFlowSrc>()!;
    }

    private float Score => !isCutOff ? mission.Score : Culture.Round(Math.Min(StepPoints.Whole,
        mission.Run.Points + mission.taskList.Where(task => !task.HaveMatchedNeedCondition).Sum(task => task.steps.Sum(step => step.ScoreOfStep))), 1);

    public override SrcOpData? GetDataToKeep()
    {
        isCutOff = true;
        try { return GetSrcOpData(); }
        finally { isCutOff = false; }
    }

    protected override SrcOpData Totals() => new()
    {
        title = ReportLines.Friendly(mission.nameOfMission),
        status = mission.HaveFinishedStepsCount >= mission.StepsCount ? 1 : 2,
        score = (int)MathF.Round(Score),
        stepsCount = mission.StepsCount,
    };

    protected override IEnumerable<SrcOpStep> Steps() => from task in mission.taskList from step in task.steps where step.IsFinished select step.srcOpStep.Copy();

    protected override bool NumbersSteps => true;

    protected override ILabAIData TellOfAI() => CommonAIDataRecorder.Tell(Owner, GoesOn);

    protected override bool HidesRightValues => mission.modeOfMission == ModeOfMission.Examine && !mission.FinishedAll;

    protected override IEnumerable<string> Lines(bool right)
    {
        foreach (var line in ReportLines.Head(mission.nameOfMission, mission.missionDescription)) yield return line;
        for (var i = 0; i < mission.taskList.Count; i++)
        {
            yield return $"【子任务{i + 1}】{ReportLines.Friendly(mission.taskList[i].nameOfTask)}";
            foreach (var step in mission.taskList[i].steps) yield return ReportLines.Friendly(LineOf(step, i));
        }
        foreach (var line in ReportLines.End(mission.taskDatasList, mission.HaveFinishedStepsCount, mission.StepsCount, Score, right)) yield return line;
    }

    /// <summary>What reports say of a step.</summary>
    /// <param name="task">The place of its task in the run.</param>
    /// <param name="word">Says the name in the learner's language; the record is written in Chinese.</param>
    internal static string LineOf(QVStep step, int task, Func<string, string>? word = null)
    {
        var judgement = word is null ? step.srcOpStep.evaluation + step.srcOpStep.scoringModel : ReportLines.Judgement(step.srcOpStep);
        word ??= chinese => chinese;
        return $"{word("【")}{task + 1}.{step.NumInTask + 1}{word("】")}{word(step.stepName)}{word("——")}{judgement}";
    }
}
