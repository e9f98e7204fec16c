using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>The report of a task flow as it stands now, which can be saved and handed in.</summary>
public sealed class ReportWin : QVStaticWindow, IReportContentScrollViewer
{
    [Part("Scroll View")] public ScrollView scrollRect = null!;
    [Part] public ReportSheet sheet = null!;
    [Part] public ReportActions actions = null!;

    private TaskFlowSrc? taskFlowSrc;

    public void InitializeReportWinUI(TaskFlowSrc mission, bool canSubmitReport)
    {
        taskFlowSrc = mission;
        // A new run has a report of its own, whatever became of the last one's.
        sheet.IsFrozen = false;
        var counts = mission.StepsCount > 0;
        actions.Offer(scrollRect, canSubmit: counts && canSubmitReport, Wording.Of, isPractice: () => mission.IsPractice, isOver: () => mission.FinishedAll, UpdateDymStatusUI,
            isWithinTask: () => mission.taskList.Any(task => !task.HaveMatchedNeedCondition && task.steps.Any(step => step.IsFinished)));
        actions.downloadReportBtn.Interactable = counts;
        CloseWindow(true);
        TipsWinManager.KeepClearOf(Owner.Get<Rect>()!);
    }

    /// <summary>Why a run cannot be handed in, as the locked button says it; empty if it can.</summary>
    internal string WhyNotHandedIn => actions.submitDataBtn.Interactable || actions.submitDataBtn.Owner.Get<Tooltip>() is not { } why ? "" : why.Text;

    public override void OpenWindow(bool immediately)
    {
        base.OpenWindow(false);
        OcuviaStepView.FitGeneratedWindow(Owner.Get<Rect>());
        UpdateDymStatusUI();
    }

    public void OpenReportWindow() => taskFlowSrc!.myTaskStepViewer!.OpenReport();

    public ScrollView? GetReportScrollRect() => scrollRect;

    public bool HaveExtServerLoginDone() => false;

    public void UpdateDymStatusUI()
    {
        if (taskFlowSrc == null || sheet.IsFrozen) return;
        var mission = taskFlowSrc;
        sheet.Begin(Wording.Of(mission.nameOfMission) + Wording.Of("·学习报告"), Wording.Of(mission.missionDescription));
        for (var i = 0; i < mission.taskList.Count; i++)
        {
            sheet.WriteHeading("task" + i, Wording.Of($"【子任务{i + 1}】") + $"{Wording.Of(mission.taskList[i].nameOfTask)}");
            foreach (var step in mission.taskList[i].steps)
                sheet.WriteLine("step" + i, TaskFlowOpDataContainer.LineOf(step, i, Wording.Of), poor: step.percentScoreOfStepPercent < Run.PassedShare);
        }
        if (mission.taskDatasList.Count > 0) sheet.BeginData();
        for (var i = 0; i < mission.taskDatasList.Count; i++)
        {
            // Who is being examined must not read the right values before the end.
            sheet.WriteLine("data" + i, ReportLines.Shown(mission.taskDatasList[i], right: mission.modeOfMission != ModeOfMission.Examine || mission.FinishedAll, Wording.Of));
        }
        sheet.End(mission.HaveFinishedStepsCount, mission.StepsCount, mission.Score, Wording.Of("完成度："), Wording.Of("得分："));
    }
}
