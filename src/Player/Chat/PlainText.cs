using System.Text;
using System.Text.RegularExpressions;

namespace Player.Chat;

/// <summary>Makes a text for people of what models write, whose marks for headings, lists and stress are Markdown.</summary>
public static partial class PlainText
{
    public static string Of(string markdown)
    {
        var text = new StringBuilder();
        var isCode = false;
        foreach (var line in markdown.Split('\n'))
        {
            if (line.TrimStart().StartsWith("```", StringComparison.Ordinal)) isCode = !isCode;
            else if (isCode) text.Append(line).Append('\n');
            else if (!Ruler().IsMatch(line)) text.Append(Line(line)).Append('\n');
        }
        return text.ToString(0, Math.Max(0, text.Length - 1));
    }

    /// <summary>The same for a voice, which gets an answer piece by piece and would read the marks out: "asterisk asterisk". Between numbers they leave a blank, or two would be heard as one.</summary>
    public static string Spoken(string piece) => Marks().Replace(Link().Replace(piece, "$1").Replace("**", ""), " ");

    private static string Line(string line)
    {
        line = Opening().Replace(line, "");
        line = Bullet().Replace(line, "$1• ");
        if (line.StartsWith('|')) line = string.Join("  ", line.Trim().Trim('|').Split('|', StringSplitOptions.TrimEntries));
        line = Link().Replace(line, "$1");
        // While it is written the second half may still be missing.
        return Stress().Replace(line.Replace("**", "").Replace("`", ""), "$1");
    }

    /// <summary>A line across, or that below the heads of a table.</summary>
    [GeneratedRegex(@"^\s*(([-*_]\s*){3,}|\|[\s:|]*-[\s:|-]*)$")]
    private static partial Regex Ruler();

    [GeneratedRegex(@"^\s*(#{1,6}\s+|>\s?)")]
    private static partial Regex Opening();

    [GeneratedRegex(@"^(\s*)[-*+]\s+")]
    private static partial Regex Bullet();

    [GeneratedRegex(@"!?\[([^\]]+)\]\([^)\s]+\)")]
    private static partial Regex Link();

    /// <summary>Not the star of 2*3, nor the sign of 1#泵. Those of a pair may come apart.</summary>
    [GeneratedRegex(@"(?<![0-9A-Za-z)])\*|\*(?![0-9A-Za-z(])|(?<![0-9A-Za-z])#+|[`|]|-{3,}")]
    private static partial Regex Marks();

    /// <summary>Not the stars of a product, such as 2*3*4.</summary>
    [GeneratedRegex(@"(?<![0-9A-Za-z*)])\*(?=\S)([^*]+)(?<=\S)\*(?![0-9A-Za-z*(])")]
    private static partial Regex Stress();
}
