using System.Runtime.InteropServices;

namespace Engine.Hosting;

/// <summary>
/// On Linux each thread has a store of its own for what the native libraries ask for, and never gives it back: 400 MB stay after
/// a few panoramas. Two are enough for all.
/// </summary>
public static partial class NativeStores
{
    private const int Most = -8;

    /// <summary>Of use only before there are many threads.</summary>
    public static void Share()
    {
        if (!OperatingSystem.IsLinux()) return;
        try { mallopt(Most, 2); }
        catch (EntryPointNotFoundException) { /* another C library, which has ways of its own */ }
    }

    [LibraryImport("libc")]
    private static partial int mallopt(int what, int value);
}
