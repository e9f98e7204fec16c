using Engine.Base;

namespace Player.Bridge;

/// <summary>A serial port that is worked through the native library, which holds one open port at a time.</summary>
public sealed class SerialNativeDataPort : SerialDataPortBase
{
    private readonly INativeSerial library = NativeSerial.Library!;
    private Task<int>? reading;
    private bool isOpening;

    /// <summary>Goes up with every closing: what was begun before has no effect any more.</summary>
    private int opening;

    public override void InitializePort(string? portName, int baudRate)
    {
        SetPortNames(portName);
        this.baudRate = baudRate;
    }

    private protected override async void BeginToOpen()
    {
        isRunning = true;
        if (IsOpen || isOpening) return;
        isOpening = true;
        var (mine, path, speed) = (++opening, devicePortName, baudRate);
        try
        {
            var opened = await NativeSerial.Work.Do(() =>
            {
                for (var tries = 0; tries < 2; tries++)
                {
                    library.CloseSerialPort();
                    if (library.OpenPort(path, speed) != 0) return true;
                }
                return false;
            });
            if (mine != opening) return;
            IsOpen = opened;
            if (opened) ClearReceiveBuffer();
            else Log.Error($"串口初始化失败: {portName} ({path}) {speed}", source: this);
        }
        catch (Exception e) { Log.Error("串口初始化失败", e, this); }
        finally { if (mine == opening) isOpening = false; }
    }

    /// <summary>The library may not be asked from two threads at once, and a writing can take long.</summary>
    internal override void Receive()
    {
        if (reading is { IsCompleted: false } || !IsOpen) return;
        if (reading is { IsCompletedSuccessfully: true, Result: var count }) AppendReceivedBytes(readBuffer, count);
        else if (reading?.Exception?.InnerException is { } e) Log.Error("CoReceiveLoop 串口读取异常", e, this);
        if (readBuffer.Length != readBufferSize) readBuffer = new byte[readBufferSize];
        reading = NativeSerial.Work.Do(() => library.ReadData(readBuffer, readBuffer.Length));
    }

    internal override async Task<bool> Send(byte[]? bytes)
    {
        if (bytes is null or []) return true;
        if (!IsOpen)
        {
            Log.Warn("串口未打开，无法发送: " + portName, this);
            return false;
        }
        if (enableVerboseLog) Log.Info($"串口{portName}发送数据,波特率:{baudRate},长度:{bytes.Length}", this);
        try
        {
            var written = await NativeSerial.Work.Do(() => library.WriteData(bytes, bytes.Length) != 0 || library.WriteData(bytes, bytes.Length) != 0).ConfigureAwait(false);
            if (!written) Log.Warn($"串口{portName}发送数据失败,波特率:{baudRate}", this);
            return written;
        }
        catch (Exception e)
        {
            Log.Warn($"串口{portName} 发送失败: {e.Message}", this);
            return false;
        }
    }

    public override void ClosePort()
    {
        isRunning = false;
        if (IsOpen || isOpening) Close();
        (IsOpen, isOpening, reading) = (false, false, null);
        opening++;
        ForgetProtocols();
    }

    private async void Close()
    {
        try { await NativeSerial.Work.Do(() => { library.CloseSerialPort(); return true; }); }
        catch (Exception e) { Log.Warn("关闭原生串口异常: " + e.Message, this); }
    }
}
