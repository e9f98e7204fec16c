using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>Numbers in words: learners and services write 十五分钟 or 15分钟 as they like.</summary>
public static partial class SpokenNumber
{
    private const string Digits = "零一二三四五六七八九", Counts = "一二两三四五六七八九", Letters = $"零〇幺{Counts}十百千万";

    public static string InFigures(string text) => Percentage().Replace(Number().Replace(TenThousands(text), static said => Whole(said.Groups[1].Value) + (said.Groups[2].Success ? "." + Each(said.Groups[2].Value) : "")), "$1%");

    /// <summary>1.2万 are 12000.</summary>
    public static string TenThousands(string text) => Times().Replace(text, static said => (decimal.Parse(said.Groups[1].ValueSpan, CultureInfo.InvariantCulture) * 10_000).ToString("0.####", CultureInfo.InvariantCulture));

    private static string Whole(string said)
    {
        // 一一九 is said figure by figure.
        if (said.IndexOfAny(['十', '百', '千', '万']) < 0) return Each(said);
        var (all, digit, last) = (0L, 0L, 1L);
        foreach (var letter in said)
        {
            var unit = letter switch { '十' => 10, '百' => 100, '千' => 1000, '万' => 10_000, _ => 1 };
            if (unit == 1) digit = Figure(letter);
            else (all, digit) = (all < unit ? Math.Max(1, all + digit) * unit : all + Math.Max(1, digit) * unit, 0);
            // 一千五 are 1500, but 一千零五 are 1005.
            if (unit > 1 || digit == 0) last = unit;
        }
        return (all + digit * Math.Max(1, last / 10)).ToString(CultureInfo.InvariantCulture);
    }

    private static string Each(string said) => string.Concat(said.Select(Figure));

    private static int Figure(char letter) => letter switch { '两' => 2, '〇' => 0, '幺' => 1, _ => Digits.IndexOf(letter) };

    /// <summary>What is longer is none, nor are 几十 and 四五十.</summary>
    [GeneratedRegex($"(?<![0-9几{Letters}])(?!百分之|一共|[{Letters}]*(?:[{Counts}]{{2}}[十百千万]|[十百千万][{Counts}]{{2}}))([{Letters}]{{1,12}})(?![{Letters}])(?:点([零〇幺{Counts}]+))?")]
    private static partial Regex Number();

    [GeneratedRegex(@"(?<![0-9.,])([0-9]{1,9}(?:\.[0-9]{1,9})?)\s*万(?![0-9])")]
    private static partial Regex Times();

    [GeneratedRegex("百分之([0-9.]+)")]
    private static partial Regex Percentage();
}
