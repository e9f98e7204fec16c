using Engine.Interface;

namespace Player.Missions;

/// <summary>How far a run has come: a mark for each thing to do, how many are done, and the time. Written only when something changes.</summary>
internal sealed class MissionProgress(ScaleMarks scale, Label finishedText, Label timeText)
{
    /// <summary>More marks than this cannot be told apart; groups are shown instead.</summary>
    private const int MostMarks = 60;

    private WidgetState[] marks = [];
    private int finished = -1, shownSeconds = -1;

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
        Show(mission.HaveFinishedStepsCount);
    }

    public void ShowObjects(GeneralSrcInfo resource)
    {
        if (marks.Length != resource.TrackedObjectsCount) marks = new WidgetState[resource.TrackedObjectsCount];
        for (var i = 0; i < marks.Length; i++) marks[i] = StateOf(resource.coreTrackedObjects[i].IsFinished, false);
        Show(resource.HaveFinishedStepsCount);
    }

    public void ShowTime(float seconds)
    {
        var now = (int)MathF.Round(seconds);
        if (now != shownSeconds) timeText.Text = $"{(shownSeconds = now) / 60} : {now % 60:D2}";
    }

    private void Show(int done)
    {
        scale.SetSteps(marks);
        if (done != finished) finishedText.Text = $"{finished = done}";
    }

    private static WidgetState StateOf(bool finished, bool current) => finished ? WidgetState.Right : current ? WidgetState.Chosen : 0;
}
