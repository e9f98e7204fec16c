using System.IO.Ports;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>The tables of a Modbus device. The numbers are those of the functions that read them.</summary>
public enum ModbusRegisterKind { HoldingRegisters = 3, InputRegisters = 4, Coils = 1, DiscreteInputs = 2 }

public enum ModbusTransportMode { Tcp, Rtu }

/// <summary>What a device has answered, or why it has not.</summary>
public sealed class ModbusReadResult
{
    public byte slaveId;
    public ModbusRegisterKind kind;
    public ushort startAddress;
    public ushort[] registers = [];
    public bool[] bits = [];

    /// <summary>The values with commas between them; bits are 1 or 0.</summary>
    public string text = "";
    public string? error;
    public bool success;
}

/// <summary>Reads and writes the tables of Modbus devices, over the network or a serial line.</summary>
public sealed partial class ModbusDataPort : DevicePort
{
    internal override Outside Kind => Outside.Modbus;

    /// <summary>The one that woke last.</summary>
    public static ModbusDataPort? Instance => World.Latest<ModbusDataPort>();

    public static Dictionary<string, ModbusDataPort> dicKeyToModbusDataPorts => Known<ModbusDataPort>();

    public ModbusTransportMode transportMode;
    public string host = "127.0.0.1";
    public int tcpPort = 502;
    public string comPort = "COM3";
    public int baudRate = 9600;
    public Parity parity = Parity.None;
    public int dataBits = 8;
    public StopBits stopBits = StopBits.One;
    public byte slaveId = 1;
    public int readTimeoutMs = 1000, writeTimeoutMs = 1000;

    private readonly DeviceWork work = new();
    private readonly Queue<ModbusReadResult> resultQueue = new();
    private ModbusMaster? master;
    private bool isOpening;

    /// <summary>Goes up with every closing: what was begun before has no effect any more.</summary>
    private int closings;
    private int returning = -1;
    private bool hasFailed;

    public event Action? OnConnected, OnDisconnected;
    public event Action<ModbusReadResult>? OnDataReceived;

    public bool portEnable { get; private set; } = true;

    public override bool IsOpen => portEnable && master is { IsLost: false };

    internal override bool IsLost => hasFailed && returning != closings;

    public static ModbusDataPort GetModbusDataPort(SceneObject owner, string? key) => Find<ModbusDataPort>(owner, key);

    /// <summary>The port of a device, with the settings that a component has for it.</summary>
    internal static ModbusDataPort Find(SceneObject owner, ModbusTransportMode mode, string hostAddress, string comPort, int baudRate, byte slaveId)
    {
        var port = GetModbusDataPort(owner, mode == ModbusTransportMode.Tcp ? hostAddress : $"{comPort}_{baudRate}");
        if (mode == ModbusTransportMode.Tcp) port.InitializePort(hostAddress, slaveId);
        else port.InitializeRtu(comPort, baudRate, slaveId);
        return port;
    }

    /// <summary>Over the network. An open connection keeps its settings until it is closed.</summary>
    public void InitializePort(string? hostOrUrl, byte slaveId)
    {
        var (host, port) = ParseAddress(hostOrUrl, 502, "modbus://");
        InitializeTcp(host, port, slaveId);
    }

    public void InitializeTcp(string host, int port, byte slaveId)
    {
        (transportMode, this.host, tcpPort, this.slaveId, portEnable) = (ModbusTransportMode.Tcp, host, port, slaveId, true);
        Log.Info($"[ModbusDataPort] TCP 初始化 | {host}:{port} | slaveId={slaveId}", this);
    }

    public void InitializeRtu(string comPort, int baudRate, byte slaveId)
    {
        (transportMode, this.comPort, this.baudRate, this.slaveId, portEnable) = (ModbusTransportMode.Rtu, comPort, baudRate, slaveId, true);
        Log.Info($"[ModbusDataPort] RTU 初始化 | {comPort} @ {baudRate} | slaveId={slaveId}", this);
    }

    private protected override async void BeginToOpen()
    {
        if (!portEnable)
        {
            Log.Warn("[ModbusDataPort] 数据站未启用", this);
            return;
        }
        if (IsOpen || isOpening) return;
        (isOpening, hasFailed) = (true, false);
        var (mine, old, connect) = (closings, master, Connector());
        master = null;
        ModbusMaster? made = null;
        try
        {
            made = await work.Do(() =>
            {
                old?.Dispose();
                return connect();
            });
        }
        catch (Exception e)
        {
            Log.Error("[ModbusDataPort] 连接失败: " + e.Message, source: this);
            // Some ask again in every frame.
            await Task.Delay(250);
        }
        if (mine != closings)
        {
            made?.Dispose();
            return;
        }
        (isOpening, hasFailed) = (false, made is null);
        if (made is null) return;
        master = made;
        Log.Info("[ModbusDataPort] 已连接 | mode=" + transportMode, this);
        OnConnected?.Invoke();
    }

    /// <summary>The settings as they are now, ready to be used on another thread.</summary>
    private Func<ModbusMaster> Connector()
    {
        var (host, port, read, write) = (this.host, tcpPort, readTimeoutMs, writeTimeoutMs);
        if (transportMode == ModbusTransportMode.Tcp) return () => ModbusMaster.OverTcp(host, port, Math.Max(read, 3000), read, write);
        var (name, rate, parity, bits, stop) = (SerialDataPortBase.NormalizeComPortKey(comPort), baudRate, this.parity, dataBits, stopBits);
        return () => ModbusMaster.OverLine(new(name, rate, parity, bits, stop) { ReadTimeout = read, WriteTimeout = write });
    }

    public override void ClosePort()
    {
        closings++;
        isOpening = hasFailed = false;
        if (master is { } open)
        {
            master = null;
            work.Do(() =>
            {
                open.Dispose();
                return true;
            });
        }
        resultQueue.Clear();
        Log.Info("[ModbusDataPort] 已断开连接", this);
        OnDisconnected?.Invoke();
    }

    public IEnumerator<IWait?> WaitUntilOpen(float timeout) => WaitUntilOpen(timeout, "[ModbusDataPort] 连接超时");

    protected override void OnWake() => CloseOthers<ModbusDataPort>();

    /// <summary>A connection that was lost is made again until it stands or somebody closes the port.</summary>
    private async void Return()
    {
        // The news may come after the port's end.
        if (this == null || returning == closings) return;
        var mine = returning = closings;
        while (mine == closings && !IsOpen)
        {
            await Task.Delay(BetweenAttempts);
            if (mine == closings && !IsOpen) OpenPort();
        }
        if (returning == mine) returning = -1;
    }
}
