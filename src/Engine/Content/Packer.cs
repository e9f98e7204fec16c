using System.IO.Compression;
using Engine.Base;

namespace Engine.Content;

/// <summary>Turns an author's folder into a bundle, after building everything in it once to find what is wrong.</summary>
public static class Packer
{
    /// <summary>
    /// Packs a folder such as "titration[iani]", which holds a bundle.xml, into "titration[iani]/Windows/titration.iani"
    /// below the target, and its side files, which serve all systems, above that. Returns how many mistakes were logged,
    /// each with file and line; what is wrong is left out of the picture, not out of the bundle.
    /// </summary>
    public static int Pack(string folder, string target, params ReadOnlySpan<string> systems)
    {
        var mistakes = Open(folder, out var bundle);
        using var opened = bundle;
        if (bundle?.Source is not FolderSource files) return mistakes;
        var (name, bare, kind) = NameOf(folder);
        foreach (var system in systems.IsEmpty ? ["Windows"] : systems)
        {
            var place = Path.Combine(target, name, system);
            Directory.CreateDirectory(place);
            Write(files, Path.Combine(place, $"{bare}.{kind}"));
        }
        foreach (var (path, source) in files.FilesOnDisk)
            if (path.StartsWith("side/", StringComparison.Ordinal)) File.Copy(source, Path.Combine(target, name, Path.GetFileName(path)), overwrite: true);
        return mistakes;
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
            foreach (var path in bundle.Source.Files.Where(file => file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) && !file.StartsWith("side/") && file != Bundle.ListFile).Order())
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
                    if (ComponentTypes.Opening(NameOf(folder).Kind) is [var opening, ..] openings && !built.ComponentList.Exists(component => openings.Contains(component.GetType())))
                        Log.Error($"{path}({SceneFile.Line(file.Root)}): the outermost object has no {opening.Name}, so the lesson does not open; write <{opening.Name} /> in it");
                    foreach (var beside in bundle.Source.Files.Where(side => side.StartsWith("side/") && side.EndsWith("xml", StringComparison.OrdinalIgnoreCase)).Order())
                        if (SceneFile.Read(bundle.Source, beside) is { } side) BuiltCheck.RunBeside(side, built);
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
        return tag < 0 ? (name, name, "assetbundle") : (name, name[..tag], name[(tag + 1)..].TrimEnd(']'));
    }

    private static void Write(FolderSource files, string file)
    {
        var unfinished = file + ".part";
        using (var zip = new ZipArchive(File.Create(unfinished), ZipArchiveMode.Create))
            foreach (var (path, source) in files.FilesOnDisk.OrderBy(pair => pair.Key, StringComparer.Ordinal))
            {
                if (path.StartsWith("side/", StringComparison.Ordinal)) continue;
                // The same content gives the same bytes, so that caches and comparisons work.
                var entry = zip.CreateEntry(path, CompressionLevel.Optimal);
                entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
                using var to = entry.Open();
                using var from = File.OpenRead(source);
                from.CopyTo(to);
            }
        File.Move(unfinished, file, overwrite: true);
    }
}
