using System.Runtime.InteropServices;
using System.Text;
using Engine.Base;

namespace Desktop;

/// <summary>
/// On Windows a program with a window has no terminal of its own, even when it was started from one. As long as it has
/// joined that one, closing it or Ctrl+C there ends the program.
/// </summary>
internal static partial class Terminal
{
    private const uint Parent = uint.MaxValue;

    private static readonly Lock joining = new();
    private static readonly HashSet<string> told = [];
    private static bool hasLeft;

    /// <summary>Joins the terminal for good: only for what prints and ends.</summary>
    public static void Attach()
    {
        if (!OperatingSystem.IsWindows()) return;
        // Fails when there is none, and then nobody reads along.
        var attached = AttachConsole(Parent);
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

    /// <summary>Closing the terminal or Ctrl+C there no longer end the program, where it has joined at its start.</summary>
    public static void Leave()
    {
        if (!OperatingSystem.IsWindows()) return;
        // What is written there is lost from now on, and nothing tells.
        hasLeft = GetConsoleMode(GetStdHandle(ErrorOutput), out _) != 0;
        FreeConsole();
        // Without a terminal, letters that the system's own encoding lacks would reach no file and no pipe.
        Console.SetError(new StreamWriter(Console.OpenStandardError()) { AutoFlush = true });
    }

    /// <summary>Prints what is wrong, once; the rest of the log is in its file.</summary>
    public static void Tell(LogEntry entry)
    {
        if (entry.Level == LogLevel.Log) return;
        lock (told)
        {
            // Exhibitions run for weeks.
            if (told.Count == 1000) told.Clear();
            if (!told.Add(entry.Text)) return;
        }
        Print($"{entry.Level}: {entry.Text}");
    }

    /// <summary>Logs something that whoever started the program is waiting for.</summary>
    public static void Say(string text)
    {
        Log.Info(text);
        Print(text);
    }

    /// <summary>Joins the terminal for this line alone.</summary>
    public static void Print(string line)
    {
        if (!OperatingSystem.IsWindows() || !hasLeft && GetFileType(GetStdHandle(ErrorOutput)) != 0)
        {
            // Also what goes into a file or a pipe.
            Console.Error.WriteLine(line);
            return;
        }
        lock (joining)
        {
            if (!AttachConsole(Parent)) return;
            // Takes letters as they are, whatever the terminal's own encoding is.
            var screen = CreateFile("CONOUT$", ReadAndWrite, Shared, 0, OpenExisting, 0, 0);
            WriteConsole(screen, line + "\r\n", line.Length + 2, out _, 0);
            CloseHandle(screen);
            FreeConsole();
        }
    }

    private const int ErrorOutput = -12;
    private const uint ReadAndWrite = 0xC0000000, Shared = 3, OpenExisting = 3;

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(uint process);

    [LibraryImport("kernel32")]
    private static partial int FreeConsole();

    [LibraryImport("kernel32")]
    private static partial nint GetStdHandle(int which);

    [LibraryImport("kernel32")]
    private static partial uint GetFileType(nint file);

    [LibraryImport("kernel32")]
    private static partial int GetConsoleMode(nint output, out uint mode);

    [LibraryImport("kernel32", EntryPoint = "CreateFileW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial nint CreateFile(string name, uint access, uint share, nint security, uint creation, uint flags, nint template);

    [LibraryImport("kernel32", EntryPoint = "WriteConsoleW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int WriteConsole(nint screen, string text, int length, out int written, nint reserved);

    [LibraryImport("kernel32")]
    private static partial int CloseHandle(nint file);
}
