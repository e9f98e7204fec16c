using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Begins a chain at a device: from <see cref="StartTransData"/> on it looks at the device's port again and again, and hands on
/// what it finds there. Hidden it falls silent, and after that it wants a <see cref="Reset"/> and a new start.
/// </summary>
public abstract class FwvDevice : FarWeaveBase
{
    public float resultDataStringInterval = 0.1f;

    private DevicePort? port;
    private Routine? processInfoCoroutine;
    private bool isReading;

    /// <summary>Finds the port and gives it its settings.</summary>
    private protected abstract DevicePort? Bind();

    /// <summary>How the log calls the port that there is none of.</summary>
    private protected abstract string PortKind { get; }

    /// <summary>How many seconds an attempt to connect may take; 0 for any time.</summary>
    private protected virtual float Patience => 0;

    private protected virtual void OnConnected() { }

    /// <summary>A run begins or has ended.</summary>
    private protected virtual void OnReading(bool begins) { }

    /// <summary>Begins to ask a device that has to be asked; <see cref="Read"/> follows when it has answered.</summary>
    private protected virtual Task? Ask() => null;

    /// <summary>Takes what there is.</summary>
    private protected abstract void Read();

    /// <summary>Finds the port anew, also in the middle of a run.</summary>
    public override void Initialize()
    {
        base.Initialize();
        var earlier = port;
        port = Bind();
        if (!isReading) return;
        if (earlier != null && earlier != port) earlier.Leave(this);
        if (port != null) port.Use(this);
    }

    public void StartTransData()
    {
        if (lockIn)
        {
            Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
            return;
        }
        OnStartTransData();
        if (port == null) Initialize();
        if (port == null)
        {
            Log.Error(PortKind + "数据站未初始化" + (FarweaveGlobalSetting.builtNativeInWindowsPlayer ? "（当前使用原生串口）" : ""), source: this);
            return;
        }
        LockIn();
        isReading = true;
        OnReading(begins: true);
        port.Use(this);
        StopRoutine(processInfoCoroutine);
        processInfoCoroutine = StartRoutine(ProcessInfo());
    }

    public override void EndTransData()
    {
        base.EndTransData();
        Reset();
    }

    public override void Reset()
    {
        StopReading();
        base.Reset();
    }

    protected override void OnUpdate()
    {
        if (isReading && !transferring) StopReading();
        if (isReading)
        {
            // It went with the object of another user.
            if (port == null) Initialize();
            if (port != null) port.Receive();
        }
        base.OnUpdate();
    }

    protected override void OnDisable()
    {
        if (!isReading) return;
        StopReading();
        transferring = false;
    }

    private void StopReading()
    {
        if (!isReading) return;
        isReading = false;
        StopRoutine(processInfoCoroutine);
        OnReading(begins: false);
        if (port != null) port.Leave(this);
    }

    private IEnumerator<IWait?> ProcessInfo()
    {
        for (var began = Time.Now; port == null || !port.IsOpen;)
        {
            if (Patience > 0 && Time.Now - began > Patience)
            {
                Log.Warn(PortKind + " 连接超时，接收中止", this);
                EndTransData();
                yield break;
            }
            yield return null;
        }
        OnConnected();
        while (transferring)
        {
            if (Ask() is { IsCompleted: false } asked) yield return Wait.For(asked);
            Read();
            yield return resultDataStringInterval > 0 ? Wait.Seconds(resultDataStringInterval) : null;
        }
    }
}
