using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Engine.Files;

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

    /// <summary>Where whoever opened it found it: on this machine, or on a server from which a copy lies here.</summary>
    public string Origin { get => origin ?? Name; init => origin = value; }

    private readonly string? origin;

    /// <summary>The bytes of a file, whatever the case of its letters; none if it is missing.</summary>
    public abstract byte[]? Read(string path);

    public abstract bool Has(string path);

    /// <summary>The paths of all files.</summary>
    public abstract IEnumerable<string> Files { get; }

    /// <summary>Something in it could not be read, though the rest can.</summary>
    public bool IsDamaged { get; private protected set; }

    /// <summary>The sum of all that it holds now, which no other content has. All of it is read: not for the main thread.</summary>
    public abstract string Sum();

    /// <summary>Where things are looked for that this source lacks.</summary>
    public ContentSource? Next { get; init; }

    /// <summary>A bundle, from whoever made it. What the program brings itself looks nowhere else.</summary>
    internal bool IsFromElsewhere => Next is not null;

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

    /// <summary>The file of the template that an element of this name makes, from this source or the next one that has it.</summary>
    internal string? TemplateCalled(string name)
    {
        for (var at = this; at is not null; at = at.Next)
            if (at.Templates.TryGetValue(name, out var path)) return path;
        return null;
    }

    /// <summary>Forgets what was loaded; who holds it keeps it.</summary>
    public virtual void Dispose()
    {
        Loaded.Clear();
        GC.SuppressFinalize(this);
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

    public override bool Has(string path) => Find(path) is not null;

    public override byte[]? Read(string path) => Find(path) is { } file ? Disk.ReadExactly(file) : null;

    public override string Sum()
    {
        using var sum = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var (path, file) in files.Value.OrderBy(static file => file.Key, StringComparer.Ordinal))
        {
            // Films beside a lesson are no part of it.
            if (path.StartsWith("side/", StringComparison.OrdinalIgnoreCase)) continue;
            sum.AppendData(Encoding.UTF8.GetBytes(path + '\0'));
            using var stream = Disk.OpenExactly(file);
            sum.AppendData(SHA256.HashData(stream));
        }
        return Convert.ToHexStringLower(sum.GetHashAndReset());
    }

    /// <summary>The first thing that is read need not wait until all files are known.</summary>
    private string? Find(string path) => Address.Inside(path) is not { } name ? null
        : !files.IsValueCreated && Path.Combine(folder, name) is var here && File.Exists(here) ? here : files.Value.GetValueOrDefault(name);
}

/// <summary>Content in a zip.</summary>
public sealed class ZipSource : ContentSource
{
    private readonly Zip zip;

    /// <param name="name">What it is called in messages.</param>
    /// <param name="zip">Belongs to the source from now on.</param>
    public ZipSource(string name, Zip zip)
    {
        (Name, this.zip) = (name, zip);
        if (zip.Refused.Count == 0) return;
        zip.Dispose();
        throw new InvalidDataException($"{name}: the entry \"{zip.Refused[0]}\" points outside");
    }

    public ZipSource(string name, byte[] bytes) : this(name, new Zip(new MemoryStream(bytes))) { }

    public override string Name { get; }

    public override IEnumerable<string> Files => zip.Names;

    public override bool Has(string path) => Address.Inside(path) is { } name && zip.Has(name);

    public override byte[]? Read(string path)
    {
        try { return Address.Inside(path) is { } name ? zip.Read(name) : null; }
        catch (Exception e) when (e is InvalidDataException or EndOfStreamException)
        {
            IsDamaged = true;
            throw;
        }
    }

    public override string Sum() => zip.Sum();

    public override void Dispose()
    {
        zip.Dispose();
        base.Dispose();
    }
}
