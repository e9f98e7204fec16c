/*
 * Writes the learning report from the mission's groups, steps and data. UpdateReportUI fills the
 * sheet in a fixed order: Begin, the groups with their steps, the data, then End with the totals.
 * It runs when the report is shown, when a step finishes while it is visible, and after a change
 * of language. Once the sheet is frozen nothing more is written to it.
 */
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

// The learning report.
public sealed partial class CommonStepsViewer
{
    [Part("ReportScrollView")] public ScrollView scrollRect = null!;
    [Part] public ReportSheet sheet = null!;
    [Part] public ReportActions actions = null!;

    /// <summary>
    /// Set by the first writing and not reset; RefreshLanguage reads it.
    /// </summary>
    private bool reportBuilt;

    private bool ShowsReport => mainViewsTran.Length > 2 && mainViewsTran[2].Active;

    public ScrollView? GetReportScrollRect() => scrollRect;

    public bool HaveExtServerLoginDone() => false;

    /// <summary>Opens on the report, for whoever wants to hand it in before leaving.</summary>
    public void OpenReportWindow()
    {
        OpenWindow();
        // Before the start the window opens on whatever page it had.
        if (Mission() is { Started: true }) ShowViewer(2);
    }

    /// <summary>Everything is done: the report opens.</summary>
    public void UpdateFinishingMission(string text)
    {
        TipsWinManager.TellWhole(text);
        OpenWindow(2);
    }

    private void ShowReport()
    {
        UpdateReportUI();
        // The scroll position is reset here and not in UpdateReportUI, so a report that is
        // rewritten while someone reads it does not jump.
        scrollRect.VerticalPosition = 1;
    }

    public void UpdateReportUI()
    {
        if (Mission() is not { } mission || sheet.IsFrozen) return;
        reportBuilt = true;
        sheet.Begin(L("【学习报告】") + MissionName(), MissionDescription());
        for (var j = 0; j < mission.StepGroupList.Count; j++) WriteGroup(mission.StepGroupList[j], j);
        if (mission.commonDatumsList.Count > 0) sheet.BeginData();
        for (var k = 0; k < mission.commonDatumsList.Count; k++)
        {
            // Who is being examined must not read the right values before the end.
            sheet.WriteLine("data" + k, ReportLines.Shown(mission.commonDatumsList[k], right: !mission.IsExamine || mission.FinishedAll, L));
        }
        sheet.End(mission.HaveFinishedStepsCount, mission.StepsCount, mission.Score, L("完成度："), L("得分："));
    }

    private void WriteGroup(CommonStepGroup group, int place)
    {
        // Keys count from 0, what is read counts from 1: the second step of the first group has
        // the key step0_1 and reads 1.2.
        sheet.WriteHeading("task" + place, $"{L("【阶段")}{place + 1}{L("】")}{CommonLang.Text(group, "groupName", group.groupName)}");
        for (var i = 0; i < group.StepsCount; i++)
        {
            var step = group.steps[i];
            sheet.WriteLine($"step{place}_{i}",
                $"{L("【")}{place + 1}.{i + 1}{L("】")}{CommonLang.Text(step, "stepName", step.stepName)}{L("——")}{ReportLines.Judgement(step.srcOpStep)}",
                poor: step.percentScoreOfStepPercent < Run.PassedShare);
        }
    }

    /// <summary>
    /// Read anew for each translation, because the lines come into being as the sheet is written.
    /// </summary>
    private IEnumerable<Label> ReportLabels() => [sheet.titleText!, sheet.missionText!, sheet.accountText!, sheet.userNameText!, .. sheet.Lines];
}
