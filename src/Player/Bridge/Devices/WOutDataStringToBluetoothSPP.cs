using System.Text;
using Engine.Base;

namespace Player.Bridge;

/// <summary>Sends texts to a Bluetooth device, which the system shows as a serial port.</summary>
public sealed class WOutDataStringToBluetoothSPP : WOutDataStringToDevice
{
    public string deviceName = "HC-05", portName = "COM5";
    public int baudRate = 9600;

    private BlueteethSPPDataPort? blueteethDataPort;

    private protected override string PortKind => "蓝牙";
    private protected override string TimedOut => "蓝牙打开超时，丢弃当前队列发送";

    public void SetDeviceName(string name) => deviceName = name;

    public void SetPortName(string name) => portName = name;

    public void SetBaudRate(int rate) => baudRate = rate;

    public void SetHeadStr(string head) => headStr = head;

    public void SetEndStr(string end) => endStr = end;

    public void SetTimeOut(float seconds) => timeOut = seconds;

    private protected override DevicePort Bind()
    {
        blueteethDataPort = BlueteethSPPDataPort.Of(Owner, deviceName, portName);
        blueteethDataPort.InitializePort(portName, baudRate, deviceName);
        return blueteethDataPort;
    }

    private protected override Task<bool> Send(string frame) => blueteethDataPort == null ? Task.FromResult(false) : blueteethDataPort.Send(Encoding.ASCII.GetBytes(frame));

    private protected override void OnSent(string frame, bool taken)
    {
        if (taken && enableVerboseLog) Log.Info($"Sent to bluetooth: {frame}, bytes.Length: {frame.Length}", this);
    }
}
