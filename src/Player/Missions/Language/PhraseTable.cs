using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>
/// Fixed texts in two languages. Where two Chinese ones have the same English, the first is what it turns back into. "#" stands
/// for a number, which is the same in both.
/// </summary>
internal sealed partial class PhraseTable
{
    private readonly Dictionary<string, string> zhToEn = [], enToZh = [];

    public PhraseTable(params ReadOnlySpan<(string Chinese, string English)> phrases)
    {
        foreach (var (chinese, english) in phrases)
            if (zhToEn.TryAdd(chinese, english)) enToZh.TryAdd(english, chinese);
    }

    public string English(string chinese)
    {
        if (zhToEn.TryGetValue(chinese, out var whole)) return whole;
        var numbers = Number().Matches(chinese);
        if (numbers.Count == 0 || !zhToEn.TryGetValue(Number().Replace(chinese, "#"), out var english)) return chinese;
        var next = 0;
        return Place().Replace(english, _ => numbers[next++].Value);
    }

    public string Chinese(string english) => enToZh.GetValueOrDefault(english, english);

    [GeneratedRegex(@"\d+(\.\d+)?")]
    private static partial Regex Number();

    [GeneratedRegex("#")]
    private static partial Regex Place();
}
