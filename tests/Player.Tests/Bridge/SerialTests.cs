using System.Text;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>Boards on serial lines, and what becomes of the scene when they are pulled out or do not read.</summary>
public sealed class SerialTests : DeviceTest
{
    private FwvSerialToDataString Reads(SerialPair line, string head = "\n", Action<FwvSerialToDataString>? setUp = null) =>
        Converter<FwvSerialToDataString>(made =>
        {
            (made.serialCOM, made.headStr, made.resultDataStringInterval, made.onlyDriveWhenResultDataStringChange) = (line.Name, head, 0, true);
            setUp?.Invoke(made);
        }, made => made.drivingEventByDataString);

    [Theory]
    [InlineData("#/12#34#5", "34", "5")]
    [InlineData("A#/xxA12#", "12", "")]
    [InlineData("A#/12#34#", "34", "")]
    [InlineData("A#/12", "", "12")]
    [InlineData("A# B#/A12#B34#", "12 34", "")]
    [InlineData("A# #/A12#", "12 ", "")] // a piece with the head of the one pair is no frame of the other
    [InlineData("A#/A1#zA2#", "2", "")]
    public void TheLatestFrameOfEachKindIsCutOut(string kinds, string payloads, string rest)
    {
        var port = SerialDataPortBase.GetSerialDataPortBase(new(), "COM7")!;
        var pairs = kinds[..kinds.IndexOf('/')].Split(' ').Select(pair => (Head: pair[..^1], End: pair[^1..])).ToList();
        pairs.ForEach(pair => port.RegisterFrameProtocol(pair.Head, pair.End));
        var bytes = Encoding.ASCII.GetBytes(kinds[(kinds.IndexOf('/') + 1)..]);
        port.AppendReceivedBytes(bytes, bytes.Length);
        for (var frame = 0; frame < 2; frame++, Frames())
            Assert.Equal(payloads, string.Join(' ', pairs.Select(pair => port.TryGetLatestFrame(pair.Head, pair.End, out var payload) ? payload : "")));
        Assert.Equal(rest, port.GetLatestString());
    }

    [Fact]
    public void FramesAreAlsoTakenOneByOneAndTooManyBytesDropTheOldest()
    {
        var port = SerialDataPortBase.GetSerialDataPortBase(new(), " com7 ")!;
        Assert.Same(port, SerialDataPortBase.GetSerialDataPortBase(new(), @"\\.\COM7"));
        Assert.Equal(("COM7", @"\\.\COM7"), (port.portName, port.devicePortName));
        port.AppendReceivedBytes("zzA1#A2#"u8.ToArray(), 8);
        Assert.True(port.TryDequeueFrame("A", "#", out var payload));
        Assert.Equal(("1", "A2#"), (payload, port.GetLatestString()));
        port.ClearReceiveBuffer();
        port.AppendReceivedBytes(new byte[9000], 9000);
        Assert.Equal(8192, port.bytesList.Count);
        Assert.Single(LogLines, line => line.Text.Contains("已丢弃最旧 808 字节"));
        port.Destroy();
        Frames();
        Assert.NotSame(port, SerialDataPortBase.GetSerialDataPortBase(new(), "COM7"));
        Assert.Null(SerialDataPortBase.GetSerialDataPortBase(new(), " "));
    }

    [Fact]
    public void ABoardIsReadAndWrittenAlsoAfterItsLineWasPulledOut()
    {
        using var line = new SerialPair();
        var reader = Reads(line);
        var output = new SceneObject().Add<WOutDataStringToSerial>(made => (made.portName, made.headStr) = (line.Name, "<"));
        var ended = 0;
        output.endedEvent.Add(() => ended++);
        reader.StartTransData();
        output.Out("打开1");
        var told = "";
        Until(() => (told += line.Received).EndsWith('#'));
        Assert.Equal("<??1#", told);
        line.Send("\nhalf");
        Frames(5);
        line.Send("way#");
        Until(() => Taken.Count == 1);

        line.PullOut();
        var port = SerialDataPortBase.GetSerialDataPortBase(reader.Owner, line.Name)!;
        Until(() => !port.IsOpen);
        line.PutIn();
        Until(() => port.IsOpen);
        line.Send("\nagain#");
        Until(() => Taken.Count == 2);
        Assert.Equal(["halfway", "again"], Taken);
        port.ClosePort();
        Seconds(6);
        Assert.False(port.isRunning);
        Assert.Equal(1, ended);
        Assert.Empty(Errors);
    }

    [Fact]
    public void ASharedPortStaysOpenUntilTheLastVisibleUserEnds()
    {
        using var line = new SerialPair();
        var (first, second) = (Reads(line), Reads(line));
        first.StartTransData();
        second.StartTransData();
        var port = SerialDataPortBase.GetSerialDataPortBase(first.Owner, line.Name)!;
        Until(() => port.IsOpen);
        port.InitializePort(line.Name, 115_200);
        Assert.Equal((9600, true), (port.baudRate, port.IsOpen));
        first.EndTransData();
        line.Send("\nstill#");
        Until(() => Taken.Count == 1);
        second.Owner.Active = false;
        Frames();
        Assert.False(port.IsOpen);
        second.Owner.Active = true;
        second.StartTransData();
        Frames(3);
        Assert.False(port.IsOpen); // silent until it is reset
        second.Reset();
        second.StartTransData();
        Until(() => port.IsOpen);
    }

    /// <summary>An Arduino starts anew whenever its line is opened, and each step of a lesson reads for itself.</summary>
    [Fact]
    public void FromOneStepToTheNextALineStaysOpen()
    {
        using var line = new SerialPair();
        var (first, second) = (Reads(line), Reads(line));
        first.StartTransData();
        var port = SerialDataPortBase.GetSerialDataPortBase(first.Owner, line.Name)!;
        Until(() => port.IsOpen);
        line.Send("\npressed#");
        Until(() => Taken.Count == 1);
        first.EndTransData();
        SendToNobody("\nmeant for nobody#");
        Assert.True(port.IsOpen);
        second.StartTransData();
        Frames(5);
        line.Send("\nagain#");
        Until(() => Taken.Count == 2);
        // The next step begins in the same moment: what ended this one does not end that one as well.
        second.EndTransData();
        first.StartTransData();
        Frames(5);
        Assert.Equal(["pressed", "again"], Taken);
        first.EndTransData();
        // Boards that tell their values on and on are in the middle of one.
        SendToNobody("\n1#\n51");
        second.StartTransData();
        line.Send("2#");
        Until(() => Taken.Count == 3);
        Assert.Equal("512", Taken[2]);
        second.EndTransData();
        Frames(3);
        Assert.True(port.IsOpen);
        second.Owner.Active = false;
        Frames(2);
        Assert.False(port.IsOpen);

        void SendToNobody(string text)
        {
            line.Send(text);
            Until(() => line.Board.BytesToWrite == 0);
            Thread.Sleep(50);
            Frames(5);
        }
    }

    [Fact]
    public void AnOutputThatWasHiddenWhileItSentGoesOnWithTheNextText()
    {
        using var line = new SerialPair();
        var output = new SceneObject().Add<WOutDataStringToSerial>(made => made.portName = line.Name);
        output.Out("1");
        output.Owner.Active = false;
        Frames();
        Assert.False(SerialDataPortBase.GetSerialDataPortBase(output.Owner, line.Name)!.IsOpen);
        output.Owner.Active = true;
        output.Out("2");
        // Whether the first was already on its way is a matter of luck.
        var told = "";
        Until(() => (told += line.Received).EndsWith("2#"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ATextThatNobodyTakesEndsTheReadingAsAListenerCan(bool heard)
    {
        using var line = new SerialPair();
        var gauge = new SceneObject().Add<FwvBluetoothSPPToDataString>(made => (made.bluetoothCOM, made.ignoreEmpty, made.resultDataStringInterval) = (line.Name, true, 0));
        if (heard) gauge.drivingEventByDataString.Wire(new(new SceneObject().Add<Ender>(made => made.ended = gauge), "Text"));
        gauge.StartTransData();
        var port = BlueteethSPPDataPort.Instance!;
        Until(() => port.IsOpen);
        line.Send("\n1#");
        Until(() => !port.IsOpen);
        gauge.StartTransData();
        Frames(3);
        Until(() => port.IsOpen == heard); // without a listener it wants to be reset first
        Assert.Empty(Errors);
    }

    [Fact]
    public void ADisplayThatWasHiddenForAMomentShowsTheLatest()
    {
        using var line = new SerialPair();
        var gauge = Converter<FwvBluetoothSPPToDataString>(made => (made.bluetoothCOM, made.ignoreEmpty, made.resultDataStringInterval, made.onlyDriveWhenResultDataStringChange) = (line.Name, true, 0, true), made => made.drivingEventByDataString);
        gauge.StartTransData();
        var port = BlueteethSPPDataPort.Instance!;
        Until(() => port.IsOpen);
        line.Send("\n1#");
        Until(() => Taken.Count == 1);
        var display = World.Find("taker")!;
        display.Active = false;
        line.Send("\n2#");
        Until(() => line.Board.BytesToWrite == 0);
        Seconds(1);
        Thread.Sleep(50);
        Frames(5);
        Assert.True(port.IsOpen);
        display.Active = true;
        Until(() => Taken.Count == 2);
        Assert.Equal(["1", "2"], Taken);
    }

    private sealed class Ender : Component
    {
        public FwvDevice? ended;

        public void Text(string text) => ended!.EndTransData();
    }

    [Fact]
    public void APeerThatDoesNotReadHoldsNoFrame()
    {
        using var line = new SerialPair();
        var output = new SceneObject().Add<WOutDataStringToSerial>(made => (made.portName, made.sendRetry) = (line.Name, 0));
        var ended = 0;
        output.endedEvent.Add(() => ended++);
        output.Out(new('x', 100_000));
        var frames = 0;
        Until(() => ++frames > 0 && ended == 1);
        Assert.True(frames > 50, $"Only {frames} frames passed in the seconds that the sending took");
        Assert.Contains(LogLines, entry => entry.Text.Contains("发送超时"));
    }

    [Fact]
    public void ATextThatTheDeviceDidNotTakeIsSentAgain()
    {
        using var line = new SerialPair();
        ((SerialDataPort)SerialDataPortBase.GetSerialDataPortBase(new(), line.Name)!).writeTimeoutMs = 200;
        var output = new SceneObject().Add<WOutDataStringToSerial>(made => (made.portName, made.sendRetry) = (line.Name, 1000));
        output.Out(new('x', 60_000));
        Until(() => LogLines.Exists(entry => entry.Text.Contains("发送超时")));
        var told = "";
        Until(() => (told += line.Received).EndsWith('#'));
    }

    [Fact]
    public void WhatCannotBeSentIsGivenUpInTime()
    {
        var output = new SceneObject().Add<WOutDataStringToSerial>(made => (made.portName, made.timeOut, made.maxSendQueue) = ("/none/such", 0.5f, 2));
        var (started, ended) = (0, 0);
        output.startingEvent.Add(() => started++);
        output.endedEvent.Add(() => ended++);
        for (var i = 0; i < 5; i++) output.Out("x");
        Seconds(0.4);
        output.Owner.Aside = true;
        Seconds(1);
        output.Owner.Aside = false;
        Frames(2);
        Assert.Equal((5, 0), (started, ended));
        Seconds(0.3);
        Assert.Equal((5, 1), (started, ended));
        output.Out("y");
        Seconds(0.7);
        Assert.Equal((6, 2), (started, ended));
    }

    [Theory]
    [InlineData("A:1,2,3,4,5,6|D:10000000000001", "1 2 3 4 5 6", "10000000000001")]
    [InlineData("A:1,2,3,4,5|D:01", "0 0 0 0 0 0", "01000000000000")]
    [InlineData("A:1,x,3,4,5,6|D:1111111111111111", "1 0 3 4 5 6", "11111111111111")]
    public void ABoardsInputsAreShown(string frame, string numbers, string signs)
    {
        using var line = new SerialPair();
        var (shown, taken) = (new char[14], new int[6]);
        var displays = Enumerable.Range(0, 14).Select(i =>
        {
            var display = new SceneObject().Add<DispBoolToEvent>();
            display.beTrueEvent.Add(() => shown[i] = '1');
            display.beFalseEvent.Add(() => shown[i] = '0');
            return display;
        }).ToArray();
        var readers = taken.Select(_ => new SceneObject().Add<Taker>()).ToArray();
        var board = new SceneObject().Add<FwvArduinoToBoolsInts>(made =>
        {
            (made.arduinoCOM, made.drivingEventByBools) = (line.Name, displays);
            made.drivingEventByInts = [.. readers.Select(reader =>
            {
                var driven = new SceneEvent();
                driven.Wire(new(reader, "Number"));
                return driven;
            })];
        });
        board.StartTransData();
        Until(() => SerialDataPortBase.GetSerialDataPortBase(board.Owner, line.Name)!.IsOpen);
        line.Send(frame + "#\r\n");
        Until(() => shown[0] != 0);
        Assert.Equal(signs, new(shown));
        Assert.Equal(numbers, string.Join(' ', readers.Select(reader => reader.Last)));
    }

    [Fact]
    public void ABluetoothDeviceIsReadByLines()
    {
        using var line = new SerialPair();
        var gauge = Converter<FwvBluetoothSPPToDataString>(made => (made.bluetoothCOM, made.ignoreEmpty) = (line.Name, true), made => made.drivingEventByDataString);
        gauge.StartTransData();
        var port = BlueteethSPPDataPort.Instance!;
        Until(() => port.IsOpen);
        line.Send("rest#\r\n");
        Until(() => port.GetLatestString() != "");
        Seconds(0.3);
        line.Send("0.85#\r\n");
        Until(() => Taken.Count == 1);
        Assert.Equal(["0.85"], Taken);
        var output = gauge.Owner.Add<WOutDataStringToBluetoothSPP>(made => made.portName = line.Name);
        output.Out("7");
        Until(() => line.Received == "7#");
        // Most boards have the same name, and each has a line of its own.
        using var other = new SerialPair();
        Converter<FwvBluetoothSPPToDataString>(made => (made.bluetoothCOM, made.ignoreEmpty) = (other.Name, true), made => made.drivingEventByDataString).StartTransData();
        foreach (var (each, text) in new[] { (other, "two"), (line, "one") })
            Until(() =>
            {
                each.Send(text + "#\r\n");
                Frames(3);
                return Taken.Contains(text);
            });
        gauge.EndTransData();
        Assert.True(port.IsOpen);
        output.Owner.Active = false;
        Frames();
        Assert.False(port.IsOpen);
    }
}
