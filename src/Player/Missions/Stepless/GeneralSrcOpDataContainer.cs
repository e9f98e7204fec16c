using Player.Core;
using Player.CourseModel.Records;

namespace Player.Missions;

/// <summary>The record and the report of a resource without steps.</summary>
public sealed class GeneralSrcOpDataContainer : RunContainer
{
    private GeneralSrcInfo info = null!;

    public override bool HasBegun => IsOver || info.srcSimpleOpSteps.Count > 0;

    public override bool IsOver => info == null || info.FinishedAll;

    protected override bool HasResource => info != null;

    protected override string ReportContent { get => info.reportContent; set => info.SetReportContent(value); }

    protected override void OnWake()
    {
        base.OnWake();
        info = Owner.Get<GeneralSrcInfo>()!;
    }

    protected override SrcOpData Totals() => new()
    {
        title = info.nameOfSource,
        status = info.HaveFinishedStepsCount < info.TrackedObjectsCount ? 2 : 1,
        score = (int)MathF.Round(info.Score),
        stepsCount = info.TrackedObjectsCount,
    };

    protected override IEnumerable<SrcOpStep> Steps() =>
        info.coreTrackedObjects.Select(tracked => FrozenRun.Step(tracked.objOpStep, tracked.stepName, tracked.expectTime, tracked.fullScoreOfStep));

    protected override ILabAIData TellOfAI() => CommonAIDataRecorder.Tell(Owner, GoesOn);

    protected override IEnumerable<string> Lines(bool right)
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
