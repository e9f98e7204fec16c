using System.Globalization;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Reads a board's inputs, "A:" with six numbers and "D:" with fourteen signs, such as "A:512,0,0,0,0,0|D:01000000000000#", and
/// shows them in every frame.
/// </summary>
public sealed class FwvArduinoToBoolsInts : FwvDeviceReader
{
    public string arduinoCOM = "COM4";
    public int arduinoBaute = 9600;
    public DispBoolToEvent?[] drivingEventByBools = [];
    public SceneEvent?[] drivingEventByInts = [];

    private readonly bool[] resultBools = new bool[14];
    private readonly int[] resultInts = new int[6];
    private SerialDataPortBase? retainedPort;

    private protected override string PortKind => "Arduino 串口";

    public void SetCOM(string com)
    {
        arduinoCOM = com;
        Initialize();
    }

    public void SetBaute(int baute)
    {
        arduinoBaute = baute;
        Initialize();
    }

    private protected override DevicePort? Bind()
    {
        SerialDataPortBase.Rebind(ref retainedPort, SerialDataPortBase.GetSerialDataPortBase(Owner, arduinoCOM));
        if (retainedPort == null) return null;
        retainedPort.InitializePort(arduinoCOM, arduinoBaute);
        retainedPort.RegisterFrameProtocol("", "#");
        return retainedPort;
    }

    private protected override void Read()
    {
        if (retainedPort != null && retainedPort.TryGetLatestFrame("", "#", out var frame)) Parse(frame!.Replace("\n", ""));
    }

    private void Parse(string frame)
    {
        if (frame.Split('|') is not [var analog, var digital, ..]) return;
        if (analog.Split(':') is [_, var numbers] && numbers.Split(',') is { Length: 6 } values)
            for (var i = 0; i < values.Length; i++)
                if (int.TryParse(values[i], NumberStyles.Integer, CultureInfo.InvariantCulture, out var value)) resultInts[i] = value;
        if (digital.Split(':') is [_, var signs])
            for (var i = 0; i < Math.Min(signs.Length, resultBools.Length); i++) resultBools[i] = signs[i] == '1';
        haveResultData = true;
    }

    protected override void OnUpdateDrivingEvent()
    {
        for (var i = 0; i < Math.Min(resultBools.Length, drivingEventByBools.Length); i++) ValueHop.Show(drivingEventByBools[i], resultBools[i]);
        for (var i = 0; i < Math.Min(resultInts.Length, drivingEventByInts.Length); i++)
            if (drivingEventByInts[i] is { } driven) ValueHop.Value(driven, resultInts[i]);
    }

    protected override void OnDestroy() => SerialDataPortBase.Rebind(ref retainedPort, null);
}
