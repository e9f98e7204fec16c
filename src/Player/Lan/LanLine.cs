using System.Buffers.Binary;
using System.Net.Sockets;

namespace Player.Lan;

/// <summary>
/// One connection that carries messages, each behind its length. They are sent whole and in order, and all that happens here
/// happens on the main thread, so nobody needs locks.
/// </summary>
internal sealed class LanLine : IDisposable
{
    /// <summary>The longest message with its length.</summary>
    public const int MaxFrame = 4096;

    private const int LengthBytes = 4;

    /// <summary>A machine that was switched off, or whose cable is out, says nothing: after so many seconds without an answer it counts as gone. What is sent just before starts them anew, so it may take twice as long.</summary>
    private const int SilentSeconds = 16, AskedAfter = 8, AskedEvery = 4;

    private readonly Socket socket;
    private readonly ProtocolBase template;

    private readonly byte[] readBuff = new byte[MaxFrame];
    private int buffCount;
    private Task sent = Task.CompletedTask;
    private bool closed;

    public LanLine(Socket socket, ProtocolBase template)
    {
        (this.socket, this.template) = (socket, template);
        (RemoteAddress, LocalAddress) = ($"{socket.RemoteEndPoint}", $"{socket.LocalEndPoint}");
        try { GiveUpOnSilence(); }
        catch (SocketException) { /* It is broken off already, as reading it will tell. */ }
    }

    public string RemoteAddress { get; }

    public string LocalAddress { get; }

    /// <summary>Hands over each message until the connection ends.</summary>
    /// <returns>What went wrong; null when the other side closed it, or this one.</returns>
    public async Task<string?> Receive(Action<ProtocolBase> arrived)
    {
        try
        {
            while (!closed)
            {
                var count = await socket.ReceiveAsync(readBuff.AsMemory(buffCount));
                if (count == 0) return null;
                buffCount += count;
                while (!closed && Next() is { } message) arrived(message);
                // Whoever sends without an end must not hold the picture: the rest comes in the next frame.
                await Task.Yield();
            }
            return null;
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException or InvalidDataException)
        {
            return closed ? null : e.Message;
        }
    }

    /// <returns>What went wrong, or null.</returns>
    public async Task<string?> Send(byte[] payload)
    {
        if (payload.Length > MaxFrame - LengthBytes) return $"{payload.Length} bytes are more than a message may have";
        var frame = new byte[LengthBytes + payload.Length];
        BinaryPrimitives.WriteInt32LittleEndian(frame, payload.Length);
        payload.CopyTo(frame, LengthBytes);
        try
        {
            await (sent = SendAfter(sent, frame));
            return null;
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            return e.Message;
        }
    }

    /// <summary>What has been handed over still goes out; then the other side is told that nothing follows.</summary>
    public void Dispose()
    {
        if (closed) return;
        closed = true;
        _ = CloseAfter(sent);
    }

    private void GiveUpOnSilence()
    {
        socket.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.KeepAlive, true);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveTime, AskedAfter);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveInterval, AskedEvery);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveRetryCount, (SilentSeconds - AskedAfter) / AskedEvery);
        // While something that was sent waits for its answer, nobody is asked: TCP_USER_TIMEOUT, in milliseconds, and TCP_MAXRT.
        if (OperatingSystem.IsLinux()) socket.SetRawSocketOption((int)SocketOptionLevel.Tcp, 18, BitConverter.GetBytes(SilentSeconds * 1000));
        else if (OperatingSystem.IsWindows()) socket.SetRawSocketOption((int)SocketOptionLevel.Tcp, 5, BitConverter.GetBytes(SilentSeconds));
    }

    private async Task SendAfter(Task before, ReadOnlyMemory<byte> frame)
    {
        await before;
        while (frame.Length > 0) frame = frame[await socket.SendAsync(frame)..];
    }

    private async Task CloseAfter(Task before)
    {
        // Whoever does not read what he was sent must not keep the connection.
        await Task.WhenAny(before, Task.Delay(2000)).ConfigureAwait(false);
        try { socket.Shutdown(SocketShutdown.Both); }
        catch (Exception e) when (e is SocketException or ObjectDisposedException) { }
        socket.Dispose();
    }

    private ProtocolBase? Next()
    {
        if (buffCount < LengthBytes) return null;
        var length = BinaryPrimitives.ReadInt32LittleEndian(readBuff);
        if (length is < 0 or > MaxFrame - LengthBytes) throw new InvalidDataException($"A message of {length} bytes cannot be");
        var end = LengthBytes + length;
        if (buffCount < end) return null;
        var message = template.Decode(readBuff, LengthBytes, length);
        buffCount -= end;
        readBuff.AsSpan(end, buffCount).CopyTo(readBuff);
        return message;
    }
}
