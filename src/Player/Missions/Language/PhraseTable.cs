namespace Player.Missions;

/// <summary>Fixed texts in two languages. Where two Chinese ones have the same English, the first is what it turns back into.</summary>
internal sealed class PhraseTable
{
    private readonly Dictionary<string, string> zhToEn = [], enToZh = [];

    public PhraseTable(params ReadOnlySpan<(string Chinese, string English)> phrases)
    {
        foreach (var (chinese, english) in phrases)
            if (zhToEn.TryAdd(chinese, english)) enToZh.TryAdd(english, chinese);
    }

    public string English(string chinese) => zhToEn.GetValueOrDefault(chinese, chinese);

    public string Chinese(string english) => enToZh.GetValueOrDefault(english, english);
}
