using System.Text;
using System.Text.RegularExpressions;

namespace Engine.Base;

/// <summary>Keeps passwords and tokens out of the log, wherever a text holds them.</summary>
internal static partial class Secrets
{
    /// <summary>The text with addresses cut at their "?", and with the fields of forms by name only.</summary>
    public static string Hide(string text)
    {
        if (text.Contains("://")) text = Query().Replace(UserInAddress().Replace(text, ""), "");
        return text.Contains('=') && text.AsSpan().IndexOfAny('&', '?') >= 0 ? HideValues(text) : text;
    }

    private static string HideValues(string text)
    {
        var fields = Field().Matches(text);
        if (fields.Count == 0) return text;
        var shown = new StringBuilder();
        AppendBefore(shown, text.AsSpan(0, fields[0].Index), fields[0].Value[0]);
        for (var i = 0; i < fields.Count; i++)
        {
            var start = fields[i].Index + fields[i].Length;
            var next = i + 1 < fields.Count ? fields[i + 1] : null;
            var value = text.AsSpan(start, (next?.Index ?? text.Length) - start);
            shown.Append(fields[i].Value);
            // A value that another field follows may hold blanks; the last one ends where a word does.
            if (next?.Value[0] == '&' && value.IndexOfAny('\r', '\n') < 0) continue;
            var end = value.IndexOfAny(" \t\r\n");
            if (end >= 0) AppendBefore(shown, value[end..], next?.Value[0]);
        }
        return shown.ToString();
    }

    /// <summary>What stands before a field; an "&amp;" tells that its last word is a field too.</summary>
    private static void AppendBefore(StringBuilder shown, ReadOnlySpan<char> text, char? mark)
    {
        var word = text.LastIndexOfAny(" \t\r\n") + 1;
        var value = mark == '&' ? text[word..].IndexOf('=') : -1;
        shown.Append(value < 0 ? text : text[..(word + value + 1)]);
    }

    [GeneratedRegex("""(?<=://)[^\s/?"'@]*@""")]
    private static partial Regex UserInAddress();

    [GeneratedRegex("""(?<=://[^\s?"']*)\?[^\s"'<>，。；）】]*""")]
    private static partial Regex Query();

    [GeneratedRegex("""[&?][\w.%\[\]-]+=""")]
    private static partial Regex Field();
}
