/*
 * Runs the window of a resource that tracks operated objects instead of steps.
 * LoadUIOfGeneralSrcInfo has to be called first, since it sets srcInfo and progress, on which
 * nearly everything else relies. StartOrContinueMission starts the clock once and unlocks the
 * pages; OnUpdate then keeps the figures running and rewrites an open report from time to time.
 * Tracked objects report back through a callback that marks their row. A resource without such
 * objects keeps its first page and the running time.
 */
using System.Globalization;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Missions;

/// <summary>
/// The window of a resource without steps: what there is to learn, what was operated so far, and the report. Before the
/// start only the first page can be read; closing the window starts the clock too.
/// </summary>
public sealed class GeneralSrcInfoViewer : PagedWindow, IReportContentScrollViewer
{
    [Part("Bar/Name")] public Label missionNameTitleText = null!;
    [Part("Status/Marks")] public ScaleMarks progressSlider = null!;
    [Part("Progress/Done")] public Label progressText = null!;
    [Part("Progress/All")] public Label progressTotalText = null!;
    [Part("Time/Value")] public Label timeText = null!;
    [Part("Targets")] public Rows targetInfoUIParent = null!;
    [Part] public Button startBtn = null!, exitBtn = null!;
    [Part("ObjectsPage/Content")] public SceneObject trackedObjectItemParent = null!;
    [Part("ReportScrollView")] public ScrollView scrollRect = null!;
    [Part] public ReportSheet sheet = null!;
    [Part] public ReportActions actions = null!;
    [Part] public SceneObject language = null!;

    /// <summary>
    /// Null until loading. OnUpdate tests for that; the methods that open the steps or the report,
    /// start the mission or write figures take it for granted.
    /// </summary>
    private GeneralSrcInfo srcInfo = null!;
    private MissionProgress? progress;
    /// <summary>
    /// The clock at the last writing of the report. OnUpdate waits until more than 1 has passed:
    /// written at 10.0, it is left alone at 10.8 and rewritten at 11.1.
    /// </summary>
    private double writtenAt;

    public GeneralSrcInfo MySrcInfo => srcInfo;

    protected override void OnUpdate()
    {
        // An unseen window does no work; its figures catch up in the first update after it is seen
        // again.
        if (srcInfo == null || !IsSeen) return;
        OcuviaStepView.KeepInView(Owner.Get<Rect>()!);
        UpdateMissionStatusUI();
        // It tells of operations that go on beside it.
        if (isOpen && mainViewsTran[ReportPage].Active && Time.Now - writtenAt > 1) UpdateReportUI();
    }

    public void LoadUIOfGeneralSrcInfo(GeneralSrcInfo source, bool canSubmitReport)
    {
        srcInfo = source;
        // Made anew at each loading, so no figures remembered for an earlier resource carry over.
        progress = new(progressSlider, progressText, timeText);
        missionNameTitleText.Text = source.nameOfSource;
        progressTotalText.Text = $" / {source.TrackedObjectsCount}";
        targetInfoUIParent.Show(source.targetInfos, (SceneObject row, ImgTxtUnit target) => ShowTarget(row, target));
        OpenWindow();
        if (CommonMissionSrc.CloseSceneLinks(source.Owner)) TipsWinManager.Tell("本资源有步骤任务，已自动屏蔽跳转类的资源超链接。");
        if (source.TrackedObjectsCount > 0)
        {
            ListObjects();
            // There is no practice mode here, so that question is answered with a constant false.
            // Completion is asked anew each time, as it changes.
            actions.Offer(scrollRect, canSubmitReport, Wording.Of, static () => false, () => source.FinishedAll, UpdateReportUI);
        }
        else
        {
            // With nothing to track there is no progress: the marks go, and so does the block two
            // levels above the label.
            progressSlider.Owner.Active = progressText.Owner.Parent!.Parent!.Active = false;
            DestroyViewer(1);
            DestroyViewer(2);
        }
        ShowViewer(0);
        TipsWinManager.KeepClearOf(panel);
    }

    public void OpenWindow() => OpenWindow(false);

    public void OpenWindow(int page)
    {
        OpenWindow();
        ShowViewer(page);
    }

    public void OpenMissionWindow() => OpenWindow(0);

    /// <summary>
    /// Before the start this falls back to the first page, as OpenReportWindow does.
    /// </summary>
    public void OpenStepsWindow() => OpenWindow(srcInfo.Started ? 1 : 0);

    public void OpenReportWindow() => OpenWindow(srcInfo.Started ? 2 : 0);

    public override void ShowViewer(int page)
    {
        base.ShowViewer(page);
        // Written at once on showing the page, without waiting for the interval in OnUpdate.
        if (page == ReportPage) UpdateReportUI();
    }

    /// <summary>Closes the window; the first time that starts the clock.</summary>
    public void StartOrContinueMission()
    {
        CloseWindow(false);
        // A second call has closed the window and is done; the clock is not started again.
        if (srcInfo.Started) return;
        srcInfo.StartMission();
        startBtn.Label!.Text = Wording.Of("继续");
        UnlockPages();
    }

    /// <summary>Leaves the resource.</summary>
    public void Exit() => GeneralSourceViewAPI.Instance.ExitCurFocusQVSrcCell();

    /// <summary>Everything was operated: the report opens.</summary>
    public void UpdateFinishingMission()
    {
        TipsWinManager.Tell("完成使命。", TipsKind.Success);
        // Goes through ShowViewer, so the report is written with the last operation in it.
        OpenWindow(2);
    }

    public void UpdateMissionStatusUI()
    {
        // Without tracked objects the progress display was hidden at loading, and just the time
        // runs on.
        if (srcInfo.TrackedObjectsCount > 0) progress!.ShowObjects(srcInfo);
        progress!.ShowTime(srcInfo.PastTime);
    }

    /// <summary>
    /// Lists the operations in order, then the finished objects that lost points, then the totals.
    /// The margin of 0.05 keeps rounding out of the losses: with 5 points to be had, 4.96 is not
    /// listed and 4.9 is. Those lines take their key from the number of lines so far, which keeps
    /// the keys apart.
    /// </summary>
    public void UpdateReportUI()
    {
        // Tested before anything else, so a frozen report keeps its text.
        if (sheet.IsFrozen) return;
        // Called before the operations are read, so that what it changes is already in this
        // writing.
        srcInfo.UpdatePreSimpleOpStep();
        writtenAt = Time.Now;
        sheet.Begin(Wording.Of("【学习报告】") + Wording.Of(srcInfo.nameOfSource), "");
        var (begin, end) = (Wording.Of("【"), Wording.Of("】"));
        for (var i = 0; i < srcInfo.srcSimpleOpSteps.Count; i++)
        {
            var step = srcInfo.srcSimpleOpSteps[i];
            // An operation from 09:05:00 to 09:05:12 begins with 【09:05:00-09:05:12】, followed by
            // its title in brackets and its description. A missing title or description leaves its
            // place empty.
            sheet.WriteLine("Op" + i, $"{begin}{step.startTime:HH:mm:ss}-{step.endTime:HH:mm:ss}{end}{begin}{Wording.Of(step.title ?? "")}{end}{Wording.Of(step.opDesc ?? "")}");
        }
        // Nothing was said when the points were lost, and the operations alone do not tell what for.
        foreach (var tracked in srcInfo.coreTrackedObjects)
            if (tracked.IsFinished && tracked.scoreOfStep < tracked.fullScoreOfStep - 0.05f)
                sheet.WriteLine("Lost" + sheet.Lines.Count, $"{begin}{Wording.Of(tracked.stepName)}{end}{Wording.Of($"【{tracked.GetScore.ToString("F1", CultureInfo.InvariantCulture)}({tracked.Points.Grade})】")}{Wording.Of(tracked.objOpStep.scoringModel)}", poor: true);
        // While objects are still open the time is the running one; after the last of them it is
        // the total used.
        sheet.End(srcInfo.HaveFinishedStepsCount, srcInfo.TrackedObjectsCount, srcInfo.Score, Wording.Of("用时：") + $" {GeneralUtility.ParseDurationToHMS(srcInfo.FinishedAll ? srcInfo.TotalUsedTime : srcInfo.PastTime)}    " + Wording.Of("完成度："), Wording.Of("得分："));
    }

    public ScrollView? GetReportScrollRect() => scrollRect;

    public bool HaveExtServerLoginDone() => false;

    private static void ShowTarget(SceneObject row, ImgTxtUnit target)
    {
        var (picture, text) = (row.Find("Image")!, row.Find("Text")!);
        // The picture is shown if there is an image or an address; with neither, the row keeps its
        // text alone.
        picture.Active = target.image is not null || target.imgUrl.Length > 0;
        // An image that comes with the target goes before the address, which is not even set then.
        if (target.image is not null) (picture.Get<Image>()!.Texture, picture.Get<Image>()!.Enabled) = (target.image, true);
        else picture.Get<AddressedImage>()!.Address = target.imgUrl;
        (text.Active, text.Get<Label>()!.Text) = (target.text.Length > 0, target.text);
    }

    private void ListObjects()
    {
        // Copied first, because destroying children changes the collection that is being walked.
        foreach (var child in trackedObjectItemParent.Children.ToArray()) child.Destroy();
        for (var i = 0; i < srcInfo.TrackedObjectsCount; i++)
        {
            // Declared inside the loop, so the callback below holds on to its own object and row.
            var (tracked, row) = (srcInfo.coreTrackedObjects[i], Store.Create("GeneralTrackedRow", trackedObjectItemParent)!);
            row.Name = "TrackedOp" + i;
            row.Find("OperatingName/Text")!.Get<Label>()!.Text = tracked.stepName;
            var (mark, time) = (row.Find("Icon")!.Get<Image>()!, row.Find("StatusPanels/DurationPanel/Text")!.Get<Label>()!);
            // Shows the expected time at first; the callback replaces it with the time really
            // used.
            time.Text = GeneralUtility.ParseDurationToHMS(tracked.expectTime);
            tracked.uiActionFinishingEvent = () =>
            {
                // The state is read when the callback runs, so a call for an object that is not
                // finished turns the mark white again.
                mark.Color = tracked.IsFinished ? new(0, 1, 0) : Color.White;
                time.Text = GeneralUtility.ParseDurationToHMS(tracked.objOpStep.timeUsed);
            };
        }
        Log.Info("任务说明及状态窗口初始化完成", this);
    }
}
