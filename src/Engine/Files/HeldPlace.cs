using Engine.Base;

namespace Engine.Files;

/// <summary>A folder that somebody has to himself among all players of this machine. The system lets go of it however the program ends.</summary>
public sealed class HeldFolder : IDisposable
{
    /// <summary>Stands beside the folder, which so holds nothing but what is put into it.</summary>
    private const string Mark = ".held";

    private readonly FileStream mark;

    private HeldFolder(string path, FileStream mark) => (Path, this.mark) = (path, mark);

    public string Path { get; }

    /// <summary>Takes a folder, which need not be there yet; none while somebody has it, in this player or in another one.</summary>
    public static HeldFolder? Take(string path)
    {
        path = System.IO.Path.TrimEndingDirectorySeparator(System.IO.Path.GetFullPath(path));
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(path)!);
        try
        {
            var mark = new FileStream(path + Mark, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            // Whoever had it may have removed it just now, and the mark with it.
            if (File.Exists(path + Mark)) return new(path, mark);
            mark.Dispose();
        }
        catch (Exception e) when (Disk.MayBeInUse(e)) { }
        return null;
    }

    /// <summary>Takes, one after the other, the folders directly below another one that nobody has any more. Each is to be removed or let go.</summary>
    public static IEnumerable<HeldFolder> TakeLeft(string below)
    {
        if (!Directory.Exists(below)) yield break;
        foreach (var path in Directory.GetDirectories(below).Union(Directory.GetFiles(below, "*" + Mark).Select(mark => mark[..^Mark.Length])))
        {
            if (Take(path) is not { } left) continue;
            if (Directory.Exists(path)) yield return left;
            else left.Remove();
        }
    }

    /// <summary>Removes the folder with all that it holds. What resists stays for whoever clears up next.</summary>
    public void Remove()
    {
        try { if (Directory.Exists(Path)) Disk.Patiently(Path, () => Directory.Delete(Path, recursive: true)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{Path} cannot be removed: {e.Message}"); }
        // Where an open file can be deleted, nobody else gets hold of this mark in between.
        if (!OperatingSystem.IsWindows()) Disk.TryDelete(Path + Mark);
        Dispose();
        if (OperatingSystem.IsWindows()) Disk.TryDelete(Path + Mark);
    }

    /// <summary>Lets go of the folder, which stays.</summary>
    public void Dispose() => mark.Dispose();
}
