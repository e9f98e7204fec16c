using Engine.Scenes;

namespace Player.TaskFlow.Course;

/// <summary>Time and score of an older task flow while it runs.</summary>
[Namesake]
public sealed class SimpleInfoViewer : FlowFigures
{
    private TaskStepViewer? viewer;

    protected override void OnStart() => viewer = Owner.GetAbove<TaskStepViewer>();

    protected override void OnUpdate()
    {
        if (viewer != null && viewer.MyTaskFlowSrc is var mission && mission != null) Write(mission);
    }
}
