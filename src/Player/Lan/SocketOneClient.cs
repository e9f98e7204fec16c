/*
 * Opens a plain TCP connection to the fixed place of SocketOneServer as soon as it starts, and
 * logs what comes back. StartClient connects and then stays in Read until the connection ends.
 * Read is shared with the server, which passes an answer to be sent after each piece received.
 */
using System.Net.Sockets;
using System.Text;
using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Player.Lan;

/// <summary>Connects to <see cref="SocketOneServer"/> and sends a text whenever U is pressed.</summary>
[OneInProgram]
public sealed class SocketOneClient : Component
{
    private Socket? socket;

    public async void StartClient()
    {
        socket?.Dispose();
        // The local variable keeps this call tied to its own socket: another StartClient disposes
        // that one and puts a new one into the field, and the wait here ends in the catch block.
        var made = socket = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            await made.ConnectAsync(SocketOneServer.Place);
            Log.Info("连接成功!", this);
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            Log.Error("IP或者端口号错误...", this);
            return;
        }
        await Read(made, "客户端打印：", this);
    }

    /// <summary>Writes into the log what arrives, until the other side ends.</summary>
    internal static async Task Read(Socket socket, string prefix, Component reader, Func<Task>? answer = null)
    {
        // 3 << 20 is 3,145,728 bytes, the most that one receive can deliver and one log entry can
        // show.
        var buffer = new byte[3 << 20];
        try
        {
            // A receive of 0 bytes means that the other side has finished sending, and ends the
            // loop. The answer is awaited before the next receive.
            while (await socket.ReceiveAsync(buffer) is > 0 and var count)
            {
                Log.Info($"{prefix}{socket.RemoteEndPoint}:{Encoding.UTF8.GetString(buffer, 0, count)}", reader);
                if (answer is not null) await answer();
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException) { }
    }

    protected override void OnStart() => StartClient();

    protected override void OnUpdate()
    {
        if (Keyboard.Released(Key.U) && socket is { Connected: true }) _ = socket.SendAsync(Encoding.UTF8.GetBytes("发送文本测试成功"));
    }

    protected override void OnDestroy() => socket?.Dispose();
}
