using Engine.Interface;
using Engine.Scenes;
using Player.CourseModel;

namespace Player.Hub;

/// <summary>Lists the resources of a subject; a click opens one, and the list comes back when that is closed.</summary>
public sealed class QVSubjectUICell : BaseSourceUICell
{
    [Part] public Label subjectName = null!;
    [Part] public Rows srcIconParent = null!;

    /// <summary>Stands in the list's place when there is nothing to list.</summary>
    [Part] public Label nothing = null!;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        subjectName.Text = entry.Name;
        var subject = (QVSubject)entry;
        // One that is written in its course has no file; one that could not be read before is tried again.
        if (subject.Url.Length == 0 || subject.Loaded && !subject.LoadedFail) InitializeSrcList(subject);
        else StartRoutine(CourseFile.Load(subject, document =>
        {
            subject.LoadContent(subject.xDoc = document, false);
            InitializeSrcList(subject);
        }, () => Say("主题打不开，" + CourseFile.Advice(subject))));
    }

    private void Open(QVSource source)
    {
        if (CourseSrcUtility.IsStackSrc(source)) ActiveSrcListManager.Instance!.OpenSrcCell(source, srcIconParent.RowOf(source)?.Find("Icon")?.Get<Rect>());
        else CourseSrcUtility.OpenUnstackSrc(source);
    }

    private void InitializeSrcList(QVSubject subject)
    {
        srcIconParent.Show(subject.SourcesList, (Button row, QVSource source) =>
        {
            (row.Label!.Text, row.Owner.GetBelow<Icon>()!.Glyph) = (source.Name, source.Icon ?? "");
            row.Owner.Find("Scored")!.Active = source.IsScoreSource;
            row.onClick.Add(() => Open(source));
        });
        if (subject.SourcesList.Count == 0) Say("这个主题还没有资源");
    }

    private void Say(string text) => (nothing.Text, nothing.Owner.Active) = (text, true);
}
