namespace Player.Bridge;

/// <summary>Hands on what a Bluetooth device sends, which the system shows as a serial port.</summary>
public sealed class FwvBluetoothSPPToDataString : FwvDeviceToDataString
{
    public string deviceName = "HC-05", bluetoothCOM = "COM5";
    public int bluetoothBaute = 9600;

    private BlueteethSPPDataPort? blueteethDataPort;

    public FwvBluetoothSPPToDataString() => (headStr, endStr) = ("\n", "#");

    private protected override string PortKind => "蓝牙 SPP ";

    public void SetCOM(string com)
    {
        bluetoothCOM = com;
        Initialize();
    }

    public void SetBaute(int baute)
    {
        bluetoothBaute = baute;
        Initialize();
    }

    public void SetDeviceName(string name)
    {
        deviceName = name;
        Initialize();
    }

    private protected override DevicePort Bind()
    {
        blueteethDataPort = BlueteethSPPDataPort.Of(Owner, deviceName, bluetoothCOM);
        blueteethDataPort.InitializePort(bluetoothCOM, bluetoothBaute, deviceName);
        return blueteethDataPort;
    }

    private protected override void Read()
    {
        if (blueteethDataPort == null || blueteethDataPort.Look(this) is not { } text) return;
        // The port has cut the line's end away that is the head of this one.
        if (headStr is "\n" or "\r" or "\r\n" && blueteethDataPort.BeginsWithLine) text = headStr + text;
        Take(endStr == "" ? "" : Cut(text));
    }
}
