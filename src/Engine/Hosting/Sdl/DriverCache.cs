using System.Runtime.InteropServices;
using Engine.Base;

namespace Engine.Hosting.Sdl;

/// <summary>
/// The drivers of Linux keep what they have compiled in the learner's folder, and map the list of it into memory before it has
/// room on the disk. Where the disk is full, or his share of it, the system ends the program at the first entry that finds none.
/// </summary>
internal static partial class DriverCache
{
    private const int ListLength = 8 + 65536 * 20;

    /// <summary>Where the driver keeps its own folder; null where it keeps nothing.</summary>
    public static string? Folder { get; private set; }

    /// <summary>Of use only before there is anything to draw with.</summary>
    public static void Prepare()
    {
        Folder = null;
        var folder = Array.Find([Environment.GetEnvironmentVariable("MESA_SHADER_CACHE_DIR"), Environment.GetEnvironmentVariable("XDG_CACHE_HOME")], static place => Path.IsPathFullyQualified(place ?? ""))
            ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile, Environment.SpecialFolderOption.DoNotVerify), ".cache");
        try
        {
            if (MakeRoom(Path.Combine(folder, "mesa_shader_cache")))
            {
                Folder = folder;
                return;
            }
            Log.Warn($"{folder} has no room for what the driver compiles, which takes longer at each start");
            setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);
        }
        catch (EntryPointNotFoundException) { /* another C library, which has ways of its own */ }
    }

    /// <summary>Takes all the room for the list that it will ever need.</summary>
    internal static bool MakeRoom(string folder)
    {
        var list = Path.Combine(folder, "index");
        var isThere = File.Exists(list);
        try
        {
            Directory.CreateDirectory(folder);
            using (var file = File.OpenHandle(list, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.ReadWrite))
                if (posix_fallocate((int)file.DangerousGetHandle(), 0, ListLength) == 0) return true;
            if (!isThere) File.Delete(list);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { } // then the driver cannot open it either
        return false;
    }

    [LibraryImport("libc")]
    private static partial int posix_fallocate(int file, long from, long length);

    [LibraryImport("libc", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int setenv(string name, string value, int replaces);
}
