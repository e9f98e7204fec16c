using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Engine.Files;
using Engine.Net;
using Engine.Rendering;

namespace Engine.Video;

/// <summary>What a film is and how it is read: by a program of its own, which lies beside the player or belongs to the system.</summary>
internal sealed partial class VideoFile : IDisposable
{
    /// <summary>After so many seconds without an answer a stream counts as gone.</summary>
    private const int Patience = 30;

    /// <summary>The same for a file of a server, which may be slow and tell of the film at its end.</summary>
    internal static double LongPatience = 60;

    /// <summary>Larger films are made smaller on the way: no screen shows more of them, and without a graphics card they would fall behind.</summary>
    private static int LongestSide => Card.IsSoftware ? 1920 : 3840;

    /// <summary>Slides that stand for minutes would otherwise come and go when the next picture is due, which is minutes too early or late.</summary>
    private const double FewestFrames = 5, MostFrames = 30;

    private readonly string[] input;

    /// <summary>
    /// What is sent live, from the call that asked what it is: many senders answer a single caller, and a second call would
    /// take as long as the first. Whoever reads takes it; the next one calls anew.
    /// </summary>
    private Process? call;

    private VideoFile(string[] input, string told)
    {
        this.input = input;
        if (PictureLine().Match(told) is not { Success: true } picture)
        {
            var reason = told.Split('\n', StringSplitOptions.RemoveEmptyEntries).LastOrDefault(line => !line.StartsWith("At least one output"));
            throw new InvalidDataException(told.Contains("Stream #0") ? "it has no moving picture" : reason?.Trim() ?? "it cannot be read");
        }
        var (width, height) = (Number(picture, "width"), Number(picture, "height"));
        if (picture.Groups["across"].Success && Number(picture, "down") > 0) width = height * Number(picture, "across") / Number(picture, "down");
        if (TurnLine().Match(told) is { Success: true } turn && Math.Abs(Math.Abs(Number(turn, "angle")) - 90) < 1) (width, height) = (height, width);
        var scale = Math.Min(1, LongestSide / Math.Max(width, height));
        (Width, Height) = (Math.Max(2, (int)Math.Round(width * scale)), Math.Max(2, (int)Math.Round(height * scale)));
        FrameRate = picture.Groups["rate"].Success && Number(picture, "rate") is > 0 and var rate ? Math.Clamp(rate, FewestFrames, MostFrames) : 25;
        if (LengthLine().Match(told) is { Success: true } length)
            Length = Number(length, "hours") * 3600 + Number(length, "minutes") * 60 + Number(length, "seconds");
        HasSound = SoundLine().IsMatch(told);
    }

    public int Width { get; }
    public int Height { get; }
    public double FrameRate { get; }

    /// <summary>In seconds; 0 for what is sent live.</summary>
    public double Length { get; }
    public bool HasSound { get; }

    /// <summary>It has no end of its own: where it ends, it has broken off.</summary>
    public bool IsLive => Length == 0 && (IsSent(input) || WebAddress.IsWeb(input[^1]));

    /// <summary>Its pictures and its sound are read by a program each, since long stretches have only one of them. The file is read twice for that.</summary>
    public bool IsReadApart { get; set => field = value && !IsLive; }

    /// <summary>Asks what the film is; throws with the reason when it cannot be played. Takes a while.</summary>
    public static async Task<VideoFile> Open(string address, CancellationToken stop)
    {
        var input = Input(address);
        if (IsSent(input)) return await Call(input, stop);
        using var asking = Start(["-hide_banner", .. input]);
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(stop);
        // A server may send without end what never becomes a film.
        if (WebAddress.IsWeb(address)) patience.CancelAfter(TimeSpan.FromSeconds(LongPatience));
        await using var end = patience.Token.Register(() => Kill(asking));
        try { return new(input, await asking.StandardError.ReadToEndAsync(patience.Token)); }
        catch (Exception) when (patience.IsCancellationRequested && !stop.IsCancellationRequested) { throw new TimeoutException("it does not answer"); }
    }

    /// <summary>Hangs up if nobody has read what is sent.</summary>
    public void Dispose()
    {
        if (Interlocked.Exchange(ref call, null) is { } unread) Kill(unread);
    }

    /// <summary>Begins to read at a second: pictures come by the program's output, the sound by a port of this machine.</summary>
    /// <param name="soundPort">0 for pictures alone.</param>
    public Process Read(double from, int soundPort)
    {
        var rate = FrameRate.ToString("0.###", CultureInfo.InvariantCulture);
        string[] picture = ["-map", "0:v:0", "-vf", $"fps={rate}:start_time=0,scale={Width}:{Height}", "-pix_fmt", "rgba", "-f", "rawvideo", "pipe:1"];
        string[] sound = soundPort == 0 ? [] : [.. Sound, $"tcp://127.0.0.1:{soundPort}"];
        if (!IsSent(input)) return Start(["-loglevel", "error", .. StartAt(from), .. input, .. picture, .. sound]);
        var reading = Start(["-loglevel", "error", "-f", "nut", "-i", "pipe:0", .. picture, .. sound], isFed: true);
        Feed(reading, Interlocked.Exchange(ref call, null) ?? Call(input));
        return reading;
    }

    /// <summary>The sound alone, by the program's output.</summary>
    public Process ReadSound(double from) => Start(["-loglevel", "error", .. StartAt(from), .. input, .. Sound, "pipe:1"]);

    private static readonly string[] Sound = ["-map", "0:a:0", "-af", "aresample=async=1:first_pts=0", "-ac", "2", "-ar", "48000", "-f", "f32le"];

    /// <summary>What began before and is still seen belongs to it; what was over by then is left out behind the reader.</summary>
    private static string[] StartAt(double from) => from > 0 ? ["-noaccurate_seek", "-ss", from.ToString("0.###", CultureInfo.InvariantCulture)] : [];

    private static bool IsSent(string[] input) => input[^1].StartsWith("rtmp", StringComparison.OrdinalIgnoreCase) || input[^1].StartsWith("rtsp", StringComparison.OrdinalIgnoreCase);

    private static Process Call(string[] input) => Start(["-hide_banner", "-nostats", .. input, "-map", "0:v:0", "-map", "0:a:0?", "-c", "copy", "-f", "nut", "pipe:1"]);

    private static async Task<VideoFile> Call(string[] input, CancellationToken stop)
    {
        var call = Call(input);
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(stop);
        patience.CancelAfter(TimeSpan.FromSeconds(Patience));
        await using var end = patience.Token.Register(() => Kill(call));
        try
        {
            var told = new StringBuilder();
            // What follows tells of the copy.
            while (await call.StandardError.ReadLineAsync(patience.Token) is { } line && !line.StartsWith("Output #0", StringComparison.Ordinal)) told.AppendLine(line);
            return new(input, told.ToString()) { call = call };
        }
        catch (Exception) when (patience.IsCancellationRequested && !stop.IsCancellationRequested) { throw new TimeoutException("it does not answer"); }
        catch (Exception)
        {
            Kill(call);
            throw;
        }
    }

    /// <summary>Hands on what is sent until one of the two ends.</summary>
    private static void Feed(Process reading, Process call)
    {
        // Nobody reads it, but the program would wait.
        _ = call.StandardError.ReadToEndAsync();
        _ = Task.Run(async () =>
        {
            try
            {
                await using var into = reading.StandardInput.BaseStream;
                // A cable that is pulled out ends no connection.
                using var silence = new Timer(_ => Kill(call));
                for (var bytes = new byte[1 << 16]; ;)
                {
                    silence.Change(TimeSpan.FromSeconds(Patience), Timeout.InfiniteTimeSpan);
                    var count = await call.StandardOutput.BaseStream.ReadAsync(bytes);
                    silence.Change(Timeout.Infinite, Timeout.Infinite);
                    if (count == 0) break;
                    await into.WriteAsync(bytes.AsMemory(0, count));
                }
            }
            catch (Exception e) when (e is IOException or InvalidOperationException) { } // the reader has ended
            Kill(call);
            call.Dispose();
        });
    }

    public static void Kill(Process process)
    {
        try { process.Kill(); }
        catch (Exception e) when (e is InvalidOperationException or Win32Exception) { } // it has ended already
    }

    private static Process Start(IEnumerable<string> arguments, bool isFed = false)
    {
        var beside = Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? "ffmpeg.exe" : "ffmpeg");
        try
        {
            var start = new ProcessStartInfo(File.Exists(beside) ? beside : "ffmpeg", ["-nostdin", .. arguments])
            {
                RedirectStandardInput = isFed,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
                CreateNoWindow = true,
            };
            // It goes the way that everything else goes; by itself it knows the variables only, and asks even this machine through them.
            foreach (var name in (string[])["http_proxy", "no_proxy"]) start.Environment.Remove(name);
            if (start.ArgumentList.FirstOrDefault(WebAddress.IsWeb) is { } address && Transport.ProxyFor(new(address)) is { } proxy) start.Environment["http_proxy"] = proxy.AbsoluteUri;
            return Process.Start(start)!;
        }
        catch (Win32Exception) { throw new PlatformNotSupportedException(VideoPlayer.NoReader); }
    }

    /// <summary>What a file may be, also a picture in place of a camera. A list of films names further files, whatever it is called itself, and they may lie anywhere, also on other machines.</summary>
    private const string Kinds = "mov,avi,asf,asf_o,matroska,mpegts,mpeg,mpegvideo,flv,ogg,nut,gif,h264,hevc,m4v,mjpeg,ivf,dv,rm,swf,image2,png_pipe,jpeg_pipe";

    /// <summary>Gateways refuse some of a class that opens a film at once, and nobody a moment later. Readers of before 2021 do not know the word, and would play nothing.</summary>
    private static readonly Lazy<string[]> AsksAgain = new(static () =>
    {
        using var telling = Start(["-hide_banner", "-h", "protocol=http"]);
        return telling.StandardOutput.ReadToEnd().Contains("-reconnect_on_http_error") ? ["-reconnect_on_http_error", "429,503"] : [];
    }, LazyThreadSafetyMode.PublicationOnly);

    /// <summary>A film of a server may name further ones, but only others that are asked by net.</summary>
    private static string[] Input(string address)
    {
        if (WebAddress.IsWeb(address))
            return ["-protocol_whitelist", "http,https,tcp,tls,crypto,httpproxy", "-rw_timeout", "30000000", "-reconnect", "1", "-reconnect_streamed", "1", "-reconnect_delay_max", "5", .. AsksAgain.Value, "-i", WebAddress.Escape(address).AbsoluteUri];
        if (Uri.TryCreate(address, UriKind.Absolute, out var live) && live.Scheme is "rtmp" or "rtmps" or "rtsp")
            return ["-protocol_whitelist", "rtmp,rtmps,rtsp,rtp,udp,tcp,tls", "-i", address];
        var path = WebAddress.LocalPath(address);
        if (Disk.Find(path) is not { } file || !Disk.HasLength(file)) throw new FileNotFoundException("there is no such file");
        return ["-protocol_whitelist", "file", "-format_whitelist", Kinds, "-i", "file:" + file];
    }

    private static double Number(Match match, string name) => double.Parse(match.Groups[name].Value, CultureInfo.InvariantCulture);

    [GeneratedRegex(@"Duration: (?<hours>\d+):(?<minutes>\d+):(?<seconds>[\d.]+)")]
    private static partial Regex LengthLine();

    // The cover of an album is a stream of pictures too, but none that moves.
    [GeneratedRegex(@"^ *Stream #0.*Video: (?!.*attached pic).*?, (?<width>\d+)x(?<height>\d+)(?: \[SAR [\d:]+ DAR (?<across>\d+):(?<down>\d+)\])?(?:.*?(?<rate>[\d.]+) fps)?", RegexOptions.Multiline)]
    private static partial Regex PictureLine();

    [GeneratedRegex(@"^ *Stream #0.*Audio: ", RegexOptions.Multiline)]
    private static partial Regex SoundLine();

    [GeneratedRegex(@"rotation of (?<angle>-?[\d.]+) degrees")]
    private static partial Regex TurnLine();
}
