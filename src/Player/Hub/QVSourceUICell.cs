using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Media;

namespace Player.Hub;

/// <summary>Stands for a resource that is shown in a content window or outside the program.</summary>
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
        if (mySrcCell is not { } entry) return;
        entry.InActiveSrcList = loadToActiveSrcList;
        Log.Info($"Loading the {entry.Type}");
        var windows = MultiMediaWindowController.instance;
        if (ResourceKind.Of(entry.Type).OpensOutside) CourseSrcUtility.OpenOutside(entry);
        else if (windows != null) Outgoing.For(entry.From, () =>
        {
            if (windows.Open(entry.Type, entry.Url, entry.Para, loadToActiveSrcList ? RemoveMySrcCell : static () => { }) is { } window) window.setWindowTitle(entry.Name);
        });
    }

    /// <summary>It comes back when what was opened out of it has closed. What runs outside the program is there still.</summary>
    public override void ShowSrc()
    {
        if (mySrcCell is { } entry && !ResourceKind.Of(entry.Type).OpensOutside) ShowSrc(true);
    }

    public override void HideSrc() => mySrcCell?.Hide();

    /// <summary>The learner has closed the window: its resource goes too, if it is in front. Others that use the window stay.</summary>
    private void RemoveMySrcCell()
    {
        var hub = ActiveSrcListManager.Instance;
        if (this != null && hub != null && hub.CurActiveSrcCell == mySrcCell) hub.RemoveCurFocusSrcCell();
    }

    /// <summary>By then the entry stands in the hub's list.</summary>
    private IEnumerator<IWait?> OpenLater()
    {
        yield return null;
        ShowSrc(true);
    }
}
