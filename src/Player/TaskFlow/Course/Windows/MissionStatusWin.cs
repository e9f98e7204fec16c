using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.TaskFlow.Course;

/// <summary>Says what an older task flow is about and how far it has come. The clock runs from the moment in which the mission is there.</summary>
[Namesake]
public sealed class MissionStatusWin : QVStaticWindow
{
    [Part("TitleBar/Text")] public Label title = null!;
    [Part("Desc/Image")] public Image image = null!;
    [Part("Result/MissionDesc/Text")] public Label about = null!;
    [Part("Result/Progress/Slider")] public ScaleMarks slider = null!;
    [Part("Result/Progress/Handle")] public Rect handle = null!;
    [Part("Result/Progress/Handle/Text")] public Label handleText = null!;
    [Part("Result/MissionResult/Text")] public Label score = null!;
    [Part("Result/StartBtn")] public Button startBtn = null!;

    private TaskFlowSrc? taskFlowSrc;

    public void InitializeMissionStatusUI(TaskFlowSrc mission)
    {
        taskFlowSrc = mission;
        title.Text = mission.nameOfMission;
        (image.Texture, image.Owner.Active) = (mission.missionImage, mission.missionImage is not null);
        about.Text = mission.missionDescription;
        mission.Run.Begin();
        UpdateDymStatusUI();
        CloseWindow(false);
    }

    public override void OpenWindow(bool immediately)
    {
        base.OpenWindow(false);
        UpdateDymStatusUI();
        startBtn.Label!.Text = Wording.Of("继续任务");
    }

    /// <summary>The count is that of the task being worked on, which lags behind: 2/3 after the last of three.</summary>
    public void UpdateDymStatusUI()
    {
        if (taskFlowSrc == null) return;
        slider.Value = taskFlowSrc.ProgressValue;
        // It stays above the scale.
        var along = Math.Clamp(slider.Value, 0.09f, 0.91f);
        (handle.AnchorMin, handle.AnchorMax) = (handle.AnchorMin with { X = along }, handle.AnchorMax with { X = along });
        handleText.Text = $"{taskFlowSrc.CurTaskNum}/{taskFlowSrc.totalTaskCount}";
        score.Text = Culture.Text(Culture.Round(taskFlowSrc.Score));
    }

    public void Continue() => CloseWindow(false);
}
