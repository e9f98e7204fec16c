using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Begins a chain at a device: from <see cref="StartTransData"/> on it looks at the device's port again and again, and hands on
/// what it finds there. Hidden it falls silent, and after that it wants a <see cref="Reset"/> and a new start.
/// </summary>
public abstract class FwvDevice : FarWeaveBase
{
    private Routine? processInfoCoroutine;
    private bool isReading;

    private protected DevicePort? Port { get; private set; }

    /// <summary>Finds the port and gives it its settings.</summary>
    private protected abstract DevicePort? Bind();

    /// <summary>How the log calls the port that there is none of.</summary>
    private protected abstract string PortKind { get; }

    /// <summary>What is done from the start of a run on.</summary>
    private protected abstract IEnumerator<IWait?> ProcessInfo();

    /// <summary>A run begins or has ended.</summary>
    private protected virtual void OnReading(bool begins) { }

    /// <summary>Somebody has ended the run; the port is still there.</summary>
    private protected virtual void OnEnding() { }

    /// <summary>Finds the port anew, also in the middle of a run.</summary>
    public override void Initialize()
    {
        base.Initialize();
        var earlier = Port;
        Port = Bind();
        if (!isReading) return;
        if (earlier != null && earlier != Port) earlier.Leave(this);
        if (Port != null) Port.Use(this);
    }

    public void StartTransData()
    {
        if (lockIn)
        {
            Log.Info("数据Farweave入口处于锁定状态，执行完当前操作可以用Reset方法对其放开", this);
            return;
        }
        OnStartTransData();
        if (Port == null) Initialize();
        if (Port == null)
        {
            Log.Error(PortKind + "数据站未初始化" + (FarweaveGlobalSetting.builtNativeInWindowsPlayer ? "（当前使用原生串口）" : ""), source: this);
            return;
        }
        if (!Reach.May(this, Port.Kind, "", StartTransData)) return;
        LockIn();
        isReading = true;
        OnReading(begins: true);
        Port.Use(this);
        StopRoutine(processInfoCoroutine);
        processInfoCoroutine = StartRoutine(ProcessInfo());
    }

    public override void EndTransData()
    {
        base.EndTransData();
        OnEnding();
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
            if (Port == null) Initialize();
            if (Port != null) Port.Receive();
        }
        base.OnUpdate();
    }

    protected override void OnDisable()
    {
        if (!isReading) return;
        if (Owner.IsHeld)
        {
            if (Port != null) Port.Leave(this);
            return;
        }
        StopReading();
        transferring = false;
    }

    protected override void OnEnable()
    {
        if (isReading && Port != null) Port.Use(this);
    }

    private void StopReading()
    {
        if (!isReading) return;
        isReading = false;
        StopRoutine(processInfoCoroutine);
        OnReading(begins: false);
        if (Port != null) Port.Rest(this);
    }
}
