using Engine.Scenes;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>Opens one station of the laboratory of task flows alone, before the learner's eyes, as a mission of its own.</summary>
public abstract class TaskStationTest : StationTest
{
    /// <param name="change">Sets the mission up before it wakes.</param>
    protected TaskFlowSrc OpenTask(string name, Action<TaskFlowSrc>? change = null)
    {
        TaskFlowSrc mission = null!;
        Open("task-stations[gtf]", name, root =>
        {
            mission = root.Add<TaskFlowSrc>(made => change?.Invoke(made));
            Station.Parent = new SceneObject("TaskGroupContent", root);
            Station.Parent.Add<QVTaskGroup>();
        });
        mission.InitializeFirstTask();
        // The step has taken the view to the station, and the learner has seen that.
        Seconds(0.8);
        return mission;
    }

    /// <summary>What each step has brought in; for one that is not done, what it has lost so far.</summary>
    protected static string Points(TaskFlowSrc mission) => string.Join(' ',
        from task in mission.taskList from step in task.steps select step.IsFinished ? $"{MathF.Round(step.ScoreOfStep, 1)}" : $"-{step.minusScoreOfStep}");
}
