/*
 * Runs the mission window from loading to finish. LoadUIOfCommonMissionSrc comes first: it binds
 * the mission, sets up the figures and the mode, lists the steps and shows the first page.
 * StartOrContinueMission then starts the mission once, settles practice or exam for good and
 * unlocks the other pages. While the window is seen, OnUpdate copies progress, score and time from
 * the mission, which holds the true state; the controls merely mirror it. MyCommonMissionSrc is
 * what steps, report and language all work from.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>
/// The mission window: what the mission is about, its steps with their state, and the report. Before the start only the
/// first page can be read; closing the window starts the mission too.
/// </summary>
public sealed partial class CommonStepsViewer : PagedWindow, ILangView, IReportContentScrollViewer
{
    // The mission's page, and the figures above all pages.
    [Part("Bar/Name")] public Label missionNameTitleText = null!;
    [Part("Bar/Mode/Label")] public Label modeText = null!;
    [Part("Description")] public Label descText = null!;
    [Part("Picture")] public Image descImage = null!;
    [Part("Progress/Done")] public Label progressText = null!;
    [Part("Progress/All")] public Label progressTotalText = null!;
    [Part("Score/Value")] public Label realtimeScoreText = null!;
    [Part("Time/Value")] public Label timeText = null!;
    [Part("Marks")] public ScaleMarks progressSlider = null!;
    [Part("Status")] public Group statusCanvasGroup = null!;
    [Part("Practice")] public Toggle isPracticeToggle = null!;
    [Part("Exam")] public Toggle isExamToggle = null!;
    [Part("Lock/Switch")] public Toggle lockViewToggle = null!;
    [Part] public SceneObject lockNote = null!;
    [Part("Language/Switch")] public Toggle languageToggle = null!;
    [Part("StartBtn")] public Button missionStartBtn = null!;

    /// <summary>
    /// Made at the first update and then kept; it is tied to the labels, while the mission is
    /// passed in at each call.
    /// </summary>
    private MissionProgress? progress;
    /// <summary>
    /// Begins at -1 so that a score of 0 counts as a change and is written the first time.
    /// </summary>
    private float shownScore = -1;
    /// <summary>
    /// Kept from loading until the start, when TellIfNobodyTakesIt asks whether the result can be
    /// handed in.
    /// </summary>
    private bool canSubmit;

    public CommonMissionSrc? MyCommonMissionSrc { get; private set; }
    public bool haveStep { get; private set; }

    /// <summary>
    /// Puts the mission through != once and returns a plain null if that fails. Callers can then
    /// use property patterns, which test the bare reference and would not heed an overloaded
    /// operator.
    /// </summary>
    private CommonMissionSrc? Mission() => MyCommonMissionSrc != null ? MyCommonMissionSrc : null;

    protected override void OnEnable()
    {
        // When the window is enabled before a mission is loaded there is nothing to register with;
        // loading does it then.
        if (MyCommonMissionSrc == null) return;
        MyCommonMissionSrc.RegisterLangView(this);
        RefreshLanguage();
    }

    protected override void OnDisable()
    {
        if (MyCommonMissionSrc != null) MyCommonMissionSrc.UnregisterLangView(this);
    }

    protected override void OnUpdate()
    {
        if (!IsSeen) return;
        OcuviaStepView.KeepInView(Owner.Get<Rect>()!);
        UpdateMissionStatusUI();
    }

    public void LoadUIOfCommonMissionSrc(CommonMissionSrc mission, bool canSubmitReport)
    {
        (MyCommonMissionSrc, canSubmit) = (mission, canSubmitReport);
        mission.RegisterLangView(this);
        SetupLanguageToggle();
        // Set before the figures are initialised, because they branch on it.
        haveStep = mission.HaveSteps();
        // No rows exist yet at the first loading, so the status update in here finds nothing;
        // InitializeStepsInfo repeats it.
        OpenWindow();
        // Goes before the steps are listed, since it sets the mode that their rows read.
        InitializeMissionStatusUI(mission);
        if (haveStep)
        {
            InitializeStepsInfo(mission);
            // Mode and completion are passed as functions because both change after loading.
            actions.Offer(scrollRect, canSubmitReport, L, () => isPracticeToggle.IsOn, () => mission.FinishedAll, UpdateReportUI);
            DisableSceneTypeSourceActor(mission);
        }
        else
        {
            // Without steps, neither the steps page nor the report has anything to show.
            DestroyViewer(1);
            DestroyViewer(2);
        }
        ShowViewer(0);
        TipsWinManager.KeepClearOf(panel);
        // Comes last, because it translates the labels and tooltips that exist at that moment,
        // those of the new rows included.
        ApplyViewerChrome();
    }

    public void OpenWindow()
    {
        // The bool picks the overload with a flag; an int would lead back here through the one
        // with a page.
        OpenWindow(false);
        UpdateStepsStatus();
        StartRoutine(RevealOpenStep());
        // A window that reopens on its report shows the present state and not that of the last
        // visit.
        if (ShowsReport) ShowReport();
    }

    public void OpenWindow(int page)
    {
        OpenWindow();
        ShowViewer(page);
    }

    public void OpenMissionWindow() => OpenWindow();

    public void OpenStepsWindow()
    {
        OpenWindow();
        // Before the start the request merely opens the window, as the steps may not be read yet.
        if (Mission() is { Started: true }) ShowViewer(1);
    }

    public override void ShowViewer(int page)
    {
        base.ShowViewer(page);
        // Each page is brought up to date as it is shown; page numbers other than 0 and 1 are
        // treated as the report.
        if (page == 0) UpdateMissionStatusUI();
        else if (page == 1)
        {
            UpdateStepsUI();
            StartRoutine(RevealOpenStep());
        }
        else ShowReport();
    }

    /// <summary>Closes the window; the first time that begins the mission.</summary>
    public void StartOrContinueMission()
    {
        CloseWindow(false);
        // Closing has already happened, so a mission that is running, or none at all, needs
        // nothing further.
        if (Mission() is not { Started: false } mission) return;
        missionStartBtn.Label!.Text = L("继续");
        mission.StartMission();
        TellIfNobodyTakesIt(mission);
        // Passes the mode in force at the start, which from here on can no longer be switched in
        // this window.
        LockExaminePracticeMode(mission.IsExamine);
        UnlockPages();
    }

    /// <summary>Nobody should work a whole test before he learns that.</summary>
    private void TellIfNobodyTakesIt(CommonMissionSrc mission)
    {
        // Practice is not meant to be handed in, so a warning makes sense just for an exam with
        // steps whose report actions are on offer.
        if (!haveStep || !mission.IsExamine || !actions.Owner.Active) return;
        var why = ReportActions.Hindrance(canSubmit);
        // A national platform may take it all the same. Who works for his school has only forgotten to sign in.
        var isForSchool = why == ReportActions.NotSignedIn && !Installation.Current.Receiver.Usual.Server.IsNational();
        // && binds before ||. Not signed in on a server that is not national: told, whatever the
        // buttons show. In the other cases it is told if both submit buttons are hidden; one
        // visible button keeps it silent.
        if (isForSchool || !actions.submitToSmartBtn.Owner.Active && !actions.submitToILabxBtn.Owner.Active) TipsWinManager.TellWhole(L(why));
    }

    public void LockExaminePracticeMode(bool isExamine)
    {
        // Needs a loaded mission. The mode is settled first, so that the rows refreshed below read
        // the final one.
        MyCommonMissionSrc!.SettleMode(isExamine);
        SetModeInteractable(false);
        UpdateStepsUI();
        SetPracticeModeUI(!isExamine);
    }

    /// <summary>Tells whoever shows the resource, so that practice is not handed in.</summary>
    public void SetPracticeModeUI(bool isPractice)
    {
        Log.Info("SetPracticeModeUI", this);
        var above = Owner.Parent;
        if (above == null) return;
        // Looks below the window's parent first, inactive objects included, and then further up.
        var viewer = above.GetBelow<IUpdateAfterSwitchingPracticeMode>(inactiveToo: true) is { } near ? near : above.GetAbove<IUpdateAfterSwitchingPracticeMode>();
        if (!viewer.IsAlive()) return;
        Log.Info($"iUpdateAfterSwitchingPracticeMode:{isPractice}", this);
        viewer.UpdateAfterSwitchingPracticeMode(isPractice);
    }

    /// <summary>For a mission in which the learner has to look round: nobody locks his view, nor is he advised to.</summary>
    public void KeepViewFree()
    {
        // The mission's flag is cleared as well as the switch hidden, for hiding alone would leave
        // a locked view locked.
        if (MyCommonMissionSrc != null) MyCommonMissionSrc.IsLockView = false;
        lockNote.Active = lockViewToggle.Owner.Parent!.Active = false;
    }

    /// <summary>The figures that run while the window is there; they are written only when they change.</summary>
    public void UpdateMissionStatusUI()
    {
        if (MyCommonMissionSrc == null) return;
        var mission = MyCommonMissionSrc;
        progress ??= new(progressSlider, progressText, timeText);
        if (haveStep)
        {
            progress.ShowSteps(mission);
            // The argument stores the score while it is being written, so the next frame finds no
            // difference and leaves the label alone.
            if (mission.Score != shownScore) realtimeScoreText.Text = CommonStepBase.OneDecimal(shownScore = mission.Score);
        }
        progress.ShowTime(mission.PastTime);
        // The flag can change without the switch, as in KeepViewFree. The switch follows without
        // notice, so its handler does not write back.
        if (lockViewToggle.IsOn != mission.IsLockView) lockViewToggle.SetIsOnWithoutNotify(mission.IsLockView);
    }

    private void InitializeMissionStatusUI(CommonMissionSrc mission)
    {
        missionNameTitleText.Text = MissionName();
        if (mission.missionImage is not null) descImage.Texture = mission.missionImage;
        descImage.Owner.Active = mission.missionImage is not null;
        descText.Text = MissionDescription();
        lockViewToggle.SetIsOnWithoutNotify(mission.IsLockView);
        lockViewToggle.onValueChanged.Add(locked => mission.IsLockView = locked);
        // Without steps the status is dimmed, the marks stand at full and the texts say that
        // nothing is counted. The return leaves the mode switches without a handler.
        if (!haveStep)
        {
            (statusCanvasGroup.Alpha, statusCanvasGroup.Interactable) = (0.5f, false);
            progressSlider.Value = 1;
            (progressText.Text, progressTotalText.Text, realtimeScoreText.Text) = (L("不计"), "", L("不计分"));
            return;
        }
        progressTotalText.Text = $" / {mission.StepsCount}";
        // Exam is the inverse of practice: a default of practice gives SetIsExamine(false), the
        // practice switch on and the exam switch off. ShowMode below reads this value.
        mission.SetIsExamine(!mission.defaultIsPracticeMode);
        isPracticeToggle.SetIsOnWithoutNotify(mission.defaultIsPracticeMode);
        isExamToggle.SetIsOnWithoutNotify(!mission.defaultIsPracticeMode);
        SetModeInteractable(mission.MayChooseMode);
        SetPracticeModeUI(mission.defaultIsPracticeMode);
        ShowMode();
        // A mission with a fixed mode gets no handler, so its switches cannot alter it.
        if (mission.lockMode) return;
        // One handler serves both modes: practice off means exam. The rows are refreshed too, as
        // what they show depends on the mode.
        isPracticeToggle.onValueChanged.Add(practice =>
        {
            TipsWinManager.TellWhole(L(HowModesWork));
            mission.SetIsExamine(!practice);
            SetPracticeModeUI(practice);
            ShowMode();
            UpdateStepsUI();
        });
    }

    /// <summary>Locked by the start, they say so.</summary>
    private void SetModeInteractable(bool open)
    {
        foreach (var mode in (Toggle[])[isPracticeToggle, isExamToggle])
        {
            mode.Interactable = open;
            // A mode that the mission itself fixes gets no such tooltip, since the explanation of
            // choosing would not apply.
            if (!open && Mission() is { lockMode: false }) mode.Owner.GetOrAdd<Tooltip>().Text = L(HowModesWork);
        }
    }

    private void ShowMode()
    {
        var exam = Mission() is { IsExamine: true };
        modeText.Text = L(exam ? "测试模式" : "练习模式");
        // The label may stand outside a chip; then the wording alone tells the mode.
        if (modeText.Owner.GetAbove<Chip>() is { } chip) chip.Look = exam ? ChipLook.Warn : ChipLook.Accent;
    }

    private void DisableSceneTypeSourceActor(CommonMissionSrc mission)
    {
        if (CommonMissionSrc.CloseSceneLinks(mission.Owner)) TipsWinManager.Tell(L("本资源有步骤任务，已自动屏蔽跳转类的资源超链接。"));
    }
}
