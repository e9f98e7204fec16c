/*
 * Holds the role of this machine and, for a host, the machines connected to it. Starting is passed
 * on to the SocketServer or SocketClient that OnWake finds below the owner. AddNetPlayer and
 * RemovePlayer change the players at once, but put each change into a waiting list, which OnUpdate
 * empties and hands to the listeners. StopNetwork ends the search for a host and whichever role is
 * held; quitting runs it too.
 */
using Engine.Base;
using Engine.Scenes;

namespace Player.Lan;

/// <summary>What this machine is in the local network, host, client or neither, and who is connected to it.</summary>
[OneInProgram]
public sealed class NetworkConnectManager : Component
{
    public static NetworkConnectManager? Instance => World.Latest<NetworkConnectManager>();

    /// <summary>
    /// This class only reads these flags. StopNetwork, among others, chooses by them what has to be
    /// ended.
    /// </summary>
    [NotAuthored] public bool isNetworkMode, IsServer, IsClient;
    [NotAuthored] public SocketServer? socketServer;
    [NotAuthored] public SocketClient? socketClient;

    /// <summary>In the order in which they came.</summary>
    public readonly List<NetPlayer> clientNetPlayerInfosList = [];

    /// <summary>
    /// The same players as in clientNetPlayerInfosList, found by address. AddNetPlayer and
    /// RemovePlayer change both together, so go through them to keep the two in step.
    /// </summary>
    public readonly Dictionary<string, NetPlayer> dicAddressToNetPlayerInfo = [];

    /// <summary>Who came and went since the last frame, told newest first.</summary>
    public readonly List<NetPlayer> waitToAddUIItem = [], waitToRemoveUIItem = [];

    [NotAuthored] public Action<NetPlayer>? addNetPlayerAction, removeNetPlayerAction;
    [NotAuthored] public Action? disconnectActionAsClient, stopServerAction;

    public int ClientCountConnected => clientNetPlayerInfosList.Count;

    public void StartAsServer(Action? started)
    {
        if (socketServer != null) socketServer.StartAsServer("", started);
    }

    public void StartAsClient(string address, Action? connected)
    {
        Log.Info("连接到服务器：" + address, this);
        if (address == "") Log.Error("未指定服务器地址", this);
        else if (socketClient != null) socketClient.Connection(address, connected);
    }

    public void StopNetwork(Action? stopped)
    {
        if (BroadCast.Instance is var search && search != null) search.StopUdpClient();
        if (IsServer)
        {
            if (socketServer == null)
            {
                Log.Error("socketServer == null,没能正常停止", this);
                return;
            }
            // The logout has to go out while the server still runs, so it comes before StopServer.
            socketServer.Broadcast("Logout|0");
            socketServer.StopServer();
            stopServerAction?.Invoke();
        }
        else if (socketClient != null)
        {
            if (IsClient) socketClient.Send(new ProtocolStr("Logout|0"));
            // Read before Disconnect, so the listener is told by the role held until now, whatever
            // disconnecting does to the flag.
            var wasClient = IsClient;
            socketClient.Disconnect(); // a connection still being made, too
            if (wasClient) disconnectActionAsClient?.Invoke();
        }
        stopped?.Invoke();
    }

    public void SendMsgToPlayer(string address, ProtocolBase message)
    {
        // An address that is not in the dictionary is passed over without a word, so send before
        // removing a player.
        if (!dicAddressToNetPlayerInfo.TryGetValue(address, out var player)) return;
        Log.Info($"给指定机器：{address}发送信息：{message.GetName()}", this);
        player.conn.Send(message);
    }

    public void AddNetPlayer(SocketConn conn)
    {
        var address = conn.GetAdress();
        if (dicAddressToNetPlayerInfo.ContainsKey(address))
        {
            Log.Info(address + "用户已经在列表中", this);
            return;
        }
        // The connection and its player refer to each other from here on. An address already known
        // keeps its first player and is not announced again.
        var player = conn.player = new(conn);
        dicAddressToNetPlayerInfo[address] = player;
        clientNetPlayerInfosList.Add(player);
        waitToAddUIItem.Add(player);
    }

    public void RemovePlayer(string address)
    {
        if (!dicAddressToNetPlayerInfo.Remove(address, out var player))
        {
            Log.Info("列表中不包含该用户" + address, this);
            return;
        }
        clientNetPlayerInfosList.Remove(player);
        waitToRemoveUIItem.Add(player);
        Log.Info($"{address}用户已经被移除，目前字典剩余：{dicAddressToNetPlayerInfo.Count}条，列表剩余：{clientNetPlayerInfosList.Count}条", this);
    }

    public void StopServerConnectFromClient(string address, Action? stopped)
    {
        // Only takes the player off the lists; the connection itself is not closed here.
        if (IsServer) RemovePlayer(address);
        stopped?.Invoke();
    }

    /// <summary>The host has gone, or wants this machine to go.</summary>
    public void StopClientConnectByServer()
    {
        if (IsClient)
        {
            if (BroadCast.Instance is var search && search != null) search.StopUdpClient();
            if (socketClient != null) socketClient.Disconnect();
        }
        disconnectActionAsClient?.Invoke();
    }

    protected override void OnWake()
    {
        socketServer = Owner.GetBelow<SocketServer>(inactiveToo: true);
        socketClient = Owner.GetBelow<SocketClient>(inactiveToo: true);
    }

    protected override void OnUpdate()
    {
        // Arrivals are told before departures, so a machine that came and went between two frames
        // is added and then removed.
        Tell(waitToAddUIItem, addNetPlayerAction);
        Tell(waitToRemoveUIItem, removeNetPlayerAction);
    }

    protected override void OnQuit() => StopNetwork(null);

    private static void Tell(List<NetPlayer> waiting, Action<NetPlayer>? listener)
    {
        if (waiting.Count == 0) return;
        // Copied and cleared before anyone is told: a change that a listener causes waits for a
        // later call instead of disturbing this round. If A came before B, B is told first.
        // Without a listener the entries are dropped.
        NetPlayer[] told = [.. Enumerable.Reverse(waiting)];
        waiting.Clear();
        if (listener is not null) Array.ForEach(told, player => listener(player));
    }
}
