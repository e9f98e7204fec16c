namespace Engine.Files;

// Lessons name the files that are read, and not all that has a name on a machine is a file: a device never ends, and a
// pipe holds whoever opens it until somebody writes. Everything is opened here.
public static partial class Disk
{
    /// <summary>Opens a file to read. Whoever replaces or removes it meanwhile is not held up.</summary>
    public static Stream OpenRead(string path) => OpenExactly(FindOrTell(path));

    /// <summary>Opens this very file, where no copy of the learner may show in its place.</summary>
    public static Stream OpenExactly(string path) => HasLength(path) ? new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete) : new MemoryStream([], writable: false);

    /// <summary>As much of a file as there was when it was opened.</summary>
    public static byte[] ReadBytes(string path) => ReadExactly(FindOrTell(path));

    /// <summary>The same of this very file, where no copy of the learner may show in its place.</summary>
    internal static byte[] ReadExactly(string path)
    {
        using var file = OpenExactly(path);
        if (file.Length > Array.MaxLength) throw new IOException($"{path} is too long to be read at once");
        var bytes = new byte[file.Length];
        var count = file.ReadAtLeast(bytes, bytes.Length, throwOnEndOfStream: false);
        return count == bytes.Length ? bytes : bytes[..count];
    }

    /// <summary>Whether there is something to read: only real files have a length.</summary>
    internal static bool HasLength(string path) => new FileInfo(File.ResolveLinkTarget(path, returnFinalTarget: true)?.FullName ?? path).Length > 0;

    /// <summary>The path to which a name leads, whole and without links, as far as there is something.</summary>
    public static string Real(string path)
    {
        if (Shares.IsClosed(path)) return path;
        path = Path.TrimEndingDirectorySeparator(FindExactly(path) is { } found ? Path.GetFullPath(found) : Path.GetFullPath(path.Replace('\\', '/')));
        if (Path.GetDirectoryName(path) is not { } above) return path;
        var here = Path.Combine(Real(above), Path.GetFileName(path));
        FileSystemInfo info = Directory.Exists(here) ? new DirectoryInfo(here) : new FileInfo(here);
        return info.LinkTarget is null ? here : info.ResolveLinkTarget(returnFinalTarget: true) is { } target ? Real(target.FullName) : here;
    }
}
