/*
 * Fills the list of an open course line and keeps it in step with what is played. LoadSrcUI lists
 * a line that is already loaded, or has its file read first; both ways end in LoadCourseLineUI,
 * which fills the rows and then starts the CourseLineSrcManager on the same object. That player
 * answers the previous and next buttons, while FocusItem marks and reveals the row of a source.
 * Every update tells the deck panel how much room the list takes.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;
using Player.Hub;
using Player.Media;

namespace Player.Courses;

/// <summary>Lists the resources of an open course line; what plays them stands beside it.</summary>
public sealed class QVCourseLineUICell : BaseSourceUICell
{
    /// <summary>Between the list and the windows beside it.</summary>
    private const float Gap = 24;

    /// <summary>
    /// Found on waking, which must come before LoadSrcUI, as the state of the buttons is read from
    /// it.
    /// </summary>
    private CourseLineSrcManager player = null!;

    [Part("CourseNodesViewer")] public SceneObject nodesViewer = null!;
    [Part] public Label lineName = null!;
    [Part] public Rows contentUIParent = null!;
    [Part("CourseNodesViewer/PreBtn")] public Button preBtn = null!;
    [Part("CourseNodesViewer/NextBtn")] public Button nextBtn = null!;

    /// <summary>Stands in the list's place when there is nothing to list.</summary>
    [Part] public Label nothing = null!;

    public QVCourseLine CurCourseLine { get; private set; } = null!;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        var line = (QVCourseLine)entry;
        (CurCourseLine, lineName.Text) = (line, line.Name);
        UpdatePreNextBtnsInteractable();
        if (line.haveLoaded)
        {
            line.Visit.Show();
            LoadCourseLineUI();
        }
        else StartRoutine(CourseFile.Load(line, document =>
        {
            line.LoadContent(document, false);
            // The label was set before the file was read, so it is taken again in case the content
            // brought another name.
            lineName.Text = line.Name;
            LoadCourseLineUI();
        }, () => Say("课程线打不开，" + CourseFile.Advice(line))));
    }

    /// <summary>
    /// Of five sources, number 0 turns off the previous button and number 4 the next one. An empty
    /// list makes the upper bound -1, so next stays off from 0 on.
    /// </summary>
    public void UpdatePreNextBtnsInteractable() =>
        (preBtn.Interactable, nextBtn.Interactable) = (player.CurSrcNum > 0, player.CurSrcNum < CurCourseLine.SourcesList.Count - 1);

    public override void DestroyMyself()
    {
        if (MultiMediaWindowController.instance is var windows && windows != null) windows.CloseAllWindow();
        // Gives the room back, since a destroyed cell has no more updates that would do it.
        StandBeside(0);
        base.DestroyMyself();
    }

    /// <summary>Shows which resource is being played.</summary>
    public void FocusItem(QVSource? source)
    {
        foreach (var row in contentUIParent.Owner.GetAllBelow<CourseLineItem>()) row.SetFocus(row.Owner.Get<Entry>()?.Value == source);
        // A source without a row is not scrolled to.
        if (source is not null && ItemOf(source) is var item && item != null) contentUIParent.Owner.GetAbove<ScrollView>()!.Reveal(item);
        UpdatePreNextBtnsInteractable();
    }

    public Rect? ItemOf(QVSource source) => contentUIParent.RowOf(source)?.Get<Rect>();

    protected override void OnWake()
    {
        base.OnWake();
        player = Owner.Get<CourseLineSrcManager>()!;
        preBtn.onClick.Add(player.PreSrc);
        nextBtn.onClick.Add(player.NextSrc);
    }

    protected override void OnUpdate()
    {
        var list = nodesViewer.Get<Window>()!;
        // Room is kept only while the list is open and this line is the hub's current resource: a
        // list 300 wide takes 324, and in other cases the deck gets the whole width.
        StandBeside(list.IsOpen && ActiveSrcListManager.Instance!.CurActiveSrcCell == CurCourseLine ? nodesViewer.Get<Rect>()!.Width + Gap : 0);
    }

    /// <summary>A deck that is as large as can be does not lie under the list.</summary>
    private static void StandBeside(float width)
    {
        if (QVWinManager.instance is var panel && panel != null) panel.LeftRoom = width;
    }

    private void LoadCourseLineUI()
    {
        var sources = CurCourseLine.SourcesList;
        Log.Info($"该课程线共{sources.Count}个资源节点");
        contentUIParent.Show(sources, (CourseLineItem item, QVSource source) => item.Show(source, sources.IndexOf(source) + 1));
        if (sources.Count == 0) Say("这条课程线还没有资源");
        // Comes after the rows, so that a source focused from here on can be found among them.
        player.Begin();
    }

    private void Say(string text) => (nothing.Text, nothing.Owner.Active) = (text, true);
}
