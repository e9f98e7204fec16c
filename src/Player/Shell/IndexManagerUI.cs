using Engine.Base;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Shell;

/// <summary>The settings window of the start scene: which servers are asked, what this machine keeps, and whose program it is.</summary>
[OneInProgram]
public sealed class IndexManagerUI : GeneralWindow
{
    private const int ServersPage = 0, StoragePage = 1, SparePage = 2, ResetPage = 3;

    public static IndexManagerUI? Instance => World.Latest<IndexManagerUI>();

    /// <summary>One toggle for each page, in the same order.</summary>
    public Toggle?[] togglesList = [];
    public SceneObject?[] winsList = [];

    [Part] public Label curServerSourceIPText = null!, curServerSourcePortText = null!, curServerRequestIPText = null!, curServerRequestPortText = null!;
    [Part("ServerSourceIP/InputField")] public InputField serverSourceIPIF = null!;
    [Part("ServerSourcePort/InputField")] public InputField serverSourcePortIF = null!;
    [Part("ServerRequestIP/InputField")] public InputField serverRequestIPIF = null!;
    [Part("ServerRequestPort/InputField")] public InputField serverRequestPortIF = null!;

    /// <summary>One button for each server to choose from, with its title, which shows only if there are any.</summary>
    [Part] public Rows remoteServerBtnsParent = null!;
    [Part] public SceneObject remoteServersTitle = null!;

    [Part] public Label aboutText = null!;

    [NotAuthored] public bool remoteServerUILoaded;

    protected override void OnWake()
    {
        base.OnWake();
        togglesList[SparePage]!.Owner.Active = false;
        if (Platform.IsWebBuild) togglesList[StoragePage]!.Owner.Active = togglesList[ResetPage]!.Owner.Active = false;
    }

    protected override void OnStart()
    {
        base.OnStart();
        for (var i = 0; i < togglesList.Length; i++)
        {
            var page = i;
            togglesList[i]!.onValueChanged.Add(on =>
            {
                if (on) ShowSubWin(page);
            });
        }
        if (Platform.IsWebBuild) togglesList[ServersPage]!.Owner.Active = winsList[ServersPage]!.Active = false;
        else UpdateServerIPInfo();
    }

    protected override void OnUpdate()
    {
        if (!remoteServerUILoaded && SystemSetting.remoteServers.Count > 0)
        {
            remoteServerUILoaded = remoteServersTitle.Active = true;
            remoteServerBtnsParent.Show(SystemSetting.remoteServers, (Button row, RemoteServer server) => (row.Label!.Text, row.On) = ($"{server.org}--{server.name}", IsInUse(server)));
        }
        if (curServerSourceIPText.Text == "" || curServerRequestIPText.Text == "") UpdateServerIPInfo();
    }

    public void OpenWindow(int num)
    {
        OpenWindow();
        ShowSubWin(num);
    }

    public void ShowSubWin(int num)
    {
        for (var i = 0; i < winsList.Length; i++)
        {
            winsList[i]!.Active = i == num;
            togglesList[i]!.SetIsOnWithoutNotify(i == num);
        }
        aboutText.Text = string.Join('\n', new[] { SystemSetting.about_platformName, SystemSetting.about_authorizeObjectName, SystemSetting.about_version, SystemSetting.about_websiteUrl, SystemSetting.about_copyright }.Where(line => line != ""));
    }

    /// <summary>Shows which servers are asked at the moment.</summary>
    public void UpdateServerIPInfo()
    {
        if (Platform.IsWebBuild || SystemSetting.Instance == null) return;
        (curServerSourceIPText.Text, curServerSourcePortText.Text) = (SystemSetting.Instance.serverSourceIP, SystemSetting.serverSourcePort);
        (curServerRequestIPText.Text, curServerRequestPortText.Text) = (SystemSetting.Instance.serverRequestIP, SystemSetting.serverRequestPort);
    }

    /// <summary>Takes the addresses that were typed.</summary>
    public void SetTypedServer()
    {
        if (Platform.IsWebBuild) return;
        SetServer(serverSourceIPIF.Text, serverRequestIPIF.Text, serverSourcePortIF.Text, serverRequestPortIF.Text);
    }

    /// <summary>Takes one of the servers on offer.</summary>
    public void SetRemoteServer(RemoteServer server) => SetServer(server.sourceIP, server.requestIP, server.sourcePort, server.requestPort);

    /// <summary>Opens the page from which this program can be downloaded.</summary>
    public void OpenDownloadPage()
    {
        if (SystemSetting.Instance == null)
        {
            Log.Info("SystemSetting.instance为空");
            return;
        }
        var address = SystemSetting.Instance.downloadPageUrl;
        Log.Info(address == "" ? "下载页面地址为空" : "下载页面：" + address);
        if (address != "" && !Platform.IsWebBuild) Housekeeping.OpenPage(address);
    }

    public void ClearCache() => Housekeeping.ClearCache();

    public void ClearSetting() => Housekeeping.ClearSetting();

    private static bool IsInUse(RemoteServer server) => SystemSetting.Instance is var now && now != null
        && (server.sourceIP, server.sourcePort, server.requestIP, server.requestPort) == (now.serverSourceIP, SystemSetting.serverSourcePort, now.serverRequestIP, SystemSetting.serverRequestPort);

    private void SetServer(string sourceIP, string requestIP, string sourcePort, string requestPort)
    {
        var refused = false;
        SystemSetting.Instance.ChangeServerIP(sourceIP, requestIP, sourcePort, requestPort, problem =>
        {
            refused = true;
            TipsWinManager.Tell(problem, TipsKind.Warning);
        });
        UpdateServerIPInfo();
        foreach (var server in SystemSetting.remoteServers) remoteServerBtnsParent.Refresh(server);
        if (refused) return;
        if (PlatformLoadingUI.Instance != null) PlatformLoadingUI.Instance.isEffect = false;
        if (MsgWinManager.Instance != null) MsgWinManager.Instance.ShowMsg("服务器IP已设置，需要重启软件？", "确定", App.Quit);
    }
}
