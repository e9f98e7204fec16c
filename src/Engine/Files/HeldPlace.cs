using Engine.Base;

namespace Engine.Files;

/// <summary>A folder or a file that somebody has to himself among all players of this machine. The system lets go of it however the program ends.</summary>
public sealed class HeldPlace : IDisposable
{
    /// <summary>An open file beside the place, so that a folder holds nothing but what is put into it.</summary>
    private const string Mark = ".held";

    private readonly FileStream mark;

    private HeldPlace(string path, FileStream mark) => (Path, this.mark) = (path, mark);

    public string Path { get; }

    /// <summary>Takes a place where nothing need be yet; none while somebody has it, in this player or in another one.</summary>
    public static HeldPlace? Take(string path)
    {
        path = System.IO.Path.TrimEndingDirectorySeparator(System.IO.Path.GetFullPath(path));
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(path)!);
        try
        {
            var mark = Open(path + Mark);
            // Whoever had it may have removed it just now, and the mark with it.
            if (File.Exists(path + Mark)) return new(path, mark);
            mark.Dispose();
        }
        catch (Exception e) when (Disk.IsInUse(e)) { }
        return null;
    }

    private static FileStream Open(string mark)
    {
        for (var begun = Environment.TickCount64; ; Thread.Sleep(20))
        {
            try { return new(mark, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
            // On Windows one that was just deleted stays for as long as a scanner looks at it, and refuses everybody.
            catch (UnauthorizedAccessException) when (OperatingSystem.IsWindows() && Environment.TickCount64 - begun < Disk.Patience * 1000) { }
        }
    }

    /// <summary>Takes, one after the other, the folders directly below another one that nobody has any more. Each is to be removed or let go.</summary>
    public static IEnumerable<HeldPlace> TakeLeft(string below)
    {
        if (!Directory.Exists(below)) yield break;
        foreach (var path in Directory.GetDirectories(below).Union(Directory.GetFiles(below, "*" + Mark).Select(mark => mark[..^Mark.Length])))
        {
            HeldPlace? left = null;
            try { left = Take(path); }
            // One that resists must not keep its finder from all others, nor from what he was about to do.
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{path} cannot be taken: {e.Message}"); }
            if (left is null) continue;
            if (Directory.Exists(path)) yield return left;
            else left.Remove();
        }
    }

    /// <summary>Removes the folder with all that it holds. What resists stays for whoever clears up next.</summary>
    public void Remove()
    {
        try { if (Directory.Exists(Path)) Disk.Patiently(Path, () => Directory.Delete(Path, recursive: true)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{Path} cannot be removed: {e.Message}"); }
        Dispose();
    }

    /// <summary>Lets go of what lies there.</summary>
    public void Dispose()
    {
        // Where an open file can be deleted, nobody else gets hold of this mark in between.
        if (!OperatingSystem.IsWindows() && !mark.SafeFileHandle.IsClosed) Disk.TryDelete(Path + Mark);
        mark.Dispose();
        if (OperatingSystem.IsWindows()) Disk.TryDelete(Path + Mark);
    }
}
