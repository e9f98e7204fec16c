using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

// The learning report.
public sealed partial class CommonStepsViewer
{
    private const float PassedShare = 0.6f, NarrowWidth = 520, ReportWidth = 960;

    /// <summary>The visible window; the report needs more room than the other pages.</summary>
    public Rect? panel;
    public ScrollView? scrollRect;
    public Label? titleText, accountText, userNameText, missionText, completionRateText, scoreText, dateText;
    public Image? logoImg;
    public SceneObject? reportContentTran, dataLabel, summaryLabel, summaryInfo;
    public Button? downloadReportBtn, submitDataBtn;

    private readonly List<Label> reportLines = [];
    private bool reportBuilt;
    private IReport? report;

    public ScrollView? GetReportScrollRect() => scrollRect;

    public bool HaveExtServerLoginDone() => false;

    /// <summary>Opens on the report, for whoever wants to hand it in before leaving.</summary>
    public void OpenReportWindow()
    {
        OpenWindow();
        if (Mission() is { StatTimeTemp: > 0 }) ShowViewer(2);
    }

    /// <summary>Everything is done: the report opens.</summary>
    public void UpdateFinishingMission(string text)
    {
        TipsWinManager.Tell(text);
        OpenWindow(2);
    }

    public void ShowBtns(bool visible)
    {
        if (downloadReportBtn != null) downloadReportBtn.Owner.Active = visible;
        if (submitDataBtn != null) submitDataBtn.Owner.Active = visible;
    }

    public void ShowReportIsolate(bool visible) => ShowBtns(!visible);

    public string ShowEvaluation(string evaluation) => !ShowsEnglish ? evaluation
        : evaluation.Replace("(优)", "(Excellent)").Replace("(良)", "(Good)").Replace("(中)", "(Fair)").Replace("(差)", "(Poor)");

    public void UpdateReportUI()
    {
        if (MyCommonMissionSrc == null || titleText == null) return;
        var mission = MyCommonMissionSrc;
        reportBuilt = true;
        titleText.Text = L("【学习报告】") + MissionName();
        (accountText!.Text, userNameText!.Text) = (SystemSetting.userAcount, SystemSetting.userName);
        missionText!.Text = MissionDescription();
        foreach (var line in reportLines) line.Owner.Parent!.Destroy();
        reportLines.Clear();
        for (var j = 0; j < mission.StepGroupList.Count; j++) WriteGroup(mission.StepGroupList[j], j);
        dataLabel!.Active = mission.commonDatumsList.Count > 0;
        dataLabel.SetAsLastSibling();
        for (var k = 0; k < mission.commonDatumsList.Count; k++)
        {
            var datum = mission.commonDatumsList[k];
            Write("ReportStepLine", "data" + k, $"【{datum.showName}】{datum.GetValueString()}{L("（参考：")}{datum.GetRightValueString()}{L("）；")}{datum.OperationRecord}；");
        }
        summaryLabel!.SetAsLastSibling();
        summaryInfo!.SetAsLastSibling();
        completionRateText!.Text = $"{(mission.StepsCount == 0 ? 0 : mission.HaveFinishedStepsCount * 100 / mission.StepsCount)}%";
        scoreText!.Text = Culture.Text(mission.Score);
        dateText!.Text = Time.LocalNow.ToShortDateString();
        summaryInfo.GetBelow<Label>(inactiveToo: true)!.Text = $"{L("完成度：")} {completionRateText.Text}    {L("得分：")} {scoreText.Text}";
    }

    private void WriteGroup(CommonStepGroup group, int place)
    {
        Write("ReportTaskLine", "task" + place, $"{L("【阶段")}{place + 1}{L("】")}{CommonLang.Text(group, "groupName", group.groupName)}");
        for (var i = 0; i < group.StepsCount; i++)
        {
            var step = group.steps[i];
            var line = Write("ReportStepLine", $"step{place}_{i}",
                $"【{place + 1}.{i + 1}】{CommonLang.Text(step, "stepName", step.stepName)}——{ShowEvaluation(step.srcOpStep.evaluation)}{step.srcOpStep.scoringModel}");
            if (step.percentScoreOfStepPercent < PassedShare) line.Color = Theme.ColorOf("pErr");
        }
    }

    private Label Write(string template, string name, string text)
    {
        var line = Store.Create(template, reportContentTran)!;
        line.Name = name;
        var label = line.GetBelow<Label>(inactiveToo: true)!;
        label.Text = text;
        reportLines.Add(label);
        return label;
    }

    private IEnumerable<Label> ReportLabels() => new[] { titleText, missionText, accountText, userNameText }.OfType<Label>().Concat(reportLines);

    private void InitializeReportWin(bool canSubmitReport)
    {
        logoImg!.Texture = SystemSetting.systemLogo?.Texture;
        logoImg.Owner.Active = logoImg.Texture is not null;
        report = Owner.GetAbove<IReport>();
        ShowBtns(report.IsAlive());
        if (!report.IsAlive() || downloadReportBtn == null) return;
        downloadReportBtn.Interactable = canSubmitReport;
        downloadReportBtn.onClick.Add(SaveReport);
        // Handing in comes with the adapters of the data servers.
        if (submitDataBtn != null) submitDataBtn.Interactable = false;
    }

    private void SaveReport()
    {
        if (isPracticeToggle!.IsOn)
        {
            TipsWinManager.Tell(L("当前为练习模式，没有报告可供下载。"));
            return;
        }
        ShowBtns(false);
        var pictured = CtrllerManager.instance == null || CtrllerManager.instance.Device.PicturesReports;
        report!.DownloadSrcReport(pictured ? scrollRect : null, () => ShowBtns(true), _ => ShowBtns(true));
    }
}
