using Engine.Base;
using Engine.Files;
using Farweave;

namespace Player.Bridge;

/// <summary>An output that writes files into a folder of its own.</summary>
public abstract class WOutFileBase : WOutBase
{
    public DirType outDirType;

    /// <summary>The folder below that of the type. Outputs that clear their folder need one each.</summary>
    public string middlePath = "FarweaveOut";

    internal string targetDirectory = "";

    /// <summary>What stands behind the first "." does not count.</summary>
    public string fileNameWithoutExtName = "";
    public SuffixType suffixType;

    /// <summary>The file written last.</summary>
    protected string targetFileFullPath = "";

    private bool isReady;

    protected override void OnStart() => GetReady();

    /// <summary>A value may come before the scene has begun.</summary>
    private protected void GetReady()
    {
        if (isReady) return;
        isReady = true;
        fileNameWithoutExtName = fileNameWithoutExtName.Split('.')[0];
        targetDirectory = GeneralUtility.Locate(this, outDirType, middlePath) ?? "";
        if (targetDirectory.Length == 0) return;
        try { GeneralUtility.MakeOutFolder(targetDirectory); }
        catch (Exception e) { Log.Error($"{Owner.Name} 的 {GetType().Name} 无法创建输出文件夹: {e.Message}", source: this); }
    }

    /// <summary>Deletes the folder with everything in it, unless it is one that others need too.</summary>
    public virtual void ClearTargetDirectory()
    {
        GetReady();
        GeneralUtility.FinishWriting();
        try
        {
            if (targetDirectory.Length == 0 || !Disk.Exists(targetDirectory) || !Reach.MayTouch(this, targetDirectory)) return;
            // One that was there before, or holds what others have laid into it, is no folder of an output.
            if (GeneralUtility.IsOutFolder(targetDirectory) && IsOwn(new(Disk.PlaceToWrite(targetDirectory)))) Disk.Delete(targetDirectory);
            else Log.Warn($"{Owner.Name} 的 {GetType().Name} 不能清空此文件夹: {targetDirectory}", this);
        }
        catch (Exception e) { Log.Error("输出错误：" + e.Message, source: this); }
    }

    public virtual void DeleteTargetFile()
    {
        GeneralUtility.FinishWriting();
        if (targetFileFullPath.Length == 0 || !Reach.MayTouch(this, targetFileFullPath)) return;
        try { Disk.Delete(targetFileFullPath); }
        catch (Exception e) { Log.Error("输出错误：" + e.Message, source: this); }
    }

    /// <summary>Writes one file. The end is told whether or not it could be written.</summary>
    private protected void Write(string ending, Action<string> write)
    {
        GetReady();
        OnStartOut();
        WriteNow(ending, write);
        OnEndOut();
    }

    /// <summary>The same beside the frames, for what takes long.</summary>
    private protected void WriteLater(string ending, Action<string> write)
    {
        GetReady();
        OnStartOut();
        GeneralUtility.WriteLater(() =>
        {
            WriteNow(ending, write);
            MainThread.Post(() => { if (this != null) OnEndOut(); });
        });
    }

    // The program may end.
    protected override void OnDestroy() => GeneralUtility.FinishWriting();

    private void WriteNow(string ending, Action<string> write)
    {
        try
        {
            if (targetDirectory.Length == 0) throw new DirectoryNotFoundException("没有输出文件夹");
            if (!Reach.IsName(this, fileNameWithoutExtName)) throw new IOException("文件名不能包含文件夹");
            GeneralUtility.MakeOutFolder(targetDirectory);
            if (!Reach.HasRoom(this, Disk.PlaceToWrite(targetDirectory))) throw new IOException("磁盘快满了");
            targetFileFullPath = GeneralUtility.GetTargetFilePath(targetDirectory, fileNameWithoutExtName, suffixType, ending);
            write(targetFileFullPath);
        }
        catch (Exception e) { Log.Error("输出错误：" + e.Message, source: this); }
    }

    /// <summary>Whether a folder is a real one, below all that others use, and reached over no link.</summary>
    private bool IsOwn(DirectoryInfo folder)
    {
        var root = outDirType == DirType.Absolute ? folder.Root : new DirectoryInfo(Disk.PlaceToWrite(GeneralUtility.RootFor(this, outDirType)));
        if (outDirType == DirType.Absolute && Enum.GetValues<Environment.SpecialFolder>().Select(Environment.GetFolderPath).Append(Folders.Desktop).Append(Folders.Documents)
            .Any(standard => standard.Length > 0 && IsAtOrBelow(new(standard), folder))) return false;
        for (var at = folder; at is not null && !IsSame(at, root); at = at.Parent)
            if (at.LinkTarget is not null) return false;
        return !IsSame(folder, root) && IsAtOrBelow(folder, root);
    }

    private static bool IsAtOrBelow(DirectoryInfo? folder, DirectoryInfo above)
    {
        while (folder is not null && !IsSame(folder, above)) folder = folder.Parent;
        return folder is not null;
    }

    private static bool IsSame(DirectoryInfo a, DirectoryInfo b) =>
        Path.TrimEndingDirectorySeparator(a.FullName).Equals(Path.TrimEndingDirectorySeparator(b.FullName), OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase);
}
