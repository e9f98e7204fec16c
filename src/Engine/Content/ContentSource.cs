using System.Collections.Concurrent;
using System.IO.Compression;

namespace Engine.Content;

/// <summary>
/// A place that content is read from by relative paths with "/": a folder or a bundle. It keeps what was loaded from
/// it, so each thing is loaded once. Can be used from any thread.
/// </summary>
public abstract class ContentSource : IDisposable
{
    internal readonly ConcurrentDictionary<(Type Type, string Name), Lazy<object?>> Loaded = new();

    /// <summary>How the source is called in messages.</summary>
    public abstract string Name { get; }

    /// <summary>The bytes of a file, whatever the case of its letters; none if it is missing.</summary>
    public abstract byte[]? Read(string path);

    public abstract bool Has(string path);

    /// <summary>The paths of all files.</summary>
    public abstract IEnumerable<string> Files { get; }

    /// <summary>Where things are looked for that this source lacks.</summary>
    public ContentSource? Next { get; init; }

    /// <summary>This source or the next one that has the file.</summary>
    internal ContentSource? Having(string path)
    {
        for (var at = this; at is not null; at = at.Next)
            if (at.Has(path)) return at;
        return null;
    }

    /// <summary>The template files by their bare names: they may lie in any folder below "templates".</summary>
    internal Dictionary<string, string> Templates => templates ??= Files
        .Where(file => file.StartsWith("templates/", StringComparison.OrdinalIgnoreCase) && file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase))
        .GroupBy(file => Path.GetFileNameWithoutExtension(file)).ToDictionary(group => group.Key, group => group.First());

    private Dictionary<string, string>? templates;

    /// <summary>Forgets what was loaded; who holds it keeps it.</summary>
    public virtual void Dispose()
    {
        Loaded.Clear();
        GC.SuppressFinalize(this);
    }

    /// <summary>A path in one form; none for one that leads outside.</summary>
    internal static string? Normalize(string path)
    {
        var parts = new List<string>();
        foreach (var part in path.Replace('\\', '/').Split('/', StringSplitOptions.RemoveEmptyEntries))
        {
            if (part == ".") continue;
            if (part != "..") parts.Add(part);
            else if (parts.Count == 0) return null;
            else parts.RemoveAt(parts.Count - 1);
        }
        return string.Join('/', parts);
    }
}

/// <summary>Content in a folder, as an author works on it.</summary>
public sealed class FolderSource : ContentSource
{
    private readonly string folder;
    private readonly Lazy<Dictionary<string, string>> files;

    /// <param name="folder">Where the files lie.</param>
    /// <param name="borrowed">Files from elsewhere, by the paths under which they are found here.</param>
    public FolderSource(string folder, IEnumerable<(string Path, string File)>? borrowed = null)
    {
        this.folder = folder;
        files = new(() =>
        {
            var found = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
            foreach (var file in Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories) : [])
                found.TryAdd(Path.GetRelativePath(folder, file).Replace('\\', '/'), file);
            foreach (var (path, file) in borrowed ?? []) found.TryAdd(path, file);
            return found;
        });
    }

    public override string Name => folder;

    public override IEnumerable<string> Files => files.Value.Keys;

    internal IEnumerable<KeyValuePair<string, string>> FilesOnDisk => files.Value;

    public override bool Has(string path) => Normalize(path) is { } name && files.Value.ContainsKey(name);

    public override byte[]? Read(string path) =>
        Normalize(path) is { } name && files.Value.TryGetValue(name, out var file) ? File.ReadAllBytes(file) : null;
}

/// <summary>Content in a zip, held in memory. A damaged one throws when it is opened, never later.</summary>
public sealed class ZipSource : ContentSource
{
    // A small file can unpack to any size.
    private const long MostBytes = 1L << 30;

    private readonly Dictionary<string, ZipArchiveEntry> entries = new(StringComparer.OrdinalIgnoreCase);
    private readonly ZipArchive archive;

    public ZipSource(string name, byte[] bytes)
    {
        Name = name;
        archive = new ZipArchive(new MemoryStream(bytes), ZipArchiveMode.Read);
        foreach (var entry in archive.Entries)
        {
            if (entry.FullName.EndsWith('/')) continue;
            if (Normalize(entry.FullName) is not { } path || Path.IsPathRooted(entry.FullName) || entry.FullName.Contains(':'))
                throw new InvalidDataException($"{name}: the entry \"{entry.FullName}\" points outside");
            entries.TryAdd(path, entry);
        }
    }

    public override string Name { get; }

    public override IEnumerable<string> Files => entries.Keys;

    public override bool Has(string path) => Normalize(path) is { } name && entries.ContainsKey(name);

    public override byte[]? Read(string path)
    {
        if (Normalize(path) is not { } name || !entries.TryGetValue(name, out var entry)) return null;
        lock (archive)
        {
            // No honest entry packs tighter than this; a dishonest one would have us reserve memory for nothing.
            if (entry.Length > MostBytes || entry.Length / 1100 > entry.CompressedLength + 1) throw new InvalidDataException($"{Name}: \"{path}\" is too large");
            using var stream = entry.Open();
            var bytes = new byte[entry.Length];
            stream.ReadExactly(bytes);
            return bytes;
        }
    }

    public override void Dispose()
    {
        archive.Dispose();
        base.Dispose();
    }
}
