using System.Text;

namespace LocalServer;

/// <summary>What a server keeps for its next start, for the eyes of its owner only.</summary>
internal static class KeptFile
{
    private const UnixFileMode Own = UnixFileMode.UserRead | UnixFileMode.UserWrite, OwnFolder = Own | UnixFileMode.UserExecute;

    /// <summary>Writes it beside the old one and puts it in its place: whoever pulls the plug meanwhile still has that.</summary>
    public static void Write(string file, string text)
    {
        Folder(Path.GetDirectoryName(file)!);
        var unfinished = file + ".new";
        File.Delete(unfinished);
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = Own;
        using (var stream = new FileStream(unfinished, options))
        {
            stream.Write(Encoding.UTF8.GetBytes(text));
            // Otherwise a power cut can leave the new name with nothing behind it.
            stream.Flush(flushToDisk: true);
        }
        File.Move(unfinished, file, overwrite: true);
    }

    public static void Folder(string path)
    {
        if (OperatingSystem.IsWindows()) Directory.CreateDirectory(path);
        else Directory.CreateDirectory(path, OwnFolder);
    }

    /// <summary>Puts a file aside that cannot be read, so that the next one does not take its place.</summary>
    public static void PutAside(string file)
    {
        try { File.Move(file, file + ".damaged", overwrite: true); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Console.Error.WriteLine($"{file}: {e.Message}"); }
    }
}
