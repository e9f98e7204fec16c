using System.Text;
using Engine.Base;
using Engine.Files;

namespace Engine.Hosting;

/// <summary>Writes the log of this run into the learner's folder, where those of the last few runs are kept.</summary>
public sealed class LogFile : IDisposable
{
    private const int RunsKept = 5;

    /// <summary>The file opens on another thread: the program has a window to open.</summary>
    private readonly Task<StreamWriter?> writer;

    public LogFile()
    {
        var folder = System.IO.Path.Combine(System.IO.Path.GetDirectoryName(Folders.Persistent)!, "Logs");
        Path = System.IO.Path.Combine(folder, $"{DateTime.Now:yyyy-MM-dd HH-mm-ss} {Environment.ProcessId}.log");
        writer = Task.Run(() =>
        {
            try
            {
                Directory.CreateDirectory(folder);
                foreach (var old in Directory.GetFiles(folder, "*.log").OrderDescending(StringComparer.Ordinal).Skip(RunsKept - 1)) File.Delete(old);
                return new StreamWriter(Path, Encoding.UTF8, new() { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.ReadWrite | FileShare.Delete }) { AutoFlush = true };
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

    public string Path { get; }

    private void Write(LogEntry entry)
    {
        if (writer.Result is not { } file) return;
        lock (file)
        {
            try
            {
                file.WriteLine($"{DateTime.Now:HH:mm:ss.fff} {entry}");
                if (entry.Exception?.StackTrace is { } stack) file.WriteLine(stack);
            }
            // A full disk must not end what wanted to be logged, and other threads may speak to the last.
            catch (Exception e) when (e is IOException or ObjectDisposedException) { }
        }
    }

    public void Dispose()
    {
        Log.Written -= Write;
        if (writer.Result is not { } file) return;
        lock (file) file.Dispose();
    }
}
