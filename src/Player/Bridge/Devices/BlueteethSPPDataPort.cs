using System.IO.Ports;
using System.Runtime.InteropServices;
using System.Text;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A Bluetooth device that the system shows as a serial port, since the two are paired. What comes is read by lines.</summary>
public sealed class BlueteethSPPDataPort : SerialLinePort
{
    internal override Outside Kind => Outside.Bluetooth;

    /// <summary>The one that woke last.</summary>
    public static BlueteethSPPDataPort? Instance => World.Latest<BlueteethSPPDataPort>();

    public static Dictionary<string, BlueteethSPPDataPort> dicDeviceToBlueteethDataPorts => Known<BlueteethSPPDataPort>();

    /// <summary>Under this name the log speaks of the device.</summary>
    public string deviceName = "";

    private readonly HashSet<Component> readers = [], behind = [];

    public event Action? OnConnected, OnDisconnected;

    /// <summary>Gets each piece that was read.</summary>
    public event Action<byte[]>? OnDataReceived;

    /// <summary>False after settings that no line can have.</summary>
    public bool portEnable { get; private set; } = true;

    public override bool IsOpen => portEnable && base.IsOpen;

    /// <summary>Whether what is kept begins with a line, the end of the one before having been cut away.</summary>
    internal bool BeginsWithLine { get; private set; }

    private string Name => deviceName != "" ? deviceName : portName;
    private string NameOrNone => deviceName != "" ? deviceName : "未命名";

    public static BlueteethSPPDataPort GetBlueteethDataPort(SceneObject owner, string? deviceKey) => Find<BlueteethSPPDataPort>(owner, deviceKey);

    /// <summary>The port of a device. Many have the same name: the second one is known by its line.</summary>
    internal static BlueteethSPPDataPort Of(SceneObject owner, string deviceName, string line)
    {
        var isOther = Known<BlueteethSPPDataPort>().TryGetValue(deviceName, out var named) && named != null && named.portName != "" && named.portName != line;
        return GetBlueteethDataPort(owner, deviceName == "" || isOther ? line : deviceName);
    }

    public override void InitializePort(string? portName, int baudRate) => InitializePort(portName, baudRate, parity, dataBits, stopBits, deviceName);

    public void InitializePort(string? portName, int baudRate, string? deviceName) => InitializePort(portName, baudRate, Parity.None, 8, StopBits.One, deviceName);

    public void InitializePort(string? portName, int baudRate, Parity parity, int dataBits, StopBits stopBits, string? deviceName)
    {
        var isSame = (this.portName, this.baudRate, this.parity, this.dataBits, this.stopBits) == (portName, baudRate, parity, dataBits, stopBits);
        (this.portName, this.baudRate, this.parity, this.dataBits, this.stopBits) = (portName ?? "", baudRate, parity, dataBits, stopBits);
        if (!string.IsNullOrEmpty(deviceName)) this.deviceName = deviceName;
        try { Make().Dispose(); }
        catch (Exception e)
        {
            portEnable = false;
            Log.Error("[BlueteethDataPort] 初始化失败", e, this);
            return;
        }
        portEnable = true;
        // Another user of the same line may be in the middle of reading.
        if (isSame && serialPort is { IsLive: true }) return;
        var wasOpen = serialPort is { IsLive: true };
        if (wasOpen) ClosePort();
        Log.Info($"[BlueteethDataPort] 初始化完成 | 设备: {NameOrNone} | 串口: {this.portName} | 波特率: {baudRate}", this);
    }

    private protected override void BeginToOpen()
    {
        if (!portEnable) Log.Warn("[BlueteethDataPort] 数据站未启用，无法连接", this);
        else if (portName == "") Log.Error("[BlueteethDataPort] 请先调用 InitializePort 初始化", source: this);
        else Open();
    }

    public override IEnumerator<IWait?> CoroutineReceiveLoop(float intervalSeconds)
    {
        for (isRunning = true; isRunning && IsOpen;)
        {
            TakeTurn();
            yield return intervalSeconds > 0 ? Wait.Seconds(intervalSeconds) : null;
        }
    }

    /// <summary>What has come since the last look, which goes on when every reader has seen it; none for one who has to wait for the others.</summary>
    internal string? Look(Component reader)
    {
        readers.Add(reader);
        if (!behind.Remove(reader))
        {
            readers.IntersectWith(users);
            behind.IntersectWith(readers);
            if (behind.Count > 0) return null;
            TakeTurn();
            behind.UnionWith(readers);
            behind.Remove(reader);
        }
        return GetLatestString();
    }

    /// <summary>Drops the lines that have been read, and takes in more.</summary>
    private void TakeTurn()
    {
        var ended = CollectionsMarshal.AsSpan(bytesList).LastIndexOfAny((byte)'\n', (byte)'\r') + 1;
        if (ended > 0)
        {
            bytesList.RemoveRange(0, ended);
            BeginsWithLine = true;
        }
        if (ReadLine() is not (> 0 and var count)) return;
        AppendReceivedBytes(readBuffer, count);
        OnDataReceived?.Invoke(readBuffer[..count]);
    }

    internal override async Task<bool> Send(byte[]? bytes)
    {
        if (!IsOpen)
        {
            Log.Warn("[BlueteethDataPort] 未连接，无法发送数据", this);
            return false;
        }
        var problem = await Write(bytes ?? [], again: false).ConfigureAwait(false);
        if (problem is null) Log.Info($"[BlueteethDataPort] 发送成功 | 设备: {Name} | 字节数: {bytes?.Length ?? 0}", this);
        else Log.Error("[BlueteethDataPort] 发送失败: " + problem.Message, source: this);
        return problem is null;
    }

    public void SendText(string? text, Encoding? encoding = null)
    {
        if (!string.IsNullOrEmpty(text)) SendData((encoding ?? Encoding.UTF8).GetBytes(text));
    }

    public override void ClosePort()
    {
        isRunning = false;
        var wasOpen = IsOpen;
        serialPort?.Close();
        if (!wasOpen) return;
        Log.Info("[BlueteethDataPort] 蓝牙已断开 | 设备: " + Name, this);
        OnDisconnected?.Invoke();
    }

    public IEnumerator<IWait?> WaitUntilOpen(float timeout) => WaitUntilOpen(timeout, "[BlueteethDataPort] 连接超时");

    public static string[] GetAvailablePortNames()
    {
        try { return SerialPort.GetPortNames(); }
        catch (Exception e)
        {
            Log.Error("[BlueteethDataPort] 获取串口列表失败", e);
            return [];
        }
    }

    protected override void OnWake() => CloseOthers<BlueteethSPPDataPort>();

    private protected override void OnOpened(Exception? problem)
    {
        if (problem is not null)
        {
            Log.Error("[BlueteethDataPort] 连接失败: " + problem.Message, source: this);
            return;
        }
        BeginsWithLine = false;
        Log.Info($"[BlueteethDataPort] 蓝牙已连接 | 设备: {NameOrNone} | 串口: {portName}", this);
        OnConnected?.Invoke();
    }

    private protected override void OnLost(Exception problem) => Log.Error("[BlueteethDataPort] 接收异常: " + problem.Message, source: this);
}
