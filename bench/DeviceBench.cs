/*
 * Measures what serial, network and camera ports cost a frame when the other end is busy, silent
 * or gone. Run hands each case to Measure.InEngine; the case builds its own other end, such as a
 * listener, a pair of pseudo-terminals or a film, then runs frames and reports. Stalls are looked
 * for with LongestFrame, steady costs with an average or a ratio to a plain run. The serial case
 * is one chain: each report uses the port and wire left by the step before it.
 */
using System.Diagnostics;
using System.IO.Ports;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Scenes;
using Engine.Video;
using Player.Bridge;

namespace Bench;

/// <summary>What devices cost the scene: those that answer, those that do not, and those that are pulled out.</summary>
internal static class DeviceBench
{
    private static readonly string Line = Path.Combine(Path.GetTempPath(), "bench-line"), Far = Line + "-far";

    public static void Run()
    {
        Measure.InEngine(MeasureSilentHost);
        Measure.InEngine(MeasureCamera);
        // Process.Start throws Win32Exception when a program cannot be started. The camera case
        // stands outside this catch, so only the serial case is skipped.
        try { Measure.InEngine(MeasureLine); }
        catch (System.ComponentModel.Win32Exception) { Console.WriteLine("Serial lines are not measured: socat is missing"); }
    }

    /// <summary>It takes the connection and never says a word.</summary>
    private static void MeasureSilentHost()
    {
        // Port 0 lets the system choose a free port, which is read back below. Nothing calls
        // Accept: the system completes the connection by itself, so the reader connects and then
        // waits for an answer.
        using var host = new TcpListener(IPAddress.Loopback, 0);
        host.Start();
        var reader = new SceneObject().Add<FwvModbusToDataString>(made => (made.hostAddress, made.resultDataStringInterval) = ("127.0.0.1:" + ((IPEndPoint)host.LocalEndpoint).Port, 0));
        reader.StartTransData();
        Measure.Report("A Modbus device that never answers, the longest frame", LongestFrame(3), 100, "ms");
    }

    private static void MeasureLine()
    {
        // socat joins two pseudo-terminals and links them under these names a little after it
        // starts, hence the wait for both links.
        using var wire = Process.Start("socat", [$"pty,raw,echo=0,link={Line}", $"pty,raw,echo=0,link={Far}"]);
        while (!File.Exists(Line) || !File.Exists(Far)) Thread.Sleep(5);
        var board = new SerialPort(Far, 921_600);
        board.Open();
        var owner = new SceneObject();
        var port = SerialDataPortBase.GetSerialDataPortBase(owner, Line)!;
        for (var i = 0; i < 10; i++) port.RegisterFrameProtocol($"<{i}:", "#");
        var reader = owner.Add<FwvSerialToDataString>(made => (made.serialCOM, made.serialBaute, made.headStr, made.resultDataStringInterval) = (Line, 921_600, "<0:", 0));
        Measure.Frame();
        // Taken before the reader starts, and later subtracted from the average frame with
        // traffic.
        var without = Measure.Time(Measure.Frame, 200);
        reader.StartTransData();
        while (!port.IsOpen) Measure.Frame();
        // So much comes in a sixtieth of a second.
        var text = new StringBuilder();
        // At ten bits a byte, 921,600 baud is 92,160 bytes a second, or 1,536 in a sixtieth. The
        // loop stops after 97 messages, at 1,542 characters.
        for (var i = 0; text.Length < 1536; i++) text.Append($"<{i % 10}:B:101|F:0.{i}#");
        var (bytes, watch) = (Encoding.ASCII.GetBytes(text.ToString()), new Stopwatch());
        for (var i = 0; i < 300; i++)
        {
            board.Write(bytes, 0, bytes.Length);
            // Gives the bytes time to cross the wire, outside the watch.
            Thread.Sleep(10);
            watch.Start();
            Measure.Frame();
            watch.Stop();
        }
        Measure.Report("A serial line at 921,600 baud with 10 protocols, a frame", watch.Elapsed.TotalMilliseconds / 300 - without, 2, "ms");

        var output = owner.Add<WOutDataStringToSerial>(made => made.portName = Line);
        // The board never reads, so this much text cannot all drain away.
        output.Out(new('x', 200_000));
        Measure.Report("A serial peer that does not read, the longest frame", LongestFrame(5), 100, "ms");
        // The pseudo-terminals go with the process, and the next Out writes to a line that is
        // gone.
        wire.Kill();
        wire.WaitForExit();
        output.Out("x");
        Measure.Report("A serial line that was pulled out, the longest frame", LongestFrame(3), 100, "ms");
        File.Delete(Line);
        File.Delete(Far);
    }

    private static void MeasureCamera()
    {
        var film = Path.Combine(Path.GetTempPath(), "bench-camera.mp4");
        using (var making = Process.Start("ffmpeg", ["-loglevel", "error", "-nostdin", "-f", "lavfi", "-i", "testsrc=s=1280x720:r=10:d=1", "-y", film])) making.WaitForExit();
        WebCamera.Filmed = film;
        var port = new SceneObject().Add<WebCameraDataPort>();
        port.InitializePort(0, false, false);
        port.OpenPort(true);
        while (port.resultTex2D is null) Measure.Frame();
        var plain = Measure.Time(port.UpdateWebCamTextureToTexture2D, 100);
        port.forceFrontalCamera = true;
        Measure.Report("A mirrored picture of 1280 x 720, in plain copies", Measure.Time(port.UpdateWebCamTextureToTexture2D, 100) / plain, 3, "times");
        port.ClosePort();
        File.Delete(film);
    }

    /// <summary>
    /// Keeps the maximum, since an average hides a stall: one frame of 500 ms among 200 adds only
    /// 2.5 ms to the mean. The sleep between frames is not timed.
    /// </summary>
    private static double LongestFrame(double seconds)
    {
        var longest = 0.0;
        for (var all = Stopwatch.StartNew(); all.Elapsed.TotalSeconds < seconds; Thread.Sleep(5))
        {
            var begun = Stopwatch.GetTimestamp();
            Measure.Frame();
            longest = Math.Max(longest, Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
        }
        return longest;
    }
}
