using System.IO.Ports;

namespace Player.Bridge;

/// <summary>A serial port that is worked through the system. Nothing that its device does or leaves undone holds a frame.</summary>
public abstract class SerialLinePort : SerialDataPortBase
{
    public Parity parity = Parity.None;
    public int dataBits = 8;
    public StopBits stopBits = StopBits.One;

    private protected SerialLine? serialPort;
    private bool portFaulted;

    public override bool IsOpen => serialPort is { IsOpen: true };

    internal override bool IsLost => serialPort is { IsLost: true };

    /// <summary>Makes the device, closed and with nothing but its settings.</summary>
    private protected virtual SerialPort Make() => new(portName, baudRate, parity, dataBits, stopBits)
    {
        DtrEnable = true,
        RtsEnable = true,
        ReadBufferSize = Math.Max(readBufferSize, 4096),
        WriteBufferSize = Math.Max(readBufferSize, 2048),
    };

    /// <param name="problem">Why it could not be opened; none if it is open.</param>
    private protected abstract void OnOpened(Exception? problem);

    /// <summary>What was open is no more: it was pulled out, or its driver refuses it.</summary>
    private protected abstract void OnLost(Exception problem);

    private protected void Open()
    {
        isRunning = true;
        if (serialPort is { IsLive: true }) return;
        ClearReceiveBuffer();
        portFaulted = false;
        Tell(serialPort = new(Make, serialPort));

        async void Tell(SerialLine line)
        {
            Exception? problem = null;
            try { await line.Opened; }
            catch (Exception e) { problem = e; }
            if (line == serialPort && (line.IsOpen || problem is not null)) OnOpened(problem);
        }
    }

    /// <summary>Takes the next piece of what has come.</summary>
    /// <returns>How much of the buffer it fills.</returns>
    private protected int ReadLine()
    {
        if (serialPort is not { } line) return 0;
        if (readBuffer.Length != Math.Max(256, readBufferSize)) readBuffer = new byte[Math.Max(256, readBufferSize)];
        if (line.Read(readBuffer) is > 0 and var count) return count;
        if (portFaulted || !line.Opened.IsCompletedSuccessfully || line.Problem is not { } problem) return 0;
        portFaulted = true;
        OnLost(problem);
        return 0;
    }

    /// <returns>What went wrong, if anything did.</returns>
    private protected async Task<Exception?> Write(byte[] bytes, bool again)
    {
        // Whoever waits for the answer on the main thread must get it.
        try { await serialPort!.Write(bytes, again).ConfigureAwait(false); }
        catch (Exception e) { return e; }
        return null;
    }
}
