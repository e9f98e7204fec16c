/*
 * Measures large task flows: an ordinary frame with idle triggers and driven values, the filling
 * of the step list, and the folding of one task. Flow builds the mission for the first two engine
 * runs, and RunOlder builds one from the types in Player.TaskFlow.Course for the third. Both set
 * up the tree under an inactive root and activate it last, so that the components find their tasks
 * and steps complete. A viewer gets its mission right after it is created, before the next frame.
 */
using Engine.Content;
using Engine.Scenes;
using Player.Hub;
using Player.TaskFlow;

namespace Bench;

/// <summary>A large task flow: 30 tasks with 300 steps, 500 triggers and 200 values that the scene shows.</summary>
internal static class TaskFlowBench
{
    /// <summary>
    /// 30 × 10 steps take the first 300 triggers, so Triggers must not fall below Tasks ×
    /// StepsInATask, or Flow would index past its list.
    /// </summary>
    private const int Tasks = 30, StepsInATask = 10, Triggers = 500, Values = 200;

    public static void Run()
    {
        Measure.InEngine(() =>
        {
            Flow();
            // These frames let the work of starting up pass before the ordinary frame is measured.
            for (var i = 0; i < 200; i++) Measure.Frame();
            Measure.Report("a frame of a task flow with 500 idle triggers and 200 shown values", Measure.Time(Measure.Frame, 100), 1.6, "ms");
            Measure.Report("allocated by such a frame", Measure.Allocated(Measure.Frame, 100), 0, "bytes");
        });

        Measure.InEngine(() =>
        {
            var mission = Flow();
            Measure.Frame();
            // It lives outside the timed action so that each run can clear away the viewer before
            // it, and the last one stays for the folding below.
            TaskStepViewer? viewer = null;
            Measure.Report("filling the list of a task flow with 300 steps", Measure.Time(() =>
            {
                // The whole root goes, since every run creates a new ResourceHost around its
                // viewer; otherwise the old lists would add to the later runs.
                if (viewer != null) viewer.Owner.Root.Destroy();
                viewer = Store.Create("TaskStepViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<TaskStepViewer>()!;
                viewer.resource = mission;
                Measure.Frame();
                viewer.myMissionStatusWin.CloseWindow(true);
                Measure.Frame();
            }, 3), 300, "ms");
            var task = viewer!.Owner.GetBelow<TaskItem>(inactiveToo: true)!;
            for (var i = 0; i < 60; i++) Measure.Frame();
            Measure.Report("folding one of its tasks", Measure.Time(() =>
            {
                // Each run turns the state round, so folding and unfolding alternate and the
                // figure covers both.
                task.heading.IsOpen = !task.heading.IsOpen;
                Measure.Frame();
            }, 20), 10, "ms");
        });
        RunOlder();
    }

    /// <summary>The list of a mission of the older kind, with a hint for each step.</summary>
    private static void RunOlder() => Measure.InEngine(() =>
    {
        var root = new SceneObject("Flow") { Active = false };
        // The tasks lie one level deeper than in Flow, in a group below TaskGroupContent.
        var group = new SceneObject("Group", new SceneObject("TaskGroupContent", root));
        for (var i = 0; i < Tasks; i++)
        {
            var task = new SceneObject($"task{i}", group);
            task.Add<Player.TaskFlow.Course.QVTask>(made => made.nameOfTask = $"第 {i} 项");
            for (var j = 0; j < StepsInATask; j++) new SceneObject($"step{j}", task).Add<Player.TaskFlow.Course.QVOpTriggerStep>(step => step.stepName = $"第 {j} 步：拧紧箱体螺栓，听到咔嗒声为止");
        }
        // The imported namespaces have a TaskFlowSrc and a QVTask too, so the older types need
        // their full names.
        var mission = root.Add<Player.TaskFlow.Course.TaskFlowSrc>(made => made.nameOfMission = "检查");
        root.Active = true;
        Measure.Frame();
        SceneObject? windows = null;
        Measure.Report("filling the list of an older task flow with 300 steps", Measure.Time(() =>
        {
            if (windows != null) windows.Root.Destroy();
            windows = Store.Create("OlderTaskFlow", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!;
            windows.Get<Player.TaskFlow.Course.TaskStepViewer>()!.resource = mission;
            Measure.Frame();
            Measure.Frame();
        }, 3), 300, "ms");
    });

    private static TaskFlowSrc Flow()
    {
        var root = new SceneObject("Flow") { Active = false };
        // ToList makes the objects now and only once; a lazy sequence would create new ones each
        // time it is read.
        var triggers = Enumerable.Range(0, Triggers).Select(i => new SceneObject($"thing{i}", root).Add<ClickableTrigger>()).ToList();
        for (var i = 0; i < Values; i++)
        {
            var value = new SceneObject($"value{i}", root).Add<TaskFloatDatum>();
            new SceneObject($"column{i}", root).Add<TaskDatumDriveScale>(drive => (drive.myDatum, drive.datumMinMax, drive.targetMinMax, drive.drivingAnyTime) = (value, new(0, 100), new(0, 1), true));
        }
        var content = new SceneObject("TaskGroupContent", root);
        content.Add<QVTaskGroup>(made => made.nameOfTaskGroup = "操作");
        for (var i = 0; i < Tasks; i++)
        {
            var task = new SceneObject($"task{i}", content);
            task.Add<QVTask>(made => made.nameOfTask = $"第 {i} 项");
            // Step j of task i gets trigger i × 10 + j: i = 4 and j = 2 give 42. Triggers 300 to
            // 499 belong to no step.
            for (var j = 0; j < StepsInATask; j++)
                new SceneObject($"step{j}", task).Add<QVOperableTriggerStep>(step => (step.stepName, step.myStepTrigger) = ($"第 {j} 步：滴入酚酞指示剂 2 滴，摇匀", triggers[i * StepsInATask + j]));
        }
        var mission = root.Add<TaskFlowSrc>(made => made.nameOfMission = "滴定");
        root.Active = true;
        return mission;
    }
}
