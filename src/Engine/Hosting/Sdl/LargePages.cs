using System.Runtime.InteropServices;

namespace Engine.Hosting.Sdl;

/// <summary>
/// Where the processor draws, pictures lie in main memory, and Linux hands that out 4 kB at a time, with a pause for each
/// piece. Given in pieces of 2 MB, the first picture of a laboratory is there 150 ms earlier.
/// </summary>
internal static unsafe partial class LargePages
{
    private const int TrimThreshold = -1, TopPad = -2, MapThreshold = -3, HugePage = 14;
    private const int Room = 128 << 20, Large = 32 << 20, Usual = 1 << 20;
    private const nint HugePageSize = 2 << 20;

    /// <summary>Makes room for the driver in large pages. What is not used of it costs nothing.</summary>
    public static void Prepare()
    {
        try
        {
            // Only larger pieces than this come and go by themselves.
            mallopt(MapThreshold, Large);
            mallopt(TrimThreshold, 2 * Room);
            mallopt(TopPad, Room);
            var begin = sbrk(0);
            free(malloc(Usual));
            mallopt(TopPad, Usual);
            begin = begin + HugePageSize - 1 & ~(HugePageSize - 1);
            madvise(begin, Math.Max(0, sbrk(0) - begin), HugePage);
        }
        catch (EntryPointNotFoundException) { /* another C library, which has ways of its own */ }
    }

    [LibraryImport("libc")]
    private static partial int mallopt(int what, int value);

    [LibraryImport("libc")]
    private static partial nint malloc(nint size);

    [LibraryImport("libc")]
    private static partial void free(nint at);

    [LibraryImport("libc")]
    private static partial nint sbrk(nint more);

    [LibraryImport("libc")]
    private static partial int madvise(nint at, nint size, int what);
}
