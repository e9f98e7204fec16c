using Engine.Interface;
using Engine.Scenes;

namespace Player.TaskFlow;

/// <summary>How a run goes: a mark for each step, how many are done, the points and the time. Written only when something changes.</summary>
public sealed class SimpleInfoViewer : FlowFigures
{
    /// <summary>More marks than this cannot be told apart; tasks are shown instead.</summary>
    private const int MostMarks = 60;

    [Part] public ScaleMarks marks = null!;
    [Part("Progress/Done")] public Label doneText = null!;
    [Part("Progress/All")] public Label allText = null!;

    private TaskFlowSrc? mission;
    private WidgetState[] states = [];
    private (int Done, QVStep? Current) shownSteps = (-1, null);

    public void Show(TaskFlowSrc mission)
    {
        this.mission = mission;
        shownSteps = (-1, null);
        allText.Text = $" / {mission.StepsCount}";
        OnUpdate();
    }

    protected override void OnUpdate()
    {
        if (mission == null) return;
        var steps = (mission.HaveFinishedStepsCount, mission.CurStep());
        if (steps != shownSteps)
        {
            shownSteps = steps;
            doneText.Text = $"{mission.HaveFinishedStepsCount}";
            ShowMarks(mission);
        }
        Write(mission);
    }

    private void ShowMarks(TaskFlowSrc mission)
    {
        var byTask = mission.StepsCount > MostMarks;
        var count = byTask ? mission.totalTaskCount : mission.StepsCount;
        if (states.Length != count) states = new WidgetState[count];
        var i = 0;
        foreach (var task in mission.taskList)
        {
            if (byTask) states[i++] = StateOf(Array.TrueForAll(task.steps, static step => step.IsFinished), mission.CurTask() == task);
            else
                foreach (var step in task.steps) states[i++] = StateOf(step.IsFinished, mission.CurStep() == step);
        }
        marks.SetSteps(states);
    }

    private static WidgetState StateOf(bool finished, bool current) => finished ? WidgetState.Right : current ? WidgetState.Chosen : 0;
}
