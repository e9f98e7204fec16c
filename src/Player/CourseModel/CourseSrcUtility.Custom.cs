using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel;

// The folder "Custom" with what the learner has taken in: a package or a bundle is a folder in it, anything else a file.
public sealed partial class CourseSrcUtility
{
    private const string Custom = "Custom", IsThereAlready = "所选的资源就在导入文件夹中。";

    /// <summary>Linux's number for a full disk; Windows has its own.</summary>
    private const int NoSpace = 28;

    /// <summary>Imports and removals take turns.</summary>
    private static readonly Lock CustomFiles = new();

    internal static string CustomFolder => Path.Combine(Folders.Persistent, Custom);

    /// <summary>
    /// Takes in a file of this machine, of a bundle its whole folder, of a course, a tour or a page all that it names; asks
    /// before it goes over one of the same name.
    /// </summary>
    /// <param name="done">Gets the file's address below <see cref="Folders.Persistent"/>.</param>
    /// <param name="arrived">Gets it as soon as it is there, beside the frames, also when nobody waits for it any more.</param>
    public void CopySrcToPersitentPath(string oriSrcPath, Action<string>? done, Action? fail, Action<string>? arrived = null)
    {
        if (Disk.Find(oriSrcPath) is not { } file || !File.Exists(file)) return;
        file = Path.GetFullPath(file);
        var source = WholeOf(file);
        if (source == file && Belongings.MayHave(file))
        {
            CopyWithBelongings(file, done, fail, arrived);
            return;
        }
        var address = Path.Combine(Custom, Path.GetRelativePath(Path.GetDirectoryName(source)!, file)).Replace('\\', '/');
        AskBeforeReplacing(Path.GetFileName(source), "同名资源已经存在,是否替换？", () =>
        {
            ShowWaiting("正在导入资源");
            StartRoutine(Copy(source, source == file ? CopyFile : CopyFolderToFolder, () => done?.Invoke(address), fail, () => arrived?.Invoke(address)));
        });
    }

    /// <summary>The copy gets a folder of its own, which goes with it.</summary>
    private void CopyWithBelongings(string file, Action<string>? done, Action? fail, Action<string>? arrived)
    {
        var name = Path.GetFileName(file);
        var site = Belongings.IsPage(file) ? Belongings.FolderOf(file) : null;
        // Of another site with a folder of that name, no page would be left that this one does not have.
        var place = PlaceFor(Path.GetFileName(site) ?? Path.GetFileNameWithoutExtension(file), folder => Disk.Exists(Path.Combine(folder, name)) && (site is null || Disk.Names(folder).Where(Belongings.IsPage).All(page => Disk.Exists(Path.Combine(site, page)))));
        AskBeforeReplacing(place, "同名资源已经存在,是否替换？", () =>
        {
            ShowWaiting("正在导入资源");
            StartRoutine(Import("导入资源失败。", folder =>
            {
                var copy = Path.Combine(CustomFolder, place);
                if (Below(copy, file) is not null) throw new IOException(IsThereAlready);
                new Belongings(file, copy).CopyTo(Path.Combine(folder, place), copy);
                return $"{Custom}/{place}/{name}";
            }, address => done?.Invoke(address), fail, arrived));
        });
    }

    public IEnumerator<IWait?> CopyFolderCoroutine(string oriFolderPath, Action? done, Action? fail) => Copy(oriFolderPath, CopyFolderToFolder, done, fail);

    public IEnumerator<IWait?> CopySourceCoroutine(string oriSourcePath, Action? done, Action? fail) => Copy(oriSourcePath, CopyFile, done, fail);

    /// <summary>Copies a folder with all that it holds into another one, over files of the same name.</summary>
    public static void CopyFolderToFolder(string oriFolder, string destParentFolder) =>
        CopyFolderToFolder(oriFolder, destParentFolder, Path.GetFileName(Path.TrimEndingDirectorySeparator(oriFolder)));

    internal static void CopyFolderToFolder(string oriFolder, string destParentFolder, string name)
    {
        var copy = Path.Combine(destParentFolder, name);
        Directory.CreateDirectory(copy);
        foreach (var file in Directory.GetFiles(oriFolder)) CopyFile(file, copy);
        foreach (var folder in Directory.GetDirectories(oriFolder)) CopyFolderToFolder(folder, copy);
    }

    /// <summary>Deletes the whole of what was taken in, given the address of its file, and never anything else.</summary>
    /// <param name="done">Gets the address.</param>
    public void RemoveCustomSourceFromPersitentPath(string urlInPersistent, Action<string>? done, Action? fail)
    {
        ShowWaiting("正在删除资源，请稍候");
        Log.Info("urlInPersistent:" + urlInPersistent);
        StartRoutine(Work("删除资源失败。", () => ItemOf(urlInPersistent) is { } item && Disk.Delete(Path.Combine(CustomFolder, item)), deleted =>
        {
            if (deleted) done?.Invoke(urlInPersistent);
            else fail?.Invoke();
        }, fail));
    }

    /// <summary>What a picked file is a part of: the folder of its bundle, or only the file.</summary>
    internal static string WholeOf(string file)
    {
        var whole = Path.GetDirectoryName(file)!;
        var forOneSystem = Platform.IsSystemFolder(Path.GetFileName(whole));
        if (forOneSystem) whole = Path.GetDirectoryName(whole)!;
        var tagged = whole.EndsWith(']') && ParseType(whole) is not SrcType.Undefine and var type && type == ParseType(file);
        // A bundle in "/Windows" is no reason to copy the whole disk.
        return tagged || forOneSystem && IsBundleSrc(file) && Path.GetFileName(whole).Length > 0 ? whole : file;
    }

    /// <summary>Whether an address leads to something that was taken in.</summary>
    internal static bool IsCopy(string address) => ItemOf(address) is not null;

    /// <summary>Whether two addresses lead to parts of one thing that was taken in: pages of a site, or names that differ in the case of their letters only.</summary>
    internal static bool IsSameCopy(string one, string other) => ItemOf(one) is { } item && item.Equals(ItemOf(other), StringComparison.OrdinalIgnoreCase);

    /// <summary>The folder of what was taken in that holds a path; none if it lies elsewhere.</summary>
    internal static string? ImportOf(string path) => ItemOf(path) is { } item && Path.Combine(CustomFolder, item) is var folder && Directory.Exists(folder) ? folder : null;

    /// <summary>The first thing in "Custom" on the way to an address; none if the address leads elsewhere or to "Custom" itself.</summary>
    private static string? ItemOf(string address)
    {
        if (Shares.IsClosed(address)) return null;
        var path = Path.GetFullPath(Address.Resolve(Folders.Persistent, address.Replace('\\', '/')));
        return Below(CustomFolder, path) is { } rest and not "." ? rest.Split(Path.DirectorySeparatorChar)[0] : null;
    }

    /// <summary>The way from a folder to what lies in it, "." for the folder itself; none to what lies outside.</summary>
    internal static string? Below(string folder, string path)
    {
        var way = Path.GetRelativePath(folder, path);
        return Path.IsPathRooted(way) || way.Split(Path.DirectorySeparatorChar)[0] == ".." ? null : way;
    }

    private static void AskBeforeReplacing(string name, string question, Action import, Action? stays = null)
    {
        if (!Disk.Exists(Path.Combine(CustomFolder, name))) import();
        else if (MsgWinManager.Instance is var box && box != null) box.ShowMsg(question, "确定", import, stays);
    }

    private static IEnumerator<IWait?> Copy(string source, Action<string, string> copy, Action? done, Action? fail, Action? arrived = null) => Import("导入资源失败。", folder =>
    {
        if (Below(source, Path.Combine(CustomFolder, Path.GetFileName(source))) is not null) throw new IOException(IsThereAlready);
        copy(source, folder);
        return source;
    }, _ => done?.Invoke(), fail, _ => arrived?.Invoke());

    private static void CopyFile(string file, string folder) => CopyFile(file, folder, Path.GetFileName(file));

    internal static void CopyFile(string file, string folder, string name)
    {
        var copy = Path.Combine(folder, name);
        Disk.Patiently(file, () => File.Copy(file, copy, overwrite: true), Disk.LongPatience);
        // What comes from a disc or a school's share is often write-protected, and could never be replaced or removed.
        Disk.Patiently(copy, () => File.SetAttributes(copy, FileAttributes.Normal), Disk.LongPatience);
    }

    /// <summary>Works on files beside the frames, then calls off the waiting tip and reports.</summary>
    private static IEnumerator<IWait?> Work<T>(string failure, Func<T> work, Action<T> done, Action? fail)
    {
        var task = Task.Run(() => { lock (CustomFiles) return work(); });
        yield return Wait.For(task);
        if (TipsWinManager.Instance is var tips && tips != null) tips.CancelDyEllipsisTips();
        if (task.Exception?.InnerException is { } e)
        {
            Log.Error(failure, e);
            TipsWinManager.Tell(failure + Reason(e));
            fail?.Invoke();
        }
        else done(task.Result);
    }

    /// <summary>What a learner can do something about, in plain words; the log has the rest.</summary>
    private static string Reason(Exception e) => e switch
    {
        InvalidDataException or XmlException => "文件不完整或已损坏，请重新获取。",
        UnauthorizedAccessException => "没有读写文件的权限。",
        IOException { HResult: NoSpace or unchecked((int)0x80070070) } => "磁盘空间不足。",
        FileInUseException => e.Message + "。",
        _ => e.Message,
    };

    private static void ShowWaiting(string text)
    {
        if (TipsWinManager.Instance is var tips && tips != null) tips.ShowDyEllipsisTipsNeedCancel(text);
    }
}
