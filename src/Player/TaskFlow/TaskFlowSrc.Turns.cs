namespace Player.TaskFlow;

// The groups and tasks of the scene, under the names that scenes and scripts know.
public sealed partial class TaskFlowSrc
{
    public List<QVTaskGroup> taskGroupList { get; private set; } = [];

    /// <summary>All tasks in the order in which they are done.</summary>
    public List<QVTask> taskList { get; } = [];

    internal override IReadOnlyList<FlowGroup> Groups => taskGroupList;
    internal override IReadOnlyList<FlowTask> Tasks => taskList;

    public bool Started => Run.HasBegun;

    /// <summary>The task being worked on; none before the start.</summary>
    public QVTask? CurTask() => CurrentTask() as QVTask;

    /// <summary>What is to be done now; none before the start, between tasks and after the end.</summary>
    public QVStep? CurStep() => CurrentStep() as QVStep;

    public void FinishTask(QVTask task) => Finish(task);

    public void UpdateScore(QVTask task) => Run.Add(task.GetScore);

    protected override void ShowFinished()
    {
        if (myTaskStepViewer != null) myTaskStepViewer.FinishMission();
    }

    private void CollectTasks()
    {
        if (Owner.Find("TaskGroupContent") is not { } content) return;
        taskGroupList = content.GetAllBelow<QVTaskGroup>();
        foreach (var group in taskGroupList) taskList.AddRange(group.tasksList = group.Owner.GetAllBelow<QVTask>());
        NumberTasks();
    }
}
