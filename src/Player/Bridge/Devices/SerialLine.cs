using System.IO.Ports;

namespace Player.Bridge;

/// <summary>
/// One opening of a serial line. A thread of its own opens, reads and closes it, since each of these may take seconds, and of a
/// line that was pulled out even for ever; a new opening takes a new one.
/// </summary>
internal sealed class SerialLine
{
    /// <summary>So much is kept for whoever reads late; then the oldest goes.</summary>
    private const int Most = 1 << 16;

    private readonly TaskCompletionSource opened = new(TaskCreationOptions.RunContinuationsAsynchronously), closed = new();
    private readonly Func<SerialPort> make;
    private SerialLine? before;
    private readonly List<byte> arrived = [];
    private SerialPort? device;
    private volatile Exception? problem;
    private volatile bool ending;
    private Task writing = Task.CompletedTask;

    /// <param name="make">Makes the closed device, with DTR and RTS on.</param>
    /// <param name="before">The opening that this one takes the place of; it closes first, unless that takes too long.</param>
    public SerialLine(Func<SerialPort> make, SerialLine? before)
    {
        (this.make, this.before) = (make, before);
        before?.Close();
        new Thread(Work) { IsBackground = true, Name = "Serial line" }.Start();
    }

    /// <summary>Ends when the line is open, or fails with the reason.</summary>
    public Task Opened => opened.Task;

    public bool IsOpen => IsLive && opened.Task.IsCompletedSuccessfully;

    /// <summary>Whether it is open or about to be.</summary>
    public bool IsLive => !ending && problem is null;

    /// <summary>It was pulled out, or could not be opened, and nobody has closed it.</summary>
    public bool IsLost => !ending && problem is not null;

    /// <summary>Why an open line is none any more.</summary>
    public Exception? Problem => problem;

    /// <summary>Takes what has come, as much as fits.</summary>
    public int Read(byte[] buffer)
    {
        lock (arrived)
        {
            var count = Math.Min(arrived.Count, buffer.Length);
            if (count == 0) return 0;
            arrived.CopyTo(0, buffer, 0, count);
            arrived.RemoveRange(0, count);
            return count;
        }
    }

    /// <summary>Writes everything, behind what was to be written before. What a peer does not take in time is given up.</summary>
    /// <param name="again">Whether to throw away what waits and try a second time first.</param>
    public Task Write(byte[] bytes, bool again)
    {
        lock (closed) return writing = After(writing);

        async Task After(Task last)
        {
            await last.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ForceYielding);
            try
            {
                try { WriteNow(); }
                catch (TimeoutException) when (again && IsOpen)
                {
                    device!.DiscardOutBuffer();
                    WriteNow();
                }
            }
            catch (Exception e) when (e is not TimeoutException)
            {
                problem ??= e;
                throw;
            }
        }

        void WriteNow()
        {
            if (!IsOpen) throw problem ?? new InvalidOperationException("The line is closed");
            device!.Write(bytes, 0, bytes.Length);
        }
    }

    public void Close() => ending = true;

    private void Work()
    {
        before?.closed.Task.Wait(2000);
        // Some ask again in every frame.
        if (before is { opened.Task.IsFaulted: true }) Thread.Sleep(250);
        before = null;
        try
        {
            device = Open();
            opened.SetResult();
            Receive(device);
        }
        catch (Exception e)
        {
            problem ??= e;
            opened.TrySetException(e);
            _ = opened.Task.Exception;
        }
        if (device is not null) Close(device);
        closed.SetResult();
    }

    /// <summary>Some lines have neither DTR nor RTS, and refuse to open with them.</summary>
    private SerialPort Open()
    {
        IOException? reason = null;
        for (var without = 0; ; without++)
        {
            var line = make();
            if ((without & 1) != 0) line.DtrEnable = false;
            if ((without & 2) != 0) line.RtsEnable = false;
            try
            {
                line.Open();
                // What the system kept from before is no news.
                line.DiscardInBuffer();
                return line;
            }
            // Here a line that is not there is called a forbidden one.
            catch (UnauthorizedAccessException e) when (!OperatingSystem.IsWindows() && !File.Exists(line.PortName))
            {
                line.Dispose();
                throw new FileNotFoundException("没有这个串口", e);
            }
            catch (IOException e) when (e is not FileNotFoundException)
            {
                line.Dispose();
                // Those that follow only tell what else the line refuses.
                reason ??= e;
                if (without == 3) throw reason;
            }
        }
    }

    private void Receive(SerialPort from)
    {
        var buffer = new byte[4096];
        while (!ending && problem is null)
        {
            // Asked first, and never made to wait: a reading from a line that was pulled out does not return.
            var waiting = from.BytesToRead;
            if (waiting < 0) throw new IOException("The line is gone");
            if (waiting == 0)
            {
                Thread.Sleep(4);
                continue;
            }
            int count;
            try { count = from.Read(buffer, 0, Math.Min(waiting, buffer.Length)); }
            // One late reading is no end.
            catch (TimeoutException) { continue; }
            lock (arrived)
            {
                arrived.AddRange(buffer.AsSpan(0, count));
                if (arrived.Count > Most) arrived.RemoveRange(0, arrived.Count - Most);
            }
        }
    }

    private static void Close(SerialPort line)
    {
        foreach (var step in new Action[] { () => line.DtrEnable = false, () => line.RtsEnable = false, line.Dispose })
        {
            try { step(); }
            catch (Exception e) when (e is IOException or InvalidOperationException or UnauthorizedAccessException) { /* A line that is gone refuses everything. */ }
        }
    }
}
