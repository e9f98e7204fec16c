using System.IO.Compression;
using Engine.Base;
using Engine.Files;

namespace Engine.Content;

/// <summary>Turns an author's folder into a bundle, after building everything in it once to find what is wrong.</summary>
public static class Packer
{
    private const string Side = "side/", Untold = "assetbundle";

    /// <summary>
    /// Packs a folder such as "titration[iani]", which holds a bundle.xml, into "titration[iani]/Windows/titration.iani"
    /// below the target, and what lies in its folder "side", which serves all systems, above that. Returns how many mistakes
    /// were logged, each with folder, file and line; what is wrong is left out of the picture, not out of the bundle.
    /// </summary>
    /// <param name="author">The folder of whoever packs it, if it is not this one: no other author's lesson of the same name is replaced.</param>
    public static int Pack(string folder, string target, string? author = null)
    {
        var (name, bare, kind) = NameOf(folder);
        Mistakes.Folder = name + "/";
        int mistakes;
        Bundle? bundle;
        try { mistakes = Open(folder, out bundle); }
        finally { Mistakes.Folder = null; }
        using var opened = bundle;
        if (bundle?.Source is not FolderSource files) return mistakes;
        var (made, place) = (PackedFrom.Read(target, name), Path.Combine(target, name));
        author = PackedFrom.NameOf(author ?? folder);
        var isOwn = made.Author.Length == 0 || made.Author == author;
        foreach (var path in made.Emptied(Packed(files)))
        {
            Log.Error($"{name}/{path} is empty now");
            mistakes++;
        }
        // What is misspelled, half saved or on a share that is away is no reason to take from learners what works.
        if (isOwn && mistakes > 0 && Path.Combine(place, "Windows", $"{bare}.{kind}") is var there && File.Exists(there) && !made.IsNoBetter(Packed(files), mistakes))
        {
            Log.Error($"{name} stays there as it was, until the mistakes above are mended. If it is to be replaced all the same, delete {there}");
            return mistakes + 1;
        }
        Directory.CreateDirectory(Path.Combine(place, "Windows"));
        var packed = Path.Combine(place, "Windows", $"{bare}.{kind}");
        DateTime? ofNobody = made.Author.Length == 0 && File.Exists(packed) ? File.GetLastWriteTimeUtc(packed) : null;
        if (!Write(files, packed, isOwn))
        {
            Log.Error($"{name} is there already, from another folder, and differs: call yours otherwise. If yours is to take its place, delete {PackedFrom.FileOf(target, name)}");
            return mistakes + 1;
        }
        // The samples on a server belong to nobody, and classes may be examined with them.
        if (ofNobody is not null && File.GetLastWriteTimeUtc(packed) != ofNobody) Log.Warn($"{name} was there already and is yours now, in every course there that shows it. If the others are to keep theirs, call yours otherwise, and put the earlier one back");
        // What lies beside it may fail, and somebody else's lesson would take the place of this one.
        if (made.Author.Length == 0) PackedFrom.Write(target, name, author, [], mistakes: 0);
        // Whoever packs into the folder around the lesson has his own files there: nothing but an earlier copy may be replaced.
        var isSource = File.Exists(Path.Combine(place, Bundle.ListFile));
        foreach (var (path, source, copy) in Beside(files, place))
        {
            if (!File.Exists(copy) || isOwn && !(isSource && made.Files.Count == 0) && made.MayReplace(copy, path, source)) Copy(source, copy);
            else if (PackedFrom.AreSame(source, copy)) continue;
            else if (isSource)
            {
                Log.Error($"{copy} stays as it was, though {path} should lie there: it is a file of this lesson. Pack into another folder");
                mistakes++;
            }
            else Log.Warn($"{copy} was changed there, and stays. If the one of the lesson's own folder is to count, delete it and pack again");
        }
        if (SideFiles(files).Length == 0)
            foreach (var left in Directory.GetFiles(place, bare + ".*xml"))
                Log.Warn($"{name} has no side file, but {left} is still there and changes its texts and points. If nobody wrote it there, delete it");
        if (isOwn) PackedFrom.Write(target, name, author, Packed(files), mistakes);
        return mistakes;
    }

    /// <summary>Whether a folder lies packed in a target as it is now.</summary>
    public static bool IsPacked(string folder, string target)
    {
        var (name, bare, kind) = NameOf(folder);
        if (!File.Exists(Path.Combine(target, name, "Windows", $"{bare}.{kind}"))) return false;
        using var bundle = Bundle.OpenFolder(folder);
        // Whoever wants his own side file in the place of one that was changed there deletes that one.
        return bundle?.Source is FolderSource files && PackedFrom.Read(target, name).Has(Packed(files)) && Beside(files, Path.Combine(target, name)).All(static side => File.Exists(side.Copy));
    }

    /// <summary>Whether another author has a lesson of this name in a target, and it is not the same: this one would be refused.</summary>
    /// <param name="author">As with <see cref="Pack"/>.</param>
    public static bool IsTaken(string folder, string target, string? author = null)
    {
        var (name, bare, kind) = NameOf(folder);
        var (file, owner) = (Path.Combine(target, name, "Windows", $"{bare}.{kind}"), PackedFrom.Read(target, name).Author);
        if (owner.Length == 0 || owner == PackedFrom.NameOf(author ?? folder) || !File.Exists(file)) return false;
        using var bundle = Bundle.OpenFolder(folder);
        if (bundle?.Source is not FolderSource files) return false;
        var own = Path.GetTempFileName();
        try
        {
            Zip(files, own);
            return !PackedFrom.AreSame(own, file);
        }
        finally { File.Delete(own); }
    }

    /// <summary>The files of a folder, without what other programs keep beside one that is open in them.</summary>
    private static IEnumerable<KeyValuePair<string, string>> Packed(FolderSource files)
    {
        // Whoever packs into the folder around it has the bundle in here, and it would hold the one before, and the films that lie beside that.
        var (name, bare, kind) = NameOf(files.Name);
        var here = PackedFrom.Read(Path.GetFullPath(Path.Combine(files.Name, "..")), name);
        var all = files.FilesOnDisk.ToList();
        // What its author has taken out of "side" himself belongs to the lesson.
        var beside = all.Select(static file => file.Key).Where(static path => path.StartsWith(Side, StringComparison.Ordinal)).ToHashSet();
        return all.Where(file => !Path.GetFileName(file.Key).StartsWith("~$", StringComparison.Ordinal) && file.Key != $"Windows/{bare}.{kind}" && !(beside.Contains(Side + file.Key) && here.HasCopied(Side + file.Key, file.Value)))
            .OrderBy(static file => file.Key, StringComparer.Ordinal);
    }

    /// <summary>What lies beside a packed lesson: how its own folder calls it, and where both are.</summary>
    private static IEnumerable<(string Path, string Source, string Copy)> Beside(FolderSource files, string place)
    {
        // The player finds the side file by the name of the bundle, whatever it was called in the folder that was copied.
        var texts = SideFiles(files);
        foreach (var (path, source) in Packed(files))
            if (path.StartsWith(Side, StringComparison.Ordinal) && (!texts.Contains(path) || path == texts[0]))
                yield return (path, source, Path.Combine(place, texts.Contains(path) ? NameOf(files.Name).Bare + Path.GetExtension(path) : Path.GetFileName(path)));
    }

    /// <summary>What came from a disc or a share is often write-protected, and its copy could not be replaced the next time.</summary>
    private static void Copy(string source, string copy) => Finish(copy, unfinished =>
    {
        File.Copy(source, unfinished, overwrite: true);
        File.SetAttributes(unfinished, FileAttributes.Normal);
        if (File.Exists(copy)) File.SetAttributes(copy, FileAttributes.Normal);
        File.Move(unfinished, copy, overwrite: true);
    });

    /// <summary>Makes a file under another name first: of one that finds no room on the disk nothing is left.</summary>
    internal static void Finish(string file, Action<string> make)
    {
        var unfinished = file + ".part";
        try { make(unfinished); }
        finally { File.Delete(unfinished); }
    }

    /// <summary>Builds all scenes and templates of a folder outside the world; returns how many mistakes were logged.</summary>
    /// <param name="opensNext">What was loaded for it is left to whoever opens the folder next.</param>
    public static int Check(string folder, bool opensNext = false)
    {
        var mistakes = Open(folder, out var bundle);
        if (opensNext) bundle?.Leave();
        else bundle?.Dispose();
        return mistakes;
    }

    /// <summary>The files that change texts and points of the lesson; it can have one.</summary>
    private static string[] SideFiles(ContentSource source) =>
        [.. source.Files.Where(file => file.StartsWith(Side, StringComparison.Ordinal) && file.EndsWith("xml", StringComparison.OrdinalIgnoreCase)).Order(StringComparer.Ordinal)];

    private static int Open(string folder, out Bundle? bundle)
    {
        var mistakes = 0;
        void Count(LogEntry entry) => mistakes += entry.Level == LogLevel.Error ? 1 : 0;
        Log.Written += Count;
        try
        {
            bundle = Bundle.OpenFolder(folder);
            if (bundle is null) return mistakes;
            bundle.CheckList();
            var (name, _, kind) = NameOf(folder);
            if (kind == Untold) Mistakes.Tell(Bundle.ListFile, 1, $"the folder {name} does not say what it holds, so nothing can open it; call it {name}[iani] if it is a lesson");
            foreach (var path in bundle.Source.Files.Where(file => file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) && !file.StartsWith(Side) && file != Bundle.ListFile).Order())
            {
                if (SceneFile.Read(bundle.Source, path) is not { } file) continue;
                file.LoadAssets();
                var builder = new SceneBuilder(file) { IsCheck = true };
                if (file.Root.Name.LocalName == "Scene") BuiltCheck.Run(file, builder.BuildScene(), builder.Made);
                else if (file.Root.Name.LocalName is "Template" or "Object")
                {
                    var built = builder.BuildTemplate().Master;
                    BuiltCheck.Run(file, built, builder.Made);
                    if (path != bundle.AssetNames.FirstOrDefault()) continue;
                    if (ComponentTypes.Opening(kind) is [var opening, ..] openings && !built.ComponentList.Exists(component => openings.Contains(component.GetType())))
                        Mistakes.Tell(path, file.Root, $"the outermost object has no {ComponentTypes.NameOf(opening)}, so the lesson does not open; write <{ComponentTypes.NameOf(opening)} /> in it");
                    var texts = SideFiles(bundle.Source);
                    if (texts.Length > 1) Mistakes.Tell(texts[1], 1, $"a lesson has one side file, and {texts[0]} is there already; this one does not count");
                    if (texts.Length > 0 && SceneFile.Read(bundle.Source, texts[0]) is { } side) BuiltCheck.RunBeside(side, built);
                }
            }
        }
        finally { Log.Written -= Count; }
        return mistakes;
    }

    /// <summary>"titration[iani]" is called titration and is of the kind iani.</summary>
    private static (string Name, string Bare, string Kind) NameOf(string folder)
    {
        var name = Path.GetFileName(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)));
        var tag = name.IndexOf('[');
        return tag < 0 ? (name, name, Untold) : (name, name[..tag], name[(tag + 1)..].TrimEnd(']'));
    }

    /// <returns>Whether it is there now.</returns>
    private static bool Write(FolderSource files, string file, bool mayReplace)
    {
        var (isThere, isSame) = (File.Exists(file), false);
        Finish(file, unfinished =>
        {
            Zip(files, unfinished);
            // What has not changed keeps its date: nobody downloads it again.
            isSame = isThere && PackedFrom.AreSame(unfinished, file);
            if (!isSame && (!isThere || mayReplace)) File.Move(unfinished, file, overwrite: true);
        });
        return isSame || !isThere || mayReplace;
    }

    private static void Zip(FolderSource files, string to) => UniformZip.Write(to, zip =>
    {
        foreach (var (path, source) in Packed(files))
        {
            if (path.StartsWith(Side, StringComparison.Ordinal)) continue;
            // The same content gives the same bytes, so that caches and comparisons work.
            var entry = zip.CreateEntry(path, CompressionLevel.Optimal);
            entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
            using var packed = entry.Open();
            using var from = File.OpenRead(source);
            from.CopyTo(packed);
        }
    });
}
