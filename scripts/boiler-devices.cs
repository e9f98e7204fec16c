#:package MQTTnet.Server
// Plays the devices beside the boiler of "content/boiler-devices[cuss]": dotnet run scripts/boiler-devices.cs
// Keys: s pulls the serial lines out or puts them in, b stops the MQTT broker or starts it, q ends.

using System.Buffers.Binary;
using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text;
using MQTTnet;
using MQTTnet.Protocol;
using MQTTnet.Server;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
var registers = new ushort[20];
var coils = new bool[10];
var seconds = Stopwatch.StartNew();

string[] lines = ["/tmp/boiler-board", "/tmp/boiler-gauge", "/tmp/boiler-arduino"];
List<Process> wires = [];
var telling = new Dictionary<string, Task>();
MqttServer? broker = null;

// Ended from outside or with its terminal, it does not leave the lines behind.
PosixSignalRegistration[] ends = [.. new[] { PosixSignal.SIGTERM, PosixSignal.SIGHUP, PosixSignal.SIGINT }.Select(signal => PosixSignalRegistration.Create(signal, _ => PullOut()))];
PutIn();
await StartBroker();
_ = ServeModbus();
_ = Live();
Console.WriteLine("The devices are on. s: serial lines out or in, b: broker off or on, q: end");
while (true)
{
    // Without a keyboard it runs until it is ended.
    switch (Console.IsInputRedirected ? Console.In.Read() : Console.ReadKey(true).KeyChar)
    {
        case 's' when wires.Count > 0: PullOut(); break;
        case 's': PutIn(); break;
        case 'b' when broker is not null: await StopBroker(); break;
        case 'b': await StartBroker(); break;
        case 'q':
            PullOut();
            await StopBroker();
            GC.KeepAlive(ends);
            return;
        case -1: await Task.Delay(Timeout.Infinite); break;
    }
}

// What the devices measure changes slowly: the valve is opened and shut again, and the boiler follows.
async Task Live()
{
    for (var count = 0; ; count++)
    {
        var open = (1 - Math.Cos(seconds.Elapsed.TotalSeconds / 10)) / 2;
        var pressure = 0.72 - 0.3 * open;
        Say(lines[0], $"\nB:1{(open > 0.9 ? 1 : 0)}{(pressure > 0.7 ? 1 : 0)}|F:{open * 1080:F0}#");
        Say(lines[1], $"F:{pressure:F2}#\n");
        Say(lines[2], $"A:{open * 1023:F0},0,0,0,0,0|D:{(open > 0.5 ? 1 : 0)}0000000000000#");
        lock (registers) (registers[0], registers[1], registers[2], registers[3]) = ((ushort)(150 + pressure * 25), (ushort)(190 + 25 * open), 60, 24);
        if (count % 10 == 0 && broker is { } on) await on.InjectApplicationMessage("boiler/alive", "3", MqttQualityOfServiceLevel.AtMostOnce, false);
        await Task.Delay(100);
    }
}

// A line is two ends that are joined: the player opens one, this program writes into the other.
void PutIn()
{
    foreach (var line in lines)
    {
        wires.Add(Process.Start("socat", [$"pty,raw,echo=0,link={line}", $"pty,raw,echo=0,link={line}-far"]));
        _ = Listen(line);
    }
    Console.WriteLine("Serial lines in: " + string.Join(", ", lines));
}

void PullOut()
{
    foreach (var wire in wires)
    {
        wire.Kill();
        wire.WaitForExit();
    }
    wires.Clear();
    telling.Clear();
    // What they lead to may soon be somebody else's.
    foreach (var line in lines)
    {
        File.Delete(line);
        File.Delete(line + "-far");
    }
    Console.WriteLine("Serial lines out");
}

// Whoever writes into a line that nobody reads waits when it is full: the line is passed over until then.
void Say(string line, string text)
{
    if (wires.Count == 0 || !File.Exists(line + "-far") || telling.TryGetValue(line, out var last) && !last.IsCompleted) return;
    telling[line] = Task.Run(() =>
    {
        try
        {
            using var far = new FileStream(line + "-far", FileMode.Open, FileAccess.Write, FileShare.ReadWrite, 0);
            far.Write(Encoding.ASCII.GetBytes(text));
        }
        catch (IOException) { /* It is being pulled out. */ }
    });
}

async Task Listen(string line)
{
    while (!File.Exists(line + "-far")) await Task.Delay(50);
    try
    {
        using var far = new StreamReader(new FileStream(line + "-far", FileMode.Open, FileAccess.Read, FileShare.ReadWrite, 1));
        var text = new StringBuilder();
        await Task.Run(() =>
        {
            for (int sign; (sign = far.Read()) >= 0;)
            {
                if (sign != '#') { text.Append((char)sign); continue; }
                Console.WriteLine($"{line} was told {text}");
                text.Clear();
            }
        });
    }
    catch (IOException) { /* It was pulled out. */ }
}

async Task StartBroker()
{
    var options = new MqttServerOptionsBuilder().WithDefaultEndpoint().WithDefaultEndpointBoundIPAddress(IPAddress.Loopback).WithDefaultEndpointPort(1883).WithDefaultEndpointReuseAddress();
    broker = new MqttServerFactory().CreateMqttServer(options.Build());
    broker.InterceptingPublishAsync += message =>
    {
        if (message.ClientId != "") Console.WriteLine($"{message.ApplicationMessage.Topic} was told {message.ApplicationMessage.ConvertPayloadToString()}");
        return Task.CompletedTask;
    };
    await broker.StartAsync();
    await broker.UpdateRetainedMessageAsync(new MqttApplicationMessageBuilder().WithTopic("boiler/notice").WithPayload("14:30 定期排污\n请先检查水位").WithRetainFlag().Build());
    Console.WriteLine("Broker on");
}

async Task StopBroker()
{
    if (broker is not { } on) return;
    broker = null;
    await on.StopAsync();
    on.Dispose();
    Console.WriteLine("Broker off");
}

// As much of a Modbus unit as the scene asks for: reading registers, writing one register or one coil.
async Task ServeModbus()
{
    var door = new TcpListener(IPAddress.Loopback, 1502);
    door.Start();
    while (true) _ = Answer(await door.AcceptTcpClientAsync());
}

async Task Answer(TcpClient client)
{
    using (client)
    {
        try
        {
            var stream = client.GetStream();
            var asked = new byte[12];
            while (true)
            {
                await stream.ReadExactlyAsync(asked);
                var (function, at, value) = (asked[7], Word(asked, 8), Word(asked, 10));
                byte[] answer;
                if (function == 3 && at + value <= registers.Length)
                {
                    answer = [function, (byte)(value * 2), .. new byte[value * 2]];
                    lock (registers)
                        for (var i = 0; i < value; i++) BinaryPrimitives.WriteUInt16BigEndian(answer.AsSpan(2 + i * 2), registers[at + i]);
                }
                else if (function == 6 && at < registers.Length || function == 5 && at < coils.Length)
                {
                    if (function == 6) lock (registers) registers[at] = value;
                    else coils[at] = value != 0;
                    Console.WriteLine(function == 6 ? $"Register {at} was told {value}" : $"Coil {at} was told {coils[at]}");
                    answer = asked[7..];
                }
                else answer = [(byte)(function | 0x80), 2];
                await stream.WriteAsync((byte[])[.. asked[..4], 0, (byte)(answer.Length + 1), asked[6], .. answer]);
            }
        }
        catch (IOException) { /* The player has gone. */ }
    }
}

static ushort Word(byte[] bytes, int at) => BinaryPrimitives.ReadUInt16BigEndian(bytes.AsSpan(at));
