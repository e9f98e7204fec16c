using System.Buffers;
using System.Text;
using System.Xml;

namespace Engine.Files;

/// <summary>
/// XML documents that are read, changed and written back, with everything in them that the program does not know.
/// Document types and what they could pull in from elsewhere are refused. A value from outside never becomes part of a
/// path: select the elements by path, then compare their attributes.
/// </summary>
public static class Xml
{
    private static readonly SearchValues<char> OfPlainPaths = SearchValues.Create("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-/*");
    private static readonly XmlReaderSettings Reading = new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null, CloseInput = true };

    // Deeper nesting than any author's would take gigabytes, or end the process with a stack overflow.
    private const int MostLevels = 200;

    /// <summary>Reads a document; throws an <see cref="XmlException"/> that tells the line.</summary>
    public static XmlDocument Parse(string text)
    {
        text = text.TrimStart('\uFEFF');
        CheckLevels(XmlReader.Create(new StringReader(text), Reading));
        return Read(XmlReader.Create(new StringReader(text), Reading));
    }

    /// <summary>Reads a file in the character set that it names.</summary>
    public static XmlDocument Load(string path)
    {
        var bytes = Disk.ReadBytes(path);
        CheckLevels(bytes);
        return Read(XmlReader.Create(new MemoryStream(bytes), Reading));
    }

    /// <summary>Throws an <see cref="XmlException"/> with the line where elements lie too deep in one another, before anybody builds anything of them.</summary>
    internal static void CheckLevels(byte[] bytes) => CheckLevels(XmlReader.Create(new MemoryStream(bytes), Reading));

    private static void CheckLevels(XmlReader reader)
    {
        using (reader)
            while (reader.Read())
                if (reader.Depth >= MostLevels) throw new XmlException($"more than {MostLevels} elements inside one another", null, ((IXmlLineInfo)reader).LineNumber, 0);
    }

    /// <summary>Writes a document in UTF-8 without a byte-order mark, in the place of the old file.</summary>
    public static void Save(XmlDocument document, string path, bool ownerOnly = false) => Disk.Write(path, ToBytes(document), ownerOnly);

    /// <summary>The text of a document as <see cref="Save"/> writes it.</summary>
    public static string ToText(XmlDocument document) => Encoding.UTF8.GetString(ToBytes(document));

    /// <summary>The elements that a path leads to, such as "course/content/chapter", in the document's order.</summary>
    public static IEnumerable<XmlElement> All(this XmlNode node, string path) =>
        path.AsSpan().ContainsAnyExcept(OfPlainPaths) || path.StartsWith('/') || path.Contains("//") ? node.SelectNodes(path)!.OfType<XmlElement>() : Below(node, path);

    /// <summary>The first element that a path leads to; none if there is none.</summary>
    public static XmlElement? First(this XmlNode node, string path) => node.All(path).FirstOrDefault();

    /// <summary>The line of the file on which an element begins; 0 for one made by the program.</summary>
    public static int Line(this XmlNode node) => (node as LinedElement)?.Line ?? 0;

    /// <summary>Walks a path of mere names. Large documents are read with thousands of these, and compiling each takes longer than the walk.</summary>
    private static IEnumerable<XmlElement> Below(XmlNode node, string path)
    {
        var stroke = path.IndexOf('/');
        var name = stroke < 0 ? path : path[..stroke];
        for (var (child, next) = (node.FirstChild, (XmlNode?)null); child is not null; child = next)
        {
            next = child.NextSibling;
            if (child is not XmlElement element || name != "*" && (element.LocalName != name || element.NamespaceURI.Length > 0)) continue;
            if (stroke < 0) yield return element;
            else
                foreach (var found in Below(element, path[(stroke + 1)..])) yield return found;
        }
    }

    private static LinedDocument Read(XmlReader reader)
    {
        using (reader)
        {
            var document = new LinedDocument { XmlResolver = null, Position = reader as IXmlLineInfo };
            document.Load(reader);
            document.Position = null;
            return document;
        }
    }

    private static byte[] ToBytes(XmlDocument document)
    {
        try { return Written(document); }
        catch (ArgumentException)
        {
            // Slides hand over signs that no XML may hold, such as their soft line break.
            foreach (var node in document.SelectNodes("//text() | //@* | //comment()")!.OfType<XmlNode>()) node.Value = Allowed(node.Value!);
            return Written(document);
        }
    }

    private static byte[] Written(XmlDocument document)
    {
        using var stream = new MemoryStream();
        var form = new XmlWriterSettings { Encoding = new UTF8Encoding(false), Indent = true, NewLineChars = "\n", OmitXmlDeclaration = document.FirstChild is not XmlDeclaration };
        using (var writer = XmlWriter.Create(stream, form)) document.Save(writer);
        return stream.ToArray();
    }

    private static string Allowed(string text)
    {
        var kept = new StringBuilder(text.Length);
        for (var i = 0; i < text.Length; i++)
            if (XmlConvert.IsXmlChar(text[i])) kept.Append(text[i]);
            else if (i + 1 < text.Length && XmlConvert.IsXmlSurrogatePair(text[i + 1], text[i])) kept.Append(text, i++, 2);
        return kept.ToString();
    }

    private sealed class LinedDocument : XmlDocument
    {
        public IXmlLineInfo? Position;

        public override XmlElement CreateElement(string? prefix, string localName, string? namespaceURI) =>
            new LinedElement(prefix ?? "", localName, namespaceURI, this, Position?.LineNumber ?? 0);
    }

    private sealed class LinedElement(string prefix, string name, string? space, XmlDocument document, int line) : XmlElement(prefix, name, space, document)
    {
        public readonly int Line = line;
    }
}
