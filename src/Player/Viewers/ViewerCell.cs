using Player.CourseModel;

namespace Player.Viewers;

/// <summary>Shows an open 3D resource in the hub's row, with the viewer that hangs from it.</summary>
public class ViewerCell : BaseSourceUICell
{
    private SourceViewer viewer = null!;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        viewer = Owner.GetBelow<SourceViewer>(inactiveToo: true)!;
        viewer.LoadSrc(entry);
    }

    /// <summary>A click on the icon: closes and opens the viewer's window.</summary>
    public override void SwitchUIViewer() => viewer.SwitchWindow();

    public override void ShowSrc() => viewer.ShowSrc();

    public override void HideSrc() => viewer.HideSrc();

    public override void DestroyMyself()
    {
        viewer.DestroySrc();
        base.DestroyMyself();
    }
}

/// <summary>The cell of structure models.</summary>
public sealed class QVStructUICell : ViewerCell;
