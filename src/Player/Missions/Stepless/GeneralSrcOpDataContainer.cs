using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Missions;

/// <summary>The record and the report of a resource without steps. Both are made when they are first asked for and stay as they are then.</summary>
public sealed class GeneralSrcOpDataContainer : SrcOpDataContainer
{
    private GeneralSrcInfo? generalSrcInfo;
    private FrozenRun? run;

    protected override void OnWake()
    {
        generalSrcInfo = Owner.Get<GeneralSrcInfo>();
        StartTimeStamp = Time.UtcMilliseconds;
    }

    public override SrcOpData? GetSrcOpData()
    {
        if (generalSrcInfo == null)
        {
            Log.Info("数据容器没有找到generalSrcInfo", this);
            return null;
        }
        run ??= Freeze(generalSrcInfo);
        return opData = run.ForChosenServer();
    }

    public override void Release()
    {
        run = null;
        if (generalSrcInfo != null) generalSrcInfo.SetReportContent("");
    }

    /// <summary>Lines end with a backslash and an n: the report stands in JSON.</summary>
    public override string GetReportText()
    {
        if (generalSrcInfo == null) return "";
        if (generalSrcInfo.reportContent.Length == 0)
        {
            generalSrcInfo.SetReportContent(string.Join(@"\n", Lines(generalSrcInfo)));
            Log.Info("reportStr:" + generalSrcInfo.reportContent, this);
        }
        return generalSrcInfo.reportContent;
    }

    private FrozenRun Freeze(GeneralSrcInfo info)
    {
        var now = Time.UtcMilliseconds;
        return new(new()
        {
            title = info.nameOfSource,
            status = info.HaveFinishedStepsCount < info.TrackedObjectsCount ? 2 : 1,
            score = (int)MathF.Round(info.Score),
            startTime = StartTimeStamp,
            endTime = now,
            timeUsed = FrozenRun.Seconds(StartTimeStamp, now),
            stepsCount = info.TrackedObjectsCount,
            report = GetReportText(),
        }, [.. info.coreTrackedObjects.Select(tracked => FrozenRun.Step(tracked.objOpStep, tracked.stepName, tracked.expectTime, tracked.fullScoreOfStep))]);
    }

    private static IEnumerable<string> Lines(GeneralSrcInfo info)
    {
        yield return ReportLines.Friendly(info.nameOfSource) + "·学习报告";
        yield return "账号：" + SystemSetting.userAcount;
        yield return "姓名：" + SystemSetting.userName;
        yield return "【【学习足迹】】";
        for (var i = 0; i < info.TrackedObjectsCount; i++)
        {
            var (tracked, place) = (info.coreTrackedObjects[i], i + 1);
            yield return $"【{place}.{place}】{ReportLines.Friendly(tracked.stepName)}——{tracked.objOpStep.evaluation}{ReportLines.Friendly(tracked.objOpStep.scoringModel)}";
        }
        foreach (var line in ReportLines.End([], info.HaveFinishedStepsCount, info.TrackedObjectsCount, info.Score)) yield return line;
    }
}
