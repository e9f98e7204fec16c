/*
 * Ties a cell of the row to the one map viewer, which may by now hold another cell's map, so
 * showing and closing first check what it holds.
 */
using Player.CourseModel;

namespace Player.Courses;

/// <summary>An open knowledge map in the row. All maps share one window.</summary>
public sealed class QVKMapUICell : BaseSourceUICell
{
    private static KMapViewer Viewer => KMapViewer.Instance!;

    private QVKnowledgeMap Map => (QVKnowledgeMap)mySrcCell!;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        Viewer.LoadKMapSrc(Map);
    }

    public override void SwitchUIViewer()
    {
        if (Map.LoadedFail) ShowSrc();
        else Viewer.myShowOrHideBehavior!.SwitchShowOrHide();
    }

    public override void ShowSrc()
    {
        // Another map took the window meanwhile.
        if (Map.MyMainBody == null && !Map.Loading) Viewer.LoadKMapSrc(Map);
        else Viewer.OpenWindow();
    }

    public override void DestroyMyself()
    {
        // Asked before the base class tears down, so that the answer cannot depend on it; another
        // map's window stays open.
        var isShown = Viewer.curKMap == mySrcCell;
        base.DestroyMyself();
        if (isShown) Viewer.CloseWindow();
    }
}
