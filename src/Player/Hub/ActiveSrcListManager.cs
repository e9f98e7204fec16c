using Engine.Base;
using Engine.Content;
using Engine.Hosting;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Player.Accounts;
using Player.Bridge;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Media;
using Player.Worlds;
using RARadiz;

namespace Player.Hub;

/// <summary>
/// Keeps what is open, the resource in front at the end. Whatever is opened comes in through <see cref="OpenSrcCell"/>: it
/// gets a cell of its kind, which shows it, hides when something else is opened, and comes back when that is closed.
/// </summary>
[OneInProgram]
public sealed partial class ActiveSrcListManager : Component
{
    public static ActiveSrcListManager? Instance => World.Latest<ActiveSrcListManager>();

    /// <summary>The home screen comes when nothing is open, and goes when something is.</summary>
    public SceneEvent showDesktop = new(), hideDesktop = new();

    /// <summary>Something has come to the front from behind others. Where a tour was opened is no longer where it leads back to.</summary>
    private bool isReordered;

    /// <summary>Ways to other resources that are closed while something else is in front of their scene.</summary>
    private readonly List<GeneralSourceActor> closedWays = [];

    /// <summary>The resource in front is on its way, and cannot be seen yet.</summary>
    public bool IsArriving => open.Front is { } front && (front.Loading || front.Loaded && Graphics.IsSceneArriving);

    /// <summary>The server of the resource in front has not brought it yet, or not what lies beside it, and may never do so. What is no bundle takes no time but that.</summary>
    public bool IsAwaiting => open.Front is { } front
        && (ResManager.Instance.IsAwaited(front.Url) || front.Loading && WebAddress.IsWeb(front.Url) && (OpenResources.RoleOf(front) is SceneRole.None or SceneRole.Panorama || front.MyMainBody is var body && body != null));

    protected override void OnWake()
    {
        (App.MayQuit, App.MayEnd, StandStill.Keep) = (MayQuit, MayEnd, KeepRuns);
        VideoPlayer.MayAsk = static (film, address) => WebAddress.IsSent(address) ? Outgoing.May(film.Owner.Origin, address) : Task.FromResult(Reach.MayTouch(film, address));
        recent.Read();
        if (AccountManager.Instance is var account && account != null) account.localRecentSources = recent;
    }

    /// <summary>A run that the end of the session breaks off waits for the next sign-in. It lies on the disk when this returns: Windows ends the program then.</summary>
    protected override void OnQuit()
    {
        if (App.EndsWithSystem) KeepRuns();
        RecordWhatIsOpen();
    }

    /// <summary>What is still open when the learner leaves was used as well.</summary>
    private void RecordWhatIsOpen()
    {
        foreach (var entry in open.Entries) recent.Note(entry);
        recent.Write();
    }

    protected override void OnDestroy()
    {
        StopListening();
        // Who fills its slots goes now, and must not be kept by it.
        _ = new GeneralSourceViewAPI();
        if (App.MayQuit == MayQuit) (App.MayQuit, App.MayEnd) = (null, null);
    }

    /// <summary>Opens an entry, or brings it to the front if it is open.</summary>
    /// <param name="startRect">Where its icon comes flying from.</param>
    /// <param name="exitAction">Called after the learner has left it.</param>
    public void OpenSrcCell(QVSrcCell entry, Rect? startRect = null, Action? exitAction = null) => Outgoing.Show(entry.From, entry.Url, () => OpenNow(entry, startRect, exitAction));

    private void OpenNow(QVSrcCell entry, Rect? startRect, Action? exitAction)
    {
        Log.Info("OpenSrcCell(Url):" + entry.Url);
        Outgoing.Doubt(entry.From, entry.Url);
        if (!CanOpen(entry)) return;
        foreach (var info in dicFromSrcIDToExtDataServerInfoList.GetValueOrDefault(entry.ID) ?? []) entry.SetExtDataServerInfo(info);
        TipsWinManager.EndEarlier();
        if (open.IsFront(entry))
        {
            Log.Info("Source repeat");
            return;
        }
        if (!AsksBeforeReplacing(entry, () => Bring(entry, startRect, exitAction))) Bring(entry, startRect, exitAction);
    }

    private void Bring(QVSrcCell entry, Rect? startRect, Action? exitAction)
    {
        backBtn.Interactable = false;
        var arriving = entry.From.Length > 0 ? open.Entries.FindLast(static other => other.Loading && OpenResources.RoleOf(other) == SceneRole.Scene) : null;
        View? stood = null;
        if (OpenResources.RoleOf(entry) != SceneRole.None && !StandsAround(entry))
        {
            stood = ForgetWayBack(entry);
            LeaveScene();
            // What he has looked up in the last one would lie before this one and its mission. What tells of this one may come with the same click.
            if (MultiMediaWindowController.instance is var windows && windows != null) windows.CloseEarlier();
        }
        HideCurSrcCellAtActiveList();
        if (ViewManager.Instance != null) ViewManager.Instance.ClearKeyView();
        if (open.Open(entry))
        {
            entry.Visit.OpenedBy = arriving;
            LoadSrcBody(entry, startRect, exitAction);
        }
        else
        {
            Log.Info("激活列表中已经存在，改变顺序重新显示即可");
            // Its icon goes where its place in the list is.
            if (entry.UIRectTranInActiveList is var icon && icon != null) icon.Owner.SetAsLastSibling();
            ShowSrcBody(entry);
            isReordered |= stood is not null;
            // He may work on there, and not only hand in. What has to come anew shows its own first view.
            if (stood is not null && !entry.Loading)
            {
                ViewManager.Instance!.sourseEndViewList.Add(stood);
                ViewManager.Instance.BackPreSourceEndView();
            }
        }
        if (!IsBound) JudgeAndLoadAIAgent(entry);
        hideDesktop.Invoke();
        RefreshScrRect();
    }

    /// <summary>Closes an entry, wherever it is in the list.</summary>
    public void RemoveSrcCell(QVSrcCell entry)
    {
        if (entry == curActiveSrcCell) RemoveCurFocusSrcCell();
        else Close(entry);
        entry.Dispose();
    }

    private void Close(QVSrcCell entry)
    {
        if (entry == curActiveSrcCell) ActionOfRemovingCurFocusSrcCell();
        else if (activeSrcCellList.Contains(entry))
        {
            Log.Info("当前关闭的资源不是焦点资源,得从列表中删除");
            recent.Note(entry);
            entry.Hide();
            ForgetWayBack(entry);
            if (entry.MySrcUICell is var cell && cell != null) cell.DestroyMyself();
            open.Close(entry);
            RefreshScrRect();
        }
    }

    /// <summary>Closes the resource in front without asking.</summary>
    public void ActionOfRemovingCurFocusSrcCell()
    {
        if (curActiveSrcCell is not { } closed) return;
        TipsWinManager.EndEarlier();
        recent.Note(closed);
        // The view may be on its way to one of them, which would open when that is told to go elsewhere.
        if (closed.MyMainBody is var left && left != null)
            foreach (var way in left.GetAllBelow<GeneralSourceActor>(inactiveToo: true)) way.Destroy();
        var role = OpenResources.RoleOf(closed);
        // A scene that never came has taken the place of none.
        var isAway = role == SceneRole.Scene && (closed.LoadedFail || ResManager.Instance.CallOffScene(closed.Url)) && CussesManager.Instance is var worlds && worlds != null
            && (worlds.IsMainThere || open.Entries.Exists(other => other != closed && IsThere(other)));
        // Before the view goes back to where it was.
        if (role is SceneRole.Model or SceneRole.Room) Graphics.ExchangeScene();
        if (ViewManager.Instance is var views && views != null)
        {
            if (role is SceneRole.Model or SceneRole.Room) views.BackPreSourceEndView();
            // Its player brings the learner back at once.
            else if (role == SceneRole.Panorama && !isReordered) views.EndSourceEndView();
            else if (isAway) views.BackPreSourceEndView();
            else if (role == SceneRole.Scene)
            {
                // Two that are left before a scene has come have one way back: that of the first.
                if (views.willDelayToGetSourseEndViewList) views.ForgetSourceEndView();
                views.willDelayToGetSourseEndViewList = true;
            }
        }
        if (closed.MySrcUICell is var cell && cell != null) cell.DestroyMyself();
        if (role == SceneRole.Panorama && isReordered && ViewManager.Instance is var noted && noted != null) noted.BackPreSourceEndView();
        // They led to what only the closed one has shown.
        if (role != SceneRole.None && ViewManager.Instance is var kept && kept != null)
        {
            kept.ClearKeyView();
            kept.ClearCustomView();
        }
        CloseWindows(ResourceKind.Of(closed.Type).Window);
        // A scene below takes the place of the closed one itself.
        if (role == SceneRole.Scene && !isAway && !open.HasSceneBelowFront) BackToMainScene();
        RemoveCURAIAgentInfo(closed);
        open.Close(closed);
        isReordered &= open.Entries.Count > 0;
        if (curActiveSrcCell is { } next && OpensAgain(next, closed)) ActionOfRemovingCurFocusSrcCell();
        else ActiveTheLastSrcCell(fromScene: role == SceneRole.Scene && !isAway);
        if (CtrllerManager.TryGetRig(out var rig)) rig.ResumeWalkArea();
    }

    /// <summary>A scene that stands around the learner, also one in which nothing can be done.</summary>
    private static bool IsThere(QVSrcCell entry) => OpenResources.RoleOf(entry) == SceneRole.Scene
        && (entry.MyMainBody is var body && body != null || entry.LoadedFail && CussesManager.Instance is var worlds && worlds != null && worlds.Shows(entry.Url));

    /// <summary>A scene that has to come anew opens at its start what has just been closed, as it did the last time: it would never let the learner out.</summary>
    private static bool OpensAgain(QVSrcCell scene, QVSrcCell closed)
    {
        if (closed.Visit.OpenedBy != scene || IsThere(scene)) return false;
        if (scene.Visit.CameBackFrom == closed.Url) return true;
        scene.Visit.CameBackFrom = closed.Url;
        return false;
    }

    private static bool CanOpen(QVSrcCell entry)
    {
        var kind = ResourceKind.Of(entry.Type);
        if (!GeneralUtility.ISSourceSupportCurOS(entry.TargetOS)) TipsWinManager.Tell("当前资源不支持当前操作系统");
        else if (!kind.IsKnown) TipsWinManager.Tell(entry.Url.Length == 0 ? "未设置目标资源路径" : "该类型资源未定义，不能打开");
        else if (!kind.Stacks) CourseSrcUtility.OpenUnstackSrc(entry);
        else if (kind.Cell is null) CourseSrcUtility.Refuse(entry.Type);
        else return true;
        return false;
    }

    private List<QVSrcCell> In3D => open.Entries.FindAll(static entry => OpenResources.RoleOf(entry) != SceneRole.None);

    /// <summary>Only windows lie over it: whoever opens it again has not left it.</summary>
    private bool StandsAround(QVSrcCell entry) => Around == entry;

    /// <summary>What the learner sees behind all windows.</summary>
    public QVSrcCell? Around => open.Entries.FindLast(static entry => OpenResources.RoleOf(entry) != SceneRole.None);

    /// <summary>It leaves its place among the others: what was opened out of it leads back to where it was opened itself.</summary>
    /// <returns>Where he stood in it when the next one was opened; none if it is not open.</returns>
    private View? ForgetWayBack(QVSrcCell entry)
    {
        var all = In3D;
        return all.IndexOf(entry) is >= 0 and var place && ViewManager.Instance is var views && views != null ? views.ForgetSourceEndView(Math.Min(place + 1, all.Count - 1)) : null;
    }

    /// <summary>Notes where the learner stands, who sees the next resource from outside.</summary>
    private static void LeaveScene()
    {
        if (ViewManager.Instance is var views && views != null)
        {
            views.SetCur3DSourceEndView();
            views.ClearCustomView();
        }
        else Log.Info("没有视点管理器，不需要记录视点");
        if (!CtrllerManager.TryGetRig(out var rig)) return;
        // A camera of what he leaves holds the view there. What comes may have none to lead him to, as a tour.
        if (rig.head != null) rig.head.lockHeadViewViaCamera = false;
        if (!rig.IsFirstPerson) return;
        rig.SwitchPersonType(toFirstPerson: false);
        TipsWinManager.Tell("为更好地呈现预设的效果，已自动切换为上帝视角");
    }

    private void LoadSrcBody(QVSrcCell entry, Rect? startRect, Action? exitAction)
    {
        var kind = ResourceKind.Of(entry.Type);
        var icon = Store.Create(kind.Cell!.Name, parentOfSrcsBtns.Owner)!;
        icon.Name = open.Entries.Count - 1 + kind.Cell.Suffix;
        entry.UIRectTranInActiveList = icon.Get<Rect>();
        var waits = ResManager.Instance.IsChangingScene;
        icon.GetBelow<BaseSourceUICell>(inactiveToo: true)!.LoadSrcUI(entry, exitAction);
        // A scene has a page of its own before it, as soon as the one that is on its way has come.
        if (entry.Loading && (kind.Role != SceneRole.Scene || waits))
            ProgressWin.Await(() => entry.Name, () => entry == open.Front && IsArriving && (kind.Role != SceneRole.Scene || CussesManager.Instance is var worlds && worlds != null && !worlds.HasBegun(entry.Url)));
        if (kind.Role == SceneRole.Model && CtrllerManager.TryGetRig(out var rig)) rig.DisableWalkArea();
        GoTargetPosition(entry.UIRectTranInActiveList!, startRect);
    }

    private void HideCurSrcCellAtActiveList()
    {
        Log.Info("HideCurSrcCellAtActiveList:" + curActiveSrcCell?.Name);
        if (curActiveSrcCell is not { } hidden) return;
        // Its list fades with the row from the next frame on; what opens by then must not give way to it.
        if (hidden.UIRectTranInActiveList is var icon && icon != null && icon.Owner.GetOrAdd<Group>() is var group) group.Interactable = group.BlocksPointers = false;
        var kind = ResourceKind.Of(hidden.Type);
        if (kind is { Window.Length: > 0, SharesWindow: false }) CloseWindows(kind.Window);
        // One that is still on its way must not arrive on top of what is opened now.
        if ((kind.Role == SceneRole.Panorama || hidden.Loading) && hidden.MySrcUICell is var cell && cell != null) cell.HideSrc();
        // He may stand on the ground behind it now. The next model takes that away again.
        if (kind.Role == SceneRole.Model && CtrllerManager.TryGetRig(out var rig)) rig.ResumeWalkArea();
        if (kind.StaysAround) SwitchSourceActors(hidden, false);
        else if (hidden.MyMainBody is var body && body != null) body.Aside = true;
    }

    private void ShowSrcBody(QVSrcCell entry)
    {
        // Another scene has taken its place, or is about to, and it goes with that.
        if (OpenResources.RoleOf(entry) == SceneRole.Scene && !entry.Loading && (entry.MyMainBody == null || ResManager.Instance.IsChangingScene) && entry.MySrcUICell is var lost && lost != null)
        {
            backBtn.Interactable = false;
            lost.LoadSrcUI(entry, lost.exitAction);
            return;
        }
        if (ResourceKind.Of(entry.Type).StaysAround) SwitchSourceActors(entry, true);
        if (entry.MySrcUICell is var cell && cell != null) cell.ShowSrc();
        if (entry.MyMainBody is var body && body != null) body.Aside = false;
    }

    /// <summary>A scene stays around what is opened from it; only its ways to other resources are closed meanwhile.</summary>
    private void SwitchSourceActors(QVSrcCell scene, bool on)
    {
        if (on)
        {
            // Others were closed by their author.
            foreach (var way in closedWays)
                if (way != null) way.Enabled = true;
            closedWays.Clear();
        }
        else if (scene.MyMainBody is var body && body != null)
            foreach (var way in body.GetAllBelow<GeneralSourceActor>(inactiveToo: true))
            {
                if (!way.Enabled) continue;
                way.Enabled = false;
                closedWays.Add(way);
            }
    }

    /// <param name="fromScene">Scenes below the closed one were lost with the way back, and come anew.</param>
    private void ActiveTheLastSrcCell(bool fromScene)
    {
        if (curActiveSrcCell is not { } front)
        {
            if (aiConfigJsonList.Count > 0) UnloadAIAgentUI();
            showDesktop.Invoke();
        }
        else if (fromScene && OpenResources.RoleOf(front) == SceneRole.Scene)
        {
            backBtn.Interactable = false;
            front.MySrcUICell!.LoadSrcUI(front, front.MySrcUICell.exitAction);
        }
        else if (fromScene && ResManager.Instance.IsChangingScene) StartRoutine(ShowWhenSceneStands(front));
        // One in which nothing can be done would only come again, with all that it opens at its start.
        else if (!front.LoadedFail || !IsThere(front)) ShowSrcBody(front);
        RefreshScrRect();
    }

    /// <summary>What gives way to a model would come only after it.</summary>
    private IEnumerator<IWait?> ShowWhenSceneStands(QVSrcCell entry)
    {
        yield return Wait.For(Arrival.SceneStands());
        if (entry == curActiveSrcCell) ShowSrcBody(entry);
    }

    /// <param name="name">Empty for all that show content.</param>
    private static void CloseWindows(string name)
    {
        var windows = MultiMediaWindowController.instance;
        if (windows == null) return;
        if (name.Length > 0) windows.CloseAllWindowWithName(name);
        else windows.CloseAllWindow();
    }

    private static void BackToMainScene()
    {
        if (CussesManager.Instance is var scenes && scenes == null) return;
        var isComing = scenes.IsMainComing;
        scenes.BackMainSceneUnit(true, null, ProgressWin.Report, problem =>
        {
            if (!isComing) TipsWinManager.Tell("加载失败。" + problem);
        });
    }
}
