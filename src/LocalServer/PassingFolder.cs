namespace LocalServer;

/// <summary>A folder that goes when its program ends; if that was killed, when the next program makes one.</summary>
public sealed class PassingFolder : IDisposable
{
    private const string Prefix = "player-drive-", Mark = "in-use";

    /// <summary>The system frees it however the program ends.</summary>
    private readonly FileStream mark;

    public PassingFolder()
    {
        foreach (var left in Directory.GetDirectories(System.IO.Path.GetTempPath(), Prefix + "*")) Clear(left);
        Path = Directory.CreateTempSubdirectory(Prefix).FullName;
        mark = Hold(Path, FileMode.CreateNew);
    }

    public string Path { get; }

    public void Dispose()
    {
        mark.Dispose();
        SampleDrive.Remove(Path);
    }

    private static FileStream Hold(string folder, FileMode mode) => new(System.IO.Path.Combine(folder, Mark), mode, FileAccess.ReadWrite, FileShare.None);

    private static void Clear(string left)
    {
        // One that is just being made has no mark yet.
        try { Hold(left, FileMode.Open).Dispose(); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return; }
        SampleDrive.Remove(left);
    }
}
