using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

// Folders of material become chapters, subjects and resources, in the order in which people read their names.
public sealed partial class CourseEdittingWindow
{
    private const double MillisecondsPerFrame = 10;

    private static readonly EnumerationOptions Deeper = new() { RecurseSubdirectories = true, IgnoreInaccessible = true };

    /// <summary>Those that run or wait for their turn.</summary>
    private readonly List<Routine> imports = [];

    /// <summary>What the present import leaves out: files that nobody can open, and those that lie where it does not look.</summary>
    private readonly List<string> unusable = [], elsewhere = [];

    /// <summary>Takes in a folder of chapters.</summary>
    public void ImportCourse()
    {
        Log.Info("从指定文件夹读取自动生成课程文件", this);
        AskForFolder(folder =>
        {
            courseChapterButton.IsOn = true;
            Import(WriteFolderSrcToCourseContent(folder), "没有找到资源：文件应放在“章”里各节的文件夹中");
        });
    }

    /// <summary>Takes a folder into a chapter, a subject or a course line.</summary>
    public void ImportInto(QVEditableItem item) => AskForFolder(folder =>
    {
        Unfold(item);
        if (item is QVEditableChapter chapter) Import(WriteFolderSrcToChapter(folder, chapter), "没有找到资源：文件应放在各节的文件夹中");
        else Import(WriteFolderSrcToHolder(folder, (QVEditableHolder)item), "这个文件夹里没有可以导入的资源");
    });

    public override void Close()
    {
        imports.ForEach(import => import.Stop());
        imports.Clear();
        base.Close();
    }

    private IEnumerator<IWait?> WriteFolderSrcToCourseContent(string folder)
    {
        elsewhere.AddRange(Inside(folder, folders: false));
        foreach (var chapter in Inside(folder, folders: true)) yield return Wait.For(WriteFolderSrcToChapter(chapter, curCourse!.AddChapter(Path.GetFileName(chapter))));
    }

    private IEnumerator<IWait?> WriteFolderSrcToChapter(string folder, QVEditableChapter chapter)
    {
        elsewhere.AddRange(Inside(folder, folders: false));
        foreach (var subject in Inside(folder, folders: true)) yield return Wait.For(WriteFolderSrcToHolder(subject, chapter.AddSubject(Path.GetFileName(subject))));
    }

    private IEnumerator<IWait?> WriteFolderSrcToHolder(string folder, QVEditableHolder holder)
    {
        var share = new FrameShare(MillisecondsPerFrame);
        foreach (var file in Inside(folder, folders: false))
        {
            if (ChosenFile.IsSrc(file)) AddSource(holder, file, AddressOf(file));
            else unusable.Add(file);
            if (!share.IsOver) continue;
            yield return null;
            share = new(MillisecondsPerFrame);
        }
        foreach (var bundle in Inside(folder, folders: true))
            if (ChosenFile.IsSrc(bundle)) AddSource(holder, bundle, FromCourse(bundle) ?? ChosenFile.GetBundleSrcUrlByDirector(bundle, ChosenFile.WithWholePath));
            else if (!ChosenFile.IsOfTour(bundle)) elsewhere.AddRange(Directory.EnumerateFiles(bundle, "*", Deeper).Where(file => !ChosenFile.IsPassing(file)));
        yield return null;
    }

    private void AskForFolder(Action<string> chosen)
    {
        if (Document is null) Log.Info("当前没有已经打开的课程文档", this);
        else Ask(FileChoice.Folder, "Load", "Select", [], chosen);
    }

    /// <param name="ifNone">Told when it brings no resource, as with a folder of another level.</param>
    private void Import(IEnumerator<IWait?> steps, string ifNone)
    {
        int Resources() => Root.GetElementsByTagName("src").Count;
        var earlier = imports.LastOrDefault();
        imports.Add(StartRoutine(Run()));

        IEnumerator<IWait?> Run()
        {
            // It takes itself out of the list, and must stand there by then.
            do yield return null;
            while (earlier is { IsDone: false });
            unusable.Clear();
            elsewhere.Clear();
            var before = Resources();
            TipsWinManager.Instance!.ShowDyEllipsisTipsNeedCancel("正在自动生成课程，请等待");
            try { yield return Wait.For(steps); }
            finally { TipsWinManager.Instance!.CancelDyEllipsisTips(); }
            Refresh();
            imports.RemoveAt(0);
            var leftOut = LeftOut();
            if (Resources() == before) TipsWinManager.Tell(ifNone + leftOut, TipsKind.Warning, leftOut.Length > 0 ? ReadingTime : 0);
            else if (leftOut.Length > 0) TipsWinManager.Tell($"导入了 {Resources() - before} 个资源" + leftOut, TipsKind.Warning, ReadingTime);
        }
    }

    private string LeftOut()
    {
        elsewhere.RemoveAll(file => Path.GetExtension(file) == Ending);
        unusable.AddRange(elsewhere.Where(file => !ChosenFile.IsSrc(file)));
        elsewhere.RemoveAll(unusable.Contains);
        return (unusable.Count > 0 ? "\n" + ChosenFile.Unusable(unusable) : "")
            + (elsewhere.Count > 0 ? $"\n{elsewhere.Count} 个文件不在节的文件夹里：{ChosenFile.Names(elsewhere)}" : "");
    }

    private string[] Inside(string folder, bool folders)
    {
        try { return [.. Disk.Names(folder, folders).Where(name => !ChosenFile.IsPassing(name)).OrderBy(InFigures, NaturalFileComparer.Instance).Select(name => Path.Combine(folder, name))]; }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{folder} cannot be read", e, this);
            TipsWinManager.Tell($"文件夹“{Path.GetFileName(folder)}”无法读取", TipsKind.Error);
            return [];
        }
    }

    /// <summary>第十二章 as 第12章: by its letter, 三 comes before 二.</summary>
    private static string InFigures(string name) =>
        Number().Replace(name, static number => $"{number.Value.Aggregate(0, static (sum, letter) => letter == '十' ? Math.Max(1, sum) * 10 : sum + "一二三四五六七八九".IndexOf(letter) + 1)}");

    [GeneratedRegex("[一二三四五六七八九十]{1,3}")]
    private static partial Regex Number();
}
