using System.Text.RegularExpressions;

namespace LocalServer;

/// <summary>Cuts texts where a speaker pauses.</summary>
internal static partial class Sentences
{
    public static IEnumerable<string> Split(string text)
    {
        var from = 0;
        foreach (Match end in End().Matches(text))
        {
            yield return text[from..(end.Index + 1)];
            from = end.Index + 1;
        }
        yield return text[from..];
    }

    /// <summary>How much of a text that is still being written are whole sentences.</summary>
    public static int WholeLength(string text) => End().Matches(text) is { Count: > 0 } ends ? ends[^1].Index + 1 : 0;

    /// <summary>A dot behind a digit may stand in a number, or behind that of a line.</summary>
    [GeneratedRegex(@"[。？！；\n]|(?<=\p{L})[.?!](?=\s)")]
    private static partial Regex End();
}
