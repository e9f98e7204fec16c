/*
 * Writes the given texts below a fresh temporary directory, making subdirectories as needed, and
 * returns a FolderSource on it; Dispose deletes the directory with all its contents, so the source
 * is of no use afterwards.
 */
using Engine.Content;

namespace Engine.Tests.Content;

/// <summary>A folder of content files for one test.</summary>
public sealed class ContentFolder : IDisposable
{
    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("content");

    public FolderSource Source(params (string Path, string Text)[] files)
    {
        foreach (var (path, text) in files)
        {
            var file = Path.Combine(folder.FullName, path);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
        }
        return new FolderSource(folder.FullName);
    }

    public void Dispose() => folder.Delete(true);
}
