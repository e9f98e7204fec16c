using Player.CourseModel;

namespace Player.TaskFlow.Course;

/// <summary>Shows an open older task flow in the hub's row, with the viewer that hangs from it.</summary>
public sealed class QVTaskFlowUICell : BaseSourceUICell
{
    private TaskStepViewer myTaskStepViewer = null!;

    public TaskFlowSrc? curTaskFlowSrc => myTaskStepViewer.MyTaskFlowSrc;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        myTaskStepViewer = Owner.GetBelow<TaskStepViewer>(inactiveToo: true)!;
        myTaskStepViewer.LoadTaskFlowSrc(entry);
    }

    /// <summary>A click on the icon closes and opens the list.</summary>
    public override void SwitchUIViewer() => myTaskStepViewer.SwitchWindow();

    public override void ShowSrc() => myTaskStepViewer.ShowTaskFlowSrc();

    public override void HideSrc() => myTaskStepViewer.HideTaskFlowSrc();

    public override void DestroyMyself()
    {
        myTaskStepViewer.DestroyCurTaskFlow();
        base.DestroyMyself();
    }
}
