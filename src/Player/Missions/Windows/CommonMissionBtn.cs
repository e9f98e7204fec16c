/*
 * Shows a mission's progress and time on a button and opens the mission's window. Show must be
 * called first: it binds the mission and builds the progress display, and until then OnUpdate and
 * OpenMission do nothing. After that OnUpdate refreshes the display and hides the button while the
 * window is open.
 */
using Engine.Interface;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>The closed mission: shows how far it has come, and opens its window on a click.</summary>
public sealed class CommonMissionBtn : Component, ILangView
{
    [Part] public ScaleMarks marks = null!;
    [Part("Done")] public Label finishedText = null!;
    [Part("All")] public Label totalText = null!;
    [Part("Time")] public Label timeText = null!;

    private MissionProgress? progress;
    private CommonMissionSrc? mission;

    public void Show(CommonMissionSrc mission)
    {
        this.mission = mission;
        mission.RegisterLangView(this);
        // Comes after mission is set, because the language is applied with it.
        RefreshLanguage();
        progress = new(marks, finishedText, timeText);
        totalText.Text = $" / {mission.StepsCount}";
        // Without steps the marks and the parent of finishedText are hidden, while the time keeps
        // being updated.
        marks.Owner.Active = finishedText.Owner.Parent!.Active = mission.HaveSteps();
    }

    public void OpenMission()
    {
        if (mission != null && mission.myCommonStepViewer != null) mission.myCommonStepViewer.OpenWindow();
    }

    public void RefreshLanguage() => CommonUiLang.ApplyChrome(this, mission);

    protected override void OnUpdate()
    {
        if (mission == null || progress is null) return;
        // It would shine through the window, which lies above it.
        var open = mission.myCommonStepViewer != null && mission.myCommonStepViewer.isOpen;
        var group = Owner.GetOrAdd<Group>();
        (group.Alpha, group.BlocksPointers) = (open ? 0 : 1, !open);
        if (mission.HaveSteps()) progress.ShowSteps(mission);
        progress.ShowTime(mission.PastTime);
    }
}
