using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Engine.Audio;
using Engine.Base;

namespace Engine.Video;

/// <summary>
/// One reading of a film from a second on. Pictures wait here until their time has come, and nothing is read meanwhile;
/// the sound is taken at once, or the program that sends both would wait for ever.
/// </summary>
internal sealed class VideoStream : IDisposable
{
    private const int Most = 4;

    /// <summary>Seconds of sound that may wait for a picture: a film may have only one, which comes when all else has been read. Those of a lesson would take a gigabyte.</summary>
    internal static double MostSound = 120;

    /// <summary>Pictures of streams that have ended, as long as nobody wants the room. A film in a loop would leave holes of their size, a few more each time.</summary>
    private static readonly WeakReference<Stack<byte[]>?> Spare = new(null);

    private readonly VideoFile file;
    private readonly double from;
    private readonly Queue<(byte[] Pixels, double Time)> waiting = new();
    private readonly Stack<byte[]> free = new();
    private readonly Queue<float[]> sound = new();
    private readonly bool isApart;
    private Process? process, speaking;
    private int taken, frames, used;
    private long heard, arrived;
    private double now;
    private bool disposed, pictureEnded, soundEnded;

    public VideoStream(VideoFile file, double from)
    {
        (this.file, this.from, now, isApart) = (file, from, from, file.IsReadApart);
        soundEnded = !file.HasSound;
        Sound = new("Film", 2, Mixer.Rate, Hear);
        Task.Factory.StartNew(Read, TaskCreationOptions.LongRunning);
    }

    /// <summary>The sound that belongs to it; silent while nothing has come.</summary>
    public AudioClip Sound { get; }

    /// <summary>Whether there is a picture to begin with, or none will come.</summary>
    public bool IsReady { get { lock (waiting) return frames > 0 || pictureEnded; } }

    /// <summary>Until when there are pictures so far. The last one stays as long as something is heard.</summary>
    public double Until { get { lock (waiting) return from + Math.Max(frames / file.FrameRate, pictureEnded ? (double)Interlocked.Read(ref arrived) / Mixer.Rate : 0); } }

    /// <summary>Whether nothing will come any more.</summary>
    public bool IsRead
    {
        get
        {
            lock (waiting)
                if (!pictureEnded) return false;
            lock (sound) return soundEnded;
        }
    }

    /// <summary>It has ended, since there is too much sound before its next picture. Another one reads them apart.</summary>
    public bool IsCut { get; private set; }

    public bool IsEmpty { get { lock (waiting) return pictureEnded && frames == 0; } }

    /// <summary>The second that is heard now; none when there is no sound or it is over.</summary>
    public double? Heard { get { lock (sound) return soundEnded && sound.Count == 0 ? null : from + (double)heard / Mixer.Rate; } }

    /// <summary>Shows the picture of a second. Returns whether there was a new one.</summary>
    public bool Show(double time, Action<byte[]> show)
    {
        byte[]? latest = null;
        lock (waiting)
        {
            now = time;
            while (waiting.TryPeek(out var next) && next.Time <= time + 1e-4)
            {
                if (latest is not null) free.Push(latest);
                latest = waiting.Dequeue().Pixels;
            }
        }
        if (latest is null) return false;
        show(latest);
        lock (waiting)
        {
            free.Push(latest);
            Monitor.PulseAll(waiting);
        }
        return true;
    }

    public void Dispose()
    {
        lock (waiting)
        {
            disposed = true;
            if (process is not null) VideoFile.Kill(process);
            if (speaking is not null) VideoFile.Kill(speaking);
            while (waiting.TryDequeue(out var left)) free.Push(left.Pixels);
            lock (Spare) Spare.SetTarget(free);
            Monitor.PulseAll(waiting);
        }
    }

    private static byte[] Picture(int length)
    {
        lock (Spare)
            while (Spare.TryGetTarget(out var left) && left.TryPop(out var pixels))
                if (pixels.Length == length) return pixels;
        return new byte[length];
    }

    private void Read()
    {
        try
        {
            using var port = new TcpListener(IPAddress.Loopback, 0);
            var isTogether = file.HasSound && !isApart;
            if (isTogether) port.Start(1);
            using var started = file.Read(from, isTogether ? ((IPEndPoint)port.LocalEndpoint).Port : 0);
            lock (waiting)
            {
                process = started;
                if (disposed) VideoFile.Kill(started);
            }
            var problems = started.StandardError.ReadToEndAsync();
            var listening = !file.HasSound ? Task.CompletedTask : isApart ? ReadSoundAlone() : ReadSound(port);
            var pixels = Room();
            while (pixels is not null && started.StandardOutput.BaseStream.ReadAtLeast(pixels, pixels.Length, throwOnEndOfStream: false) == pixels.Length)
            {
                lock (waiting) waiting.Enqueue((pixels, from + frames++ / file.FrameRate));
                pixels = Room();
            }
            lock (waiting) pictureEnded = true;
            started.WaitForExit();
            // What was sent last is still on its way; a program that failed never called.
            if (!disposed) listening.Wait(2000);
            port.Stop();
            listening.Wait();
            if (!disposed && problems.Result.Trim() is { Length: > 0 } problem) Log.Warn($"A film has faults: {problem.Split('\n')[0]}");
        }
        catch (Exception e) when (!disposed) { Log.Error("A film cannot be read", e); }
        catch (Exception) { } // whatever breaks off when it is ended
        finally
        {
            lock (waiting) pictureEnded = true;
            lock (sound) soundEnded = true;
        }
    }

    /// <summary>Waits until there is room for another picture; none when the film is no longer wanted.</summary>
    private byte[]? Room()
    {
        lock (waiting)
            while (true)
            {
                if (disposed) return null;
                if (free.TryPop(out var pixels)) return pixels;
                if (taken < Most)
                {
                    taken++;
                    return Picture(file.Width * file.Height * 4);
                }
                // On a slow machine pictures are left out, so that the sound goes on.
                if (waiting.Count > 1 && waiting.ElementAt(1).Time <= now) return waiting.Dequeue().Pixels;
                Monitor.Wait(waiting);
            }
    }

    private async Task ReadSound(TcpListener port)
    {
        try
        {
            using var caller = await port.AcceptTcpClientAsync();
            port.Stop();
            await using var stream = caller.GetStream();
            await Take(stream);
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException) { } // it was ended, or never called
        lock (sound) soundEnded = true;
    }

    private async Task ReadSoundAlone()
    {
        using var started = file.ReadSound(from);
        lock (waiting)
        {
            speaking = started;
            if (disposed) VideoFile.Kill(started);
        }
        // Its faults are told with those of the pictures.
        _ = started.StandardError.ReadToEndAsync();
        try { await Take(started.StandardOutput.BaseStream); }
        catch (Exception e) when (e is IOException or ObjectDisposedException) { } // it was ended
        lock (sound) soundEnded = true;
    }

    private async Task Take(Stream from)
    {
        var bytes = new byte[1 << 14];
        while (await from.ReadAtLeastAsync(bytes, bytes.Length, throwOnEndOfStream: false) is > 0 and var count)
        {
            var piece = MemoryMarshal.Cast<byte, float>(bytes.AsSpan(0, count / 8 * 8)).ToArray();
            lock (sound) sound.Enqueue(piece);
            Interlocked.Add(ref arrived, piece.Length / 2);
            while (isApart && IsMuch && !disposed) await Task.Delay(50);
            if (isApart || !IsMuch) continue;
            file.IsReadApart = true;
            if (!file.IsReadApart) Log.Warn("What is sent has more sound before its next picture than the memory holds");
            lock (waiting) VideoFile.Kill(process!);
            lock (sound) sound.Clear();
            Interlocked.Exchange(ref arrived, 0);
            IsCut = file.IsReadApart;
            break;
        }
    }

    private bool IsMuch => Interlocked.Read(ref arrived) - Interlocked.Read(ref heard) > MostSound * Mixer.Rate;

    private void Hear(Span<float> samples)
    {
        samples.Clear();
        lock (sound)
            while (samples.Length > 0 && sound.TryPeek(out var piece))
            {
                var count = Math.Min(samples.Length, piece.Length - used);
                piece.AsSpan(used, count).CopyTo(samples);
                samples = samples[count..];
                used += count;
                heard += count / 2;
                if (used < piece.Length) continue;
                sound.Dequeue();
                used = 0;
            }
    }
}
