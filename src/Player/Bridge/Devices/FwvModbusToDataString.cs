using Engine.Base;

namespace Player.Bridge;

/// <summary>Reads values of a Modbus device again and again, and hands them on with commas between them.</summary>
public sealed class FwvModbusToDataString : FwvDeviceToDataString
{
    public ModbusTransportMode transportMode;
    public string hostAddress = "tcp://127.0.0.1:502", comPort = "COM3";
    public int baudRate = 9600;
    public byte slaveId = 1;
    public ModbusRegisterKind registerKind = ModbusRegisterKind.HoldingRegisters;
    public ushort startAddress, quantity = 1;
    public float connectTimeOut = 10;

    private ModbusDataPort? modbusDataPort;
    private Task<ModbusReadResult>? asked;

    public FwvModbusToDataString() => resultDataStringInterval = 0.5f;

    private protected override string PortKind => "Modbus ";
    private protected override float Patience => connectTimeOut;

    public void SetHostAddress(string address)
    {
        (hostAddress, transportMode) = (address, ModbusTransportMode.Tcp);
        Initialize();
    }

    public void SetComPort(string port)
    {
        (comPort, transportMode) = (port, ModbusTransportMode.Rtu);
        Initialize();
    }

    public void SetSlaveId(byte id)
    {
        slaveId = id;
        Initialize();
    }

    public void SetReadRange(ushort address, ushort count) => (startAddress, quantity) = (address, count);

    private protected override DevicePort Bind() => modbusDataPort = ModbusDataPort.Find(Owner, transportMode, hostAddress, comPort, baudRate, slaveId);

    private protected override void OnConnected() => Log.Info($"Modbus 已连接，开始轮询 | kind={registerKind} addr={startAddress} qty={quantity}", this);

    private protected override Task? Ask() => asked = modbusDataPort != null && modbusDataPort.IsOpen ? modbusDataPort.ReadBeside(registerKind, startAddress, quantity, slaveId) : null;

    private protected override void Read()
    {
        if (asked is { IsCompletedSuccessfully: true, Result: { success: true } result }) Take(Cut(result.text));
    }
}
