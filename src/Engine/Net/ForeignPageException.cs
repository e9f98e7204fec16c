using System.Net.Http.Headers;
using System.Text;
using Engine.Files;

namespace Engine.Net;

/// <summary>
/// Something else has answered in the server's place, and as if all were well: networks that want a sign-in do so with a page of
/// their own, gateways with the reason why the server behind them is away.
/// </summary>
public sealed class ForeignPageException(bool isPage) : HttpRequestException(isPage ? "A page has come in place of the answer: the network may want a sign-in" : "A gateway has answered in the server's place")
{
    private const int LongestReason = 2000;

    /// <summary>The learner can read it in a browser, and sign in there.</summary>
    public bool IsPage { get; } = isPage;

    /// <summary>Throws where an answer is a page although its address is that of a file or a question.</summary>
    /// <param name="beginning">The first bytes of the answer.</param>
    /// <param name="isFile">A file was asked for; the answer to a question may look like the reason of a gateway.</param>
    internal static void Check(Uri address, HttpContentHeaders answer, ReadOnlySpan<byte> beginning, bool isFile)
    {
        if (!MayBe(address, answer)) return;
        var text = Encoding.Latin1.GetString(beginning[..Math.Min(beginning.Length, LongestReason)]).TrimStart('\u00EF', '\u00BB', '\u00BF', ' ', '\t', '\r', '\n');
        if (IsData(answer))
        {
            if (isFile && beginning.Length < LongestReason && text.StartsWith('{') && text.Contains("\"code\"") && (text.Contains("\"msg\"") || text.Contains("\"message\"") || text.Contains("\"errMsg\""))) throw new ForeignPageException(isPage: false);
            return;
        }
        // Some servers call everything a page whose ending they do not know, courses among them.
        if (text.StartsWith('<') && (!text.StartsWith("<?xml", StringComparison.Ordinal) || text.Contains("<html", StringComparison.OrdinalIgnoreCase))) throw new ForeignPageException(isPage: true);
    }

    /// <summary>Whether an answer calls itself a page, or data, where none was asked for.</summary>
    internal static bool MayBe(Uri address, HttpContentHeaders answer) =>
        IsData(answer) ? !address.AbsolutePath.EndsWith(".json", StringComparison.OrdinalIgnoreCase) : answer.ContentType?.MediaType == "text/html" && !LeadsToPage(address.AbsolutePath);

    private static bool IsData(HttpContentHeaders answer) => answer.ContentType?.MediaType == "application/json";

    private static bool LeadsToPage(string path) =>
        path.EndsWith('/') || Address.Ending(path).ToLowerInvariant() is ".htm" or ".html" or ".xhtml" or ".php" or ".jsp" or ".asp" or ".aspx";
}
