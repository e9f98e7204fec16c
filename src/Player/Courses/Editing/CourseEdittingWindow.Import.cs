using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

// Folders of material become chapters, subjects and resources, in the order in which people read their names.
public sealed partial class CourseEdittingWindow
{
    private const float SecondsPerFrame = 0.01f;

    private Routine? import;

    /// <summary>Takes in a folder of chapters.</summary>
    public void ImportCourse()
    {
        Log.Info("从指定文件夹读取自动生成课程文件", this);
        AskForFolder(folder => Import(WriteFolderSrcToCourseContent(folder)));
    }

    /// <summary>Takes a folder into a chapter, a subject or a course line.</summary>
    public void ImportInto(QVEditableItem item) => AskForFolder(folder =>
    {
        Unfold(item);
        Import(item is QVEditableChapter chapter ? WriteFolderSrcToChapter(folder, chapter) : WriteFolderSrcToHolder(folder, (QVEditableHolder)item));
    });

    public override void Close()
    {
        import?.Stop();
        base.Close();
    }

    private IEnumerator<IWait?> WriteFolderSrcToCourseContent(string folder)
    {
        foreach (var chapter in Inside(folder, folders: true)) yield return Wait.For(WriteFolderSrcToChapter(chapter, curCourse!.AddChapter(Path.GetFileName(chapter))));
    }

    private IEnumerator<IWait?> WriteFolderSrcToChapter(string folder, QVEditableChapter chapter)
    {
        foreach (var subject in Inside(folder, folders: true)) yield return Wait.For(WriteFolderSrcToHolder(subject, chapter.AddSubject(Path.GetFileName(subject))));
    }

    private IEnumerator<IWait?> WriteFolderSrcToHolder(string folder, QVEditableHolder holder)
    {
        var begun = Time.Real;
        foreach (var file in Inside(folder, folders: false).Where(ChosenFile.IsSrc))
        {
            AddSource(holder, file, AddressOf(file));
            if (Time.Real - begun < SecondsPerFrame) continue;
            yield return null;
            begun = Time.Real;
        }
        foreach (var bundle in Inside(folder, folders: true).Where(ChosenFile.IsSrc))
            AddSource(holder, bundle, FromCourse(bundle) ?? ChosenFile.GetBundleSrcUrlByDirector(bundle, ChosenFile.WithWholePath));
        yield return null;
    }

    private void AskForFolder(Action<string> chosen)
    {
        if (Document is null) Log.Info("当前没有已经打开的课程文档", this);
        else Ask(FileChoice.Folder, "Load", "Select", [], chosen);
    }

    private void Import(IEnumerator<IWait?> steps)
    {
        import?.Stop();
        import = StartRoutine(Run());

        IEnumerator<IWait?> Run()
        {
            TipsWinManager.Instance!.ShowDyEllipsisTipsNeedCancel("正在自动生成课程，请等待");
            try { yield return Wait.For(steps); }
            finally { TipsWinManager.Instance!.CancelDyEllipsisTips(); }
            Refresh();
        }
    }

    private string[] Inside(string folder, bool folders)
    {
        try { return [.. Disk.Names(folder, folders).Order(NaturalFileComparer.Instance).Select(name => Path.Combine(folder, name))]; }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{folder} cannot be read", e, this);
            TipsWinManager.Tell($"文件夹“{Path.GetFileName(folder)}”无法读取", TipsKind.Error);
            return [];
        }
    }
}
