using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Worlds;

namespace Player.Hub;

// The row of icons and the way back. Only the resource in front can be seen and pressed; what hangs from the other icons
// fades with them.
public sealed partial class ActiveSrcListManager
{
    /// <summary>From one icon to the next.</summary>
    private const float Step = 84, Time = 0.5f;

    [Part("BackBtn")] public Button backBtn = null!;
    [Part("ActiveSrcList")] public Rect parentOfSrcsBtns = null!;

    /// <summary>The name of the resource in front, and all of the bar.</summary>
    [Part] public Label frontName = null!;
    public Group? bar;

    /// <summary>Seconds after which whoever waits for a silent server sees the way out before the page that covers the screen.</summary>
    private const float Patience = 1.5f;

    private Routine? refreshing;
    private double awaitedSince;

    /// <summary>Where the row lies otherwise, as long as it lies before that page.</summary>
    private int? usualOrder;

    protected override void OnUpdate()
    {
        OpenChosenResource();
        ShowWayOut();
        if (curActiveSrcCell is not { } front)
        {
            openedInARow = 0;
            return;
        }
        recent.Keep(open.Entries);
        CopyRuns();
        // A course that was opened as a file tells its name when it has been read.
        if (frontName.Text != front.Name) frontName.Text = front.Name;
        if (!(backBtn.Interactable = CanBeLeft(front))) heldAt = Engine.Base.Time.Now;
        else if (Engine.Base.Time.Now - heldAt > SecondsToGoBack) openedInARow = 0;
    }

    /// <summary>A scene that is here comes first: two cannot take the place of one. One that failed can be left, one whose server is silent, and one that stands there and waits for its side file.</summary>
    private static bool CanBeLeft(QVSrcCell entry) => OpenResources.RoleOf(entry) != SceneRole.Scene || entry.Loaded && !entry.Loading || ResManager.Instance.IsSceneAwaited(entry.Url)
        || entry.MyMainBody is var body && body != null && !ResManager.Instance.IsChangingScene;

    private void ShowWayOut()
    {
        // Started for one resource alone, the program asks first, and the question would lie behind the page.
        // Something else may have been opened before the page came.
        var page = !IsForOneResource && open.Entries.Exists(static entry => ResManager.Instance.IsSceneAwaited(entry.Url)) && CussesManager.Instance is var scenes && scenes != null
            && scenes.TransitionScenePortalTran is var portal && portal != null ? portal.Get<Canvas>() : null;
        if (page == null) awaitedSince = Engine.Base.Time.Now;
        var isDue = Engine.Base.Time.Now - awaitedSince > Patience;
        if (isDue == usualOrder is not null || Owner.GetAbove<Canvas>() is not { } row) return;
        if (usualOrder is { } usual) (row.Order, usualOrder) = (usual, null);
        else (usualOrder, row.Order) = (row.Order, Math.Max(row.Order, page!.Order + 1));
    }

    /// <summary>The name does what the icon beside it does: that brings back a list that was closed.</summary>
    public void PressFront()
    {
        if (curActiveSrcCell?.MySrcUICell is var cell && cell != null) cell.SwitchUIViewer();
    }

    /// <summary>Lets an icon fly to its place at the end of the row.</summary>
    private void GoTargetPosition(Rect icon, Rect? startRect)
    {
        var place = new Vector2(icon.Owner.SiblingIndex * Step, 0);
        icon.Offset = place;
        if (startRect != null)
        {
            icon.Owner.Position = startRect.Owner.Position;
            Tween.Offset(icon, place, Time);
        }
        icon.Owner.LocalScale = new(2);
        Tween.Scale(icon.Owner, 1, 0.3f);
    }

    /// <summary>Lays the row out in the next frame, when what was closed has gone.</summary>
    private void RefreshScrRect()
    {
        StopRoutine(refreshing);
        refreshing = StartRoutine(LayOut());
    }

    private IEnumerator<IWait?> LayOut()
    {
        yield return null;
        for (var i = 0; i < parentOfSrcsBtns.Owner.ChildCount; i++)
            Tween.Offset(parentOfSrcsBtns.Owner.Child(i).Get<Rect>()!, new(i * Step, 0), Time);
        ViewFocusSrcCellBtn();
        ShowBar(activeSrcCellList.Count > 0);
    }

    private void ViewFocusSrcCellBtn()
    {
        if (curActiveSrcCell is not { } front) return;
        Tween.Offset(parentOfSrcsBtns, new(Step - Step * activeSrcCellList.Count, 0), Time);
        frontName.Text = front.Name;
        foreach (var entry in activeSrcCellList)
        {
            if (entry.UIRectTranInActiveList is var icon && icon == null) continue;
            var group = icon.Owner.GetOrAdd<Group>();
            Tween.Alpha(group, entry == front ? 1 : 0, Time);
            group.Interactable = group.BlocksPointers = entry == front;
        }
    }

    private void ShowBar(bool shown)
    {
        // The way home is open when nothing else is; a program started for one resource has none.
        var homeIsOpen = !shown && !IsForOneResource;
        if (World.First<ISystemMenu>() is var menu && menu.IsAlive()) menu.SetStartBtnWorks(homeIsOpen);
        if (homeIsOpen) recent.Write();
        if (bar == null) return;
        bar.Owner.Get<Window>()!.IsOpen = shown;
        Tween.Scale(backBtn.Owner, shown ? 1 : 0, Time);
    }
}
