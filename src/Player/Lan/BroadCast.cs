using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Base;
using Engine.Scenes;

namespace Player.Lan;

/// <summary>How machines of one network learn of a host: it calls out twice a second, and whoever looks for one listens for three seconds.</summary>
[OneInProgram]
public sealed class BroadCast : Component
{
    /// <summary>Tells that a call comes from another copy of this program, so all copies need the same one.</summary>
    public const string Tag = "Player.Lan.Host/4d1f7a02c95e4b6c8e30a7b9";

    private const double CallSeconds = 0.5, ListeningSeconds = 3;

    public static BroadCast? Instance => World.Latest<BroadCast>();

    /// <summary>Where this machine calls from; if nothing is set, the address at which it hosts.</summary>
    public string ip = "";

    public int port = 9803;

    private Action<string>? onDiscoveryServerAction;
    private Action? onUndiscoveryServerAction;
    private UdpClient? calling;
    private CancellationTokenSource? listening;
    private double nextCall, listeningSince;

    /// <summary>The host that was heard last.</summary>
    public string ServerIP { get; private set; } = "";

    public void StartUDPServer()
    {
        if (calling is not null) return;
        try
        {
            // From the address at which the host listens: others take the sender for it.
            var own = ip == "" && SocketServer.Instance is var host && host != null ? host.ServerIP : ip;
            calling = new(new IPEndPoint(IPAddress.Parse(own), 0)) { EnableBroadcast = true };
            nextCall = Time.Real + CallSeconds;
            Log.Info("Server Started", this);
        }
        catch (Exception e) when (e is SocketException or FormatException)
        {
            Log.Error("Nobody can find this host", e, this);
        }
    }

    public void StopUDPServer()
    {
        calling?.Dispose();
        calling = null;
    }

    /// <summary>Looks for a host. One of the two is called, once.</summary>
    public void StartUDPClient(Action<string> found, Action notFound)
    {
        (onDiscoveryServerAction, onUndiscoveryServerAction) = (found, notFound);
        if (listening is not null) return;
        listening = new();
        listeningSince = Time.Real;
        _ = Listen(listening.Token);
        Log.Info("Receiving...", this);
    }

    public void StopUdpClient()
    {
        listening?.Cancel();
        listening = null;
        (onDiscoveryServerAction, onUndiscoveryServerAction) = (null, null);
    }

    protected override void OnUpdate()
    {
        if (calling is not null && Time.Real >= nextCall)
        {
            nextCall = Time.Real + CallSeconds;
            _ = Call(calling);
        }
        if (listening is null || Time.Real - listeningSince <= ListeningSeconds) return;
        var notFound = onUndiscoveryServerAction;
        StopUdpClient();
        notFound?.Invoke();
    }

    protected override void OnDestroy()
    {
        StopUDPServer();
        StopUdpClient();
    }

    private async Task<bool> IsOwn(string sender) => ip != "" ? sender == ip : await Task.Run(() => LanAddress.IsOwn(sender));

    private async Task Call(UdpClient from)
    {
        // On the machine itself there is no "everybody in the network".
        var everybody = IPAddress.IsLoopback(((IPEndPoint)from.Client.LocalEndPoint!).Address) ? IPAddress.Parse("127.255.255.255") : IPAddress.Broadcast;
        try { await from.SendAsync(Encoding.Unicode.GetBytes(Tag), new IPEndPoint(everybody, port)); }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // A cable that is out for a moment; the next call may get through.
        }
    }

    private async Task Listen(CancellationToken end)
    {
        try
        {
            using var socket = new UdpClient(AddressFamily.InterNetwork);
            // Two programs on one machine may look at the same time.
            socket.Client.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.ReuseAddress, true);
            socket.Client.Bind(new IPEndPoint(IPAddress.Any, port));
            while (true)
            {
                var heard = await socket.ReceiveAsync(end);
                var sender = heard.RemoteEndPoint.Address.ToString();
                if (Encoding.Unicode.GetString(heard.Buffer).Contains(Tag) && !await IsOwn(sender))
                {
                    Log.Info("I'm client, receive from ip:" + sender, this);
                    ServerIP = sender;
                    var found = onDiscoveryServerAction;
                    StopUdpClient();
                    found?.Invoke(sender);
                    return;
                }
                Log.Info($"I'm client, receive from ip:{sender},but it no use!", this);
            }
        }
        catch (OperationCanceledException) { }
        catch (SocketException e)
        {
            Log.Error("No host can be looked for", e, this);
        }
    }
}
