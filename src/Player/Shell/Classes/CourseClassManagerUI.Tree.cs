using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;
using Player.Hub;

namespace Player.Shell;

// What is scored in the course of the chosen class, below its chapters and subjects.
public sealed partial class CourseClassManagerUI
{
    private const string OnlyScored = "（子目录仅显示计分资源，可点主题课程学习本节其它资源）";

    /// <summary>Lists the course. At first its chapters are closed; an update keeps them as they are.</summary>
    public void LoadCourseCatelogManageWindow(QVCourse course, bool isUpdate)
    {
        studentsCountText.Text = $"{curCourseClass!.studentsCount} 人";
        if (!isUpdate)
            foreach (var chapter in course.SubjectsList.OfType<QVChapter>()) chapter.IsFolding = true;
        nothingScored.Active = course.SubjectsList.Count == 0;
        courseClassChapterItemParent.ShowTree(course.SubjectsList, Inside, (ClassTreeRow row, object part, int depth) => row.Show(part, depth, this));
    }

    /// <summary>Here a chapter that is folded is closed.</summary>
    private static IEnumerable<object> Inside(object part) => part switch
    {
        QVChapter { IsFolding: false } chapter => chapter.SubjectsList,
        QVSubject subject => ScoredIn(subject),
        _ => [],
    };

    private static IEnumerable<QVSource> ScoredIn(QVSubject subject) => subject.SourcesList.Where(source => source.IsScoreSource);

    internal static string NoteOf(QVSubject subject) => ScoredIn(subject).Any() ? OnlyScored : "";

    public void FoldChapter(QVChapter chapter) => SetFolding(chapter, true);

    public void UnfoldChapter(QVChapter chapter) => SetFolding(chapter, false);

    public void FoldUnfoldChapter(QVChapter chapter) => SetFolding(chapter, !chapter.IsFolding);

    /// <summary>Opens a subject with all that is in it.</summary>
    public void EnterSubject(QVSubject subject) => Open(subject, null);

    internal void Open(QVSrcCell entry, Rect? from)
    {
        ActiveSrcListManager.Instance!.OpenSrcCell(entry, from);
        if (Desktop.instance is var home && home != null) home.HideDesktop();
    }

    private void SetFolding(QVChapter chapter, bool folded)
    {
        chapter.IsFolding = folded;
        courseClassChapterItemParent.Unfold();
    }
}

/// <summary>A chapter, a subject or a scored resource in the tree of a class.</summary>
public sealed class ClassTreeRow : Component
{
    [Part] public Icon icon = null!;
    [Part] public Label text = null!, note = null!;
    [Part] public Button statisticsButton = null!, exportSrcButton = null!;

    internal void Show(object part, int depth, CourseClassManagerUI window)
    {
        var (row, source) = (Owner.Get<Button>()!, part as QVSource);
        Owner.Get<Indent>()!.Level = depth;
        (icon.Owner.Active, text.Bold) = (part is not QVSubject, part is QVChapter);
        statisticsButton.Owner.Active = exportSrcButton.Owner.Active = source is not null;
        row.onClick.ClearAdded();
        row.On = source is not null && source == window.ShownSource;
        exportSrcButton.Waiting = source is not null && window.IsExporting(source);
        note.Text = "";
        switch (part)
        {
            case QVChapter chapter:
                (text.Text, icon.Glyph) = (chapter.Name, chapter.IsFolding ? window.unfoldIcon : window.foldIcon);
                row.onClick.Add(() => window.FoldUnfoldChapter(chapter));
                break;
            case QVSubject subject:
                (text.Text, note.Text, subject.myRectTran) = (subject.Name, CourseClassManagerUI.NoteOf(subject), Owner.Get<Rect>());
                row.onClick.Add(() => window.EnterSubject(subject));
                break;
            default:
                (text.Text, icon.Glyph) = (source!.Name, CourseSrcUtility.GetIcon(source.Url));
                note.Text = CourseSrcUtility.GetTypeName(source.Url);
                row.onClick.Add(() => window.Open(source, Owner.Get<Rect>()));
                statisticsButton.onClick.ClearAdded();
                statisticsButton.onClick.Add(() => window.ShowStatistics(source));
                exportSrcButton.onClick.ClearAdded();
                exportSrcButton.onClick.Add(() => window.Export(source));
                break;
        }
        // A subject's note says little to who knows it, and gives way to the name; but it does not leave the row.
        (note.Owner.Get<Rect>()!.Grow, note.Owner.Get<Rect>()!.MinWidth) = part is QVSubject ? (1, note.Text.Length > 0 ? 56 : 0) : (0, 0);
        text.Owner.Get<Rect>()!.Grow = part is QVSubject ? 0 : 1;
    }
}
