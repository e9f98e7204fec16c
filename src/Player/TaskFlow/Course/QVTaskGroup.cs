using Engine.Scenes;

namespace Player.TaskFlow.Course;

/// <summary>Tasks under one heading of the list.</summary>
[Namesake]
public sealed class QVTaskGroup : FlowGroup
{
    [NotAuthored] public List<QVTask> tasksList = [];

    internal override IReadOnlyList<FlowTask> Tasks => tasksList;

    /// <summary>For scenes that bring tasks in later: takes those below, and the name of the first.</summary>
    public void InitializeFromTask()
    {
        tasksList.AddRange(Owner.GetAllBelow<QVTask>());
        if (tasksList.Count > 0) nameOfTaskGroup = tasksList[0].nameOfTask;
    }
}
