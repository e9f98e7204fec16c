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

    /// <summary>What the driver takes for a first laboratory, in pieces that lie in that room.</summary>
    private const int Pieces = 8, Piece = 24 << 20;
    private const int LowestPriority = 19;

    /// <summary>Bytes, and milliseconds until the next ones.</summary>
    private const int Step = 512 << 10, Pause = 4;

    private static bool isFilled;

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

    /// <summary>
    /// Has the system hand out, beside the frames, what the first laboratory will take: it does so when something is written there,
    /// and the frames in which that comes would wait for it.
    /// </summary>
    public static void Fill()
    {
        if (isFilled) return;
        isFilled = true;
        // Only what this thread asks for lies where the driver's pictures will.
        var pieces = new nint[Pieces];
        for (var i = 0; i < Pieces; i++) pieces[i] = malloc(Piece);
        new Thread(Clear) { IsBackground = true }.Start();

        void Clear()
        {
            // Of this thread alone: frames go first.
            setpriority(0, 0, LowestPriority);
            foreach (var piece in pieces)
            {
                for (var from = 0; from < Piece && piece != 0; from += Step)
                {
                    // The system's own way: clearing it ourselves would hold up the collector meanwhile.
                    memset(piece + from, 0, Step);
                    // Where this machine runs within another one, a core stands still for each page that comes.
                    Thread.Sleep(Pause);
                }
                free(piece);
            }
        }
    }

    [LibraryImport("libc")]
    private static partial int mallopt(int what, int value);

    [LibraryImport("libc")]
    private static partial nint malloc(nint size);

    [LibraryImport("libc")]
    private static partial void free(nint at);

    [LibraryImport("libc")]
    private static partial nint memset(nint at, int value, nint size);

    [LibraryImport("libc")]
    private static partial int setpriority(int kind, int which, int priority);

    [LibraryImport("libc")]
    private static partial nint sbrk(nint more);

    [LibraryImport("libc")]
    private static partial int madvise(nint at, nint size, int what);
}
