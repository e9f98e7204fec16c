using Engine.Base;
using Engine.Content;
using Engine.Scenes;
using Player.Judging;

namespace Player.TaskFlow.Course;

/// <summary>
/// The mission of an older task flow, on the outermost object of its bundle: groups of tasks below "TaskGroupContent". It
/// keeps no record, and progress and count lag one task behind, as they always did.
/// </summary>
[Namesake, OpensKind("qvw")]
public sealed class TaskFlowSrc : Flow
{
    /// <summary>Told by the side file, for scenes that ask.</summary>
    [NotAuthored] public string sceneURL = "";

    /// <summary>The viewer may bring the learner to cameras of the scene.</summary>
    public bool willAlignPreCam = true;

    /// <summary>Shows this mission.</summary>
    [NotAuthored] public TaskStepViewer? myTaskStepViewer;

    public QVTriggerLib? myToolLib { get; private set; }
    public List<QVTaskGroup> taskGroupList { get; } = [];
    public List<QVTask> taskList { get; } = [];

    internal override IReadOnlyList<FlowGroup> Groups => taskGroupList;
    internal override IReadOnlyList<FlowTask> Tasks => taskList;

    public QVTask? CurTask() => CurrentTask() as QVTask;

    public QVStep? CurStep() => CurrentStep() as QVStep;

    protected override void OnWake()
    {
        foreach (var place in Owner.Find("TaskGroupContent") is { } content ? content.Children.ToArray() : [])
        {
            var group = place.GetOrAdd<QVTaskGroup>();
            taskGroupList.Add(group);
            taskList.AddRange(group.tasksList = place.GetAllBelow<QVTask>());
        }
        NumberTasks();
        myToolLib = Owner.GetBelow<QVTriggerLib>();
        ShareOutPoints();
    }

    public QVTask? GetTaskByTransName(string name) => taskList.Find(task => task.Owner.Name == name);

    public void FinishTask(QVTask task) => Finish(task);

    public void UpdateScore(QVTask task) => Run.Add(task.GetScore);

    /// <summary>Does nothing; older scenes call it.</summary>
    public void JudgeMissionFinished() { }

    /// <summary>Something was operated that the current step does not need. While the scene answers that costs nothing.</summary>
    internal void Refuse()
    {
        if (CurStep() is not { IsAnswering: false } step) return;
        var full = Culture.Text(Culture.Round(step.fullScoreOfStep, 1));
        Answer<QVStep>.Refuse(step, Scoring.OlderMistake, $"当前步骤不应该做此操作，扣除该步骤内{Culture.Text(Culture.Round(step.fullScoreOfStep * Scoring.OlderMistake, 1))}分，该步骤共{full}分");
    }

    protected override void ShowProgress() => Run.Advance(CurTaskNum, totalTaskCount);

    protected override void ShowFinished()
    {
        if (myTaskStepViewer != null) myTaskStepViewer.FinishMission();
    }
}
