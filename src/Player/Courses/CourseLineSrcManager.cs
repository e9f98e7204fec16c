using Engine.Base;
using Engine.Input;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Media;

namespace Player.Courses;

/// <summary>Plays the resources of a course line one after the other, with its buttons or the page keys.</summary>
public sealed class CourseLineSrcManager : Component
{
    /// <summary>Seconds until the first resource opens, so that the learner sees the list before.</summary>
    private const float Pause = 0.5f;

    private QVCourseLineUICell cell = null!;

    /// <summary>Where to go on once the present resource has closed, which may ask the learner first; -1 for nowhere.</summary>
    private int next = -1;

    /// <summary>The learner shows slides and films to a room, until he leaves the full screen himself.</summary>
    private bool isFull;

    /// <summary>The window of the present slides or film.</summary>
    private QVWindow? shown;

    /// <summary>The one made last.</summary>
    public static CourseLineSrcManager? instance => World.Latest<CourseLineSrcManager>();

    /// <summary>The place of the present resource; -1 before the first.</summary>
    public int CurSrcNum { get; private set; } = -1;

    public QVSource? CurSrc { get; private set; }

    private static ActiveSrcListManager Hub => ActiveSrcListManager.Instance!;

    private List<QVSource> Sources => cell.CurCourseLine.SourcesList;

    /// <summary>Opens the first resource in a moment.</summary>
    public void Begin() => StartRoutine(OpenFirst());

    public void NextSrc()
    {
        if (CurSrcNum < Sources.Count - 1) GoTo(CurSrcNum + 1);
        else Refuse("已经是最后一个课程节点的第一个资源了", "已经是最后一个资源了");
    }

    public void PreSrc()
    {
        if (CurSrcNum > 0) GoTo(CurSrcNum - 1);
        else Refuse("已经是第一个课程节点的第一个资源了", "已经是第一个资源了");
    }

    /// <summary>A question stands before everything else, and what it is about does not go on behind it.</summary>
    private static bool IsAsked => MsgWinManager.Instance is var box && box != null && box.isOpen;

    private static bool IsHandingIn => GeneralSrcOpDataManager.Instance is var manager && manager != null && manager.IsSubmittingSrcOpData;

    protected override void OnWake() => cell = Owner.Get<QVCourseLineUICell>()!;

    protected override void OnUpdate()
    {
        if (next >= 0)
        {
            // The learner would rather stay. What he hands in closes when the server has it.
            if (CurSrc is { } asked && Hub.activeSrcCellList.Contains(asked) && !IsAsked && !IsHandingIn) next = -1;
            return;
        }
        if (IsAsked) return;
        // A deck or an animation turns its own pages first.
        var (on, back) = (Keyboard.Pressed(Key.PageDown), Keyboard.Pressed(Key.PageUp));
        if (CurSrc is null || !on && !back || Hub.CurActiveSrcCell is not { } front || front != cell.CurCourseLine && front != CurSrc) return;
        Keyboard.Use(on ? Key.PageDown : Key.PageUp);
        // Slides never come whose window was closed on their way, as by what he opened in the room.
        if (CurSrc.Loading && (ResourceKind.Of(CurSrc.Type).Window.Length == 0 || shown != null && shown.isOpen)) TipsWinManager.Tell("加载中，请稍等");
        else if (on) NextSrc();
        else PreSrc();
    }

    private static void Refuse(string reason, string tip)
    {
        Log.Info(reason);
        TipsWinManager.Tell(tip);
    }

    private static bool InSameWindow(QVSource a, QVSource b) => ResourceKind.Of(a.Type).Window is { Length: > 0 } window && window == ResourceKind.Of(b.Type).Window;

    private IEnumerator<IWait?> OpenFirst()
    {
        yield return Wait.Seconds(Pause);
        if (Sources.Count > 0) Open(0);
        else Log.Info("课程资源编号超出当前课程节点的资源数组");
    }

    private void GoTo(int place)
    {
        if (shown != null)
        {
            isFull = shown.isFull;
            shown.LeaveFull();
        }
        var before = CurSrc;
        if (before is not null)
        {
            Log.Info($"上一个资源是{before.Name}，当前要加载的资源是{Sources[place].Name}");
            if (Hub.activeSrcCellList.Contains(before))
            {
                next = place;
                Hub.LeaveByPageKey();
                return;
            }
            if (!InSameWindow(before, Sources[place]) && ResourceKind.Of(before.Type).Window is { Length: > 0 } window && MultiMediaWindowController.instance is var windows && windows != null)
                windows.CloseAllWindowWithName(window);
        }
        Open(place);
    }

    /// <summary>The learner has left a resource that the hub showed.</summary>
    private void GoOn(QVSource left)
    {
        (left.nextStepAction, left.preStepAction) = (null, null);
        if (this == null || next < 0) return;
        var place = next;
        next = -1;
        Open(place);
    }

    private void Open(int place)
    {
        var source = Sources[place];
        (CurSrcNum, CurSrc) = (place, source);
        cell.FocusItem(source);
        var kind = ResourceKind.Of(source.Type);
        if (kind.Window.Length > 0) ShowContent(source);
        else if (kind.OpensOutside) CourseSrcUtility.OpenOutside(source);
        else if (kind.Stacks)
        {
            (source.nextStepAction, source.preStepAction) = (NextSrc, PreSrc);
            Hub.OpenSrcCell(source, cell.ItemOf(source), () => GoOn(source));
        }
        else CourseSrcUtility.OpenUnstackSrc(source);
    }

    private void ShowContent(QVSource source)
    {
        var visit = source.BeginVisit();
        visit.BeginLoad();
        var window = MultiMediaWindowController.instance!.Open(source.Type, source.Url, source.Para, () => { if (visit.Load == VisitLoad.Begun) visit.Fail(""); },
            number => source.StepNum = number,
            count =>
            {
                source.StepCount = count;
                visit.Show();
            })!;
        window.setWindowTitle(source.Name);
        shown = window is QVPptWindow or QVVideoWindow ? window : null;
        if (isFull && shown != null) shown.ShowFull();
        // Only decks are asked for their pages before they can be left.
        if (!ResourceKind.Of(source.Type).HasPages) visit.Show();
    }
}
