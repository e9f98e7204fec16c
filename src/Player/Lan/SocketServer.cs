/*
 * Hosts a room over TCP. StartAsServer makes a fixed set of places, opens the listener and starts
 * Accept, which gives each new client a free SocketConn and starts a Receive for it; HandleMsg
 * then picks a handler by the message's key. OnUpdate drops silent clients, and StopServer closes
 * all places and the listener. The places are reused, so code that resumes after an await has to
 * check that a place still holds the same line, and that listenfd is still the same listener.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.Lan;

/// <summary>The machine that leads a room: others connect to it, and it sends them messages.</summary>
[OneInProgram]
public sealed class SocketServer : Component
{
    public static SocketServer? Instance => World.Latest<SocketServer>();

    /// <summary>Where others find this machine; if nothing is set, its first address in the network at the time.</summary>
    public string ip = "";

    public int serverPort = 9801;

    /// <summary>How many clients there can be.</summary>
    public int maxConnCount = 64;

    /// <summary>After so many silent seconds a client is dropped.</summary>
    public int heartBeatTime = 30;

    /// <summary>
    /// Empty until the first start and made anew at each later one. StopServer closes the places
    /// but leaves them in the array.
    /// </summary>
    [NotAuthored] public SocketConn[] conns = [];
    [NotAuthored] public Action? onUpdateUI;

    private readonly ProtocolStr proto = new();
    private readonly HandleConnMsg handleConnMsg = new();

    /// <summary>What clients may ask of the program; so far nothing.</summary>
    private readonly Dictionary<string, Action<NetPlayer, ProtocolBase>> handlePlayerMsg = [];

    /// <summary>
    /// Null while this machine does not host; OnUpdate and OnDestroy go by that.
    /// </summary>
    private Socket? listenfd;
    private double nextCheck;

    /// <summary>Where this machine hosts, or did last.</summary>
    public string ServerIP { get; private set; } = "";

    public async void StartAsServer(string host, Action? started)
    {
        var network = NetworkConnectManager.Instance;
        // Remembered before the wait: a start asked for in network mode is given up if that mode
        // ends meanwhile, while one asked for outside it goes on.
        var isWanted = network != null && network.isNetworkMode;
        ServerIP = await LanAddress.Ask(ip);
        // Somebody may have left meanwhile.
        if (this == null || isWanted && (network == null || !network.isNetworkMode)) return;
        try
        {
            conns = [.. Enumerable.Range(0, maxConnCount).Select(_ => new SocketConn())];
            listenfd?.Dispose();
            listenfd = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
            listenfd.Bind(new IPEndPoint(IPAddress.Parse(ServerIP), serverPort));
            listenfd.Listen(maxConnCount);
        }
        catch (Exception e) when (e is SocketException or FormatException)
        {
            // Back to null, so that a failed start counts as not hosting and OnUpdate has nothing
            // to check.
            listenfd?.Dispose();
            listenfd = null;
            Log.Error("服务器启动失败：" + e.Message, this);
            TipsWinManager.Tell($"启动主机失败：{LanProblem.Of(e, serverPort)}", TipsKind.Error);
            return;
        }
        _ = Accept(listenfd);
        Log.Info("[服务器]启动成功", this);
        if (BroadCast.Instance is var beacon && beacon != null)
        {
            // Stopped first, since the beacon may still be running from an earlier start.
            beacon.StopUDPServer();
            beacon.StartUDPServer();
        }
        started?.Invoke();
        if (network != null) network.IsServer = true;
    }

    public void StopServer()
    {
        if (conns.Length == 0) Log.Info("连接列表为空", this);
        foreach (var conn in conns) conn.Close();
        listenfd?.Dispose();
        // Accept compares this field with its own listener to tell a wanted end, which it keeps
        // quiet about, from a failure, which it logs.
        listenfd = null;
        if (NetworkConnectManager.Instance is var network && network != null) network.IsServer = false;
        if (BroadCast.Instance is var beacon && beacon != null) beacon.StopUDPServer();
        Log.Info("服务器正常关闭", this);
    }

    public void Send(SocketConn conn, ProtocolBase message) => _ = Send(conn, message.Encode(), "[发送消息失败]");

    public void Send(SocketConn conn, string text) => _ = Send(conn, Encoding.UTF8.GetBytes(text), "[发送消息]");

    public void Broadcast(string text)
    {
        if (!HasPlaces()) return;
        Log.Info("Socket服务器广播数据：" + text, this);
        // Encoded once and shared by all sends, whereas the overload for messages encodes anew for
        // each place.
        var payload = Encoding.UTF8.GetBytes(text);
        foreach (var conn in conns) _ = Send(conn, payload, "数据发送错误：");
    }

    public void Broadcast(ProtocolBase message)
    {
        if (!HasPlaces()) return;
        foreach (var conn in conns) Send(conn, message);
    }

    protected override void OnUpdate()
    {
        // The places are looked through about once a second, not in each frame.
        if (listenfd is null || Time.Real < nextCheck) return;
        nextCheck = Time.Real + 1;
        var now = Sys.GetTimeStamp();
        foreach (var conn in conns)
        {
            // With 30 seconds allowed and now at 1000, a client last heard at 970 stays and one
            // last heard at 969 is dropped.
            if (!conn.isUse || conn.lastTickTime >= now - heartBeatTime) continue;
            Log.Info("[心跳引起断开连接]" + conn.GetAdress(), this);
            // Closing disposes the line and frees the place, so the Receive of that line finds
            // that Has is false and does not close a second time.
            conn.Close();
            onUpdateUI?.Invoke();
        }
    }

    protected override void OnDestroy()
    {
        if (listenfd is not null) StopServer();
    }

    /// <summary>
    /// Tells whether places have been made, not whether a client holds one. Free places are skipped
    /// later, in the private Send.
    /// </summary>
    private bool HasPlaces()
    {
        if (conns.Length == 0) Log.Info("没有已经建立连接的客户端。", this);
        return conns.Length > 0;
    }

    private async Task Send(SocketConn conn, byte[] payload, string failure)
    {
        if (!conn.isUse) return;
        // Taken before the wait: if the sending fails, the place may be closed by then and could
        // no longer tell the address.
        var address = conn.GetAdress();
        if (await conn.Send(payload) is { } problem) Log.Error($"{failure}{address} ：{problem}", this);
    }

    private async Task Accept(Socket listening)
    {
        try
        {
            while (true)
            {
                var client = await listening.AcceptAsync();
                // The first free place is taken, so one that was closed is used again before those
                // behind it.
                var place = Array.Find(conns, conn => !conn.isUse);
                // The hosting may have stopped or restarted during the wait. The client is then
                // turned away, and the next accept on the disposed listener throws and ends this
                // loop.
                if (listenfd != listening || place is null)
                {
                    if (place is null) Log.Warn("超过最大连接数", this);
                    client.Dispose();
                    continue;
                }
                var line = place.Init(client, proto);
                if (NetworkConnectManager.Instance is var network && network != null) network.AddNetPlayer(place);
                Log.Info("AcceptCb连接成功", this);
                // Last: it may have been broken off already.
                _ = Receive(place, line);
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // Closing the listener ends the waiting in this way, too.
            if (listenfd == listening) Log.Error("AcceptCb失败：" + e.Message, this);
        }
    }

    private async Task Receive(SocketConn conn, LanLine line)
    {
        var problem = await line.Receive(message => HandleMsg(conn, message));
        // The place may have been closed and given to another client since; closing it now would
        // cut off the newcomer.
        if (!conn.Has(line)) return;
        if (problem is null) Log.Info($"收到 [{conn.GetAdress()}] 断开连接", this);
        else Log.Warn("接收数据出错：" + problem, this);
        conn.Close();
    }

    private void HandleMsg(SocketConn conn, ProtocolBase message)
    {
        var name = message.GetName();
        var handler = ClientMsgDistribution.Key(message);
        // HeartBeat and Logout concern the connection and go to handleConnMsg even when the client
        // has a player. Without a player all messages go there; the rest go to handlePlayerMsg
        // along with the player.
        if (conn.player is null || name is "HeartBeat" or "Logout")
        {
            if (handleConnMsg.All.TryGetValue(handler, out var handle)) handle(conn, message);
            else Log.Warn("[警告]HandleMsg没有处理连接方法 " + handler, this);
            return;
        }
        if (!handlePlayerMsg.TryGetValue(handler, out var act))
        {
            Log.Warn("[警告]HandleMsg没有处理玩家方法 " + handler, this);
            return;
        }
        act(conn.player, message);
        Log.Info($"[玩家消息处理完毕]{conn.player.Address} :{name}", this);
    }
}
