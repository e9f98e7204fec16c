using System.Collections.Concurrent;
using System.Net;
using System.Xml.Linq;

namespace Engine.Content;

/// <summary>
/// The addresses that stand in bundles as their authors wrote them. Whoever asks for one of them tells its server nothing that
/// the author did not know; one that is put together while the bundle runs can carry anything.
/// </summary>
public static class WrittenAddresses
{
    private static readonly char[] Ends = [' ', '\t', '\r', '\n', '"', '\'', '<', '>', '|'];

    private static readonly ConcurrentDictionary<string, ConcurrentDictionary<string, bool>> Known = [];

    /// <param name="origin">Where the bundle comes from, as its objects have it.</param>
    public static bool Has(string origin, string address) => Known.TryGetValue(origin, out var written) && !written.ContainsKey(Doubted) && written.ContainsKey(address.Trim());

    /// <summary>A lesson can write a bundle while it runs, with any address in it: none of those counts.</summary>
    public static void Doubt(string origin) => Of(origin)[Doubted] = true;

    internal static void Note(ContentSource source, XElement root)
    {
        if (!source.IsFromElsewhere) return;
        foreach (var element in root.DescendantsAndSelf())
        {
            foreach (var attribute in element.Attributes()) Note(source, attribute.Value);
            foreach (var node in element.Nodes())
                if (node is XText text) Note(source, text.Value);
        }
    }

    internal static void Note(ContentSource source, string text)
    {
        if (!source.IsFromElsewhere || !text.Contains(Mark, StringComparison.Ordinal)) return;
        var written = Of(source.Origin);
        if (!text.Contains('<')) written[text.Trim()] = true;
        // A list of them, or an XML text, in which "&" is written as "&amp;".
        foreach (var piece in text.Split(Ends, StringSplitOptions.RemoveEmptyEntries))
            if (piece.Contains(Mark, StringComparison.Ordinal)) written[piece] = written[WebUtility.HtmlDecode(piece)] = true;
    }

    private const string Doubted = "", Mark = "://";

    private static ConcurrentDictionary<string, bool> Of(string origin) => Known.GetOrAdd(origin, static _ => new());
}
