using System.Text;
using System.Text.RegularExpressions;
using System.Xml;

namespace Engine.Content;

/// <summary>Says of a file that cannot be read as XML what its author has to change, and in which line.</summary>
internal static partial class XmlMistake
{
    public static (int Line, string Problem) Explain(byte[] file, XmlException e)
    {
        var line = Math.Max(1, e.LineNumber);
        if (file.All(each => each is (byte)' ' or (byte)'\r' or (byte)'\n' or (byte)'\t')) return (1, "the file is empty");
        if (Utf8(file) is not { } text) return (line, "the file is not saved as UTF-8; choose that encoding when saving");
        if (Declared().Match(text) is { Success: true } declared && !declared.Groups[1].Value.Equals("utf-8", StringComparison.OrdinalIgnoreCase)) return (1, $"the file says encoding=\"{declared.Groups[1].Value}\", but is saved as UTF-8; write encoding=\"utf-8\"");
        var lines = text.Split('\n');
        for (var i = 0; i < Math.Min(line, lines.Length); i++)
            if (WideMark().Match(lines[i]) is { Success: true } wide) return (i + 1, $"{wide.Value} is a Chinese character; write < > with the Chinese input switched off");
        var wrong = lines[Math.Min(line, lines.Length) - 1];
        if (e.Message.Contains("0x3000")) return (line, "between the words stands a Chinese blank; write a plain one");
        if (WordQuotes().IsMatch(wrong)) return (line, "the quotes “ ” of a word processor are none here; write \" before and after each value");
        if (OpenTag(file) is var (name, begun) && e.Message.Contains(name)) return (begun, $"{name} is opened here and not closed");
        if (LoneAnd().IsMatch(wrong)) return (line, "& is written &amp;");
        if (e.Message.Contains("0x3C")) return (line, "a value before this < is not closed with \"; a < in a value is written &lt;");
        // It looks on to the end of the line from each word.
        if (wrong.Length < 5000 && Bare().Match(wrong) is { Success: true } bare) return (line, $"{bare.Groups[1].Value} wants its value in quotes: {bare.Groups[1].Value}=\"{bare.Groups[2].Value}\"");
        if (e.Message.Contains("Expecting whitespace") || wrong.Count(letter => letter == '"') % 2 == 1) return (line, "a quote \" is missing or too many in this line");
        if (e.Message.Contains("multiple root")) return (line, "only one outermost element may stand in a file; this is a second one");
        if (e.Message.Contains("Unexpected XML declaration")) return (line, "nothing may stand before <?xml …?>, not even an empty line");
        return (line, Place().Replace(e.Message, ""));
    }

    private static string? Utf8(byte[] file)
    {
        try { return Array.IndexOf(file, (byte)0) < 0 ? new UTF8Encoding(false, throwOnInvalidBytes: true).GetString(file) : null; }
        catch (DecoderFallbackException) { return null; }
    }

    /// <summary>
    /// The element that was probably not closed where a file cannot be read on: the one whose place another end tag took,
    /// which stands further out, or else the innermost that was still open.
    /// </summary>
    private static (string Name, int Line)? OpenTag(byte[] file)
    {
        var open = new Stack<(string Name, int Line, int Column)>();
        (string, int)? taken = null;
        using var reader = XmlReader.Create(new MemoryStream(file), new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null });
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

    [GeneratedRegex("""^\uFEFF?<\?xml[^>]*encoding=["']([^"']+)["']""")]
    private static partial Regex Declared();

    [GeneratedRegex(@"＜(?=[A-Za-z/!])|(?<=[""/A-Za-z])＞")]
    private static partial Regex WideMark();

    [GeneratedRegex(@"=\s*[“”„]|[“”]\s*(/?>|[A-Za-z]+\s*=)")]
    private static partial Regex WordQuotes();

    [GeneratedRegex(@"&(?!#?\w+;)")]
    private static partial Regex LoneAnd();

    [GeneratedRegex(@"\s([A-Za-z]\w*)\s*=\s*([^\s""'<>/=]+)(?=[^""]*(""[^""]*""[^""]*)*$)")]
    private static partial Regex Bare();

    [GeneratedRegex(@"\s*Line \d+, position \d+\.$")]
    private static partial Regex Place();
}
