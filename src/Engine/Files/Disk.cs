using System.Runtime.InteropServices;
using System.Text;

namespace Engine.Files;

/// <summary>
/// Files by their paths. What lies below <see cref="Folders.Resources"/> is never changed: the learner's copy in the
/// overlay is read in its place, and only that one is written and deleted. Names are found as content made on Windows
/// spells them, whatever the case of their letters and with "\" between folders. For any thread; errors are thrown.
/// </summary>
public static partial class Disk
{
    // The cache that was installed with the program is kept up where it lies.
    private const string KeptInPlace = "SrcCache";

    private static readonly EnumerationOptions Visible = new() { AttributesToSkip = FileAttributes.Hidden | FileAttributes.System, IgnoreInaccessible = true };

    /// <summary>The file or folder that the path means; none if there is nothing.</summary>
    public static string? Find(string path)
    {
        if (Overlaid(path) is not { } copy) return FindExactly(path);
        return FindExactly(copy) ?? (Folders.KeptOverlay == Folders.Overlay ? null : FindExactly(Kept(copy))) ?? FindExactly(path);
    }

    public static bool Exists(string path) => Find(path) is not null;

    /// <summary>Whether something failed because there is no room left for files.</summary>
    public static bool IsFull(Exception? e) => e is IOException && (e.HResult & 0xFFFF) is var code &&
        (OperatingSystem.IsWindows() ? code is 0x70 or 0x27 : code is 28 or 122); // ENOSPC, EDQUOT

    /// <summary>The same failure, told before the last room is taken.</summary>
    internal static IOException Full(string message) => new(message, OperatingSystem.IsWindows() ? unchecked((int)0x80070070) : 28);

    /// <summary>How many bytes the learner can still write where a folder lies; without end where nobody knows.</summary>
    internal static long Room(string folder) => Space(folder).Free;

    /// <summary>The same, and how much he has there in all: a school may give him little.</summary>
    public static (long Free, long All) Space(string folder)
    {
        var (free, all) = (0L, 0L);
        // There the usual way knows drives only, and a folder may lie on another one.
        if (OperatingSystem.IsWindows()) RoomIn(Path.TrimEndingDirectorySeparator(folder) + '\\', out free, out all, 0);
        else
        {
            try { (free, all) = (new DriveInfo(folder).AvailableFreeSpace, new DriveInfo(folder).TotalSize); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { }
        }
        // Some network drives do not know, and say 0.
        return all > 0 ? (free, all) : (long.MaxValue, long.MaxValue);
    }

    [LibraryImport("kernel32", EntryPoint = "GetDiskFreeSpaceExW", StringMarshalling = StringMarshalling.Utf16)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool RoomIn(string folder, out long room, out long all, nint free);

    /// <summary>The same as <see cref="Find"/>, for whoever opens it next: that tells why there is nothing.</summary>
    public static string FindOrTell(string path) => Find(path) ?? (Shares.IsClosed(path) ? throw new FileNotFoundException($"Nothing is asked of another machine that only content names: {path}") : FileNames.Holdable(path));

    /// <summary>A text in whatever encoding it is.</summary>
    public static string ReadText(string path) => TextBytes.Decode(ReadBytes(path));

    /// <summary>Writes a text in UTF-8 without a byte-order mark.</summary>
    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    /// <summary>Puts a file in the place of the old one in one step, so that nobody ever meets half of it. Missing folders are made.</summary>
    /// <param name="ownerOnly">Other users of this machine cannot read it. On Windows the learner's folder sees to that.</param>
    /// <param name="seconds">How long to try while another program has the file open.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool ownerOnly = false, double seconds = Patience)
    {
        path = PlaceToWrite(path);
        var folder = Path.GetDirectoryName(path)!;
        Directory.CreateDirectory(folder);
        var part = Path.Combine(folder, $".{Guid.NewGuid():N}.part");
        try
        {
            var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
            if (ownerOnly && !OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
            using (var file = new FileStream(part, options))
            {
                file.Write(bytes);
                // Otherwise a power cut can leave the new name with nothing behind it.
                file.Flush(flushToDisk: true);
            }
            Move(part, path, seconds);
        }
        catch
        {
            TryDelete(part);
            throw;
        }
    }

    /// <summary>Moves a file, in the place of the old one if there is one, or a folder, in one step.</summary>
    /// <param name="seconds">How long to try while another program has it open.</param>
    public static void Move(string from, string to, double seconds = Patience) => Patiently(Path.Exists(to) ? to : from, () =>
    {
        if (Directory.Exists(from)) Directory.Move(from, to);
        else File.Move(from, to, overwrite: true);
    }, seconds);

    /// <summary>Deletes a file or a folder with all that it holds; of a shipped one the learner's changes, so that the original shows again.</summary>
    /// <returns>Whether there was something to delete.</returns>
    public static bool Delete(string path)
    {
        if (FindExactly(Overlaid(path) ?? path) is not { } found) return false;
        if (!Directory.Exists(found))
        {
            Patiently(found, () => File.Delete(found));
            return true;
        }
        // In one step, so that a folder with a file in use stays as it was.
        var aside = Path.Combine(Path.GetDirectoryName(found)!, $".{Guid.NewGuid():N}.removed");
        Move(found, aside);
        // It is gone for everybody; what resists now is cleared at the next start.
        try
        {
            File.SetAttributes(aside, File.GetAttributes(aside) | FileAttributes.Hidden);
            Patiently(found, () => Directory.Delete(aside, recursive: true));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Base.Log.Info($"{aside} cannot be removed: {e.Message}"); }
        return true;
    }

    /// <summary>Deletes a file that only takes room: one that resists stays, and nothing fails.</summary>
    internal static void TryDelete(string path)
    {
        try { File.Delete(path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Base.Log.Info($"{path} cannot be removed: {e.Message}"); }
    }

    /// <summary>Removes what the end of the program left half done below a folder; what another one may be busy with stays.</summary>
    public static void ClearHalves(string folder)
    {
        var begun = DateTime.UtcNow.AddMinutes(-10);
        var anywhere = new EnumerationOptions { AttributesToSkip = FileAttributes.ReparsePoint, IgnoreInaccessible = true, RecurseSubdirectories = true };
        foreach (var path in Directory.Exists(folder) ? Directory.GetFileSystemEntries(folder, ".*", anywhere) : [])
        {
            if (!Guid.TryParseExact(Path.GetFileNameWithoutExtension(path).TrimStart('.'), "N", out _) || !(Path.GetExtension(path) == ".removed" || Path.GetExtension(path) == ".part" && File.GetLastWriteTimeUtc(path) < begun)) continue;
            try
            {
                if (Directory.Exists(path)) Directory.Delete(path, recursive: true);
                else File.Delete(path);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Base.Log.Info($"{path} cannot be removed: {e.Message}"); }
        }
    }

    /// <summary>Whether the path leads to what was installed, where the learner's changes show in between.</summary>
    public static bool IsShipped(string path) => Overlaid(path) is not null;

    /// <summary>The names of the files, or of the folders, directly in a folder, in order and without hidden ones.</summary>
    public static string[] Names(string folder, bool folders = false)
    {
        IEnumerable<string> In(string? place) =>
            place is null || FindExactly(place) is not { } found || !Directory.Exists(found) ? [] :
            (folders ? Directory.EnumerateDirectories(found, "*", Visible) : Directory.EnumerateFiles(found, "*", Visible)).Select(path => Path.GetFileName(path));
        return [.. In(Overlaid(folder)).Concat(In(Overlaid(folder) is { } copy && Folders.KeptOverlay != Folders.Overlay ? Kept(copy) : null)).Concat(In(folder)).Distinct(StringComparer.OrdinalIgnoreCase).Order(StringComparer.CurrentCultureIgnoreCase)];
    }

    /// <summary>Where a file of this path is written: over the one that it means, or as its text says.</summary>
    public static string PlaceToWrite(string path)
    {
        if (Shares.IsClosed(path)) throw new IOException($"Nothing is written to another machine that only content names: {path}");
        path = FileNames.Holdable(Overlaid(path) ?? path);
        if (FindExactly(path) is { } found) return found;
        // A new file still goes into the folder that is there under another spelling.
        path = Path.GetFullPath(path.Replace('\\', '/'));
        var folder = Path.GetDirectoryName(path);
        return folder is null ? path : Path.Combine(Directory.Exists(folder) ? folder : PlaceToWrite(folder), Path.GetFileName(path));
    }

    /// <summary>The path of the learner's copy of a shipped file; none for all others.</summary>
    private static string? Overlaid(string path)
    {
        if (!Path.IsPathRooted(path) || Shares.IsClosed(path)) return null;
        path = Path.GetRelativePath(Folders.Resources, path.Replace('\\', '/'));
        var first = path.Split(['/', '\\'], 2)[0];
        return Path.IsPathRooted(path) || first is ".." or KeptInPlace ? null : Path.Combine(Folders.Overlay, path);
    }

    private static string Kept(string copy) => Path.Combine(Folders.KeptOverlay, Path.GetRelativePath(Folders.Overlay, copy));

    private static string? FindExactly(string path)
    {
        if (Shares.IsClosed(path)) return null;
        path = FileNames.Holdable(path);
        if (Path.Exists(path)) return path;
        if (path.Length == 0 || path.Contains('\0')) return null;
        path = Path.GetFullPath(path.Replace('\\', '/'));
        if (Path.Exists(path)) return path;
        // These systems do not tell "Pump" from "pump" themselves.
        if (OperatingSystem.IsWindows() || OperatingSystem.IsMacOS()) return null;
        // Most shipped files have no copy, so looking for one must cost next to nothing: the known folders are spelled right.
        var root = ((string[])[Folders.Overlay, Folders.KeptOverlay, Folders.Resources, Folders.Persistent]).FirstOrDefault(known => path.StartsWith(known + '/', StringComparison.Ordinal)) ?? "/";
        return Search(root, path[root.Length..].Split('/', StringSplitOptions.RemoveEmptyEntries));
    }
}
