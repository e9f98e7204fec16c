using System.Globalization;
using Engine.Base;
using Engine.Rendering;

namespace Engine.Hosting;

/// <summary>
/// The runtime compiles once more what is used often, on a thread that comes and goes. Where the processor draws, that took half
/// of the frames in which a scene became fine: it gives way to them.
/// </summary>
internal static class SecondCompiler
{
    /// <summary>In milliseconds: it waits twice as long itself before it begins.</summary>
    private const int Pause = 50;

    private const string Threads = "/proc/self/task";

    private static bool isWatched;

    /// <summary>From now on, until the program ends.</summary>
    public static void Watch()
    {
        if (isWatched || !OperatingSystem.IsLinux() || !Card.IsSoftware || Time.Driven) return;
        isWatched = true;
        // It does little, and must not be late.
        new Thread(Look) { IsBackground = true, Name = "Watch" }.Start();
    }

    private static void Look()
    {
        try
        {
            // A thread gets its name soon after it has begun.
            for (var (begun, named) = (new HashSet<string>(), new HashSet<string>()); ; Thread.Sleep(Pause))
                foreach (var thread in Directory.EnumerateDirectories(Threads))
                    if (!begun.Add(thread) && named.Add(thread) && IsCompiler(thread)) Cores.LetGiveWay(int.Parse(Path.GetFileName(thread.AsSpan()), CultureInfo.InvariantCulture));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* such a system does not show its threads */ }
    }

    private static bool IsCompiler(string thread)
    {
        try { return File.ReadAllText(Path.Combine(thread, "comm")).StartsWith(".NET Tiered", StringComparison.Ordinal); }
        // It has ended meanwhile.
        catch (IOException) { return false; }
    }
}
