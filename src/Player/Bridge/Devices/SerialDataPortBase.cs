using System.Text;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// A serial port that all components share that name it. It keeps what has come and cuts it into frames, each between a head
/// and an end.
/// </summary>
public abstract partial class SerialDataPortBase : DevicePort
{
    internal override Outside Kind => Outside.Serial;

    public const string SerialPortHostName = "[Farweave.SerialPorts]";

    /// <summary>The ports by their names, as <see cref="NormalizeComPortKey"/> writes them.</summary>
    public static Dictionary<string, SerialDataPortBase> dicComxToSerialDataPortBases => Known<SerialDataPortBase>();

    /// <summary>How many components hold this port; it closes with the last that runs, whatever this says.</summary>
    [NotAuthored] public int retainCount;

    public string portName = "";

    /// <summary>The name that the native library wants.</summary>
    public string devicePortName = "";
    public int baudRate = 9600;

    /// <summary>The most bytes that are kept for readers; 0 for no limit.</summary>
    public int maxCountOfBytesList = 8192;
    public bool enableVerboseLog;
    public int readBufferSize = 4096;

    private protected byte[] readBuffer = [];

    /// <summary>Whether the port is meant to receive.</summary>
    public bool isRunning { get; protected set; }

    public List<byte> bytesList { get; } = [];

    public abstract void InitializePort(string? portName, int baudRate);

    /// <returns>Whether the device has taken all of it; waits for that. <see cref="Send"/> does not.</returns>
    public bool SendData(byte[]? bytes) => Send(bytes).GetAwaiter().GetResult();

    /// <summary>Sends beside the frames, one piece after the other.</summary>
    internal abstract Task<bool> Send(byte[]? bytes);

    /// <summary>Takes in what comes until <see cref="StopReceiveLoop"/>.</summary>
    public virtual IEnumerator<IWait?> CoroutineReceiveLoop(float intervalSeconds)
    {
        for (isRunning = true; isRunning;)
        {
            Receive();
            yield return intervalSeconds > 0 && IsOpen ? Wait.Seconds(intervalSeconds) : null;
        }
    }

    public virtual void StopReceiveLoop() => isRunning = false;

    /// <summary>The port of a name; none without one.</summary>
    /// <param name="owner">Who asks. The port lives elsewhere and survives him.</param>
    public static SerialDataPortBase? GetSerialDataPortBase(SceneObject owner, string? com)
    {
        var key = NormalizeComPortKey(com);
        if (string.IsNullOrWhiteSpace(key))
        {
            Log.Error("[SerialDataPort] COM 口名为空，无法创建数据站", source: owner);
            return null;
        }
        if (dicComxToSerialDataPortBases.TryGetValue(key, out var port))
        {
            if (port != null) return port;
            Log.Warn($"[SerialDataPort] {key} 缓存数据站已失效，将重新创建");
        }
        var host = World.Find(SerialPortHostName, static found => found.Survives);
        if (host == null)
        {
            host = new SceneObject(SerialPortHostName);
            host.KeepAcrossScenes();
        }
        // Not by path: a device's name may hold slashes.
        var place = host.Children.ToArray().FirstOrDefault(child => child.Name == key);
        if (place == null) place = new SceneObject(key, host);
        port = FarweaveGlobalSetting.builtNativeInWindowsPlayer && NativeSerial.Library is not null ? place.Add<SerialNativeDataPort>() : place.Add<SerialDataPort>();
        port.SetPortNames(key);
        return dicComxToSerialDataPortBases[key] = port;
    }

    /// <summary>The one way in which a port's name is written: "COM3", or a device's path as it stands.</summary>
    public static string NormalizeComPortKey(string? com)
    {
        if (string.IsNullOrWhiteSpace(com)) return com ?? "";
        com = com.Trim();
        if (com.StartsWith(@"\\.\", StringComparison.Ordinal)) com = com[4..];
        return com.Length > 3 && com.StartsWith("COM", StringComparison.OrdinalIgnoreCase) ? "COM" + com[3..] : com;
    }

    /// <summary>The path under which Windows itself finds the port.</summary>
    public static string ToWinSerialDevicePath(string? com)
    {
        var key = NormalizeComPortKey(com);
        return key.Length > 3 && key.StartsWith("COM", StringComparison.Ordinal) && char.IsAsciiDigit(key[3]) ? @"\\.\" + key : key;
    }

    public void SetPortNames(string? com) => (portName, devicePortName) = (NormalizeComPortKey(com), ToWinSerialDevicePath(com));

    /// <summary>Moves a component's hold from one port to another, or to none.</summary>
    public static void Rebind(ref SerialDataPortBase? held, SerialDataPortBase? next)
    {
        if (ReferenceEquals(held, next) && next != null) return;
        if (held != null) held.Release();
        held = next;
        if (next != null) next.Retain();
    }

    public void Retain() => retainCount = Math.Max(0, retainCount) + 1;

    public void Release() => retainCount = Math.Max(0, retainCount - 1);

    /// <summary>Everything that has come and is kept, which stays there.</summary>
    public string GetLatestString() => Encoding.ASCII.GetString([.. bytesList]);

    public void AppendReceivedBytes(byte[]? buffer, int count)
    {
        if (buffer is null || count <= 0) return;
        bytesList.AddRange(buffer.AsSpan(0, Math.Min(count, buffer.Length)));
        var surplus = bytesList.Count - maxCountOfBytesList;
        if (maxCountOfBytesList <= 0 || surplus <= 0) return;
        bytesList.RemoveRange(0, surplus);
        Log.Warn($"[SerialDataPort] {portName} 接收缓冲超限，已丢弃最旧 {surplus} 字节", this);
    }

    protected override void OnDisable()
    {
        StopReceiveLoop();
        base.OnDisable();
    }
}
