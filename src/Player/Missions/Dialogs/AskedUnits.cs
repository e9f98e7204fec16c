using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>The units that a field names, in its title or its value.</summary>
public sealed partial class AskedUnits
{
    /// <summary>What is longer stands beside a field to be read, and would take long to search.</summary>
    private const int LongestTitle = 300;

    private readonly List<UnitOfMeasure> units = [], letters = [];
    private readonly List<string> texts = [];

    public AskedUnits(string ofValue, params IEnumerable<string> titles)
    {
        texts.Add(WrittenValue.OnKeys(ofValue));
        units.AddRange(UnitOfMeasure.Read(texts[0], 0).Ways);
        var shown = titles.Where(static title => title.Length <= LongestTitle).Select(WrittenValue.OnKeys).ToArray();
        foreach (var title in shown)
            foreach (Match begin in Begin().Matches(title))
            {
                texts.Add(title[begin.Index..].Split([' ', ',', ';', ':', '?', '!', '(', ')', '[', ']'])[0]);
                // 6.5×10⁹ are as many per litre.
                if (texts[^1].StartsWith("*10", StringComparison.Ordinal)) texts.Add(texts[^1].Split('/')[0]);
                var (ways, end) = UnitOfMeasure.Read(title, begin.Index, isPrinted: true);
                if (begin.Groups["asked"].Success) units.AddRange(ways);
                else if (End().IsMatch(title, end)) (Letter().IsMatch(title[begin.Index..end]) ? letters : units).AddRange(ways);
            }
        // What is taken 每日 may be written in mg and in mg/d.
        UnitOfMeasure[] named = [.. units];
        foreach (var text in shown) units.AddRange(UnitOfMeasure.Each(text, named));
    }

    /// <summary>Where 万元 are asked for, 5万 are 5.</summary>
    public bool CountTenThousands => texts.Exists(static text => text.StartsWith('万'));

    /// <summary>Without what stands in the title, too, whatever it means: 元/m² or ×10⁹/L.</summary>
    public string Without(string written)
    {
        var value = written.TrimEnd('.', ',', ';', '!', ' ');
        var text = texts.Find(text => text.Length > 0 && value.EndsWith(text, StringComparison.OrdinalIgnoreCase) && value[..^text.Length].TrimEnd() is [.., >= '0' and <= '9']);
        return text == null ? written : value[..^text.Length];
    }

    /// <summary>
    /// Whether it may stand behind a number: a word always, a unit if it is named or none is. Letters may be a unit or the name of what is
    /// measured, as in 体积（V）, 质量（m） and 血镁（Mg）: then only kV, cm and kg are surely others.
    /// </summary>
    public bool Allow(UnitOfMeasure[] written) => written.Length == 0 || Array.Exists(written, way => units.Exists(way.Is) || letters.Exists(way.Is))
        || units.Count == 0 && (letters.Count == 0 || letters.Exists(letter => Array.TrueForAll(written, way => way.Quantity != letter.Quantity)));

    /// <summary>Where a title may name a unit: where it asks for one, as in 读到 0.01 mL or V/mL, where a phrase begins, and as in 转速r/min.</summary>
    [GeneratedRegex("""
        (?<= (?<asked> 几 | 多少 | 单位[为是:]? | _ | [读确留]到\s*[0-9.]+ | (?: (?<![a-zA-Zμ/]|[0-9]\s*)[a-zA-Z] | \) )/ | \b(?:[Hh]ow\ many|in)\s )\s*
           | (?: ^ | [\p{P}=](?<![/.%·*)]|/\() )\s*
           | [一-龥]\s*(?=[a-zA-Zμ][a-zA-Z/]) )
        (?! [\s0-9] | 时间 )
        """, RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex Begin();

    /// <summary>Where it is not asked for, it ends with the phrase: 天平 and "second run" only begin with one.</summary>
    [GeneratedRegex(@"\G\s*(?:$|(?![/·.])\p{P}|=|计|为单|表示)")]
    private static partial Regex End();

    [GeneratedRegex("^(?:[a-z]|[A-Z][a-zA-Z]?)[0-9]?$")]
    private static partial Regex Letter();
}
