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
        mark = Make();
        Path = System.IO.Path.GetDirectoryName(mark.Name)!;
    }

    public string Path { get; }

    public void Dispose()
    {
        mark.Dispose();
        SampleDrive.Remove(Path);
    }

    private static FileStream Make()
    {
        for (var tries = 3; ; tries--)
        {
            try
            {
                var mark = Hold(Directory.CreateTempSubdirectory(Prefix).FullName, FileMode.CreateNew);
                if (File.Exists(mark.Name) || tries == 1) return mark;
                mark.Dispose();
            }
            // Another program takes it, or has taken it, for one that was left.
            catch (IOException) when (tries > 1) { }
        }
    }

    private static FileStream Hold(string folder, FileMode mode) => new(System.IO.Path.Combine(folder, Mark), mode, FileAccess.ReadWrite, FileShare.None);

    private static void Clear(string left)
    {
        try
        {
            // Held while it goes. One that is just being made has no mark yet, or, on Linux, one that is not held for a moment.
            using var mark = Hold(left, FileMode.Open);
            // Windows removes nothing that is open.
            if (OperatingSystem.IsWindows()) mark.Dispose();
            SampleDrive.Remove(left);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { }
    }
}
