using Engine.Base;
using Player.Core;
using Player.CourseModel.Records;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>
/// The record and the report of a task flow. Both are made when they are first asked for and stay as they are then, however
/// long the learner goes on.
/// </summary>
public sealed class TaskFlowOpDataContainer : SrcOpDataContainer
{
    private TaskFlowSrc? taskFlowSrc;

    protected override void OnWake()
    {
        taskFlowSrc = Owner.Get<TaskFlowSrc>();
        StartTimeStamp = Time.UtcMilliseconds;
    }

    public override SrcOpData? GetSrcOpData()
    {
        if (taskFlowSrc == null) Log.Info("数据容器TaskFlowOpDataContainer没有找到taskFlowSrc", this);
        else opData ??= Build(taskFlowSrc);
        return opData;
    }

    public override void Release()
    {
        opData = null;
        if (taskFlowSrc != null) taskFlowSrc.SetReportContent("");
    }

    /// <summary>Lines end with a backslash and an n: the report stands in JSON.</summary>
    public override string GetReportText()
    {
        if (taskFlowSrc == null) return "";
        if (taskFlowSrc.reportContent.Length == 0) taskFlowSrc.SetReportContent(string.Join(@"\n", Lines(taskFlowSrc)));
        return taskFlowSrc.reportContent;
    }

    private SrcOpData Build(TaskFlowSrc flow)
    {
        var end = Time.UtcMilliseconds;
        return new()
        {
            username = SystemSetting.userAcount,
            title = flow.nameOfMission,
            status = flow.HaveFinishedStepsCount >= flow.StepsCount ? 1 : 2,
            score = (int)MathF.Round(flow.Score),
            startTime = StartTimeStamp,
            endTime = end,
            timeUsed = (int)((end - StartTimeStamp) / 1000),
            steps = [.. from task in flow.taskList from step in task.steps where step.IsFinished select step.srcOpStep.Copy()],
            stepsCount = flow.StepsCount,
            report = GetReportText(),
        };
    }

    private static IEnumerable<string> Lines(TaskFlowSrc flow)
    {
        foreach (var line in ReportLines.Head(flow.nameOfMission, flow.missionDescription)) yield return line;
        for (var i = 0; i < flow.taskList.Count; i++)
        {
            yield return $"【子任务{i + 1}】{ReportLines.Friendly(flow.taskList[i].nameOfTask)}";
            foreach (var step in flow.taskList[i].steps) yield return ReportLines.Friendly(LineOf(step, i));
        }
        foreach (var line in ReportLines.End(flow.taskDatasList, flow.HaveFinishedStepsCount, flow.StepsCount, flow.Score)) yield return line;
    }

    /// <summary>What reports say of a step.</summary>
    /// <param name="task">The place of its task in the run.</param>
    internal static string LineOf(QVStep step, int task) =>
        $"【{task + 1}.{step.NumInTask + 1}】{step.stepName}——{step.srcOpStep.evaluation}{step.srcOpStep.scoringModel}";
}
