using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>A Modbus device that another program plays, over the network and over a serial line.</summary>
public sealed class ModbusTests : DeviceTest
{
    /// <summary>Its holding registers count up from 100, input registers from 200; every third coil and every second input is on.</summary>
    private const string Slave = """
        import sys
        from pymodbus.server import StartTcpServer, StartSerialServer
        from pymodbus.transaction import ModbusRtuFramer
        from pymodbus.datastore import ModbusSequentialDataBlock as Block, ModbusSlaveContext, ModbusServerContext
        unit = ModbusSlaveContext(zero_mode=True, hr=Block(0, list(range(100, 200))), ir=Block(0, list(range(200, 300))),
                                  co=Block(0, [i % 3 == 0 for i in range(50)]), di=Block(0, [i % 2 == 0 for i in range(50)]))
        context = ModbusServerContext(slaves=unit, single=True)
        if sys.argv[1] == "tcp": StartTcpServer(context=context, address=("127.0.0.1", int(sys.argv[2])))
        else: StartSerialServer(context=context, framer=ModbusRtuFramer, port=sys.argv[2], baudrate=115200, timeout=0.01)
        """;

    private readonly List<Process> slaves = [];

    public override void Dispose()
    {
        slaves.ForEach(Stop);
        base.Dispose();
    }

    private static void Stop(Process slave)
    {
        slave.Kill();
        slave.WaitForExit();
    }

    private Process Start(string kind, string place)
    {
        // Debian's own: another one that comes first may lack the package.
        var python = File.Exists("/usr/bin/python3") ? "/usr/bin/python3" : "python3";
        Programs.Need("python3");
        using (var check = Process.Start(new ProcessStartInfo(python, ["-c", "import serial_asyncio; from pymodbus.transaction import ModbusRtuFramer"]) { RedirectStandardError = true })!)
        {
            check.WaitForExit();
            Assert.SkipUnless(check.ExitCode == 0, "This machine has no python3-pymodbus 3.0 or no python3-serial-asyncio");
        }
        var slave = Process.Start(python, ["-c", Slave, kind, place]);
        slaves.Add(slave);
        return slave;
    }

    /// <summary>Not one that systems hand out: another program would have it while the device is away.</summary>
    private static int FreePort()
    {
        while (true)
        {
            var number = Random.Shared.Next(20_000, 30_000);
            using var socket = new TcpListener(IPAddress.Loopback, number);
            try { socket.Start(); }
            catch (SocketException) { continue; }
            return number;
        }
    }

    private static void Open(ModbusDataPort port) => Until(() =>
    {
        if (!port.IsOpen) port.OpenPort();
        return port.IsOpen;
    });

    [Fact]
    public void TwoAddressesOnOneObjectAreTwoDevices()
    {
        var devices = new SceneObject("Devices");
        Assert.NotSame(ModbusDataPort.GetModbusDataPort(devices, "a:502"), ModbusDataPort.GetModbusDataPort(devices, "b:502"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AllTablesAreReadAndWritten(bool overLine)
    {
        using var line = overLine ? new SerialPair() : null;
        var port = new SceneObject().Add<ModbusDataPort>();
        if (line is not null)
        {
            line.Board.Dispose();
            Start("rtu", line.FarName);
            port.InitializeRtu(line.Name, 115_200, 1);
        }
        else
        {
            var number = FreePort();
            Start("tcp", number.ToString());
            port.InitializePort($"tcp://127.0.0.1:{number}", 1);
        }
        Open(port);
        // Over a line nobody can tell whether the other side listens yet.
        Until(() => port.Read(ModbusRegisterKind.HoldingRegisters, 0, 1).success);
        Assert.Equal("103,104", port.Read(ModbusRegisterKind.HoldingRegisters, 3, 2).text);
        Assert.Equal("203,204", port.Read(ModbusRegisterKind.InputRegisters, 3, 2).text);
        Assert.Equal("1,0,0,1,0,0,1,0,0,1", port.Read(ModbusRegisterKind.Coils, 0, 10).text);
        Assert.Equal("0,1,0", port.Read(ModbusRegisterKind.DiscreteInputs, 1, 3).text);
        Assert.True(port.SendData("7", 3, ModbusRegisterKind.HoldingRegisters));
        Assert.True(port.SendData("1, 0;on", 10, ModbusRegisterKind.Coils));
        Assert.True(port.SendData("off", 0, ModbusRegisterKind.Coils));
        Assert.True(port.SendData("300 65535", 5, ModbusRegisterKind.HoldingRegisters));
        Assert.False(port.SendData("300 70000", 3, ModbusRegisterKind.HoldingRegisters));
        Assert.False(port.SendData("1", 3, ModbusRegisterKind.InputRegisters));
        Assert.Equal("7,104,300,65535", port.Read(ModbusRegisterKind.HoldingRegisters, 3, 4).text);
        Assert.Equal("1,0,1", port.Read(ModbusRegisterKind.Coils, 10, 3).text);
        Assert.Equal("0", port.Read(ModbusRegisterKind.Coils, 0, 1).text);
        Assert.Contains("异常码 2", port.Read(ModbusRegisterKind.Coils, 500, 1).error);
        Assert.True(port.Read(ModbusRegisterKind.Coils, 0, 1).success);
    }

    [Fact]
    public void ADeviceThatIsAwayWhenTheLessonComesBackIsFoundLater()
    {
        var device = new TcpListener(IPAddress.Loopback, FreePort());
        device.Start();
        var reader = Converter<FwvModbusToDataString>(made => made.hostAddress = device.LocalEndpoint.ToString()!, made => made.drivingEventByDataString);
        reader.StartTransData();
        Until(() => ModbusDataPort.Instance!.IsOpen);
        Frames();
        reader.Owner.Aside = true;
        Frames();
        device.Stop();
        reader.Owner.Aside = false;
        Until(() => LogLines.Any(line => line.Text.Contains("连接失败")));
        using var again = new TcpListener((IPEndPoint)IPEndPoint.Parse(reader.hostAddress));
        again.Start();
        Seconds(6);
        Until(() => ModbusDataPort.Instance!.IsOpen);
    }

    [Fact]
    public void ALostDeviceIsFoundAgain()
    {
        var number = FreePort();
        var slave = Start("tcp", number.ToString());
        var reader = Converter<FwvModbusToDataString>(made => (made.hostAddress, made.startAddress, made.quantity, made.resultDataStringInterval, made.onlyDriveWhenResultDataStringChange, made.connectTimeOut) =
            ($"127.0.0.1:{number}", 3, 2, 0, true, 0), made => made.drivingEventByDataString);
        var output = new SceneObject().Add<WOutDataStringToModbus>(made => (made.hostAddress, made.startAddress, made.headStr, made.endStr, made.timeOut) = (reader.hostAddress, 4, "<", ">", 0));
        reader.StartTransData();
        output.Out("9");
        Until(() => Taken.Contains("103,9"));
        Stop(slave);
        var port = ModbusDataPort.Instance!;
        Until(() => !port.IsOpen);
        Start("tcp", number.ToString());
        Until(() => Taken[^1] == "103,104");
        reader.EndTransData();
        output.Owner.Destroy();
        Frames();
        Assert.False(port.IsOpen);
        Assert.Equal("Modbus 未连接", port.Read(ModbusRegisterKind.Coils, 0, 1).error);
    }

    [Fact]
    public void ALateAnswerIsNotTakenForThatToTheNextQuestion()
    {
        using var device = new TcpListener(IPAddress.Loopback, 0);
        device.Start();
        var port = new SceneObject().Add<ModbusDataPort>();
        port.readTimeoutMs = 300;
        port.InitializeTcp("127.0.0.1", ((IPEndPoint)device.LocalEndpoint).Port, 1);
        // Each register holds its own address. The first answer comes with the second.
        _ = Task.Run(() =>
        {
            using var line = device.AcceptTcpClient().GetStream();
            var (question, answers) = (new byte[12], new List<byte>());
            for (var asked = 1; line.ReadAtLeast(question, 12, throwOnEndOfStream: false) == 12; asked++)
            {
                answers.AddRange([question[0], question[1], 0, 0, 0, 5, 1, 3, 2, question[8], question[9]]);
                if (asked == 1) continue;
                line.Write([.. answers]);
                answers.Clear();
            }
        }, TestContext.Current.CancellationToken);
        Open(port);
        Assert.False(port.Read(ModbusRegisterKind.HoldingRegisters, 1, 1).success);
        ushort address = 1;
        var read = new ModbusReadResult();
        Until(() => (read = port.Read(ModbusRegisterKind.HoldingRegisters, ++address, 1)).success);
        Assert.Equal($"{address}", read.text);
    }

    [Fact]
    public void NorIsItOverALineWhereAnswersHaveNoNumbers()
    {
        using var line = new SerialPair();
        var port = new SceneObject().Add<ModbusDataPort>();
        port.InitializeRtu(line.Name, 115_200, 1);
        Open(port);
        // Both registers hold their own address. The answer for the first comes when nobody waits for it any more.
        Assert.Equal("设备没有应答", port.Read(ModbusRegisterKind.HoldingRegisters, 1, 1).error);
        line.Board.ReadExisting();
        _ = Task.Run(() =>
        {
            Thread.Sleep(50);
            line.Board.Write([1, 3, 2, 0, 1, 0x79, 0x84], 0, 7);
            line.Board.ReadTimeout = 10_000;
            for (var i = 0; i < 8; i++) line.Board.ReadByte();
            line.Board.Write([1, 3, 2, 0, 2, 0x39, 0x85], 0, 7);
        }, TestContext.Current.CancellationToken);
        Assert.Equal("2", port.Read(ModbusRegisterKind.HoldingRegisters, 2, 1).text);
    }

    [Theory]
    [InlineData("tcp://192.168.1.20:1502", "192.168.1.20", 1502)]
    [InlineData(" MODBUS://plc ", "plc", 502)]
    [InlineData("", "127.0.0.1", 502)]
    public void AnAddressMayLackItsPort(string address, string host, int number)
    {
        var port = new SceneObject().Add<ModbusDataPort>();
        port.InitializePort(address, 1);
        Assert.Equal((host, number), (port.host, port.tcpPort));
    }
}
