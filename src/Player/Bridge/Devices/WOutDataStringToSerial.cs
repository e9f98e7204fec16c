using System.Text;
using Engine.Base;

namespace Player.Bridge;

/// <summary>Sends texts to a board on a serial line.</summary>
public sealed class WOutDataStringToSerial : WOutDataStringToDevice
{
    public string portName = "COM3";
    public int baudRate = 9600;
    public int sendRetry = 2;

    private SerialDataPortBase? retainedPort;

    private protected override string PortKind => "串口";
    private protected override string TimedOut => "串口打开超时，丢弃当前队列发送";
    private protected override int Repeats => sendRetry;

    private protected override DevicePort? Bind()
    {
        SerialDataPortBase.Rebind(ref retainedPort, SerialDataPortBase.GetSerialDataPortBase(Owner, portName));
        if (retainedPort == null) return null;
        retainedPort.enableVerboseLog = enableVerboseLog;
        retainedPort.InitializePort(portName, baudRate);
        return retainedPort;
    }

    private protected override Task<bool> Send(string frame) => retainedPort == null ? Task.FromResult(false) : retainedPort.Send(Encoding.ASCII.GetBytes(frame));

    private protected override void OnSent(string frame, bool taken)
    {
        if (!enableVerboseLog) return;
        if (taken) Log.Info($"Sent to serial: {frame}, bytes.Length:{frame.Length}", this);
        else Log.Warn("串口发送失败已放弃: " + frame, this);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        SerialDataPortBase.Rebind(ref retainedPort, null);
    }
}
