using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

// Where the files of an editor lie, and how they name each other.
public abstract partial class CourseFileEditor
{
    private const string NothingOpen = "没有正在编辑的课程", Elsewhere = "保存到别处", CourseFolder = "courseEditorFolder", MaterialFolder = "courseMaterialFolder";

    /// <summary>Seconds for a tip with names of files.</summary>
    protected const float ReadingTime = 8;

    /// <summary>How the file was when it was read.</summary>
    private (DateTime, long) version;

    /// <summary>The folder from which the document names its files, if it does so.</summary>
    private string named = "";

    /// <summary>Where the last course was chosen or saved; the learner's documents before that.</summary>
    public static string LastFolder => Preferences.GetText(CourseFolder) is { Length: > 0 } last && Disk.Exists(last) ? last : Folders.Documents;

    /// <summary>Some courses name what lies beside them from their own folder on, so that the folder can be handed on whole.</summary>
    protected bool HasPrefix => Document is not null && new QVEditableCourse(Root).HasPrefix;

    /// <param name="path">Another place for it; empty for its own.</param>
    /// <param name="saved">Called once it lies there.</param>
    public void Save(string path, Action? saved = null)
    {
        if (Document is null)
        {
            Log.Info(NothingOpen, this);
            TipsWinManager.Tell(NothingOpen);
        }
        else if (path.Length == 0 && fullPath.Length > 0 && VersionOf(fullPath) is var now && now != version)
            // Whoever has moved it, or the folder around it, would find the work of today nowhere: it would lie alone where it was.
            MsgWinManager.Instance!.ShowMsg($"“{Path.GetFileName(fullPath)}”" + (now == default ? "已经不在原来的位置，可能被移动、改名或删除了。" : "打开以后又被修改过。现在保存，会丢掉那些修改。"), Elsewhere, "仍然保存", () => WriteElsewhere(saved), () => Write(fullPath, saved));
        else Write(path.Length > 0 ? path : fullPath, saved);
    }

    /// <summary>How such a course names a file: from its folder on, or by the whole path, since all other ways would be looked for in its folder. None for all other courses.</summary>
    protected string? FromCourse(string file) => HasPrefix ? ChosenFile.Within(named, file) ?? file : null;

    /// <summary>Begins where the last course was chosen, or the last material, which may lie deep in folders of its own.</summary>
    /// <param name="endings">The files that can be chosen; all if there is none.</param>
    protected static void Ask(FileChoice choice, string title, string button, string[] endings, Action<string> chosen, string? folder = null, string name = "")
    {
        var isMaterial = endings.Length == 0;
        FileDialog.Ask(new(choice, title, button)
        {
            StartFolder = folder ?? (isMaterial && Preferences.GetText(MaterialFolder) is { Length: > 0 } last && Disk.Exists(last) ? last : LastFolder),
            FileName = name,
            Filters = isMaterial ? [] : [new("", endings)],
            AllFiles = isMaterial,
        }, path =>
        {
            if (path is null) return;
            // Who names a folder gets a file of that name beside it, and none without a name in it.
            if (endings.Contains(Path.GetFileName(path)) && Path.GetDirectoryName(path) is { } named) path = named + Path.GetFileName(path);
            // The folder of material is chosen from the one around it.
            if (Path.GetDirectoryName(path) is { } around) Preferences.SetText(isMaterial ? MaterialFolder : CourseFolder, around);
            chosen(path);
        });
    }

    /// <summary>Whoever renames or deletes a file does not know which courses list it, and learners would be the first to notice.</summary>
    private IEnumerator<IWait?> TellWhatIsMissing()
    {
        var (document, list) = (Document, fullPath);
        string[] urls = [.. Root.All("//*").Select(static element => element.GetAttribute("url")).Distinct()];
        // A share may take its time.
        var looking = Task.Run(() => urls.Where(url => Listed.IsMissing(url, list)).ToList());
        yield return Wait.For(looking);
        if (Document == document && looking.Result is { Count: > 0 } missing) TipsWinManager.Tell($"有 {missing.Count} 项材料找不到了：{ChosenFile.Names(missing)}", TipsKind.Warning, ReadingTime);
    }

    private static (DateTime, long) VersionOf(string path) => Disk.Find(path) is { } found && new FileInfo(found) is { Exists: true } file ? (file.LastWriteTimeUtc, file.Length) : default;

    private void Write(string path, Action? saved)
    {
        if (HasPrefix) NameFrom(Path.GetDirectoryName(path)!);
        try { Xml.Save(Document!, path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{path} cannot be saved", e, this);
            MsgWinManager.Instance!.ShowMsg($"“{Path.GetFileName(path)}”没有保存：{(Disk.IsFull(e) ? "磁盘已满" : "这个文件夹不能写入，或文件正被其他程序使用")}。", Elsewhere, () => WriteElsewhere(saved));
            return;
        }
        (fullPath, version) = (path, VersionOf(path));
        unsaved = false;
        // Some of what it names may be called otherwise from there.
        Refresh();
        Log.Info("课程已保存到：" + path, this);
        TipsWinManager.Tell("课程已保存", TipsKind.Success);
        saved?.Invoke();
    }

    /// <summary>Where the file's own place does not take it, or somebody else's changes would go, the work need not be given up.</summary>
    private void WriteElsewhere(Action? saved) => Ask(FileChoice.Save, Elsewhere, "保存", [Ending], path => Write(path, saved), Folders.Documents, Path.GetFileName(fullPath));

    /// <summary>The machine is shut down and nobody could be asked: what was not saved lies beside its file, or among the learner's documents where that place takes nothing.</summary>
    protected override void OnQuit()
    {
        if (!App.EndsWithSystem || !IsUnsaved) return;
        var name = Path.GetFileNameWithoutExtension(fullPath) + "（未保存）";
        foreach (var folder in new[] { Path.GetDirectoryName(fullPath)!, Folders.Documents })
        {
            var path = Path.Combine(folder, name + Ending);
            // He may not have looked yet at what was kept for him before, and two editors may have the same file open.
            for (var n = 2; Disk.Exists(path); n++) path = Path.Combine(folder, $"{name} ({n}){Ending}");
            try
            {
                Xml.Save(Document!, path);
                return;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error($"{path} cannot be saved", e, this); }
        }
    }

    private static string? WayFrom(string folder, string file) => ChosenFile.Within(folder, file) ?? ChosenFile.CopyWithin(folder, file);

    /// <summary>Names what lies in a folder from there on, and by its whole path what does not.</summary>
    private void NameFrom(string folder)
    {
        foreach (var element in Root.All("//*").Where(element => element.GetAttribute("url").Length > 0)) element.SetAttribute("url", Way(element.GetAttribute("url")));
        if (Root.First("thumbnailUrl") is { InnerText.Length: > 0 } cover) cover.InnerText = Way(cover.InnerText);
        named = folder;

        string Way(string url)
        {
            if (Path.IsPathRooted(url)) return WayFrom(folder, url) ?? url;
            if (Address.IsAbsolute(url) || url.StartsWith('[')) return url;
            // It was named from the program's data on, before the course got its prefix.
            if (!Disk.Exists(Path.Combine(named, url)) && Disk.Find(Path.Combine(Folders.Resources, url)) is { } data) return data;
            // The whole folder may have been moved, with all that the course names.
            return folder == named ? url : Path.GetFullPath(Path.Combine(named, url.Replace('\\', '/'))) is var file && WayFrom(folder, file) is { } way ? way : file;
        }
    }
}
