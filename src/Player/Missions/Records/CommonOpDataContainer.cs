using Player.CourseModel.Records;

namespace Player.Missions;

/// <summary>The record and the report of a mission.</summary>
public sealed class CommonOpDataContainer : RunContainer
{
    private CommonMissionSrc mission = null!;

    /// <summary>How many steps the scene brought done: nobody has worked for them.</summary>
    private int? given;

    public override bool HasBegun => mission == null || mission.Started || mission.HaveFinishedStepsCount > (given ?? mission.StepsCount);

    public override bool IsOver => mission != null && mission.FinishedAll;

    protected override bool HasResource => mission != null;

    protected override string ReportContent { get => mission.reportContent; set => mission.SetReportContent(value); }

    protected override void OnWake()
    {
        base.OnWake();
        mission = Owner.Get<CommonMissionSrc>()!;
    }

    protected override void OnLateUpdate() => given ??= mission.HaveFinishedStepsCount;

    protected override SrcOpData Totals() => new()
    {
        title = ReportLines.Friendly(mission.nameOfMission),
        status = mission.HaveFinishedStepsCount >= mission.StepsCount ? 1 : 2,
        score = (int)MathF.Round(mission.Score),
        stepsCount = mission.StepsCount,
    };

    protected override IEnumerable<SrcOpStep> Steps() => mission.stepsList.Select(step => FrozenRun.Step(step.srcOpStep, step.stepName, step.expectTime, step.fullScoreOfStep));

    protected override ILabAIData TellOfAI() => CommonAIDataRecorder.Tell(Owner, GoesOn);

    protected override bool HidesRightValues => mission.IsExamine && !mission.FinishedAll;

    protected override IEnumerable<string> Lines(bool right)
    {
        foreach (var line in ReportLines.Head(mission.nameOfMission, mission.missionDescription)) yield return line;
        for (var i = 0; i < mission.StepGroupList.Count; i++)
        {
            var group = mission.StepGroupList[i];
            yield return $"【子任务{i + 1}】{ReportLines.Friendly(group.groupName)}";
            for (var j = 0; j < group.StepsCount; j++)
            {
                var (name, record) = (group.steps[j].stepName, group.steps[j].srcOpStep);
                yield return $"【{i + 1}.{j + 1}】{ReportLines.Friendly(name)}——{ReportLines.Friendly(record.evaluation)}——{ReportLines.Friendly(record.scoringModel)}";
            }
        }
        foreach (var line in ReportLines.End(mission.commonDatumsList, mission.HaveFinishedStepsCount, mission.StepsCount, mission.Score, right)) yield return line;
    }
}
