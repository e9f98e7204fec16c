using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;
using RARadiz;

namespace Player.Missions;

/// <summary>
/// The record and the report of a mission. Both are made when they are first asked for and stay as they are then.
/// </summary>
public sealed class CommonOpDataContainer : SrcOpDataContainer
{
    private CommonMissionSrc? commonMissionSrc;
    private FrozenRun? run;

    protected override void OnWake()
    {
        commonMissionSrc = Owner.Get<CommonMissionSrc>();
        StartTimeStamp = Time.UtcMilliseconds;
    }

    public override SrcOpData? GetSrcOpData()
    {
        if (commonMissionSrc == null)
        {
            Log.Info("数据容器TaskFlowOpDataContainer没有找到commonMissionSrc", this);
            return null;
        }
        run ??= Freeze(commonMissionSrc);
        var recorder = CommonAIDataRecorder.FindOrCreateForSrcRoot(Owner);
        return opData = run.ForChosenServer(recorder == null ? null : () =>
        {
            recorder.StatsFarweaveAIUsage();
            return recorder.ToILabAIData();
        });
    }

    public override void Release()
    {
        run = null;
        if (commonMissionSrc != null) commonMissionSrc.SetReportContent("");
    }

    /// <summary>Lines end with a backslash and an n: the report stands in JSON.</summary>
    public override string GetReportText()
    {
        if (commonMissionSrc == null) return "";
        if (commonMissionSrc.reportContent.Length == 0)
        {
            commonMissionSrc.SetReportContent(string.Join(@"\n", Lines(commonMissionSrc)));
            Log.Info("reportStr:" + commonMissionSrc.reportContent, this);
        }
        return commonMissionSrc.reportContent;
    }

    private FrozenRun Freeze(CommonMissionSrc mission)
    {
        var now = Time.UtcMilliseconds;
        Log.Info("添加的总步骤数 ： " + mission.StepsCount, this);
        return new(new()
        {
            title = Friendly(mission.nameOfMission),
            status = mission.HaveFinishedStepsCount >= mission.StepsCount ? 1 : 2,
            score = (int)MathF.Round(mission.Score),
            startTime = StartTimeStamp,
            endTime = now,
            timeUsed = FrozenRun.Seconds(StartTimeStamp, now),
            stepsCount = mission.StepsCount,
            report = GetReportText(),
        }, [.. mission.stepsList.Select(step => FrozenRun.Step(step.srcOpStep, step.stepName, step.expectTime, step.fullScoreOfStep))]);
    }

    private static IEnumerable<string> Lines(CommonMissionSrc mission)
    {
        foreach (var line in ReportLines.Head(mission.nameOfMission, mission.missionDescription)) yield return line;
        for (var i = 0; i < mission.StepGroupList.Count; i++)
        {
            var group = mission.StepGroupList[i];
            yield return $"【子任务{i + 1}】{Friendly(group.groupName)}";
            for (var j = 0; j < group.StepsCount; j++)
            {
                var step = group.steps[j];
                yield return $"【{i + 1}.{j + 1}】{Friendly(step.stepName)}——{Friendly(step.srcOpStep.evaluation)}——{Friendly(step.srcOpStep.scoringModel)}";
            }
        }
        foreach (var line in ReportLines.End(mission.commonDatumsList, mission.HaveFinishedStepsCount, mission.StepsCount, mission.Score)) yield return line;
    }

    private static string Friendly(string? text) => ReportLines.Friendly(text);
}
