using System.Text;
using Engine.Base;
using Engine.Files;

namespace Engine.Hosting;

/// <summary>
/// Writes the log of this run into the learner's folder, where those of the last few runs are kept. An exhibition runs for
/// weeks: what comes again and again is counted, and a run has two files at most, the older of which goes when both are full.
/// </summary>
public sealed class LogFile : IDisposable
{
    private const int RunsKept = 5, MostTexts = 1000, LongestText = 1000;
    private const long MostBytes = 20 << 20, Minute = 60_000;

    private readonly string folder, run;
    private readonly Lock writing = new();

    /// <summary>When each text was last written, and how often it came since.</summary>
    private readonly Dictionary<string, (long Written, int Since)> texts = [];

    /// <summary>The file opens on another thread: the program has a window to open.</summary>
    private readonly Task<StreamWriter?> first;

    private StreamWriter? next;
    private int number = 1;
    private bool ended;

    public LogFile()
    {
        folder = System.IO.Path.Combine(System.IO.Path.GetDirectoryName(Folders.Persistent)!, "Logs");
        run = $"{DateTime.Now:yyyy-MM-dd HH-mm-ss} {Environment.ProcessId}";
        first = Task.Run(() =>
        {
            try
            {
                Directory.CreateDirectory(folder);
                foreach (var old in Directory.GetFiles(folder, "*.log").GroupBy(static file => System.IO.Path.GetFileName(file).Split([" (", ".log"], 2, 0)[0]).OrderByDescending(static files => files.Max(Written)).ThenByDescending(static files => files.Key, StringComparer.Ordinal).Skip(RunsKept - 1).SelectMany(static files => files)) File.Delete(old);
                return Open(Path);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Whatever is logged waits for this file first, so its opening must not wait for the log.
                Task.Run(() => Log.Warn($"This run has no log file: {e.Message}"));
                return null;
            }
        });
        Log.Written += Write;
    }

    /// <summary>A clock that was years ahead for a day must not leave logs that outlive all later ones, nor one that begins in 2000 at each start a log that goes at the next.</summary>
    private static DateTime Written(string file) => File.GetLastWriteTimeUtc(file) is var time && time <= DateTime.UtcNow ? time : default;

    /// <summary>The file that is being written.</summary>
    public string Path => PathOf(number);

    private string PathOf(int file) => System.IO.Path.Combine(folder, file == 1 ? $"{run}.log" : $"{run} ({file}).log");

    private static StreamWriter Open(string path) =>
        new(path, Encoding.UTF8, new() { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.ReadWrite | FileShare.Delete }) { AutoFlush = true };

    private void Write(LogEntry entry)
    {
        if (first.Result is not { } file) return;
        lock (writing)
        {
            // Other threads may speak to the last.
            if (ended) return;
            var text = entry.ToString();
            // A device's pictures are texts of a million signs: so many of them would fill the memory.
            var known = text.Length <= LongestText ? text : $"{text[..LongestText]}… {text.GetHashCode():x8}";
            var now = Environment.TickCount64;
            var (written, since) = texts.GetValueOrDefault(known, (now - Minute, 0));
            if (now - written < Minute)
            {
                texts[known] = (written, since + 1);
                return;
            }
            if (texts.Count == MostTexts) Forget(file);
            texts[known] = (now, 0);
            Put(file, since == 0 ? text : Counted(text, since + 1), entry.Exception?.StackTrace);
        }
    }

    private static string Counted(string text, int times) => $"{text} (came {times} more times)";

    private void Forget(StreamWriter file)
    {
        foreach (var (text, (_, since)) in texts)
            if (since > 0) Put(file, Counted(text, since), null);
        texts.Clear();
    }

    private void Put(StreamWriter file, string text, string? stack)
    {
        try
        {
            file = next ?? file;
            if (file.BaseStream.Length > MostBytes)
            {
                next = Open(PathOf(number + 1));
                Close(file);
                File.Delete(PathOf(number++ - 1));
                file = next;
            }
            file.WriteLine($"{DateTime.Now:HH:mm:ss.fff} {text}");
            if (stack is not null) file.WriteLine(stack);
        }
        // A full disk must not end what wanted to be logged.
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { }
    }

    /// <summary>What a full disk did not take is still in it, and fails once more.</summary>
    private static void Close(StreamWriter file)
    {
        try { file.Dispose(); }
        catch (IOException) { }
    }

    public void Dispose()
    {
        Log.Written -= Write;
        if (first.Result is not { } file) return;
        lock (writing)
        {
            if (ended) return;
            Forget(file);
            ended = true;
            Close(next ?? file);
        }
    }
}
