using System.Xml.Linq;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>
/// Content packed into one file: templates and scenes with everything they name, and an ordered list of both. The same
/// file serves on every system.
/// </summary>
public sealed class Bundle : IDisposable
{
    internal const string ListFile = "bundle.xml";

    /// <summary>Which component classes bundles from a place may bring; none if all. Whoever knows the places says so.</summary>
    public static Func<string, IReadOnlySet<Type>?> Allowed { internal get; set; } = static _ => null;

    private readonly ContentSource source;

    private Bundle(ContentSource source, XElement list)
    {
        this.source = source;
        AssetNames = [.. list.Elements("Asset").Select(asset => (string?)asset.Attribute("path") ?? "")];
        ScenePaths = [.. list.Elements("Scene").Select(scene => (string?)scene.Attribute("path") ?? "")];
        borrows = [.. list.Elements("File").Select(PathOf)];
    }

    /// <summary>What its list borrows, whether or not that was there.</summary>
    private readonly string[] borrows;

    public string Name => source.Name;

    /// <summary>The first one is the object that the bundle is about.</summary>
    public IReadOnlyList<string> AssetNames { get; }

    /// <summary>The first one is the scene to open.</summary>
    public IReadOnlyList<string> ScenePaths { get; }

    public ContentSource Source => source;

    /// <summary>Opens a bundle from its bytes, on any thread; none, with one line in the log, if it is damaged.</summary>
    public static Bundle? Open(string name, byte[] bytes) => Open(name, () => new ZipSource(name, bytes) { Next = Store.Source });

    /// <summary>The same from a file, which stays open as long as the bundle and is read only where something is asked for.</summary>
    /// <param name="origin">Where it comes from, if the file is a copy.</param>
    public static Bundle? OpenFile(string path, string? origin = null) => Open(path, () => new ZipSource(path, Zip.Open(path)) { Next = Store.Source, Origin = origin ?? path });

    /// <summary>
    /// A bundle that is still a folder, as authors work on it. Its list may borrow files from elsewhere:
    /// &lt;File path="pump.glb" from="../models/pump.glb" /&gt;, but only from the folders beside it.
    /// </summary>
    /// <param name="mayBorrow">Only its own author may say so: whoever sends a folder to others could read their files with it.</param>
    public static Bundle? OpenFolder(string folder, bool mayBorrow = true) => mayBorrow && TakeLeft(folder) is { } left ? left
        : Open(folder, () => new FolderSource(folder, Borrowed(folder, mayBorrow)) { Next = Store.Source });

    /// <summary>Reads an author's folder on other threads, for whoever opens it next.</summary>
    public static Task ReadAhead(string folder) => Cores.Behind(() =>
    {
        if (OpenFolder(folder) is not { } bundle) return;
        // What it lacks is told as it is opened, and only who opens it next shows that to the author.
        if (!bundle.borrows.All(bundle.source.Has))
        {
            bundle.Dispose();
            return;
        }
        bundle.Leave();
        bundle.LoadAssets();
    });

    private static Bundle? left;

    /// <summary>In place of disposing it: what was loaded from the folder serves whoever opens it next.</summary>
    internal void Leave() => Interlocked.Exchange(ref left, this)?.Dispose();

    private static Bundle? TakeLeft(string folder)
    {
        if (Interlocked.Exchange(ref left, null) is not { } found) return null;
        if (found.Name == folder) return found;
        found.Dispose();
        return null;
    }

    /// <summary>Loads, on several threads, whatever its first object or scene names. Returns when all of it has come.</summary>
    internal void LoadAssets(Action<float>? progress = null)
    {
        foreach (var path in AssetNames.Take(1).Concat(ScenePaths.Take(1)))
            if (path.EndsWith(".xml", StringComparison.OrdinalIgnoreCase))
            {
                if (SceneFile.Read(source, path) is not { } file) continue;
                file.LoadAssets(progress);
                file.ReadTemplates();
            }
            else if (Models.ModelAssets.FileOf(path) is { } model) Assets.Load(typeof(Models.Model), source, model);
    }

    /// <summary>A file that lies beside a bundle when it is packed, such as a film: of a bundle that is still a folder it lies in "side", or is borrowed for that. None if there is none.</summary>
    public static string? FindBeside(string folder, string name, bool mayBorrow)
    {
        if (Shares.IsClosed(folder) || !File.Exists(Path.Combine(folder, ListFile))) return null;
        var own = Path.Combine(folder, "side", name);
        return File.Exists(own) ? own : Borrowed(folder, mayBorrow).Find(file => file.Path == "side/" + name).From;
    }

    /// <summary>The thing of a name; none, with a line in the log, if it cannot be had. An object comes as a template to copy.</summary>
    public T? Load<T>(string name) where T : class
    {
        // What it lacks itself is looked for among the program's own, which may do more.
        if (typeof(T) == typeof(SceneObject) && source.Having(Models.ModelAssets.FileOf(name) ?? name) is { IsFromElsewhere: false })
        {
            Log.Error($"{name} cannot be loaded: it is the program's own");
            return null;
        }
        var found = Store.Load<T>(source, name);
        if (found is SceneObject resource) resource.EndsWorld = true;
        return found;
    }

    /// <summary>Replaces the present scene by one of the bundle's.</summary>
    public SceneLoad LoadScene(string path) => SceneLoad.Start(source, path);

    /// <summary>Closes the bundle; whatever was taken from it stays usable.</summary>
    public void Dispose() => source.Dispose();

    private static Bundle? Open(string name, Func<ContentSource> open)
    {
        ContentSource? source = null;
        try
        {
            source = open();
            return new(source, ReadList(source.Read(ListFile) ?? throw new InvalidDataException($"it has no {ListFile}")));
        }
        // What an author got wrong says where it is; where in the program it was noticed helps nobody.
        catch (InvalidDataException e)
        {
            source?.Dispose();
            Log.Error($"{name} is no usable bundle: {e.Message}");
            return null;
        }
        catch (Exception e)
        {
            source?.Dispose();
            Log.Error($"{name} is no usable bundle", e);
            return null;
        }
    }

    private static XElement ReadList(byte[] bytes)
    {
        var settings = new System.Xml.XmlReaderSettings { DtdProcessing = System.Xml.DtdProcessing.Prohibit, XmlResolver = null };
        try
        {
            Xml.CheckLevels(bytes);
            using var reader = System.Xml.XmlReader.Create(new MemoryStream(bytes), settings);
            return XElement.Load(reader, LoadOptions.SetLineInfo);
        }
        catch (System.Xml.XmlException e)
        {
            var (line, problem) = XmlMistake.Explain(bytes, e);
            throw new InvalidDataException($"{ListFile}({line}): {problem}", e);
        }
    }

    /// <summary>How a borrowed file is called in the bundle.</summary>
    private static string PathOf(XElement file) => ((string?)file.Attribute("path"))?.Replace('\\', '/') ?? Path.GetFileName(((string?)file.Attribute("from") ?? "").Replace('\\', '/'));

    private static List<(string Path, string From)> Borrowed(string folder, bool mayBorrow)
    {
        folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        var list = Path.Combine(folder, ListFile);
        if (!Directory.Exists(folder))
        {
            var around = Path.GetDirectoryName(folder)!;
            throw new InvalidDataException($"there is no such folder{Nearest.Hint(Path.GetFileName(folder), Directory.Exists(around) ? Directory.EnumerateDirectories(around).Select(other => Path.GetFileName(other)) : [])}");
        }
        if (!File.Exists(list)) throw new InvalidDataException($"it has no {ListFile}{Nearest.Hint(ListFile, Directory.EnumerateFiles(folder).Select(file => Path.GetFileName(file)))}");
        var borrowed = new List<(string Path, string From)>();
        foreach (var file in ReadList(Disk.ReadExactly(list)).Elements("File"))
        {
            // Written on Windows, it is read everywhere.
            var wanted = ((string?)file.Attribute("from") ?? "").Replace('\\', '/');
            var from = Path.GetFullPath(Path.Combine(folder, wanted));
            var way = Path.GetRelativePath(Path.GetDirectoryName(folder) ?? folder, from).Split(Path.DirectorySeparatorChar);
            if (wanted.Length == 0) Mistakes.Tell(ListFile, file, $"File wants the file to borrow, such as from=\"../models/pump.glb\"");
            else if (!mayBorrow || way.Length < 2 || way[0] == ".." || Path.IsPathRooted(way[0])) Mistakes.Tell(ListFile, file, $"{wanted} may not be borrowed{(mayBorrow ? ", since it lies in no folder beside this one" : ": this folder counts as somebody else's. If it is yours, rename it, open it again and say so")}");
            else if (File.Exists(from)) borrowed.Add((PathOf(file), from));
            else Mistakes.Tell(ListFile, file, $"there is no {wanted} to borrow{InPlaceOf(wanted)}");
        }
        return borrowed;

        string InPlaceOf(string wanted)
        {
            if (File.Exists(Path.Combine(folder, "..", wanted))) return $"; did you mean ../{wanted}?";
            var beside = Path.GetDirectoryName(Path.Combine(folder, wanted))!;
            var near = Directory.Exists(beside) ? Nearest.Of(Path.GetFileName(wanted), Directory.EnumerateFiles(beside).Select(file => Path.GetFileName(file))) : null;
            return near is null ? "" : $"; did you mean {wanted[..(wanted.LastIndexOf('/') + 1)]}{near}?";
        }
    }

    /// <summary>Logs what is wrong with the list that an author wrote.</summary>
    internal void CheckList()
    {
        if (source.Read(ListFile) is not { } bytes)
        {
            Mistakes.Tell(ListFile, 1, "it has gone since the folder was opened");
            return;
        }
        var list = ReadList(bytes);
        foreach (var entry in list.Elements())
        {
            var (name, line) = (entry.Name.LocalName, SceneFile.Line(entry));
            string[] known = name switch { "Asset" or "Scene" => ["path"], "File" => ["path", "from"], _ => [] };
            if (known.Length == 0) Mistakes.Tell(ListFile, line, $"a bundle lists Asset, Scene and File, not {name}");
            foreach (var attribute in entry.Attributes())
                if (known.Length > 0 && !known.Contains(attribute.Name.LocalName)) Mistakes.Tell(ListFile, line, $"{name} has no {attribute.Name.LocalName}{Nearest.HintOrAll(attribute.Name.LocalName, known)}");
            if (name is "Asset" or "Scene" && (string?)entry.Attribute("path") is var path && (path is null || !source.Has(path))) Mistakes.Tell(ListFile, line, $"there is no {path}{Nearest.Hint(path ?? "", source.Files)}");
        }
        if (AssetNames.Count + ScenePaths.Count == 0) Mistakes.Tell(ListFile, list, $"the list does not say what opens; write <Asset path=\"Lesson.xml\" />");
    }
}

/// <summary>A bundle on its way from a file, read on another thread together with what its first object or scene names.</summary>
public sealed class BundleLoad : IWait
{
    private BundleLoad() { }

    public float Progress { get; private set; }
    public bool IsDone { get; private set; }

    /// <summary>None while loading, and if the file is no usable bundle.</summary>
    public Bundle? Bundle { get; private set; }

    /// <param name="path">A bundle, or the folder from which its author packs it.</param>
    /// <param name="origin">Where it comes from, if the file is a copy.</param>
    /// <param name="mayBorrow">Whether such a folder may use files from the folders beside it.</param>
    public static BundleLoad FromFile(string path, string? origin = null, bool mayBorrow = false) =>
        Start(path, () => Shares.IsClosed(path) ? null : Directory.Exists(path) ? Bundle.OpenFolder(path, mayBorrow) : Bundle.OpenFile(path, origin));

    public static BundleLoad FromBytes(string name, byte[] bytes) => Start(name, () => Bundle.Open(name, bytes));

    private static BundleLoad Start(string name, Func<Bundle?> open)
    {
        var load = new BundleLoad();
        Cores.Behind(() =>
        {
            Bundle? bundle = null;
            try
            {
                bundle = open();
                load.Progress = 0.1f;
                bundle?.LoadAssets(share => load.Progress = 0.1f + share * 0.9f);
            }
            catch (Exception e) { Log.Error($"{name} cannot be read", e); }
            MainThread.Post(() => (load.Bundle, load.Progress, load.IsDone) = (bundle, 1, true));
        });
        return load;
    }
}
