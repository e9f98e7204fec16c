using Engine.Base;

namespace Player.Bridge;

/// <summary>Writes values into a Modbus device: one, or several with commas between them from an address on.</summary>
public sealed class WOutDataStringToModbus : WOutDataStringToDevice
{
    public ModbusTransportMode transportMode;
    public string hostAddress = "tcp://127.0.0.1:502", comPort = "COM3";
    public int baudRate = 9600;
    public byte slaveId = 1;
    public ModbusRegisterKind writeKind = ModbusRegisterKind.HoldingRegisters;
    public ushort startAddress;

    private ModbusDataPort? modbusDataPort;

    public WOutDataStringToModbus() => endStr = "";

    private protected override string PortKind => "Modbus ";

    /// <summary>The text without what was put around it.</summary>
    public string StripHeadAndEnd(string? raw)
    {
        raw ??= "";
        if (headStr != "" && raw.StartsWith(headStr, StringComparison.Ordinal)) raw = raw[headStr.Length..];
        if (endStr != "" && raw.EndsWith(endStr, StringComparison.Ordinal)) raw = raw[..^endStr.Length];
        return raw.Trim();
    }

    private protected override DevicePort Bind() => modbusDataPort = ModbusDataPort.Find(Owner, transportMode, hostAddress, comPort, baudRate, slaveId);

    private protected override Task<bool> Send(string frame) =>
        modbusDataPort == null ? Task.FromResult(false) : modbusDataPort.SendBeside(StripHeadAndEnd(frame), startAddress, writeKind, slaveId);

    private protected override void OnSent(string frame, bool taken)
    {
        var what = $"kind={writeKind}, addr={startAddress}, value={StripHeadAndEnd(frame)}";
        if (!taken) Log.Error("Failed to send data to Modbus: " + what, source: this);
        else if (enableVerboseLog) Log.Info("Sent to Modbus: " + what, this);
    }
}
