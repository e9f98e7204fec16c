using System.Diagnostics;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using Player.Hub;
using RARadiz;

namespace Player.Shell;

/// <summary>Offers newer versions of the program, once a run by itself and whenever the settings ask, and puts them in its place. Windows only.</summary>
[OneInProgram]
public sealed class UpdateManager : Component
{
    public const string ignoreVersionIDKey = "IgnoreVersionID";

    public static UpdateManager? Instance => World.Latest<UpdateManager>();

    /// <summary>Which entries of the list speak of this program.</summary>
    public string softwareKey = "";

    /// <summary>What the computer truly runs: other systems are never offered a Windows package.</summary>
    public bool isWindows = Platform.IsWindows;

    [Part] public Rows versionItemsParent = null!;

    [NotAuthored] public string ignoreVersionID = "", remoteVersionID = "", localUpdateFolder = "";

    /// <summary>The folder that a school copied to its machine. The program's own files lie one level deeper.</summary>
    [NotAuthored] public string curApplicationFolder = "";

    /// <summary>What the learner reads where nothing can be installed; null where it can.</summary>
    internal string? Protected { get; private set; }

    private bool checking, wasSignedIn;

    private Engine.Interface.Window Window => Owner.Get<Engine.Interface.Window>()!;

    private string Program => Path.Combine(curApplicationFolder, Folders.ProductName + ".exe");

    /// <param name="ignoreIgnoreVersion">Leaves out what the learner chose to ignore.</param>
    /// <param name="checkedAction">Called at the end, whatever came of it; not if no server is known.</param>
    public void CheckNewestVersion(bool ignoreIgnoreVersion, Action? checkedAction)
    {
        if (SystemSetting.Instance == null || Installation.Current.StaticRoot == "" || SystemSetting.Instance.remoteNewestVersionUrlPara is not { Length: > 0 } list) return;
        Launch.Current.UpdateChecked = true;
        StartRoutine(ListVersions(RemoteUrl(list), ignoreIgnoreVersion, checkedAction));
    }

    public bool IsNewVersion(string id, bool ignoreIgnoreVersion)
    {
        if (Parse(id) is not { } version) return false;
        // An ignored version takes those before it along.
        if (ignoreIgnoreVersion && Parse(ignoreVersionID) is { } ignored && version.CompareTo(ignored) <= 0) return false;
        return version.CompareTo(Launch.Current.Version) > 0;
    }

    /// <summary>Unpacks a package and, when the learner agrees, ends the program and has it replaced.</summary>
    /// <param name="broken">Told when the package was no good and has been deleted.</param>
    public void ReplaceSoftware(NewVersion version, Action? broken = null)
    {
        if (!checking) StartRoutine(Replace(version, broken));
    }

    public void IgnoreCurVersion()
    {
        if (remoteVersionID != "")
        {
            ignoreVersionID = remoteVersionID;
            Preferences.SetText(ignoreVersionIDKey, ignoreVersionID);
            Preferences.Save();
        }
        CloseWindow(false);
    }

    public void ShowWindow() => Window.Open();

    public void CloseWindow(bool immediately) => Window.Close(immediately);

    protected override void OnWake()
    {
        if (!isWindows)
        {
            Owner.Active = false;
            return;
        }
        var above = Path.GetDirectoryName(Folders.Application)!;
        curApplicationFolder = File.Exists(Path.Combine(above, Folders.ProductName + ".exe")) ? above : Folders.Application;
        ignoreVersionID = Preferences.GetText(ignoreVersionIDKey);
    }

    protected override void OnUpdate()
    {
        if (!Launch.Current.UpdateChecked) CheckNewestVersion(true, null);
        var isSignedIn = Installation.Current.Start.MainSceneLoaded;
        // Whoever signs in has no mind for it; the settings show it again.
        if (isSignedIn && !wasSignedIn) CloseWindow(true);
        wasSignedIn = isSignedIn;
    }

    private static string RemoteUrl(string path) => GeneralUtility.ReplaceVLVR("[VLVR]" + path.TrimStart('/'));

    private static (int, int, int)? Parse(string id) =>
        id.Split('.') is [var a, var b, var c] && int.TryParse(a, out var major) && int.TryParse(b, out var minor) && int.TryParse(c, out var build) ? (major, minor, build) : null;

    private IEnumerator<IWait?> ListVersions(string url, bool ignoreIgnoreVersion, Action? checkedAction)
    {
        using var request = Request.Get(url).Send();
        yield return request;
        // Nobody asked for it, and whoever works is not disturbed.
        while (checkedAction is null && ActiveSrcListManager.Instance is var open && open != null && open.activeSrcCellList.Count > 0) yield return null;
        if (!request.Succeeded) Log.Error("远程文件加载错误：" + request.Error, this);
        else if (versionItemsParent.Count > 0) ShowWindow();
        else if (softwareKey != "")
        {
            var versions = Read(request.Text, ignoreIgnoreVersion);
            if (versions.Count > 0)
            {
                var writing = Task.Run(CanWrite);
                yield return Wait.For(writing);
                Protected = writing.Result ? null : "这个账户不能更改程序所在的文件夹，所以不能安装。请管理员更新程序。";
            }
            // At every start each learner of the school would read of something that he can do nothing about.
            if (versions.Count > 0 && Protected is not null && checkedAction is null) Log.Info($"Version {versions[^1].Id} is not offered: this account cannot change {curApplicationFolder} and what lies beside it", this);
            else Show(versions);
        }
        checkedAction?.Invoke();
    }

    /// <summary>Whether a package finds its place beside the program, and the new files theirs in it.</summary>
    private bool CanWrite()
    {
        try
        {
            TryToReplace();
            // On the system's drive learners can make folders, but no files beside them.
            Directory.CreateDirectory(localUpdateFolder);
            TryToWrite(localUpdateFolder);
            return true;
        }
        // A full disk is told where it matters: there the learner can make room.
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return Disk.IsFull(e); }
    }

    /// <summary>Some folders take new files from everybody, and let nobody change those that are there: the script would try for ever.</summary>
    private void TryToReplace()
    {
        TryToWrite(curApplicationFolder);
        // No version comes without it, and nothing runs or keeps it, as the program's own file.
        var known = Path.Combine(curApplicationFolder, "program", "resources", "scenes", "Start.xml");
        if (!Path.Exists(known)) return;
        try { new FileStream(known, FileMode.Open, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete).Dispose(); }
        catch (IOException) { /* Somebody reads it just now, and whoever may not change it hears of that first. */ }
    }

    private static void TryToWrite(string folder) =>
        new FileStream(Path.Combine(folder, $".{Guid.NewGuid():N}.part"), FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose).Dispose();

    private void Show(List<NewVersion> versions)
    {
        if (versions.Count > 0)
        {
            remoteVersionID = versions.MaxBy(version => Parse(version.Id))!.Id;
            versionItemsParent.Show(versions, (VersionRow row, NewVersion version) => row.Show(version));
            ShowWindow();
        }
        else if (Window.IsOpen)
        {
            CloseWindow(false);
            TipsWinManager.Tell("没有更新的版本，有了一定第一时间通知你。");
        }
    }

    private List<NewVersion> Read(string list, bool ignoreIgnoreVersion)
    {
        var found = new List<NewVersion>();
        var document = new XmlDocument();
        try { document.LoadXml(list); }
        catch (XmlException e)
        {
            Log.Error("The list of versions cannot be read", e, this);
            return found;
        }
        localUpdateFolder = Path.Combine(Path.GetDirectoryName(curApplicationFolder) ?? curApplicationFolder, "Update");
        foreach (var entry in document.SelectNodes("Root/Version")!.Cast<XmlElement>().Where(entry => entry.GetAttribute("type") == softwareKey))
        {
            var id = entry.GetAttribute("id");
            if (Parse(id) is null) Log.Warn($"\"{id}\" is no version", this);
            if (!IsNewVersion(id, ignoreIgnoreVersion)) continue;
            var package = RemoteUrl(entry.GetAttribute("url"));
            var file = Path.GetFileName(WebAddress.WithoutQuery(entry.GetAttribute("url")));
            if (file.Trim('.').Length == 0) Log.Warn($"Version {id} names no package", this);
            else found.Add(new(softwareKey, id, entry.InnerText.Trim(), package, Path.Combine(localUpdateFolder, file), entry.GetAttribute("signature").Trim()));
        }
        return found;
    }

    private IEnumerator<IWait?> Replace(NewVersion version, Action? broken)
    {
        checking = true;
        TipsWinManager.Instance!.ShowDyEllipsisTipsNeedCancel("正在解压安装包……请稍候……");
        yield return Wait.Seconds(0.3f);
        var folder = Path.GetDirectoryName(version.Package)!;
        // A program that lies directly on a drive has no folder with a name.
        var name = Path.GetFileName(Path.TrimEndingDirectorySeparator(curApplicationFolder)) is { Length: > 0 } own ? own : Folders.ProductName;
        var unpacked = Path.Combine(folder, name);
        var script = Path.Combine(folder, version.Id + ".bat");
        Log.Info("unzipTargetUrl:" + unpacked, this);
        var work = Task.Run(() =>
        {
            // Checked and unpacked from the one file that is open: it could be exchanged in between.
            using var package = File.OpenRead(version.Package);
            if (!UpdateKey.Fits(version, package)) return false;
            package.Position = 0;
            // The script has nobody to tell that it could copy nothing: the old version would start again and offer the same.
            TryToReplace();
            using var zip = new Zip(package);
            // What an earlier attempt left would be installed as well.
            if (Directory.Exists(unpacked)) Directory.Delete(unpacked, recursive: true);
            try
            {
                zip.Unpack(unpacked);
                File.WriteAllText(script, UpdateScript.Write(unpacked, curApplicationFolder, Program));
            }
            catch
            {
                GiveBack(unpacked);
                throw;
            }
            return true;
        });
        yield return Wait.For(work);
        TipsWinManager.Instance!.CancelDyEllipsisTips();
        checking = false;
        var problem = work.Exception?.InnerException;
        if (problem is InvalidDataException || Disk.IsFull(problem) || work is { IsCompletedSuccessfully: true, Result: false })
        {
            Log.Error(problem is null ? "The package is not the one that was signed" : $"The package cannot be unpacked: {problem.Message}", this);
            File.Delete(version.Package);
            TipsWinManager.Tell(problem is null ? "安装包的签名不符，已经删除。请告诉管理员。" : Disk.IsFull(problem) ? "磁盘空间不足，没有安装。请清理磁盘后重新下载。" : "安装包已损坏，请重新下载。", TipsKind.Error);
            broken?.Invoke();
        }
        else if (problem is not null)
        {
            Log.Error("The package cannot be unpacked", problem, this);
            TipsWinManager.TellWhole("程序安装位置可能存在读写权限问题，请尝试将整个程序拷贝到D:/Program Files/Quorvane文件夹下,再尝试。");
        }
        else
        {
            yield return null;
            MsgWinManager.Instance!.ShowMsg("是否立刻安装？立刻安装将会自动关闭并卸载当前版本程序。", "确定", () => Install(script, version.Package));
        }
    }

    /// <summary>Half a version is of no use to anybody, and may hold the last room of the disk: no lesson would open any more.</summary>
    private static void GiveBack(string unpacked)
    {
        try { Disk.Patiently(unpacked, () => Directory.Delete(unpacked, recursive: true)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{unpacked} stays: {e.Message}"); }
    }

    private static void Install(string script, string package)
    {
        // The files of a program that runs cannot be replaced.
        if (IsOpenTwice()) MsgWinManager.Instance!.ShowMsg("这个程序还开着另一个窗口。请先退出那一个，再继续安装。", "继续", () => Install(script, package));
        else App.AskToQuit(() =>
        {
            // It is unpacked, and as large as the program. The script deletes only what it has copied.
            try { foreach (var left in Directory.GetFiles(Path.GetDirectoryName(package)!, Path.GetFileName(package) + "*")) Disk.Delete(left); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{package} stays: {e.Message}"); }
            Launcher.Open(script, atOnce: true);
        });
    }

    private static bool IsOpenTwice()
    {
        // Elsewhere nothing is replaced.
        if (!OperatingSystem.IsWindows()) return false;
        using var own = Process.GetCurrentProcess();
        return Array.Exists(Process.GetProcessesByName(own.ProcessName), other =>
        {
            using (other)
            {
                try { return other.Id != own.Id && other.MainModule?.FileName == own.MainModule?.FileName; }
                // Another user's, or one that has just ended.
                catch (Exception e) when (e is System.ComponentModel.Win32Exception or InvalidOperationException) { return false; }
            }
        });
    }
}
