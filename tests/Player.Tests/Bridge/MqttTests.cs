using System.Net;
using System.Net.Sockets;
using Engine.Scenes;
using MQTTnet.Protocol;
using MQTTnet.Server;
using Player.Bridge;
using Player.Core;

namespace Player.Tests.Bridge;

/// <summary>A real broker on this machine, which also goes away.</summary>
public sealed class MqttTests : DeviceTest
{
    private readonly int number = FreePort();
    private readonly List<string> visitors = [];
    private MqttServer? broker;

    private string Address => $"tcp://127.0.0.1:{number}";

    public override void Dispose()
    {
        StopBroker();
        base.Dispose();
    }

    private static int FreePort()
    {
        using var socket = new TcpListener(IPAddress.Loopback, 0);
        socket.Start();
        return ((IPEndPoint)socket.LocalEndpoint).Port;
    }

    private void StartBroker()
    {
        var factory = new MqttServerFactory();
        broker = factory.CreateMqttServer(new MqttServerOptionsBuilder().WithDefaultEndpoint().WithDefaultEndpointBoundIPAddress(IPAddress.Loopback).WithDefaultEndpointPort(number).WithDefaultEndpointReuseAddress().Build());
        broker.ValidatingConnectionAsync += visitor =>
        {
            lock (visitors) visitors.Add(visitor.UserName + ":" + visitor.Password);
            return Task.CompletedTask;
        };
        Wait(broker.StartAsync());
    }

    private void StopBroker()
    {
        if (broker is null) return;
        Wait(broker.StopAsync());
        broker.Dispose();
        broker = null;
    }

    private static void Wait(Task task) => Assert.True(Task.Run(() => task).Wait(30_000));

    private void Send(string topic, string text) => Wait(broker!.InjectApplicationMessage(topic, text, MqttQualityOfServiceLevel.AtMostOnce, false));

    /// <summary>Sends until somebody hears it: a subscription takes its time.</summary>
    private void SendUntilTaken(string topic, string text) => Until(() =>
    {
        Send(topic, text);
        Frames(3);
        return Taken.Contains(text[(text.IndexOf('[') + 1)..text.IndexOf(']')]);
    });

    private FwvMqttToDataString Listens(string topic) => Converter<FwvMqttToDataString>(made =>
        (made.brokerAddress, made.topic, made.headStr, made.endStr, made.ignoreEmpty, made.resultDataStringInterval) = (Address, topic, "[", "]", true, 0), made => made.drivingEventByDataString);

    [Fact]
    public void EachListenerGetsWhatItsTopicCoversAlsoAfterTheBrokerWasAway()
    {
        StartBroker();
        var (rooms, kettle) = (Listens("rooms/+/temperature"), Listens("kettle/#"));
        rooms.StartTransData();
        kettle.StartTransData();
        SendUntilTaken("rooms/1/temperature", "x[a]y");
        SendUntilTaken("kettle", "[b]");
        Assert.Equal("rooms/1/temperature", rooms.resultTopic);
        Assert.Equal("kettle", kettle.resultTopic);
        Send("rooms/1/humidity", "[never]");
        StopBroker();
        var port = MQTTDataPort.Instance!;
        Until(() => !port.IsOpen);
        Seconds(12);
        StartBroker();
        SendUntilTaken("rooms/2/temperature", "[c]");
        SendUntilTaken("kettle/lid", "[d]");
        rooms.EndTransData();
        Assert.True(port.IsOpen);
        kettle.Owner.Active = false;
        Frames();
        Assert.False(port.IsOpen);
        Assert.DoesNotContain("never", Taken);
    }

    /// <summary>Whoever reads what to do about a silent device comes back before it is switched on.</summary>
    [Fact]
    public void ABrokerThatIsAwayWhenTheLessonComesBackIsHeardLater()
    {
        StartBroker();
        var door = Listens("door");
        door.StartTransData();
        SendUntilTaken("door", "[shut]");
        door.Owner.Aside = true;
        Frames();
        StopBroker();
        door.Owner.Aside = false;
        Until(() => LogLines.Any(line => line.Text.Contains("连接失败")));
        StartBroker();
        Seconds(6);
        SendUntilTaken("door", "[open]");
    }

    /// <summary>A small board tells more often than the converter looks: what is shown must not be old.</summary>
    [Fact]
    public void WhatIsToldQuicklyIsAllThereAtTheNextLook()
    {
        StartBroker();
        var gauge = Listens("gauge");
        gauge.resultDataStringInterval = 0.1f;
        gauge.StartTransData();
        SendUntilTaken("gauge", "[first]");
        string[] values = [.. Enumerable.Range(0, 50).Select(static value => $"{value}")];
        var last = "";
        MQTTDataPort.Instance!.OnMessageReceived += (_, text) => last = text;
        foreach (var value in values) Send("gauge", $"[{value}]");
        Until(() => last == $"[{values[^1]}]");
        Seconds(0.5);
        Assert.Equal(values, Taken.SkipWhile(static text => text == "first"));
    }

    /// <summary>Who watches a camera for an hour would have all its last pictures in memory.</summary>
    [Fact]
    public void OfLongMessagesThatNobodyTakesOnlyTheLastWait()
    {
        StartBroker();
        Listens("camera").StartTransData();
        SendUntilTaken("camera", "[first]");
        foreach (var number in Enumerable.Range(0, 15)) Send("camera", $"[{number}]".PadRight(1_000_000));
        Until(() => Taken.Contains("14"));
        var waiting = new List<string>();
        while (MQTTDataPort.Instance!.GetLatestMessage() is { } message) waiting.Add(message.Payload.Trim());
        Assert.Equal("[14]", waiting[^1]);
        Assert.InRange(waiting.Count, 5, 12);
    }

    [Fact]
    public void EachMessageComesOnceAndLateListenersGetWhatTheBrokerKeeps()
    {
        StartBroker();
        Wait(broker!.UpdateRetainedMessageAsync(new MQTTnet.MqttApplicationMessageBuilder().WithTopic("room/door").WithPayload("[open]").WithRetainFlag().Build()));
        var listeners = new[] { Listens("room/door"), Listens("room/+"), Listens("room/door") };
        for (var i = 0; i < listeners.Length; i++)
        {
            listeners[i].StartTransData();
            Until(() => Taken.Count == i + 1);
        }
        Send("room/door", "[shut]");
        Until(() => Taken.Count == 6);
        Frames(10);
        Assert.Equal(["open", "open", "open", "shut", "shut", "shut"], Taken);
    }

    [Fact]
    public void ConverterAndOutputShareABrokerAndItsPasswordGoesToNoOther()
    {
        Installation.Current.Broker = (Address, "lab", "brimp");
        StartBroker();
        var listener = Listens("values");
        listener.StartTransData();
        Until(() => MQTTDataPort.Instance!.IsOpen);
        var output = new SceneObject().Add<WOutDataStringToMQTTBroker>(made => (made.brokerAddress, made.topic, made.headStr, made.endStr) = (Address, "values", "[", "]"));
        Until(() =>
        {
            output.Out("0.5");
            Frames(3);
            return Taken.Contains("0.5");
        });
        Assert.Equal(["lab:brimp"], visitors);
        Installation.Current.Broker = ("elsewhere:1883", "lab", "brimp");
        listener.SetTopic("others");
        Until(() => visitors.Count == 2);
        Assert.Equal(":", visitors[1]);
        Assert.DoesNotContain(LogLines, line => line.Text.Contains("brimp"));
    }

    /// <summary>A lesson that is opened with the program is there before its settings.</summary>
    [Fact]
    public void WhatTheSettingsSayLaterCountsForTheNextAttempt()
    {
        Listens("values").StartTransData();
        var port = MQTTDataPort.Instance!;
        Until(() => LogLines.Any(line => line.Text.Contains("连接失败")));
        Installation.Current.Broker = (Address, "lab", "brimp");
        StartBroker();
        port.OpenPort();
        Until(() => port.IsOpen);
        Assert.Equal(["lab:brimp"], visitors);
    }

    [Fact]
    public void AClientOfItsOwnTellsOnTheMainThreadAndStaysAwayWhenItIsToldTo()
    {
        StartBroker();
        var told = new List<string>();
        var client = new SceneObject().Add<MQTTManager>(made => (made.brokerAddress, made.brokerPort) = ("127.0.0.1", number));
        client.OnMessageReceived += (topic, text) => told.Add($"{topic}={text} {Engine.Base.MainThread.IsCurrent}");
        Until(client.IsConnected);
        Until(() =>
        {
            client.PublishMessage("testtopic/a", "1");
            Frames(3);
            return told.Contains("testtopic/a=1 True");
        });
        client.Disconnect();
        Assert.False(client.IsConnected());
        var visits = visitors.Count;
        Thread.Sleep(500);
        Frames(10);
        Assert.Equal((1, visits), (visits, visitors.Count));
        client.InitializeMQTTClient();
        Until(client.IsConnected);
        client.Destroy();
        Frames();
        client.InitializeMQTTClient();
        Assert.False(client.IsConnected());
    }

    /// <summary>A broker that is just starting, or a gateway in its place, may take the call and never answer.</summary>
    [Fact]
    public void ABrokerThatSaysNothingIsAskedAgain()
    {
        var silent = new TcpListener(IPAddress.Loopback, number);
        silent.Start();
        var port = new SceneObject().Add<MQTTDataPort>(made => made.Patience = TimeSpan.FromSeconds(0.3));
        port.InitializePort(Address, "", "", "");
        port.OpenPort();
        Until(silent.Pending);
        using var line = silent.AcceptTcpClient();
        silent.Stop();
        StartBroker();
        Until(() =>
        {
            port.OpenPort();
            return port.IsOpen;
        });
    }

    [Fact]
    public void WithoutABrokerARunEndsInTime()
    {
        var listener = Listens("x");
        var ended = false;
        listener.connectTimeOut = 1;
        listener.endingEvent.Add(() => ended = true);
        listener.StartTransData();
        Seconds(0.9);
        // Behind another resource it is not even tried.
        listener.Owner.Aside = true;
        Seconds(3);
        listener.Owner.Aside = false;
        Frames(2);
        Assert.False(ended);
        Seconds(0.3);
        Assert.True(ended);
        Assert.Single(LogLines, line => line.Text.Contains("MQTT 连接超时"));
    }
}
