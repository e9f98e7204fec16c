using Engine.Scenes;
using Player.CourseModel;
using Player.Media;

namespace Player.Hub;

/// <summary>Stands for a resource that is shown in a window or outside the program.</summary>
public sealed class QVSourceUICell : BaseSourceUICell
{
    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        entry.Visit.Show();
        StartRoutine(OpenLater());
    }

    /// <summary>A click on the icon opens the window again.</summary>
    public override void SwitchUIViewer() => ShowSrc(true);

    public override void ShowSrc(bool loadToActiveSrcList)
    {
        mySrcCell!.InActiveSrcList = loadToActiveSrcList;
        World.First<PlainWindows>()!.Open(mySrcCell.Type, mySrcCell.Url, mySrcCell.Name, loadToActiveSrcList ? RemoveMySrcCell : null);
    }

    /// <summary>The window was closed: its resource goes with it, if it is the one in front.</summary>
    private void RemoveMySrcCell()
    {
        if (ActiveSrcListManager.Instance is var hub && hub != null && hub.CurActiveSrcCell == mySrcCell) hub.RemoveCurFocusSrcCell();
    }

    private IEnumerator<IWait?> OpenLater()
    {
        yield return null;
        ShowSrc(true);
    }
}
