using Engine.Interface;

namespace Player.Missions;

/// <summary>How far a mission has come: a mark for each step, how many are done, and the time. Written only when something changes.</summary>
internal sealed class MissionProgress(ScaleMarks scale, Label finishedText, Label timeText)
{
    /// <summary>More marks than this cannot be told apart; groups are shown instead.</summary>
    private const int MostMarks = 60;

    private WidgetState[] marks = [];
    private int finished = -1, seconds = -1;

    public void ShowSteps(CommonMissionSrc mission)
    {
        var byGroup = mission.StepsCount > MostMarks;
        var count = byGroup ? mission.StepGroupList.Count : mission.StepsCount;
        if (marks.Length != count) marks = new WidgetState[count];
        for (var i = 0; i < count; i++)
        {
            marks[i] = byGroup
                ? StateOf(mission.StepGroupList[i].IsFinished, mission.StepGroupList[i].IsActie && mission.groupSortSeriously)
                : StateOf(mission.stepsList[i].IsFinished, mission.Started && mission.stepsList[i].IsActiveStep);
        }
        scale.SetSteps(marks);
        var done = mission.HaveFinishedStepsCount;
        if (done != finished) finishedText.Text = $"{finished = done}";
    }

    public void ShowTime(CommonMissionSrc mission)
    {
        var now = (int)MathF.Round(mission.PastTime);
        if (now != seconds) timeText.Text = $"{(seconds = now) / 60} : {seconds % 60:D2}";
    }

    private static WidgetState StateOf(bool finished, bool current) => finished ? WidgetState.Right : current ? WidgetState.Chosen : 0;
}
