using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>Lists what is in a course: its chapters, course lines and knowledge maps, or what a search finds.</summary>
[OneInProgram]
public sealed class CourseListWin : QVStaticWindow
{
    private const float Edge = 12, Indent = 28;

    /// <summary>The course files to choose from.</summary>
    public List<string> courses = [];
    public Dropdown? choice;

    /// <summary>For courses that were imported, and for those that can still be brought to this machine.</summary>
    public SceneObject? removeBtn, cacheBtn;
    public InputField? search;
    public SceneObject? tabs;
    public ListView? list;

    /// <summary>Stands in the list's place when there is nothing to list.</summary>
    public SceneObject? nothing;
    public Label? nothingText, nothingHint;

    private readonly CourseLibrary library = new();
    private readonly List<(object Entry, int Depth)> rows = [];
    private readonly List<QVSource> found = [];
    private Routine? reading, searching;
    private QVSource? chosen;

    /// <summary>The course that is listed.</summary>
    public QVCourse? Course { get; private set; }

    protected override void OnStart()
    {
        choice!.onValueChanged.Add(index => Open(library.Courses[index].Course));
        search!.onValueChanged.Add(Search);
        foreach (var tab in Tabs)
            tab.onValueChanged.Add(on =>
            {
                if (!on) return;
                search.SetTextWithoutNotify("");
                List(fromTop: true);
            });
    }

    public override void OpenWindow(bool immediately)
    {
        base.OpenWindow(immediately);
        if (reading is { IsDone: false } || library.Courses.Count > 0) return;
        // Goes on while a 3D resource has the screen and this window is switched off.
        reading = CourseSrcUtility.instance!.StartRoutine(ReadCourses());
    }

    public void Open(QVCourse? course)
    {
        Course = course;
        removeBtn!.Active = library.Find(course) is { Imported.Length: > 0 };
        cacheBtn!.Active = course is not null && !removeBtn.Active;
        // A long table of contents begins with its first chapter open and the others to choose from.
        foreach (var chapter in course?.SubjectsList.OfType<QVChapter>().Skip(1) ?? []) chapter.IsFolding = true;
        foreach (var line in course?.CourseLinesList.Skip(1) ?? []) line.IsFolding = true;
        // Some packages hold nothing but a course line.
        Tabs[course is { SubjectsList.Count: 0, CourseLinesList.Count: > 0 } ? 1 : 0].IsOn = true;
        search!.SetTextWithoutNotify("");
        List(fromTop: true);
    }

    /// <summary>Opens the window that keeps a course's resources on this machine.</summary>
    public void OpenCache()
    {
        var menu = World.First<ISystemMenu>();
        if (Course is null || !menu.IsAlive() || CourseSrcCacheWin.Instance == null) return;
        menu.SetBatchCacheWinVisible(true);
        CourseSrcCacheWin.Instance.InitializeCourseCache(Course);
    }

    /// <summary>Lets the learner choose a package, and lists the course in it.</summary>
    public void AskForPackage() => FileDialog.Ask(new(FileChoice.Open, "导入课程包", "导入") { Filters = [new("课程包", ".cpk", ".cpkwin", ".cpkan", ".cpkweb")], AllFiles = false }, path =>
    {
        if (path is not null && this != null) library.Import(path, taken => Offer(taken.Course));
    });

    public void AskToRemove()
    {
        if (library.Find(Course) is { Imported.Length: > 0 } course && MsgWinManager.Instance is var box && box != null)
            box.ShowMsg($"移除导入的“{course.Course.Name}”？它的文件会从这台电脑上删除。", "移除", () => library.Remove(course, () => Offer(null)));
    }

    /// <summary>Lists the resources whose names or first letters hold the text.</summary>
    public void Search(string text)
    {
        StopRoutine(searching);
        if (Course is not { } course) return;
        text = text.Trim();
        if (text.Length == 0)
        {
            course.ClearResultList();
            List(fromTop: true);
            return;
        }
        if (course.CurSearchTaskFinished && course.curKeyString.Length > 0 && text.Contains(course.curKeyString))
        {
            var gone = new HashSet<QVSource>();
            searching = StartRoutine(course.SearcFromResultListByText(text, source => gone.Add(source)));
            found.RemoveAll(gone.Contains);
        }
        else
        {
            course.ClearResultList();
            found.Clear();
            searching = StartRoutine(course.SearcFromCourseSrcsListByText(text, found.Add));
        }
        rows.Clear();
        foreach (var source in found) rows.Add((source, 0));
        Show(fromTop: true, $"没有找到“{text}”", "换个关键字，或输入拼音首字母，如 CL");
    }

    private List<Toggle> Tabs => tabs!.GetAllBelow<Toggle>(inactiveToo: true);

    private void List(bool fromTop)
    {
        rows.Clear();
        if (Course is not { } course)
        {
            Show(fromTop, "还没有课程", "导入一个课程包，或者检查网络后重试");
            return;
        }
        if (library.Find(course) is { Problem: { Length: > 0 } problem })
        {
            Show(fromTop, "这门课打不开", problem);
            return;
        }
        var tab = Tabs.FindIndex(tab => tab.IsOn);
        if (tab == 0)
            foreach (var part in course.SubjectsList)
            {
                if (part is QVSubject alone)
                {
                    Add(alone, 0);
                    continue;
                }
                var chapter = (QVChapter)part;
                rows.Add((chapter, 0));
                if (chapter.IsFolding) continue;
                foreach (var subject in chapter.SubjectsList) Add(subject, 1);
            }
        else if (tab == 1)
            foreach (var line in course.CourseLinesList)
            {
                rows.Add((line, 0));
                if (line.IsFolding) continue;
                foreach (var source in line.SourcesList) rows.Add((source, 1));
            }
        else
            foreach (var map in course.KMapsList) rows.Add((map, 0));
        Show(fromTop, tab == 1 ? "这门课没有课程线" : tab == 2 ? "这门课没有知识图谱" : "这门课还没有内容", "");

        void Add(QVSubject subject, int depth)
        {
            rows.Add((subject, depth));
            if (subject.IsFolding) return;
            foreach (var source in subject.SourcesList) rows.Add((source, depth + 1));
        }
    }

    private void Show(bool fromTop, string ifEmpty, string hint)
    {
        (nothingText!.Text, nothingHint!.Text) = (ifEmpty, hint);
        nothing!.Active = rows.Count == 0;
        list!.Show(rows.Count, Fill);
        if (fromTop) list.Owner.GetAbove<ScrollView>()!.VerticalPosition = 1;
    }

    private void Fill(SceneObject row, int index)
    {
        var (entry, depth) = rows[index];
        var (icon, text, button) = (row.Find("Icon")!.Get<Icon>()!, row.Find("Text")!.Get<Label>()!, row.Get<Button>()!);
        var isChosen = entry == chosen;
        (icon.Glyph, text.Text) = entry switch
        {
            QVChapter chapter => (chapter.IsFolding ? "unfold" : "fold", chapter.Name),
            QVSrcCell cell => (cell.Icon ?? "", cell.Name),
            _ => ("", ""),
        };
        text.Style = entry is QVSource ? "body" : depth == 0 ? "strong" : "body";
        (text.Color, icon.Color) = isChosen ? (Theme.ColorOf("accent"), Theme.ColorOf("accent")) : (Theme.ColorOf("text1"), Theme.ColorOf("text2"));
        row.Find("Scored")!.Active = entry is QVSource { IsScoreSource: true };
        row.Get<Stack>()!.Inset = new(Edge + depth * Indent, 0, Edge, 0);
        button.On = isChosen;
        button.onClick.ClearAdded();
        button.onClick.Add(() => Press(entry));
    }

    private void Press(object entry)
    {
        switch (entry)
        {
            case QVChapter chapter: chapter.IsFolding = !chapter.IsFolding; break;
            case QVSubject subject: subject.IsFolding = !subject.IsFolding; break;
            case QVCourseLine { haveLoaded: false } line:
                StartRoutine(ReadLine(line));
                return;
            case QVCourseLine line: line.IsFolding = !line.IsFolding; break;
            case QVSource source:
                chosen = source;
                list!.Refresh();
                if (CourseSrcUtility.IsStackSrc(source)) GeneralSourceViewAPI.Instance.OpenQVSrcCell(source, null, null);
                else CourseSrcUtility.OpenUnstackSrc(source);
                return;
        }
        List(fromTop: false);
    }

    private IEnumerator<IWait?> ReadCourses()
    {
        Show(fromTop: true, "正在读取课程", "");
        yield return Wait.For(library.Read(courses, () =>
        {
            if (library.Courses.Count > 0) Offer(Course);
        }));
        Offer(Course);
    }

    /// <summary>Lists what there is to choose from, and opens a course, or else the first that can be read.</summary>
    private void Offer(QVCourse? course)
    {
        // Another scene may have come while the courses were read.
        if (this == null) return;
        if (library.Find(course) is null) course = library.Courses.OrderBy(one => one.Problem.Length).FirstOrDefault()?.Course;
        choice!.SetOptions(library.Courses.Select(one => one.Imported.Length > 0 ? one.Course.Name + "（已导入）" : one.Course.Name));
        if (course is not null) choice.SetValueWithoutNotify(library.Courses.ToList().FindIndex(one => one.Course == course));
        if (course is null || course != Course) Open(course);
    }

    private IEnumerator<IWait?> ReadLine(QVCourseLine line)
    {
        yield return Wait.For(CourseLibrary.Read(line));
        if (!line.haveLoaded) CourseSrcUtility.TellMissing(line.Url);
        line.IsFolding = false;
        List(fromTop: false);
    }
}
