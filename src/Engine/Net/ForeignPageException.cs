using System.Net.Http.Headers;
using System.Text;
using Engine.Files;

namespace Engine.Net;

/// <summary>
/// Something else has answered in the server's place: networks that want a sign-in do so with a page of their own, and as if
/// all were well.
/// </summary>
public sealed class ForeignPageException() : HttpRequestException("A page has come in place of the answer: the network may want a sign-in")
{
    /// <summary>Throws where an answer is a page although its address is that of a file or a question.</summary>
    /// <param name="beginning">The first bytes of the answer.</param>
    internal static void Check(Uri address, HttpContentHeaders answer, ReadOnlySpan<byte> beginning)
    {
        if (!MayBe(address, answer)) return;
        var text = Encoding.Latin1.GetString(beginning[..Math.Min(beginning.Length, 2000)]).TrimStart('\u00EF', '\u00BB', '\u00BF', ' ', '\t', '\r', '\n');
        // Some servers call everything a page whose ending they do not know, courses among them.
        if (text.StartsWith('<') && (!text.StartsWith("<?xml", StringComparison.Ordinal) || text.Contains("<html", StringComparison.OrdinalIgnoreCase))) throw new ForeignPageException();
    }

    /// <summary>Whether an answer calls itself a page where none was asked for.</summary>
    internal static bool MayBe(Uri address, HttpContentHeaders answer) => answer.ContentType?.MediaType == "text/html" && !IsPage(address.AbsolutePath);

    private static bool IsPage(string path) =>
        path.EndsWith('/') || Address.Ending(path).ToLowerInvariant() is ".htm" or ".html" or ".xhtml" or ".php" or ".jsp" or ".asp" or ".aspx";
}
