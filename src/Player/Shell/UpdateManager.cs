using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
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

    private bool checking;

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
    public void ReplaceSoftware(string versionId, string package, Action? broken = null)
    {
        if (!checking) StartRoutine(Replace(versionId, package, broken));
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
    }

    private static string RemoteUrl(string path) => GeneralUtility.ReplaceVLVR("[VLVR]" + path.TrimStart('/'));

    private static (int, int, int)? Parse(string id) =>
        id.Split('.') is [var a, var b, var c] && int.TryParse(a, out var major) && int.TryParse(b, out var minor) && int.TryParse(c, out var build) ? (major, minor, build) : null;

    private IEnumerator<IWait?> ListVersions(string url, bool ignoreIgnoreVersion, Action? checkedAction)
    {
        using var request = Request.Get(url).Send();
        yield return request;
        if (!request.Succeeded) Log.Error("远程文件加载错误：" + request.Error, this);
        else if (versionItemsParent.Count > 0) ShowWindow();
        else if (softwareKey != "") Show(Read(request.Text, ignoreIgnoreVersion));
        checkedAction?.Invoke();
    }

    private void Show(List<NewVersion> versions)
    {
        if (versions.Count > 0)
        {
            remoteVersionID = versions[^1].Id;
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
            found.Add(new(id, entry.InnerText.Trim(), package, Path.Combine(localUpdateFolder, Path.GetFileName(WebAddress.WithoutQuery(package)))));
        }
        return found;
    }

    private IEnumerator<IWait?> Replace(string versionId, string package, Action? broken)
    {
        checking = true;
        TipsWinManager.Instance!.ShowDyEllipsisTipsNeedCancel("正在解压安装包……请稍候……");
        yield return Wait.Seconds(0.3f);
        var folder = Path.GetDirectoryName(package)!;
        var unpacked = Path.Combine(folder, Path.GetFileName(curApplicationFolder));
        var script = Path.Combine(folder, versionId + ".bat");
        Log.Info("unzipTargetUrl:" + unpacked, this);
        var work = Task.Run(() =>
        {
            // What an earlier attempt left would be installed as well.
            if (Directory.Exists(unpacked)) Directory.Delete(unpacked, recursive: true);
            using (var zip = Zip.Open(package)) zip.Unpack(unpacked);
            File.WriteAllText(script, UpdateScript.Write(unpacked, curApplicationFolder, Program));
        });
        yield return Wait.For(work);
        TipsWinManager.Instance!.CancelDyEllipsisTips();
        checking = false;
        if (work.Exception?.InnerException is InvalidDataException damaged)
        {
            Log.Error("The package is damaged", damaged, this);
            File.Delete(package);
            TipsWinManager.Tell("安装包已损坏，请重新下载。", TipsKind.Error);
            broken?.Invoke();
        }
        else if (work.Exception is { } problem)
        {
            Log.Error("The package cannot be unpacked", problem.InnerException!, this);
            TipsWinManager.TellWhole("程序安装位置可能存在读写权限问题，请尝试将整个程序拷贝到D:/Program Files/Quorvane文件夹下,再尝试。");
        }
        else
        {
            yield return null;
            MsgWinManager.Instance!.ShowMsg("是否立刻安装？立刻安装将会自动关闭并卸载当前版本程序。", "确定", () =>
            {
                Launcher.Open(script);
                App.Quit();
            });
        }
    }
}
