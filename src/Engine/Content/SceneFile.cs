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
            Log.Error($"{path}({line}): {problem}");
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
        return new(source, path, root);
    }

    /// <summary>Loads, on the calling thread, whatever the file names, so that building it later holds up no frame.</summary>
    /// <param name="progress">Told the share of the file that has been gone through.</param>
    public void LoadAssets(Action<float>? progress = null)
    {
        var elements = Root.DescendantsAndSelf().ToList();
        foreach (var (index, element) in elements.Index())
        {
            progress?.Invoke((float)index / elements.Count);
            var type = ComponentTypes.Find(element.Name.LocalName);
            foreach (var attribute in element.Attributes())
            {
                // A model named for whatever is in it is the slowest thing to load of all.
                if (attribute.Value.IndexOf(".glb", StringComparison.OrdinalIgnoreCase) is > 0 and var end) Preload(typeof(Models.Model), attribute.Value[..(end + 4)]);
                var asset = type is null ? null : AuthoredMembers.Of(type).Find(attribute.Name.LocalName)?.Type;
                if (asset is null || asset == typeof(SceneObject) || !Assets.IsAsset(asset)) continue;
                Preload(asset, attribute.Value);
            }
        }

        void Preload(Type kind, string name)
        {
            try { Assets.Load(kind, Source, name); }
            catch (Exception) { /* said with its line when the object is built */ }
        }
    }

    internal static int Line(XObject at) => ((IXmlLineInfo)at).LineNumber;
}
