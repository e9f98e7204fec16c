using System.Runtime.InteropServices;
using System.Text;
using Engine.Base;

namespace Desktop;

/// <summary>On Windows a program with a window has no terminal of its own, even when it was started from one.</summary>
internal static partial class Terminal
{
    public static void Attach()
    {
        if (!OperatingSystem.IsWindows()) return;
        const uint parent = uint.MaxValue;
        // Fails when there is none, and then nobody reads along.
        var attached = AttachConsole(parent);
        if (!attached && !Console.IsErrorRedirected) return;
        try
        {
            var before = Console.OutputEncoding;
            Console.OutputEncoding = new UTF8Encoding(false);
            // The terminal stays when the program has ended.
            if (attached) AppDomain.CurrentDomain.ProcessExit += (_, _) => Console.OutputEncoding = before;
        }
        catch (IOException) { }
    }

    private static readonly HashSet<string> told = [];

    /// <summary>Prints what is wrong, once; the rest of the log is in its file.</summary>
    public static void Tell(LogEntry entry)
    {
        if (entry.Level == LogLevel.Log) return;
        lock (told)
            if (!told.Add(entry.Text)) return;
        Console.Error.WriteLine($"{entry.Level}: {entry.Text}");
    }

    /// <summary>Logs something that whoever started the program is waiting for.</summary>
    public static void Say(string text)
    {
        Log.Info(text);
        Console.Error.WriteLine(text);
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(uint process);
}
