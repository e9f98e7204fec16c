/*
 * Builds the page of groups and steps and keeps its rows in line with the mission.
 * InitializeStepsInfo creates the rows and hangs two callbacks on each step: one refreshes the
 * step's own row, the other, at its finish, refreshes the whole page, scrolls to the open step and
 * rewrites a visible report. The buttons for hint, automatic execution and undoing act after the
 * learner has confirmed a question. The two lists of rows are the shared state that status, names
 * and translation work through.
 */
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

// The page of groups and steps.
public sealed partial class CommonStepsViewer
{
    [Part("StepsPage/Content")] public SceneObject stepGroupItemParent = null!;

    /// <summary>
    /// Emptied and refilled together with groupRows, in the order of the mission.
    /// </summary>
    private readonly List<MissionStepRow> rows = [];
    /// <summary>
    /// Count is null if the row's template has no Title/Count; the group then shows no figure.
    /// </summary>
    private readonly List<(CommonStepGroup Group, SceneObject Row, Label Name, Label? Count)> groupRows = [];

    /// <summary>Offers hints and automatic steps as the mode allows.</summary>
    public void UpdateStepsUI()
    {
        foreach (var row in rows) row.ShowScore(Mission() is { CanShowReport: true });
        UpdateStepsStatus();
    }

    public void UpdateStepsStatus()
    {
        foreach (var row in rows) ShowStatus(row);
        // With two of five steps finished this reads "2 / 5".
        foreach (var (group, _, _, count) in groupRows)
            if (count != null) count.Text = $"{group.steps.Count(step => step.IsFinished)} / {group.StepsCount}";
    }

    private void ShowStatus(MissionStepRow row) => row.ShowStatus(JudgeCanUndoStep(row.Step), Mission() is { IsExamine: true });

    private void ShowFinishedStep()
    {
        UpdateStepsUI();
        StartRoutine(RevealOpenStep());
        // A hidden report can wait, since ShowReport writes it afresh.
        if (ShowsReport) UpdateReportUI();
    }

    /// <summary>Scrolls to the step whose turn it is, once the page has been laid out.</summary>
    private IEnumerator<IWait?> RevealOpenStep()
    {
        yield return null;
        yield return Wait.EndOfFrame;
        // The open row is looked for after the waiting, so a step that finished meanwhile is not
        // the goal. With no open row the list stays where it is.
        if (rows.Find(row => row.IsOpen) is { } open && stepGroupItemParent.GetAbove<ScrollView>() is { } list) list.Center(open.Place);
    }

    public bool JudgeCanUndoStep(CommonStepBase step) => MyCommonMissionSrc != null && MyCommonMissionSrc.MayUndo(step);

    private void InitializeStepsInfo(CommonMissionSrc mission)
    {
        // Copied first, because destroying children changes the collection that is being walked.
        foreach (var child in stepGroupItemParent.Children.ToArray()) child.Destroy();
        rows.Clear();
        groupRows.Clear();
        for (var j = 0; j < mission.StepGroupList.Count; j++)
        {
            var group = mission.StepGroupList[j];
            var item = Store.Create("MissionGroupRow", stepGroupItemParent)!;
            item.Name = "Group" + j;
            var name = item.Find("Title/Name")!.Get<Label>()!;
            name.Text = CommonLang.Text(group, "groupName", group.groupName);
            groupRows.Add((group, item, name, item.Find("Title/Count")?.Get<Label>()));
            // The steps become children of the group's row beside its title; folding relies on the
            // title being child 0.
            for (var i = 0; i < group.StepsCount; i++) AddStep(group.steps[i], i, item);
            var fold = item.Find("Title/FoldBtn")!;
            fold.Get<Button>()!.Interactable = group.StepsCount > 0;
            // item and fold are declared inside the loop, so each handler folds its own group.
            fold.Get<Button>()!.onClick.Add(() => FoldUnfoldGroupContent(item, fold.GetBelow<Icon>()!));
        }
        // Needs the finished lists: it writes scores, states and counts for what was added above.
        UpdateStepsUI();
        Log.Info("任务说明及状态窗口初始化完成", this);
    }

    private void AddStep(CommonStepBase step, int place, SceneObject group)
    {
        var item = Store.Create("MissionStepRow", group)!;
        item.Name = "Step" + place;
        var row = new MissionStepRow(step, item, place + 1, L);
        rows.Add(row);
        // Assigned and not added, so listing the steps again replaces the callback to a destroyed
        // row.
        step.uiEventActiving = () =>
        {
            // A step that was taken back may have given its points back.
            row.ShowScore(Mission() is { CanShowReport: true });
            ShowStatus(row);
        };
        step.uiActionFinishingEvent = ShowFinishedStep;
        row.Tips.onClick.Add(() => AskForHint(step));
        row.Auto.onClick.Add(() => Ask("自动执行将会扣除本步骤分数，确定吗？", () =>
        {
            CloseWindow(false);
            step.AutoExecuteStep();
        }));
        // Undo is null where the row offers no such button.
        if (row.Undo != null) row.Undo.onClick.Add(() => Ask("你确定撤销已经做出的操作吗？", () =>
        {
            step.Undo();
            CloseWindow(false);
        }));
    }

    private void AskForHint(CommonStepBase step)
    {
        // Refused before the question is put, so an exam neither shows a hint nor has its mode
        // changed here.
        if (Mission() is { IsExamine: true })
        {
            TipsWinManager.Tell(L("测试模式下不显示提示"));
            return;
        }
        Ask(Scoring.HintQuestion, () =>
        {
            CloseWindow(false);
            step.ShowStepTips();
            // Who has had a hint can no longer turn this into an exam.
            if (Mission() is { MayChooseMode: true }) LockExaminePracticeMode(false);
        });
    }

    private void Ask(string question, Action confirmed)
    {
        // Without a message window the question is not put and confirmed does not run, so nothing
        // happens unasked.
        if (MsgWinManager.Instance != null) MsgWinManager.Instance.ShowMsg(L(question), L("确定"), confirmed, cancelStr: L("取消"), destroys: true);
    }

    private static void FoldUnfoldGroupContent(SceneObject item, Icon icon)
    {
        // The first step's row decides for the whole group. With a title and three visible rows,
        // open becomes false, children 1 to 3 are hidden and the icon changes to "unfold". A group
        // with a title alone also gets "unfold".
        var open = item.ChildCount > 1 && !item.Child(1).Active;
        for (var i = 1; i < item.ChildCount; i++) item.Child(i).Active = open;
        icon.Glyph = open ? "fold" : "unfold";
    }

    private void RefreshStepNames()
    {
        // Rows are renamed in place, so their state and folding survive a change of language.
        foreach (var row in rows) row.ShowName();
        foreach (var (group, _, name, _) in groupRows) name.Text = CommonLang.Text(group, "groupName", group.groupName);
    }

    /// <summary>What authors wrote, which the window's own phrases must leave alone.</summary>
    private HashSet<Label> AuthoredLabels() =>
        [.. rows.Select(row => row.Name), .. groupRows.Select(row => row.Name), missionNameTitleText, descText, .. ReportLabels()];
}
