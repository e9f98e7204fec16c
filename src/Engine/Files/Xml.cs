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
    private static readonly XmlReaderSettings Reading = new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null, CloseInput = true };

    /// <summary>Reads a document; throws an <see cref="XmlException"/> that tells the line.</summary>
    public static XmlDocument Parse(string text) => Read(XmlReader.Create(new StringReader(text.TrimStart('\uFEFF')), Reading));

    /// <summary>Reads a file in the character set that it names.</summary>
    public static XmlDocument Load(string path) => Read(XmlReader.Create(new MemoryStream(Disk.ReadBytes(path)), Reading));

    /// <summary>Writes a document in UTF-8 without a byte-order mark, in the place of the old file.</summary>
    public static void Save(XmlDocument document, string path) => Disk.Write(path, ToBytes(document));

    /// <summary>The text of a document as <see cref="Save"/> writes it.</summary>
    public static string ToText(XmlDocument document) => Encoding.UTF8.GetString(ToBytes(document));

    /// <summary>The elements that a path leads to, such as "course/content/chapter", in the document's order.</summary>
    public static IEnumerable<XmlElement> All(this XmlNode node, string path) => node.SelectNodes(path)!.OfType<XmlElement>();

    /// <summary>The first element that a path leads to; none if there is none.</summary>
    public static XmlElement? First(this XmlNode node, string path) => node.SelectSingleNode(path) as XmlElement;

    /// <summary>The line of the file on which an element begins; 0 for one made by the program.</summary>
    public static int Line(this XmlNode node) => (node as LinedElement)?.Line ?? 0;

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
        using var stream = new MemoryStream();
        var form = new XmlWriterSettings { Encoding = new UTF8Encoding(false), Indent = true, NewLineChars = "\n", OmitXmlDeclaration = document.FirstChild is not XmlDeclaration };
        using (var writer = XmlWriter.Create(stream, form)) document.Save(writer);
        return stream.ToArray();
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
