using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;
using RARadiz;

namespace Player.Missions;

/// <summary>
/// The record and the report of a mission. Both are made when they are first asked for and stay as they are then, however
/// long the learner goes on.
/// </summary>
public sealed class CommonOpDataContainer : SrcOpDataContainer
{
    private CommonMissionSrc? commonMissionSrc;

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
        var server = SystemSetting.Instance != null ? SystemSetting.Instance.extServer : ExtServer.none;
        var recorder = CommonAIDataRecorder.FindOrCreateForSrcRoot(Owner);
        opData ??= Build(commonMissionSrc, server, recorder != null && server is ExtServer.ilabx or ExtServer.ilabxtest ? new SrcOpDataILabG1() : new SrcOpData());
        // Questions may have been asked since.
        if (opData is SrcOpDataILabG1 forILab && recorder != null) forILab.ai_data = recorder.ToILabAIData();
        return opData;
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

    private SrcOpData Build(CommonMissionSrc mission, ExtServer server, SrcOpData record)
    {
        var finished = mission.HaveFinishedStepsCount >= mission.StepsCount;
        (record.username, record.title) = (SystemSetting.userAcount, Friendly(mission.nameOfMission));
        (record.status, record.score) = (finished ? 1 : 2, (int)MathF.Round(mission.Score));
        (record.startTime, record.endTime) = (StartTimeStamp, Time.UtcMilliseconds);
        record.timeUsed = Seconds(record.startTime, record.endTime);
        record.steps = server switch
        {
            ExtServer.smartedu => OneAfterTheOther(Done(mission)),
            ExtServer.ilabx or ExtServer.ilabxtest => [.. Done(mission)],
            _ => [.. mission.stepsList.Select(Any)],
        };
        Log.Info("添加的总步骤数 ： " + record.steps.Length, this);
        record.stepsCount = mission.StepsCount;
        record.report = GetReportText();
        return record;
    }

    private static IEnumerable<SrcOpStep> Done(CommonMissionSrc mission) =>
        from step in mission.stepsList where step.srcOpStep.seq >= 0 select step.srcOpStep.Copy();

    /// <summary>In the order of their ends, without gaps.</summary>
    private static SrcOpStep[] OneAfterTheOther(IEnumerable<SrcOpStep> done)
    {
        var steps = done.OrderBy(step => step.endTime).ToArray();
        for (var i = 1; i < steps.Length; i++)
        {
            steps[i].startTime = steps[i - 1].endTime;
            steps[i].timeUsed = Seconds(steps[i].startTime, steps[i].endTime);
        }
        return steps;
    }

    private static SrcOpStep Any(CommonStepBase step, int place)
    {
        var record = step.srcOpStep.Copy();
        if (record.seq < 0)
        {
            record.title = step.stepName;
            record.startTime = record.endTime = Time.UtcMilliseconds;
            record.expectTime = Math.Max(0, step.expectTime);
            (record.maxScore, record.OriMaxScore) = ((int)step.fullScoreOfStep, step.fullScoreOfStep);
            record.evaluation = "【该步骤未执行】";
        }
        record.seq = place;
        return record;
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

    private static int Seconds(long from, long to) => (int)Math.Max(0, (to - from) / 1000);
}
