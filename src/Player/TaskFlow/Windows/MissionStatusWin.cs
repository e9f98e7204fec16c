using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>Says what a task flow is about and starts it; opens again when all is done, with the result. Closing it starts nothing.</summary>
public sealed class MissionStatusWin : QVStaticWindow
{
    [Part("TitleBar/Text")] public Label title = null!;
    [Part("TitleBar/Mode")] public Chip mode = null!;
    [Part("Desc/Image")] public Image image = null!;
    [Part("Desc/Text")] public Label about = null!;
    [Part("Practice")] public Toggle practiceToggle = null!;
    [Part("Exam")] public Toggle examToggle = null!;
    [Part] public Button startBtn = null!, reportBtn = null!;
    [Part] public SimpleInfoViewer result = null!;
    [Part] public SceneObject language = null!;

    private TaskFlowSrc? taskFlowSrc;
    private (bool IsPractice, bool IsLocked) shownMode;

    public void InitializeMissionStatusUI(TaskFlowSrc mission)
    {
        taskFlowSrc = mission;
        title.Text = Wording.Of(mission.nameOfMission);
        (image.Texture, image.Owner.Active) = (mission.missionImage, mission.missionImage is not null);
        about.Text = Wording.Of(mission.missionDescription);
        result.Show(mission);
        practiceToggle.onValueChanged.ClearAdded();
        practiceToggle.onValueChanged.Add(Choose);
        ShowMode();
        UpdateDymStatusUI();
    }

    public override void OpenWindow(bool immediately)
    {
        base.OpenWindow(false);
        OcuviaStepView.FitGeneratedWindow(Owner.Get<Rect>());
        UpdateDymStatusUI();
    }

    /// <summary>Begins the mission, or only goes back to it.</summary>
    public void StartOrContinue()
    {
        CloseWindow(false);
        if (taskFlowSrc == null) return;
        // Better before the test than after it.
        if (taskFlowSrc is { Started: false, IsPractice: false } && taskFlowSrc.myTaskStepViewer is var viewer && viewer != null && viewer.myReportWin.WhyNotHandedIn is { Length: > 0 } why) TipsWinManager.TellWhole(why);
        taskFlowSrc.InitializeFirstTask();
    }

    public void OpenReport() => taskFlowSrc!.myTaskStepViewer!.OpenReport();

    public void UpdateDymStatusUI()
    {
        if (taskFlowSrc == null) return;
        startBtn.Label!.Text = Wording.Of(taskFlowSrc.Started ? "继续任务" : "开始任务");
        // When all is done, the report is what comes next.
        (startBtn.Look, reportBtn.Look) = taskFlowSrc.FinishedAll ? (ButtonLook.Plain, ButtonLook.Primary) : (ButtonLook.Primary, ButtonLook.Plain);
    }

    private void Choose(bool practice)
    {
        taskFlowSrc!.SetCurModeOfMission(practice ? ModeOfMission.Practise : ModeOfMission.Examine);
        ShowMode();
    }

    /// <summary>The scene may change the mode, too, and begin.</summary>
    protected override void OnUpdate()
    {
        if (taskFlowSrc != null && (taskFlowSrc.IsPractice, taskFlowSrc.Started) != shownMode) ShowMode();
    }

    /// <summary>Says what the run counts as. From its start on the learner cannot change that: a look at practice would cost him his test.</summary>
    private void ShowMode()
    {
        var (practice, locked) = shownMode = (taskFlowSrc!.IsPractice, taskFlowSrc.Started);
        mode.Owner.GetBelow<Label>(inactiveToo: true)!.Text = Wording.Of(practice ? "练习模式" : "测试模式");
        mode.Look = practice ? ChipLook.Accent : ChipLook.Warn;
        foreach (var toggle in (Toggle[])[practiceToggle, examToggle])
        {
            toggle.SetIsOnWithoutNotify(practice == (toggle == practiceToggle));
            toggle.Interactable = !locked;
            toggle.Owner.GetOrAdd<Tooltip>().Text = locked ? Wording.Of(CommonStepsViewer.HowModesWork) : "";
        }
    }
}
