/*
 * Keeps one TCP connection to a host and exchanges messages over it. Connection opens the socket,
 * wraps it in a LanLine and starts Receive, which hands each arriving message to msgDistribution
 * together with Handle. OnUpdate drives msgDistribution and sends a sign of life at intervals.
 * When the line ends or a Logout is handled, LeaveHost tells the user and has the connection taken
 * down. The fields line and connecting also serve as marks of identity: code that resumes after an
 * await compares its own object with the field to learn whether it has been superseded.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Base;
using Engine.Input;
using Engine.Scenes;
using Player.Core;

namespace Player.Lan;

public enum ConnectionStatus { None, Connected }

/// <summary>A machine that follows a host.</summary>
[OneInProgram]
public sealed class SocketClient : Component
{
    private const int ConnectingSeconds = 5;

    private const string Ended = "主机已停止，或者断开了本机的连接";

    public static SocketClient? Instance => World.Latest<SocketClient>();

    public int serverPort = 9801;

    /// <summary>Seconds between two signs of life. The host waits for 30: with as many here, healthy clients would be dropped by chance.</summary>
    public float heartBeatTime = 25;

    [NotAuthored] public string serverIP = "";
    [NotAuthored] public ConnectionStatus status;
    [NotAuthored] public ClientMsgDistribution msgDistribution = new();
    [NotAuthored] public Action? updateUIAction;

    private LanLine? line;
    /// <summary>
    /// Null while no attempt is under way. Each attempt has its own source, which carries the time
    /// limit as well as the cancelling.
    /// </summary>
    private CancellationTokenSource? connecting;
    private double lastTickTime;

    public string MyIP => line?.LocalAddress ?? "";

    /// <summary>Connects in the background. A later call, and <see cref="Disconnect"/>, end an attempt that is under way.</summary>
    public async void Connection(string host, Action? connected)
    {
        // The earlier attempt wakes up cancelled, finds another source in this field, and ends
        // without a message to the user.
        connecting?.Cancel();
        var attempt = connecting = new CancellationTokenSource(TimeSpan.FromSeconds(ConnectingSeconds));
        serverIP = host == "" ? "127.0.0.1" : host;
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            await socket.ConnectAsync(IPAddress.Parse(serverIP), serverPort, attempt.Token);
            // The socket may have connected just before a later call or Disconnect took over.
            // Throwing leads to the catch block, which disposes the socket that nobody wants any
            // more.
            if (connecting != attempt) throw new OperationCanceledException();
        }
        catch (Exception e) when (e is SocketException or FormatException or OperationCanceledException)
        {
            socket.Dispose();
            // Superseded attempts stay silent. One that ran out of its 5 seconds is still the
            // current one, so it goes on and is reported.
            if (connecting != attempt) return;
            connecting = null;
            Log.Error("连接失败：" + (e is OperationCanceledException ? $"{ConnectingSeconds} s 内没有回应" : e.Message), this);
            TipsWinManager.Tell($"连接主机失败：{LanProblem.Of(e, serverPort)}", TipsKind.Error);
            updateUIAction?.Invoke();
            return;
        }
        connecting = null;
        // The Receive of an old line sees that the field holds another line and returns, so
        // replacing a connection does not count as losing the host.
        line?.Dispose();
        line = new(socket, new ProtocolStr());
        // Listeners that still waited for answers over the former connection are dropped with the
        // old object.
        msgDistribution = new();
        // Counting starts at the connection, so with 25 seconds set the first HeartBeat goes out
        // about 25 seconds later.
        lastTickTime = Time.Real;
        status = ConnectionStatus.Connected;
        if (NetworkConnectManager.Instance is var network && network != null) network.IsClient = true;
        _ = Receive(line);
        connected?.Invoke();
        Log.Info("已连接到服务器" + serverIP, this);
    }

    /// <summary>
    /// True means that the message was handed to the line, not that it arrived: the sending runs
    /// on, and a failure of it shows up in the log.
    /// </summary>
    public bool Send(ProtocolBase message)
    {
        if (line is null)
        {
            Log.Warn("[Connection]还没连接就发送数据是不好的。", this);
            return false;
        }
        Log.Info("[发送]" + message.GetDesc(), this);
        _ = Send(line, message.Encode());
        return true;
    }

    public void Send(string text)
    {
        if (line is not null) _ = Send(line, Encoding.UTF8.GetBytes(text));
    }

    /// <summary>The listener hears the first message of that name which comes back.</summary>
    public bool Send(ProtocolBase message, string listenerName, MsgCallBack listener)
    {
        // Checked before the listener is added, or one would stay registered for an answer to a
        // message that was not sent.
        if (status != ConnectionStatus.Connected) return false;
        msgDistribution.AddOnceListener(listenerName, listener);
        return Send(message);
    }

    public bool Send(ProtocolBase message, MsgCallBack listener) => Send(message, ClientMsgDistribution.Key(message), listener);

    public void Disconnect()
    {
        connecting?.Cancel();
        connecting = null;
        if (line is null) Log.Info("不存在可以断开连接的Socket", this);
        line?.Dispose();
        // Cleared so that the Receive of this line no longer matches and does not call LeaveHost
        // for an end that was asked for here.
        line = null;
        status = ConnectionStatus.None;
        if (NetworkConnectManager.Instance is var network && network != null) network.IsClient = false;
        updateUIAction?.Invoke();
    }

    protected override void OnUpdate()
    {
        if (status == ConnectionStatus.Connected && Time.Real - lastTickTime > heartBeatTime)
        {
            lastTickTime = Time.Real;
            Send(new ProtocolStr("HeartBeat"));
        }
        msgDistribution.Update();
        // To try the line.
        if (status == ConnectionStatus.Connected && Keyboard.Released(Key.Y)) Send(string.Concat(Enumerable.Repeat("Test", 16)));
    }

    protected override void OnDestroy()
    {
        connecting?.Cancel();
        line?.Dispose();
    }

    private async Task Send(LanLine over, byte[] payload)
    {
        if (await over.Send(payload) is { } problem) Log.Error("[发送消息错误] ：" + problem, this);
    }

    private async Task Receive(LanLine from)
    {
        var problem = await from.Receive(message =>
        {
            Log.Info("[收到消息]" + message.GetDesc(), this);
            msgDistribution.AddProtocalToMsgList(message, Handle);
        });
        // After Disconnect the field is null, and after a new Connection it holds another line; in
        // both cases this end needs no reaction.
        if (line != from) return;
        if (problem is not null) Log.Warn("因接收回调出错而断开连接：" + problem, this);
        LeaveHost(problem is null ? Ended : "与主机的连接已中断，请检查网络");
    }

    private void Handle(ProtocolBase message)
    {
        // Besides Logout nothing is acted on here. Other messages are merely checked for a
        // once-listener under their key, and a warning tells of those that have none.
        if (message.GetName() == "Logout")
        {
            // The end of the connection may have been noticed first.
            if (status == ConnectionStatus.Connected) LeaveHost(Ended);
        }
        else if (!msgDistribution.onceDict.ContainsKey(ClientMsgDistribution.Key(message))) Log.Warn("[警告]HandleMsg没有处理连接方法 " + ClientMsgDistribution.Key(message), this);
    }

    /// <summary>A host that says goodbye and one that is gone are the same to whoever followed it.</summary>
    private void LeaveHost(string told)
    {
        TipsWinManager.Tell(told, TipsKind.Warning);
        // The manager, if there is one, is left to end the connection; without it the client does
        // so itself.
        if (NetworkConnectManager.Instance is var network && network != null) network.StopClientConnectByServer();
        else Disconnect();
    }
}
