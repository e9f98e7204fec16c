using System.Xml;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

/// <summary>Makes and changes courses: chapters with subjects and their resources, and course lines. Whole folders of material can be taken in.</summary>
[OneInProgram]
public sealed partial class CourseEdittingWindow : CourseFileEditor
{
    public static CourseEdittingWindow? Instance => World.Latest<CourseEdittingWindow>();

    [Part("Title/name")] public InputField nameField = null!;
    [Part] public Button saveCourseBtn = null!;
    [Part] public Button importBtn = null!;
    [Part("Tabs/Chapters")] public Toggle courseChapterButton = null!;
    [Part("Tabs/Lines")] public Toggle courseLinesListButton = null!;

    /// <summary>None while no course is open.</summary>
    public QVEditableCourse? curCourse => Document is null ? null : new(Root);

    protected override string Ending => ".course";
    protected override string RootName => "course";
    protected override string NewTitle => "新建课程";
    protected override string OpenTitle => "选择要打开的课程文件";

    /// <summary>The home screen has taken its place.</summary>
    private bool isAside;

    public void OpenWindow()
    {
        isAside = false;
        Owner.Get<Window>()!.Open();
    }

    /// <summary>The course stays open in it.</summary>
    public void CloseWindow()
    {
        if (Owner.Get<Window>() is not { IsOpen: true } window) return;
        Remind();
        isAside = true;
        window.Close();
    }

    /// <summary>Is there again for whoever goes back to the scene from the home screen.</summary>
    public void ComeBack()
    {
        if (isAside) OpenWindow();
    }

    /// <summary>The learner works with the other editor now.</summary>
    public void StayAway() => isAside = false;

    /// <summary>Its own closing button asks what becomes of changes; those that are not to be saved are given up.</summary>
    public void Leave() => LeaveThen(() =>
    {
        if (IsUnsaved) Close();
        CloseWindow();
        isAside = false;
    });

    public void NewCourse() => AskForNew();

    public void OpenCourse() => AskForOld();

    public void OpenCourse(string path) => Load(path);

    public void CloseCourse() => LeaveThen(Close);

    public void SaveCourse() => Save("");

    public void SaveCourse(string path, Action? saved) => Save(path, saved);

    /// <summary>The row at the end adds a chapter or a course line, the sign in a row something into it.</summary>
    public void Add(AddingRow row)
    {
        if (courseLinesListButton.IsOn) Reveal(curCourse!.AddCourseLine(UnnamedLine, NoLineIntro));
        else Reveal(curCourse!.AddChapter());
    }

    public void AddInto(QVEditableItem item)
    {
        if (item is QVEditableChapter chapter)
        {
            Unfold(chapter);
            Reveal(chapter.AddSubject());
        }
        else Ask(FileChoice.Open, "Load", "Select", [], file =>
        {
            Unfold(item);
            Add(file, chosen => AddSource((QVEditableHolder)item, chosen, AddressOf(chosen)));
        });
    }

    /// <summary>Learners may remove none.</summary>
    public override bool CanDelete(QVEditableSource source) => base.CanDelete(source) && SystemSetting.curUserType != UserType.General;

    internal override RowTools ToolsFor(QVEditableItem item) => base.ToolsFor(item) | item switch
    {
        QVEditableSource or QVEditableCourseLine { url.Length: > 0 } => RowTools.Move,
        _ => RowTools.Add | RowTools.Import | RowTools.Move,
    };

    protected override void Begin(XmlElement root, string name)
    {
        new QVEditableCourse(root) { name = UnnamedCourse, intro = NoIntro, tags = "" }.MakePlaces();
    }

    protected override IEnumerable<object> Outermost() => courseLinesListButton.IsOn
        ? [.. curCourse!.courseLines, new AddingRow("添加课程线", null)]
        : [.. curCourse!.chapters, new AddingRow("添加章", null)];

    protected override IEnumerable<object> Inside(QVEditableItem item) => item switch
    {
        QVEditableChapter chapter => chapter.subjects,
        QVEditableHolder holder => holder.sources,
        _ => [],
    };

    protected override void ShowHead()
    {
        var course = curCourse;
        nameField.SetTextWithoutNotify(course?.name ?? "");
        introField.SetTextWithoutNotify(course?.intro ?? "");
        tagsField.SetTextWithoutNotify(course?.tags ?? "");
        nameField.Interactable = introField.Interactable = tagsField.Interactable = importBtn.Interactable = saveCourseBtn.Interactable = course is not null;
    }

    protected override void TakeIntro(string text) => curCourse!.intro = text;

    protected override void TakeTags(string text) => curCourse!.tags = text;

    protected override string AddressOf(string file) => FromCourse(file) ?? ChosenFile.GetGeneralSrcUrlByFile(file, ChosenFile.WithWholePath);

    protected override void OnStart()
    {
        base.OnStart();
        nameField.onValueChanged.Add(text =>
        {
            if (curCourse is { } course) course.name = text;
        });
        courseChapterButton.onValueChanged.Add(_ => Refresh());
    }

    private static QVEditableSource AddSource(QVEditableHolder into, string file, string address) =>
        into.AddSource(Directory.Exists(file) ? Path.GetFileName(file) : Path.GetFileNameWithoutExtension(file), address, ChosenFile.IsOfSchool);
}
