/*
 * Builds the view of an open course and opens what is picked in it. LoadSrcUI turns to the
 * catalogue and has CourseManager read the course; when that succeeds, LoadCourseUI fills the
 * three lists and picks the one to begin with. Course lines, maps and search results go through
 * List, subjects through the tree, and the rows of them all call Open. The entry opened last is
 * shared by these lists, which mark its row.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;
using Player.Hub;

namespace Player.Courses;

/// <summary>Shows an open course: its chapters with their subjects, its course lines and its knowledge maps.</summary>
public sealed partial class QVCourseUICell : BaseSourceUICell
{
    public enum CourseViewingMode { Catelog, CourseLine, KMap, AIAgent }

    /// <summary>
    /// Null until LoadSrcUI has run; a search before that does nothing.
    /// </summary>
    private QVCourse? curCourse;
    private QVSrcCell? chosen;

    [Part] public Label courseName = null!;
    [Part] public Toggle catelogBtn = null!, courseLineBtn = null!, kMapBtn = null!;
    [Part("ClassContent")] public SceneObject catelogWin = null!;
    [Part("CourseLinesList")] public SceneObject courseLineWin = null!;
    [Part("KMapsList")] public SceneObject kMapWin = null!;

    /// <summary>Stands in the lists' place when there is nothing to list.</summary>
    [Part] public Label nothing = null!;

    public CourseViewingMode curCourseViewingMode { get; private set; } = CourseViewingMode.CourseLine;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        var (course, visit) = ((QVCourse)entry, entry.Visit);
        curCourse = course;
        courseName.Text = course.Name;
        nothing.Owner.Active = false;
        ChangeCourseMode(CourseViewingMode.Catelog);
        // A course whose document is already there does not count as loading again.
        if (course.xDoc is null) visit.BeginLoad();
        CourseManager.Read(course, () =>
        {
            // The answer may come after this cell was destroyed. The visit is told first in any
            // case, and only then is the cell tested, so the order of the two conditions matters.
            if (visit.Show() && this != null) LoadCourseUI(course);
        }, reason =>
        {
            Log.Warn($"{course.Url} cannot be read: {reason}");
            if (visit.Fail(reason) && this != null) Say("课程文件打不开，" + CourseFile.Advice(course));
        });
    }

    /// <summary>Shows one of the lists; none while the learner talks to the course's assistant.</summary>
    public void ChangeCourseMode(CourseViewingMode mode)
    {
        // Refuses a number cast to the enum that stands for no mode.
        if (!Enum.IsDefined(mode)) return;
        curCourseViewingMode = mode;
        (catelogWin.Active, courseLineWin.Active, kMapWin.Active) =
            (mode == CourseViewingMode.Catelog, mode == CourseViewingMode.CourseLine, mode == CourseViewingMode.KMap);
        // The assistant has no toggle, and the switch below would take the maps' button for it.
        if (mode == CourseViewingMode.AIAgent) return;
        (mode switch { CourseViewingMode.Catelog => catelogBtn, CourseViewingMode.CourseLine => courseLineBtn, _ => kMapBtn }).IsOn = true;
    }

    public void FoldOrUnfoldSubjectListUIInChapter(QVChapter chapter)
    {
        // Loading sets this to false, so the first press opens the chapter and the second closes
        // it.
        chapter.IsFolding = !chapter.IsFolding;
        ListOf(catelogWin).Unfold();
    }

    protected override void OnWake()
    {
        base.OnWake();
        catelogBtn.onValueChanged.Add(on => { if (on) ChangeCourseMode(CourseViewingMode.Catelog); });
        courseLineBtn.onValueChanged.Add(on => { if (on) ChangeCourseMode(CourseViewingMode.CourseLine); });
        kMapBtn.onValueChanged.Add(on => { if (on) ChangeCourseMode(CourseViewingMode.KMap); });
        searchInputField.onValueChanged.Add(SearchByText);
        // Who presses Enter does not want to wait.
        searchInputField.onEndEdit.Add(_ => SearchWhenTyped(atOnce: true));
        searchInputField.hits = searchResultUIParent;
    }

    protected override void OnUpdate() => SearchWhenTyped();

    private void LoadCourseUI(QVCourse course)
    {
        courseName.Text = course.Name;
        // The state is kept in the course and not in the rows, so it would otherwise last from an
        // earlier opening.
        foreach (var chapter in course.SubjectsList.OfType<QVChapter>()) chapter.IsFolding = false;
        course.ClearResultList();
        ListContents();
        courseLineBtn.Interactable = course.CourseLinesList.Count > 0;
        kMapBtn.Interactable = course.KMapsList.Count > 0;
        List(courseLineWin, course.CourseLinesList);
        List(kMapWin, course.KMapsList);
        // The catalogue was already chosen in LoadSrcUI and stays if it has entries. Without
        // subjects, a course with two lines and one map begins with its lines; the message comes
        // only when all three lists are empty.
        if (course.SubjectsList.Count > 0) return;
        if (course.CourseLinesList.Count > 0) ChangeCourseMode(CourseViewingMode.CourseLine);
        else if (course.KMapsList.Count > 0) ChangeCourseMode(CourseViewingMode.KMap);
        else Say("这门课还没有内容");
    }

    /// <summary>A chapter is open while its <see cref="QVChapter.IsFolding"/> is true.</summary>
    private void ListContents() => ListOf(catelogWin).ShowTree(curCourse!.SubjectsList, part => part is QVChapter { IsFolding: true } chapter ? chapter.SubjectsList : [], (CourseRow row, object part, int depth) =>
    {
        // A chapter's row folds and unfolds, while other rows open their entry. Depth 0 is the top
        // level, so a subject within a chapter is shown as inside and one beside the chapters is
        // not.
        if (part is QVChapter chapter) row.Show(chapter, () => FoldOrUnfoldSubjectListUIInChapter(chapter));
        else Show(row, (QVSrcCell)part, inside: depth > 0);
    });

    private void List(SceneObject panel, IReadOnlyList<QVSrcCell> entries) => ListOf(panel).Show(entries, (CourseRow row, QVSrcCell entry) => Show(row, entry, inside: false));

    private void Show(CourseRow row, QVSrcCell entry, bool inside) => row.Show(entry, inside, chosen: entry == chosen, () => Open(entry, row));

    /// <summary>
    /// Looks at inactive objects too, because lists are filled while their panels are hidden: at
    /// most one of the three is active at a time.
    /// </summary>
    private static ListView ListOf(SceneObject panel) => panel.GetBelow<ListView>(inactiveToo: true)!;

    private void Open(QVSrcCell entry, CourseRow row)
    {
        Log.Info($"加载{entry.Type} : {entry.Url}");
        chosen = entry;
        // Entries that do not stack bypass the hub. The others go to it together with the
        // rectangle of the pressed row, except subjects, which pass none.
        if (!CourseSrcUtility.IsStackSrc(entry)) CourseSrcUtility.OpenUnstackSrc(entry);
        else ActiveSrcListManager.Instance!.OpenSrcCell(entry, entry is QVSubject ? null : row.Owner.Get<Rect>());
        // A row compares itself with the chosen entry when it is shown, so the lists are refreshed
        // after the choice has changed.
        foreach (var list in Owner.GetAllBelow<ListView>()) list.Refresh();
    }

    private void Say(string text) => (nothing.Text, nothing.Owner.Active) = (text, true);
}
