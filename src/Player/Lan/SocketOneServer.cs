/*
 * Listens on the loopback address and replies to each piece of data that a client sends.
 * StartServer accepts clients in an endless loop and starts an Answer for each without awaiting
 * it, so that several can be served side by side.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Base;
using Engine.Scenes;

namespace Player.Lan;

/// <summary>Answers whatever it gets on this machine, to try a bare connection with <see cref="SocketOneClient"/>.</summary>
[OneInProgram]
public sealed class SocketOneServer : Component
{
    /// <summary>
    /// SocketOneClient connects to this same end point, so a change here moves both sides together.
    /// </summary>
    internal static readonly IPEndPoint Place = new(IPAddress.Loopback, 6000);

    private Socket? listening;

    public static SocketOneServer? Instance => World.Latest<SocketOneServer>();

    public async void StartServer()
    {
        // Disposing the former listener makes its pending accept throw, which ends the former loop
        // quietly. It also frees the port for the Bind below.
        listening?.Dispose();
        listening = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            listening.Bind(Place);
            listening.Listen(10);
            Log.Info("监听成功!", this);
            while (true) _ = Answer(await listening.AcceptAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException) { }
    }

    protected override void OnDestroy() => listening?.Dispose();

    private async Task Answer(Socket client)
    {
        // Closes the client's socket when Read returns, whether the client ended or the connection
        // broke.
        using var _ = client;
        Log.Info($"{client.RemoteEndPoint}:连接成功!", this);
        await SocketOneClient.Read(client, "服务器打印：", this, () => client.SendAsync(Encoding.UTF8.GetBytes("我收到了")));
    }
}
