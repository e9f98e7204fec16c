using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>
/// Fixed texts in two languages. Where two Chinese ones have the same English, the first is what it turns back into. "#" stands
/// for a number, which is the same in both, and "*" for any text.
/// </summary>
internal sealed partial class PhraseTable
{
    private readonly Dictionary<string, string> zhToEn = [], enToZh = [];
    private readonly List<(Regex Chinese, string English)> open = [];

    public PhraseTable(params ReadOnlySpan<(string Chinese, string English)> phrases)
    {
        foreach (var (chinese, english) in phrases)
            if (chinese.Contains('*')) open.Add((new("^" + Regex.Escape(chinese).Replace(@"\*", "(.*)").Replace(@"\#", "#").Replace("#", @"(\d+(?:\.\d+)?)") + "$", RegexOptions.Singleline), english));
            else if (zhToEn.TryAdd(chinese, english)) enToZh.TryAdd(english, chinese);
    }

    /// <param name="word">Translates what stands for "*".</param>
    public string English(string chinese, Func<string, string>? word = null)
    {
        if (zhToEn.TryGetValue(chinese, out var whole)) return whole;
        var numbers = Number().Matches(chinese);
        if (numbers.Count > 0 && zhToEn.TryGetValue(Number().Replace(chinese, "#"), out var english)) return Fill(english, i => numbers[i].Value);
        foreach (var (pattern, text) in open)
            if (pattern.Match(chinese) is { Success: true } match) return Fill(text, i => word is null ? match.Groups[i + 1].Value : word(match.Groups[i + 1].Value));
        return chinese;
    }

    public string Chinese(string english) => enToZh.GetValueOrDefault(english, english);

    private static string Fill(string text, Func<int, string> part)
    {
        var next = 0;
        return Place().Replace(text, _ => part(next++));
    }

    [GeneratedRegex(@"\d+(\.\d+)?")]
    private static partial Regex Number();

    [GeneratedRegex("[#*]")]
    private static partial Regex Place();
}
