using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel.Records;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>The report of a task flow as it stands now, which can be saved and handed in.</summary>
public sealed class ReportWin : QVStaticWindow, IReportContentScrollViewer
{
    private const float PassedShare = 0.6f;

    [Part("Scroll View")] public ScrollView scrollRect = null!;
    [Part] public ReportSheet sheet = null!;
    [Part] public Button downloadReportBtn = null!, submitDataBtn = null!;

    private TaskFlowSrc? taskFlowSrc;
    private bool canSubmit;

    public void InitializeReportWinUI(TaskFlowSrc mission, bool canSubmitReport)
    {
        taskFlowSrc = mission;
        canSubmit = canSubmitReport && SystemSetting.Instance != null && !SystemSetting.standalone && SystemSetting.Instance.Owner.Get<DataServerAdapterBase>() is VLVRAdapter;
        CloseWindow(true);
        TipsWinManager.KeepClearOf(Owner.Get<Rect>()!);
    }

    public override void OpenWindow(bool immediately)
    {
        base.OpenWindow(false);
        OcuviaStepView.FitGeneratedWindow(Owner.Get<Rect>());
        UpdateDymStatusUI();
    }

    public ScrollView? GetReportScrollRect() => scrollRect;

    public bool HaveExtServerLoginDone() => false;

    public void DownloadReport()
    {
        if (Report() is not { } report) return;
        ShowBtns(false);
        report.DownloadSrcReport(Pictured, () => ShowBtns(true), _ => ShowBtns(true));
    }

    /// <summary>To the platform, whatever outside server was chosen.</summary>
    public void SubmitData()
    {
        if (Report() is not { } report) return;
        ReportActions.ChoosePlatform();
        ShowBtns(false);
        report.SubmitSrcOpData(Pictured!, () => ShowBtns(true), reason =>
        {
            Log.Info("提交数据失败：" + reason, this);
            ShowBtns(true);
        });
    }

    public void ShowBtns(bool visible)
    {
        var open = visible && taskFlowSrc != null && taskFlowSrc.StepsCount > 0;
        downloadReportBtn.Interactable = open;
        submitDataBtn.Interactable = open && canSubmit;
    }

    public void UpdateDymStatusUI()
    {
        if (taskFlowSrc == null) return;
        var mission = taskFlowSrc;
        sheet.Begin(mission.nameOfMission + "·学习报告", mission.missionDescription);
        for (var i = 0; i < mission.taskList.Count; i++)
        {
            sheet.WriteHeading("task" + i, $"【子任务{i + 1}】{mission.taskList[i].nameOfTask}");
            foreach (var step in mission.taskList[i].steps)
                sheet.WriteLine("step" + i, TaskFlowOpDataContainer.LineOf(step, i), poor: step.percentScoreOfStepPercent < PassedShare);
        }
        if (mission.taskDatasList.Count > 0) sheet.BeginData();
        for (var i = 0; i < mission.taskDatasList.Count; i++)
        {
            var datum = mission.taskDatasList[i];
            // Who is being examined must not read the right values before the end.
            var right = mission.modeOfMission == ModeOfMission.Examine && !mission.FinishedAll ? "；" : $"（参考：{datum.GetRightValueString()}）；";
            sheet.WriteLine("data" + i, $"【{datum.showName}】{datum.GetValueString()}{right}{datum.OperationRecord}；");
        }
        sheet.End(mission.HaveFinishedStepsCount, mission.StepsCount, mission.Score, "完成度：", "得分：");
        ShowBtns(true);
    }

    /// <summary>Where reports can be saved as pictures of their window.</summary>
    private ScrollView? Pictured => CtrllerManager.instance == null || CtrllerManager.instance.Device.PicturesReports ? scrollRect : null;

    private IReport? Report() => Owner.GetAbove<IReport>() is var report && report.IsAlive() ? report : null;
}
