using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>Numbers in words: learners and services write 十五分钟 or 15分钟 as they like.</summary>
public static partial class SpokenNumber
{
    private const string Digits = "零一二三四五六七八九";

    public static string InFigures(string text) => Percentage().Replace(Number().Replace(text, static said => Whole(said.Groups[1].Value) + (said.Groups[2].Success ? "." + Each(said.Groups[2].Value) : "")), "$1%");

    private static string Whole(string said)
    {
        // 一一九 is said figure by figure.
        if (said.IndexOfAny(['十', '百', '千', '万']) < 0) return Each(said);
        var (all, below, digit) = (0L, 0L, 0L);
        foreach (var letter in said)
        {
            var unit = letter switch { '十' => 10, '百' => 100, '千' => 1000, '万' => 10_000, _ => 0 };
            if (unit == 10_000) (all, below, digit) = ((all + below + digit) * unit, 0, 0);
            else if (unit > 0) (below, digit) = (below + Math.Max(1, digit) * unit, 0);
            else digit = Figure(letter);
        }
        return (all + below + digit).ToString(CultureInfo.InvariantCulture);
    }

    private static string Each(string said) => string.Concat(said.Select(Figure));

    private static int Figure(char letter) => letter switch { '两' => 2, '〇' => 0, '幺' => 1, _ => Digits.IndexOf(letter) };

    /// <summary>What is longer is none.</summary>
    [GeneratedRegex("(?!百分之|一共)(?<![零〇一二两三四五六七八九十百千万幺])([零〇一二两三四五六七八九十百千万幺]{1,12})(?![零〇一二两三四五六七八九十百千万幺])(?:点([零〇一二三四五六七八九幺]+))?")]
    private static partial Regex Number();

    [GeneratedRegex("百分之([0-9.]+)")]
    private static partial Regex Percentage();
}
