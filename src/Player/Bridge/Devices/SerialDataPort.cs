/*
 * Keeps one serial line open for several components, which share what arrives on it.
 * InitializePort settles name and rate, BeginToOpen opens the line, Receive gathers bytes for the
 * base class to cut into frames, and Send writes. When the last user rests while still active, the
 * line stays open, and OnUpdate throws whole frames away until somebody uses it again, or closes
 * it once that component is gone or inactive.
 */
using System.IO.Ports;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A serial port that several components find by its name.</summary>
public sealed class SerialDataPort : SerialLinePort
{
    public int readTimeoutMs = 200, writeTimeoutMs = 2000;

    private long receivedFrame = -1;
    private double nextIoErrorLogTime;

    /// <summary>Has read last, while nobody reads.</summary>
    private Component? resting;
    /// <summary>
    /// Kept apart from resting, because a resting component that has become null must still lead to
    /// closing the line.
    /// </summary>
    private bool isResting;

    /// <summary>Asked for while the line was open: it counts when it is opened next.</summary>
    private int? nextBaudRate;

    public override void InitializePort(string? portName, int baudRate)
    {
        var isSame = NormalizeComPortKey(portName) == this.portName;
        if (isResting && baudRate != this.baudRate) ClosePort();
        if (isSame && serialPort is { IsLive: true })
        {
            // With 9600 open and 115200 asked for, baudRate stays 9600 and 115200 waits here until
            // BeginToOpen finds the line no longer live.
            nextBaudRate = baudRate;
            if (baudRate != this.baudRate) Log.Warn($"串口 {this.portName} 已打开，忽略重复 Initialize（请求波特率 {baudRate}，当前 {this.baudRate}）", this);
            else if (enableVerboseLog) Log.Info($"serialPort reuse: {this.portName} @ {baudRate}", this);
            return;
        }
        if (!isSame) serialPort?.Close();
        SetPortNames(portName);
        (this.baudRate, nextBaudRate) = (baudRate, null);
        if (enableVerboseLog) Log.Info($"serialPort initialized: {this.portName} -> {devicePortName} @ {baudRate}", this);
    }

    private protected override void BeginToOpen()
    {
        if (serialPort is not { IsLive: true }) (baudRate, nextBaudRate) = (nextBaudRate ?? baudRate, null);
        Open();
    }

    /// <summary>Many boards start anew whenever their line is opened, and forget what they have counted: from one step to the next it stays open.</summary>
    internal override void Rest(Component user)
    {
        // An inactive user leaves altogether; an active one starts the rest only if it was
        // registered and no other use remains.
        if (!user.IsActiveAndEnabled) Leave(user);
        else if (users.Remove(user) && !IsUsed())
        {
            (resting, isResting) = (user, true);
            // Whoever begins in the same moment has not been told what ended this run.
            Skip();
        }
    }

    protected override void OnUpdate()
    {
        if (!isResting) return;
        if (users.Count > 0) isResting = false;
        else if (resting == null || !resting.IsActiveAndEnabled) ClosePort();
        else Skip();
    }

    /// <summary>What has come was meant for nobody who begins from now on.</summary>
    private void Skip()
    {
        // Reading comes first, so that frames still waiting in the device are dropped too.
        Receive();
        SkipFrames();
    }

    internal override void Receive()
    {
        // Several users may call this in one frame; only the first call reads, and all find the
        // same bytes in the shared buffer.
        if (receivedFrame == Time.Frame) return;
        receivedFrame = Time.Frame;
        while (ReadLine() is > 0 and var count) AppendReceivedBytes(readBuffer, count);
    }

    internal override async Task<bool> Send(byte[]? bytes)
    {
        // Nothing to send counts as sent, even while the port is closed.
        if (bytes is null or []) return true;
        if (!IsOpen)
        {
            if (enableVerboseLog) Log.Warn("串口未打开，无法发送: " + portName, this);
            return false;
        }
        if (enableVerboseLog) Log.Info($"串口{portName}发送数据,波特率:{baudRate},长度:{bytes.Length}", this);
        var problem = await Write(bytes, again: true).ConfigureAwait(false);
        if (problem is TimeoutException) WarnNowAndThen($"串口{portName} 发送超时（对端可能未及时读走数据）");
        else if (problem is not null) WarnNowAndThen(Refused("Write", problem) ?? $"串口{portName} 发送失败: {problem.Message}");
        return problem is null;
    }

    public override void ClosePort()
    {
        // Clearing isResting as well keeps OnUpdate from closing again or skipping frames on a
        // closed line.
        isRunning = isResting = false;
        serialPort?.Close();
        ForgetProtocols();
    }

    private protected override SerialPort Make()
    {
        var device = base.Make();
        (device.ReadTimeout, device.WriteTimeout) = (readTimeoutMs, writeTimeoutMs);
        return device;
    }

    private protected override void OnOpened(Exception? problem)
    {
        if (problem is not null) WarnNowAndThen($"打开串口失败 {portName}: {problem.Message}（{string.Join("、", users.Where(static user => user != null).Select(static user => user.Owner.Name))}）");
    }

    private protected override void OnLost(Exception problem) => WarnNowAndThen(Refused("Read", problem) ?? "CoReceiveLoop 串口读取异常: " + problem.Message);

    /// <summary>
    /// Null for any other problem lets the callers fall back to their own wording.
    /// </summary>
    private string? Refused(string work, Exception problem) =>
        problem is UnauthorizedAccessException ? $"串口{portName} {work} 拒绝访问（可能被重复打开/关闭或句柄失效）: {problem.Message}" : null;

    private void WarnNowAndThen(string problem)
    {
        // Opening, reading and sending share this limit: after a warning at 10.0, others before
        // 11.0 are dropped, not delayed.
        if (Time.Real < nextIoErrorLogTime) return;
        nextIoErrorLogTime = Time.Real + 1;
        Log.Warn(problem, this);
    }
}
