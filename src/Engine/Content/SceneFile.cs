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
            Log.Error(OpenTag(source, path) is var (name, line) && e.Message.Contains(name) ? $"{path}({line}): {name} is opened here and not closed" : $"{path}({e.LineNumber}): {e.Message}");
        }
        catch (Exception e)
        {
            Log.Error($"{path} cannot be read", e);
        }
        return null;
    }

    /// <summary>
    /// The element that was probably not closed where a file cannot be read on: the one whose place another end tag took,
    /// which stands further out, or else the innermost that was still open.
    /// </summary>
    private static (string Name, int Line)? OpenTag(ContentSource source, string path)
    {
        var open = new Stack<(string Name, int Line, int Column)>();
        (string, int)? taken = null;
        using var reader = XmlReader.Create(new MemoryStream(source.Having(path)!.Read(path)!), new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null });
        var at = (IXmlLineInfo)reader;
        try
        {
            while (reader.Read())
                if (reader is { NodeType: XmlNodeType.Element, IsEmptyElement: false }) open.Push((reader.Name, at.LineNumber, at.LinePosition));
                else if (reader.NodeType == XmlNodeType.EndElement && open.Pop() is var begun && begun.Line != at.LineNumber && begun.Column > at.LinePosition - 1) taken ??= (begun.Name, begun.Line);
        }
        catch (XmlException) { }
        return taken ?? (open.TryPeek(out var last) ? (last.Name, last.Line) : null);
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
