/*
 * Shows the state of the local network and turns button presses into calls to
 * NetworkConnectManager. Entering the network mode starts a search through BroadCast, which calls
 * back either with a host to join or with the offer to become one. After that the manager and its
 * sockets drive the display through the callbacks that OnStart registers. ShowRole, ShowRows and
 * PlacePanels each set one part of the picture, and every state is put together from them. The
 * list of machines is kept in listed and drawn anew on each change.
 */
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Lan;

/// <summary>Leads a room or joins one: looks for a host, offers what can be done, and lists who is connected.</summary>
[OneInProgram]
public sealed class NetworkConnectUI : Component
{
    private const float SlideSeconds = 0.3f;

    [Part("Content")] public Rect contentRectTran = null!;
    [Part("PCList")] public Group netPCListCanvasGroup = null!;
    [Part("PCList/Panel")] public Rect netPCListPanel = null!;
    [Part("EnterBtn")] public Button enterNetModeBtn = null!;
    [Part("ExitBtn")] public Button exitNetModeBtn = null!;
    [Part("WaitingText")] public Label waitingText = null!;
    [Part("StatusIcon")] public Icon statusIcon = null!;
    [Part("Roles")] public SceneObject btnGroupGO = null!;
    [Part("Texts")] public SceneObject textGroupGO = null!;
    [Part("StartServerBtn")] public Button startAsServerBtn = null!;
    [Part("ConnectBtn")] public Button startAsClientBtn = null!;
    [Part("StopServerBtn")] public Button stopServerBtn = null!;
    [Part("DisconnectBtn")] public Button disconnectFromServerBtn = null!;
    [Part("MyIP/Value")] public Label myIPText = null!;
    [Part("ServerIP/Value")] public Label serverIPText = null!;
    [Part("ConnectCount/Value")] public Label serverConnectCountText = null!;
    [Part("Nobody")] public Label nobodyText = null!;
    [Part("Items")] public Rows netPCItemsParent = null!;

    private readonly List<NetPlayer> listed = [];
    /// <summary>
    /// The address from the last successful search; ShowReadyToClientUI sets it before it offers
    /// the button, and Connect uses it.
    /// </summary>
    private string hostFound = "";

    private static NetworkConnectManager Network => NetworkConnectManager.Instance!;

    public void EnterNetMode()
    {
        Log.Info("进入网络模式", this);
        ShowFrame(inNetwork: true);
        Say("检测服务器…", "search");
        Network.isNetworkMode = true;
        BroadCast.Instance!.StartUDPClient(ShowReadyToClientUI, ShowReadyToServerUI);
    }

    public void ExitNetMode()
    {
        if (Network.isNetworkMode)
        {
            // Cleared before StopNetwork, because that calls back into this class. For a host, the
            // stopServerAction handler would otherwise start a new search; for a client, this very
            // method runs again and, with the flag down, only resets the display.
            Network.isNetworkMode = false;
            PlacePanels(hosting: false);
            Network.StopNetwork(ClearNetPC);
        }
        ShowNoNetworkStatus();
    }

    public void StartHost() => Network.StartAsServer(ShowServerUI);

    public void Connect() => Network.StartAsClient(hostFound, ShowClientUI);

    public void StopHost()
    {
        // The network mode stays on, so the stopServerAction handler goes on to EnterNetMode and
        // looks for a host again. Until then no role is offered.
        ShowWaitingUI();
        Network.StopNetwork(null);
    }

    public void Disconnect()
    {
        // For a client this runs ExitNetMode through disconnectActionAsClient, which turns the
        // network mode off. EnterNetMode must therefore come after it, to turn the mode on again
        // and search anew.
        Network.StopNetwork(null);
        EnterNetMode();
    }

    public void DisconnectPC(NetPlayer player)
    {
        Log.Info("断开连接：" + player.Address, this);
        // Sent before the removal, since SendMsgToPlayer finds the connection by the address in
        // the manager's dictionary. The row goes when the manager next tells of departures.
        Network.SendMsgToPlayer(player.Address, new ProtocolStr("Logout|0"));
        Network.RemovePlayer(player.Address);
    }

    /// <summary>
    /// In the network mode but neither host nor client, the display is left as it is, so a search
    /// or an offer stays visible.
    /// </summary>
    public void UpdateStatus()
    {
        if (!Network.isNetworkMode) ShowNoNetworkStatus();
        else if (Network.IsServer) ShowServerUI();
        else if (Network.IsClient) ShowClientUI();
    }

    protected override void OnWake() => ShowNoNetworkStatus();

    protected override void OnStart()
    {
        // Needs a manager that has already found both of its sockets, as its OnWake does.
        Network.addNetPlayerAction += AddNetPCUIItem;
        Network.removeNetPlayerAction += RemoveNetPCUIItem;
        Network.disconnectActionAsClient += ExitNetMode;
        Network.stopServerAction += () =>
        {
            ClearNetPC();
            // Leaving the network mode stops the host as well.
            if (Network.isNetworkMode) EnterNetMode();
        };
        Network.socketClient!.updateUIAction += UpdateStatus;
        Network.socketServer!.onUpdateUI += UpdateStatus;
    }

    protected override void OnUpdate()
    {
        if (Network.isNetworkMode && Network.IsServer) serverConnectCountText.Text = $"{Network.ClientCountConnected}";
    }

    private void ShowNoNetworkStatus()
    {
        ShowFrame(inNetwork: false);
        ShowRole(null);
        ShowRows();
        waitingText.Text = "";
    }

    private void ShowReadyToClientUI(string host)
    {
        hostFound = host;
        Say("发现主机，点击连接……", "search");
        ShowRole(startAsClientBtn);
        ShowRows();
    }

    private void ShowReadyToServerUI()
    {
        Say("暂无主机，可启动作为主机……", "info");
        ShowRole(startAsServerBtn);
        ShowRows();
    }

    private void ShowServerUI()
    {
        Say("本机已作为服务器", "success");
        ShowRole(stopServerBtn);
        myIPText.Text = Network.socketServer!.ServerIP;
        ShowRows(myIPText, serverConnectCountText);
        PlacePanels(hosting: true);
    }

    private void ShowClientUI()
    {
        Say("本机已连接到服务器", "success");
        ShowRole(disconnectFromServerBtn);
        myIPText.Text = Network.socketClient!.MyIP;
        ShowRows(myIPText);
        PlacePanels(hosting: false);
    }

    private void ShowWaitingUI()
    {
        Say("扫描网络主机，请等待……", "search");
        ShowRole(null);
        ShowRows();
        PlacePanels(hosting: false);
    }

    private void ShowFrame(bool inNetwork)
    {
        btnGroupGO.Active = textGroupGO.Active = inNetwork;
        enterNetModeBtn.Owner.Active = !inNetwork;
        exitNetModeBtn.Owner.Active = inNetwork;
    }

    private void Say(string text, string glyph)
    {
        waitingText.Text = text;
        statusIcon.Glyph = glyph;
        // Only "success" gets the "ok" colour; "search" and "info" get the accent.
        statusIcon.Color = Theme.ColorOf(glyph == "success" ? "ok" : "accent");
    }

    private void ShowRole(Button? role)
    {
        // At most one of the four buttons is shown, the one for the next possible step; null hides
        // them all.
        foreach (var button in (Button[])[startAsServerBtn, startAsClientBtn, stopServerBtn, disconnectFromServerBtn]) button.Owner.Active = button == role;
    }

    private void ShowRows(params Label[] values)
    {
        // Switches the parent of each label, so that whatever stands beside the value goes with
        // it. Called without values, it hides all three rows.
        foreach (var value in (Label[])[myIPText, serverIPText, serverConnectCountText]) value.Owner.Parent!.Active = values.Contains(value);
    }

    /// <summary>The list of connected machines stands beside the panel of a host only.</summary>
    private void PlacePanels(bool hosting)
    {
        // Hosting moves the content from 0 to -360 and the list from -100 to -460 while the list
        // fades in; otherwise both go back. The content also grows to at least the height of the
        // list.
        Tween.Offset(contentRectTran, new(hosting ? -360 : 0, -32), SlideSeconds);
        contentRectTran.MinHeight = hosting ? netPCListPanel.Size.Y : 0;
        Tween.Alpha(netPCListCanvasGroup, hosting ? 1 : 0, SlideSeconds);
        // Takes effect at once, not with the fade, so a list that is fading out no longer catches
        // clicks meant for what lies behind it.
        netPCListCanvasGroup.Interactable = netPCListCanvasGroup.BlocksPointers = hosting;
        Tween.Offset(netPCListPanel, new(hosting ? -460 : -100, -32), SlideSeconds);
    }

    private void AddNetPCUIItem(NetPlayer player)
    {
        // A player that is already listed gets no second row.
        if (!listed.Contains(player)) listed.Add(player);
        ShowList();
    }

    private void RemoveNetPCUIItem(NetPlayer player)
    {
        listed.Remove(player);
        ShowList();
    }

    private void ClearNetPC()
    {
        listed.Clear();
        ShowList();
    }

    private void ShowList()
    {
        nobodyText.Owner.Active = listed.Count == 0;
        // Expects the label for the address as the first child of each row's first child; changing
        // the row's layout breaks this.
        netPCItemsParent.Show(listed, (SceneObject row, NetPlayer player) => row.Child(0).Child(0).Get<Label>()!.Text = player.Address);
    }
}
