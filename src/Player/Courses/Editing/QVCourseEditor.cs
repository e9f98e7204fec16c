using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Courses;

/// <summary>Changes what a course file lists, in the order in which it stands there, and which files with course lines belong to it.</summary>
[OneInProgram]
public sealed class QVCourseEditor : CourseFileEditor
{
    private const string LineEnding = ".courseline";

    [Part("Title/nameText")] public Label nameText = null!;
    [Part("ToggleGroup/CourseStructButton")] public Toggle structButton = null!;
    [Part("ToggleGroup/CourseLinesListButton")] public Toggle linesButton = null!;

    protected override string Ending => ".course";
    protected override string RootName => "course";
    protected override string NewTitle => "新建课程";
    protected override string OpenTitle => "选择要打开的课程文件";

    private QVEditableCourse Course => new(Root);

    public void NewCourse() => AskForNew();

    public void OpenCourse() => AskForOld();

    public void CloseCourse() => LeaveThen(Close);

    public void SaveCourse() => Save("");

    public void Add(AddingRow row)
    {
        if (row.Into is QVEditableChapter chapter) Reveal(chapter.AddSubject());
        else if (row.Into is QVEditableSubject subject) Ask(FileChoice.Open, "Load", "Select", [], file => Add(file, chosen => subject.AddSource(Path.GetFileNameWithoutExtension(chosen), AddressOf(chosen))));
        else if (linesButton.IsOn) Ask(FileChoice.Open, "选择课程线文件", "确定", [LineEnding], AddLine);
        else Reveal(Course.AddChapter());
    }

    /// <summary>What a course line holds is changed in its own editor.</summary>
    internal override bool CanUnfold(QVEditableItem item) => item is not QVEditableCourseLine && base.CanUnfold(item);

    internal override bool IsUnfolded(QVEditableItem item) => !base.IsUnfolded(item);

    protected override void Begin(XmlElement root, string name)
    {
        var course = new QVEditableCourse(root) { name = name, intro = "" };
        root.AppendChild(root.OwnerDocument.CreateElement("tags"));
        course.MakePlaces();
    }

    protected override IEnumerable<object> Outermost() => linesButton.IsOn
        ? [.. Course.courseLines, new AddingRow("添加课程线", null)]
        : [.. Course.chapters, new AddingRow("添加章", null)];

    protected override IEnumerable<object> Inside(QVEditableItem item) => item switch
    {
        QVEditableChapter chapter => [.. chapter.subjects, new AddingRow("添加专题", chapter)],
        QVEditableSubject subject => [.. subject.sources, new AddingRow("添加资源", subject)],
        _ => [],
    };

    protected override void ShowHead()
    {
        var course = Document is null ? null : Course;
        nameText.Text = course?.name ?? "";
        introField.SetTextWithoutNotify(course?.intro ?? "");
        tagsField.SetTextWithoutNotify(course?.tags ?? "");
        introField.Interactable = tagsField.Interactable = course is not null;
    }

    protected override void TakeIntro(string text) => Course.intro = text;

    protected override void TakeTags(string text) => Course.tags = text;

    protected override void OnStart()
    {
        base.OnStart();
        structButton.onValueChanged.Add(_ => Refresh());
    }

    private void AddLine(string file)
    {
        if (!Path.GetExtension(file).Contains("courseline", StringComparison.OrdinalIgnoreCase)) Log.Info("这不是一个课程线文件", this);
        else Reveal(Course.AddCourseLine(Path.GetFileNameWithoutExtension(file), "", AddressOf(file)));
    }
}
