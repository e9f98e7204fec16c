using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Engine.Files;

public static partial class Disk
{
    /// <summary>When a folder was made, which stays the same while somebody works in it; 0 where the disk does not know.</summary>
    public static long MadeAt(string folder)
    {
        // There the usual way names the last change.
        if (!OperatingSystem.IsLinux()) return Directory.GetCreationTimeUtc(folder).Ticks;
        const int here = -100, birth = 0x800, size = 256, known = 0, seconds = 80, nanoseconds = 88;
        var answer = new byte[size];
        try
        {
            if (Ask(here, folder, 0, birth, answer) != 0 || (BinaryPrimitives.ReadUInt32LittleEndian(answer.AsSpan(known)) & birth) == 0) return 0;
        }
        catch (Exception e) when (e is DllNotFoundException or EntryPointNotFoundException) { return 0; }
        return BinaryPrimitives.ReadInt64LittleEndian(answer.AsSpan(seconds)) * 1_000_000_000 + BinaryPrimitives.ReadUInt32LittleEndian(answer.AsSpan(nanoseconds));
    }

    [LibraryImport("libc", EntryPoint = "statx", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int Ask(int folder, string path, int flags, uint wanted, [Out] byte[] answer);
}
