using Engine.Base;

namespace Player.Bridge;

/// <summary>Hands on the latest frame that a board on a serial line has sent, again with each look until a newer one comes.</summary>
public sealed class FwvSerialToDataString : FwvDeviceToDataString
{
    public string serialCOM = "COM4";
    public int serialBaute = 9600;
    public bool enableVerboseLog;

    private SerialDataPortBase? retainedPort;

    public FwvSerialToDataString() => (headStr, endStr) = ("\n", "#");

    private protected override string PortKind => "串口";
    private protected override bool NeedsListener => false;

    public void SetCOM(string com)
    {
        serialCOM = com;
        Initialize();
    }

    public void SetBaute(int baute)
    {
        serialBaute = baute;
        Initialize();
    }

    private protected override DevicePort? Bind()
    {
        SerialDataPortBase.Rebind(ref retainedPort, SerialDataPortBase.GetSerialDataPortBase(Owner, serialCOM));
        if (retainedPort == null) return null;
        retainedPort.enableVerboseLog = enableVerboseLog;
        retainedPort.InitializePort(serialCOM, serialBaute);
        retainedPort.RegisterFrameProtocol(headStr, endStr);
        return retainedPort;
    }

    private protected override void OnConnected()
    {
        if (enableVerboseLog) Log.Info("串口已经打开，启动数据处理循环", this);
    }

    private protected override void Read()
    {
        if (retainedPort == null || !retainedPort.TryGetLatestFrame(headStr, endStr, out var payload) || !Take(payload!)) return;
        if (enableVerboseLog) Log.Info("resultDataString:" + payload, this);
        OnUpdateDrivingEvent();
    }

    private protected override void OnUnheard()
    {
        if (enableVerboseLog) Log.Warn("drivingEventByDataString 未成功调用任何目标方法，请检查事件绑定与目标物体是否激活", this);
    }

    protected override void OnDestroy() => SerialDataPortBase.Rebind(ref retainedPort, null);
}
