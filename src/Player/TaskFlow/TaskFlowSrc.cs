using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>
/// The mission of a task flow, on the outermost object of its scene: groups of tasks below "TaskGroupContent", done one
/// task after the other, and the values that the learner sets. A scene has exactly one.
/// </summary>
public sealed partial class TaskFlowSrc : Flow, IQVSrcCellInfo, IAvatarPlace, IAuthorsCheck
{
    // Not each step for itself: their names may be alike, as long as nothing outside calls them.
    IEnumerable<AuthorsMistake> IAuthorsCheck.FindMistakes()
    {
        var tasks = Owner.GetAllBelow<QVTask>(inactiveToo: true);
        if (StepPoints.FindProblem(tasks.ConvertAll(static task => task.fullScoreOfTask), "task", nameof(QVTask.fullScoreOfTask)) is { } problem) yield return new(this, problem, MayBeMeant: true);
        foreach (var task in tasks)
            if (StepPoints.FindProblem(task.Owner.GetAllBelow<QVStep>(inactiveToo: true).ConvertAll(static step => step.fullScoreOfStep)) is { } wrong) yield return new(task, wrong, MayBeMeant: true);
        foreach (var step in Owner.GetAllBelow<QVOperableTriggerStep>(inactiveToo: true))
            foreach (var mistake in step.FindMistakes()) yield return mistake;
    }

    /// <summary>From where the learner looks first, and at what.</summary>
    public Camera? initialCam;
    public SceneObject? initialCamTarget;

    /// <summary>Where the AI's figure stands.</summary>
    public SceneObject? aiAvatarBodyTransform;
    SceneObject? IAvatarPlace.AvatarPlace => aiAvatarBodyTransform;

    /// <summary>Where the resource came from.</summary>
    [NotAuthored] public string srcUrl = "";

    /// <summary>Shows this mission.</summary>
    [NotAuthored] public TaskStepViewer? myTaskStepViewer;

    private readonly DatumRegistry<TaskDatum> datums;

    public TaskFlowSrc() => datums = new(this);

    /// <summary>All values, in the order in which reports show them.</summary>
    public List<TaskDatum> taskDatasList => datums.All;

    /// <summary>The report as it was first asked for, or as the scene wrote it; empty before.</summary>
    public string reportContent { get; private set; } = "";

    protected override void OnWake()
    {
        if (initialCam != null)
        {
            var ahead = CtrllerUtility.ParsePreCamTarget(Owner, initialCam);
            if (initialCamTarget == null) initialCamTarget = ahead;
        }
        CollectTasks();
        foreach (var datum in Owner.GetAllBelow<TaskDatum>()) RegDatum(datum);
        ShareOutPoints();
    }

    protected override void OnStart()
    {
        if (taskList.Count > 0 && initialCam != null && CtrllerManager.TryGetHead(out var head)) head.AlignHeadToPreCamWithEffect(initialCam, initialCamTarget, null);
    }

    public string GetSrcUrl() => srcUrl;

    public void RegDatum(TaskDatum datum) => datums.Add(datum);

    public TaskDatum? FindDatum(string id) => datums.Find(id);

    public QVTask? GetTaskByTransName(string name) => taskList.Find(task => task.Owner.Name == name);

    public void SetReportContent(string text) => reportContent = text;

    /// <summary>Keeps a record of this run from now on.</summary>
    public void AddSrcOpDataContainer() => Owner.GetOrAdd<TaskFlowOpDataContainer>();
}
