using Engine.Scenes;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>Small task flows, made as an author would lay them out: groups, tasks, steps, and a cube to click for each step.</summary>
public abstract class TaskFlowTest : StationTest
{
    /// <param name="layout">Groups parted by "/", tasks by "|": the points of a task, and the shares of its steps, as in "40: 0 0 50 | 0: 0".</param>
    protected static TaskFlowSrc Flow(string layout, Action<QVTask>? change = null)
    {
        // Switched off until all is there, as a loaded scene is.
        var root = new SceneObject("Flow") { Active = false };
        var content = new SceneObject("TaskGroupContent", root);
        foreach (var groupText in layout.Split('/'))
        {
            var group = new SceneObject("Group", content);
            group.Add<QVTaskGroup>(made => made.nameOfTaskGroup = "准备");
            foreach (var taskText in groupText.Split('|'))
            {
                var (points, steps) = (taskText.Split(':')[0], taskText.Split(':')[1].Split(' ', StringSplitOptions.RemoveEmptyEntries));
                var task = new SceneObject("Task", group);
                for (var i = 0; i < steps.Length; i++)
                {
                    var trigger = Cube(parent: root).Add<ClickableTrigger>();
                    new SceneObject($"Step{i + 1}", task).Add<QVOperableTriggerStep>(made =>
                        (made.fullScoreOfStep, made.tipsContent, made.myStepTrigger) = (float.Parse(steps[i]), "看清楚。", trigger));
                }
                task.Add<QVTask>(made =>
                {
                    (made.fullScoreOfTask, made.nameOfTask) = (float.Parse(points), "检查");
                    change?.Invoke(made);
                });
            }
        }
        var mission = root.Add<TaskFlowSrc>(made => made.nameOfMission = "上电");
        root.Active = true;
        Frames();
        return mission;
    }

    protected static QVStep[] Steps(TaskFlowSrc mission) => [.. from task in mission.taskList from step in task.steps select step];

    /// <summary>Does the current step as a learner would, and waits until the scene has answered.</summary>
    protected static void DoStep(TaskFlowSrc mission)
    {
        ((QVOperableTriggerStep)mission.CurStep()!).myStepTrigger!.ExecuteTrigger(null);
        Seconds(0.6);
    }
}
