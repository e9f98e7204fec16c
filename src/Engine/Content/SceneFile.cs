using System.Xml;
using System.Xml.Linq;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>A scene or template as an author wrote it: parsed, with everything it names loaded, but not yet built.</summary>
public sealed class SceneFile
{
    private SceneFile(ContentSource source, string path, XElement root)
    {
        Source = source;
        Path = path;
        Root = root;
    }

    public ContentSource Source { get; }
    public string Path { get; }
    internal XElement Root { get; }

    /// <summary>Reads a file from any thread; none, with one line in the log, when it cannot be read.</summary>
    public static SceneFile? Read(ContentSource source, string path)
    {
        try
        {
            if (source.Having(path) is not { } holder || holder.Read(path) is not { } bytes)
            {
                Log.Error($"{source.Name}: there is no {path}");
                return null;
            }
            return holder.Loaded.GetOrAdd((typeof(SceneFile), path), _ => new(() => Parse(holder, path, bytes))).Value as SceneFile;
        }
        catch (XmlException e)
        {
            var (line, problem) = XmlMistake.Explain(source.Having(path)!.Read(path)!, e);
            Mistakes.Tell(path, line, problem);
        }
        catch (Exception e)
        {
            Log.Error($"{path} cannot be read", e);
        }
        return null;
    }

    private static SceneFile Parse(ContentSource source, string path, byte[] bytes)
    {
        var settings = new XmlReaderSettings { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null, IgnoreComments = true };
        Files.Xml.CheckLevels(bytes);
        using var reader = XmlReader.Create(new MemoryStream(bytes), settings);
        var root = XDocument.Load(reader, LoadOptions.SetLineInfo).Root!;
        WrittenAddresses.Note(source, root);
        return new(source, path, root);
    }

    /// <summary>Loads, on several threads, whatever the file names, so that building it later holds up no frame. Returns when all of it has come.</summary>
    /// <param name="progress">Told the share of the things that have come. On any thread.</param>
    public void LoadAssets(Action<float>? progress = null)
    {
        // Models take longest, and are known by their names alone; parts of them wait for them.
        var models = new HashSet<string>();
        foreach (var attribute in Root.DescendantsAndSelf().Attributes())
            if (Models.ModelAssets.FileOf(attribute.Value) is { } model) models.Add(model);
        var (come, all) = (0, int.MaxValue);
        var coming = Cores.Behind(() => Bring([.. models.Select(static name => (typeof(Models.Model), name))]));
        var wanted = new HashSet<(Type Kind, string Name)>();
        Gather(Root, ComponentTypes.Find(Root.Name.LocalName));
        all = models.Count + wanted.Count;
        coming.Wait();
        Bring([.. wanted]);

        void Bring((Type Kind, string Name)[] things) => Cores.Share(things.Length, i =>
        {
            try { Assets.Load(things[i].Kind, Source, things[i].Name); }
            catch (Exception) { /* said with its line when the object is built */ }
            progress?.Invoke((float)Interlocked.Increment(ref come) / all);
        });

        // Whatever an element's attributes set belongs to its class: a component, or a record inside one.
        void Gather(XElement element, Type? type)
        {
            var members = type is null || AuthoredText.IsPlain(type) ? null : AuthoredMembers.Of(type);
            foreach (var attribute in element.Attributes())
                if (members?.Find(attribute.Name.LocalName)?.Type is { } asset && asset != typeof(SceneObject) && Assets.IsAsset(asset)) wanted.Add((asset, attribute.Value));
            foreach (var child in element.Elements())
            {
                var field = members?.Find(child.Name.LocalName)?.Type;
                if (field is null) Gather(child, ComponentTypes.Find(child.Name.LocalName));
                else if (SceneBuilder.ItemType(field) is not { } item) Gather(child, field);
                else foreach (var entry in child.Elements()) Gather(entry, item);
            }
        }
    }

    /// <summary>Reads the templates that it is made of, with all that they name. On any thread.</summary>
    /// <returns>Each after those that it is made of itself.</returns>
    internal List<string> ReadTemplates()
    {
        var (seen, read) = (new HashSet<string>(), new List<string>());
        Follow(this, SceneObject.MostLevels);
        return read;

        void Follow(SceneFile file, int levels)
        {
            // Whoever builds it tells.
            if (levels == 0) return;
            foreach (var element in file.Root.DescendantsAndSelf())
            {
                if (Source.TemplateCalled(element.Name.LocalName) is not { } path || !seen.Add(path) || Read(Source, path) is not { } template) continue;
                Follow(template, levels - 1);
                template.LoadAssets();
                read.Add(path);
            }
        }
    }

    internal static int Line(XObject at) => ((IXmlLineInfo)at).LineNumber;
}
