using System.Buffers.Binary;
using System.IO.Ports;
using System.Net.Sockets;

namespace Player.Bridge;

/// <summary>Asks Modbus devices over one connection, and waits for each answer: over TCP, or over a serial line with a checksum (RTU).</summary>
internal sealed class ModbusMaster : IDisposable
{
    private readonly TcpClient? client;
    private readonly SerialPort? line;
    private readonly Stream stream;
    private ushort lastNumber;

    /// <summary>Until when the answer to a question that was given up may still come, in the system's milliseconds.</summary>
    private long lateUntil;

    private ModbusMaster(TcpClient client) => (this.client, stream) = (client, client.GetStream());

    private ModbusMaster(SerialPort line) => (this.line, stream) = (line, line.BaseStream);

    /// <summary>Whether the connection has ended, or can no longer be understood.</summary>
    public bool IsLost { get; private set; }

    /// <param name="patience">How many milliseconds it may take to connect.</param>
    public static ModbusMaster OverTcp(string host, int port, int patience, int readTimeout, int writeTimeout)
    {
        var client = new TcpClient { NoDelay = true, ReceiveTimeout = readTimeout, SendTimeout = writeTimeout };
        try
        {
            using var limit = new CancellationTokenSource(patience);
            client.ConnectAsync(host, port, limit.Token).AsTask().GetAwaiter().GetResult();
            return new(client);
        }
        catch (Exception e)
        {
            client.Dispose();
            if (e is OperationCanceledException) throw new TimeoutException($"连接 {host}:{port} 超时");
            throw;
        }
    }

    public static ModbusMaster OverLine(SerialPort line)
    {
        try
        {
            line.Open();
            return new(line);
        }
        catch
        {
            line.Dispose();
            throw;
        }
    }

    /// <summary>Reads coils (1) or discrete inputs (2).</summary>
    public bool[] ReadBits(byte unit, byte function, ushort start, ushort count)
    {
        var bytes = Ask(unit, function, Words(start, count));
        if (bytes.Length != 1 + (count + 7) / 8) throw new InvalidDataException("应答长度不符");
        return [.. Enumerable.Range(0, count).Select(i => (bytes[1 + i / 8] >> (i % 8) & 1) != 0)];
    }

    /// <summary>Reads holding registers (3) or input registers (4).</summary>
    public ushort[] ReadRegisters(byte unit, byte function, ushort start, ushort count)
    {
        var bytes = Ask(unit, function, Words(start, count));
        if (bytes.Length != 1 + count * 2) throw new InvalidDataException("应答长度不符");
        return [.. Enumerable.Range(0, count).Select(i => BinaryPrimitives.ReadUInt16BigEndian(bytes.AsSpan(1 + i * 2)))];
    }

    public void WriteCoil(byte unit, ushort address, bool value) => Ask(unit, 5, Words(address, (ushort)(value ? 0xFF00 : 0)));

    public void WriteRegister(byte unit, ushort address, ushort value) => Ask(unit, 6, Words(address, value));

    public void WriteCoils(byte unit, ushort start, bool[] values)
    {
        var bytes = new byte[(Within(values.Length, 1968) + 7) / 8];
        for (var i = 0; i < values.Length; i++)
            if (values[i]) bytes[i / 8] |= (byte)(1 << i % 8);
        Ask(unit, 15, [.. Words(start, (ushort)values.Length), (byte)bytes.Length, .. bytes]);
    }

    public void WriteRegisters(byte unit, ushort start, ushort[] values) =>
        Ask(unit, 16, [.. Words(start, (ushort)Within(values.Length, 123)), (byte)(values.Length * 2), .. Words(values)]);

    public void Dispose()
    {
        client?.Dispose();
        try { line?.Dispose(); }
        catch (Exception e) when (e is IOException or InvalidOperationException or UnauthorizedAccessException) { /* A line that is gone refuses everything. */ }
    }

    private static int Within(int count, int most) => count <= most ? count : throw new ArgumentOutOfRangeException(nameof(count), $"一次最多写入 {most} 个值");

    private static byte[] Words(params ReadOnlySpan<ushort> words)
    {
        var bytes = new byte[words.Length * 2];
        for (var i = 0; i < words.Length; i++) BinaryPrimitives.WriteUInt16BigEndian(bytes.AsSpan(i * 2), words[i]);
        return bytes;
    }

    /// <returns>What follows the function's number in the answer.</returns>
    private byte[] Ask(byte unit, byte function, byte[] data)
    {
        byte[] answer;
        try { answer = line is null ? AskOverTcp([unit, function, .. data]) : AskOverLine(line, [unit, function, .. data]); }
        catch (Exception e) when (e is not TimeoutException)
        {
            IsLost = true;
            throw;
        }
        if (answer[0] != unit || (answer[1] & 0x7F) != function) throw new InvalidDataException("应答与请求不符");
        if (answer[1] != function) throw new InvalidOperationException("设备拒绝了请求，异常码 " + answer[2]);
        return answer[2..];
    }

    private byte[] AskOverTcp(byte[] request)
    {
        var number = ++lastNumber;
        stream.Write([.. Words(number, 0, (ushort)request.Length), .. request]);
        while (true)
        {
            var head = Read(6);
            var length = BinaryPrimitives.ReadUInt16BigEndian(head.AsSpan(4));
            if (BinaryPrimitives.ReadUInt16BigEndian(head.AsSpan(2)) != 0 || length is < 3 or > 260) throw new InvalidDataException("对端不是 Modbus 设备");
            var answer = Read(length, begun: true);
            // The answer to an earlier question may come after its time.
            if (BinaryPrimitives.ReadUInt16BigEndian(head) == number) return answer;
        }
    }

    private byte[] AskOverLine(SerialPort over, byte[] request)
    {
        LetLateOneCome(over);
        // Silence of three and a half signs tells the devices that something new begins.
        Thread.Sleep(2 + 38_500 / over.BaudRate);
        over.DiscardInBuffer();
        stream.Write([.. request, .. Checksum(request)]);
        try
        {
            var head = Read(3);
            var rest = Read((head[1] & 0x80) != 0 ? 2 : head[1] <= 4 ? head[2] + 2 : 5, begun: true);
            byte[] answer = [.. head, .. rest];
            if (!Checksum(answer.AsSpan(..^2)).AsSpan().SequenceEqual(answer.AsSpan(^2..))) throw new TimeoutException("应答校验错误");
            return answer[..^2];
        }
        catch (TimeoutException) when (over.BytesToRead < 0) { throw new IOException("串口已断开"); }
    }

    /// <summary>Here answers have no numbers: a late one would be taken for that to the next question, and so would each that follows.</summary>
    private void LetLateOneCome(SerialPort over)
    {
        for (var come = 0; Environment.TickCount64 < lateUntil && (over.BytesToRead == 0 || over.BytesToRead != come); Thread.Sleep(20)) come = over.BytesToRead;
        lateUntil = 0;
    }

    private byte[] Read(int count, bool begun = false)
    {
        var bytes = new byte[count];
        for (var at = 0; at < count;)
        {
            int read;
            try { read = stream.Read(bytes, at, count - at); }
            // Over TCP half an answer would be taken for the beginning of the next.
            catch (Exception e) when (e is TimeoutException or IOException { InnerException: SocketException { SocketErrorCode: SocketError.TimedOut or SocketError.WouldBlock } })
            {
                if (line is null && (begun || at > 0)) throw new IOException("应答中断", e);
                lateUntil = Environment.TickCount64 + stream.ReadTimeout;
                throw new TimeoutException("设备没有应答");
            }
            if (read == 0) throw new IOException("连接已断开");
            at += read;
        }
        return bytes;
    }

    private static byte[] Checksum(ReadOnlySpan<byte> bytes)
    {
        var sum = 0xFFFF;
        foreach (var each in bytes)
        {
            sum ^= each;
            for (var bit = 0; bit < 8; bit++) sum = (sum & 1) != 0 ? sum >> 1 ^ 0xA001 : sum >> 1;
        }
        return [(byte)sum, (byte)(sum >> 8)];
    }
}
