using Player.Controllers;
using Player.Core;

namespace Player.TaskFlow;

/// <summary>One task of a task flow, with media to read up on.</summary>
public class QVTask : FlowTask
{
    public ExtAudio[] extAudios = [];
    public ExtVideo[] extVideos = [];
    public ExtText[] extTexts = [];
    public ExtPicture[] extPictures = [];

    private QVTaskGroup? group;
    private QVStep[]? found;

    public QVStep[] steps => found ??= [.. Owner.GetAllBelow<QVStep>()];
    internal override IReadOnlyList<FlowStep> Steps => steps;
    protected override int? Decimals => 2;

    /// <summary>All media that the task offers, in the order of their buttons.</summary>
    public IEnumerable<ExtMedia> Media => [.. extTexts, .. extPictures, .. extAudios, .. extVideos];

    public TaskFlowSrc? MyTaskFlowSrc() => Mission() as TaskFlowSrc;

    public QVTaskGroup? MyGroup() => group != null ? group : group = Owner.GetAbove<QVTaskGroup>();

    public QVStep? CurStep() => CurrentStep() as QVStep;

    public override void Enter()
    {
        enterTaskEvent.Invoke();
        uiEventEntering?.Invoke();
        if (StepsCount == 0) TipsWinManager.Tell("该子任务未定义任何操作步骤");
        GoOn(again: true);
    }
}
