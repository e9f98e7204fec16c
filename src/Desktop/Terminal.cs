using System.Runtime.InteropServices;
using System.Text;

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

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(uint process);
}
