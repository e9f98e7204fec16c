using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>What a learner writes down, as he means it. Keyboards, languages and habits differ, the value does not.</summary>
public static partial class WrittenValue
{
    /// <summary>A line for each unit, in all ways in which it is written; none has a blank.</summary>
    private static readonly string[][] Units =
    [
        ["mL", "ml", "mls", "cc", "毫升", "cm3", "milliliters", "millilitres"], ["L", "升"],
        ["mm", "毫米", "millimeters", "millimetres"], ["cm", "厘米"], ["m", "米"],
        ["g", "克"], ["kg", "千克", "公斤"],
        ["s", "秒"], ["min", "分钟", "分"],
        ["mol/L", "M", "molL-1", "mol/dm3", "moldm-3", "molar", "摩尔/升", "摩尔每升", "摩/升", "mol/升"],
        ["mmHg", "毫米汞柱"], ["kPa", "千帕"], ["MPa", "兆帕"],
        ["℃", "°C", "C", "度", "摄氏度"], ["°", "度"],
        ["Ω", "欧", "欧姆"],
        ["r/min", "rpm", "转/分", "转/分钟", "转每分", "转每分钟"],
        ["次/分", "perminute", "次", "次/分钟", "次每分", "次每分钟", "次/min", "/分", "/分钟", "/min", "permin", "times/min", "times/minute", "timesperminute", "bpm", "beats/min", "beats/minute", "beatsperminute"],
    ];

    /// <summary>Chinese keyboards offer these as single letters, each with the ones that it stands for.</summary>
    private static readonly string[] Signs = ["℃°C", "µu", "μu", "㎜mm", "㎝cm", "㎞km", "㎎mg", "㎏kg", "㎖mL", "㏄cc", "㎡m2"];

    /// <summary>Wide letters and round stops of Chinese keyboards as plain ones, and a nought before the point, which English readers leave out.</summary>
    public static string Plain(string text)
    {
        var plain = text.Trim().Select(static letter => letter is >= '０' and <= '９' or '．' or '－' ? (char)(letter - '０' + '0') : letter).ToArray();
        for (var i = 1; i < plain.Length - 1; i++)
            if (plain[i] == '。' && char.IsAsciiDigit(plain[i - 1]) && char.IsAsciiDigit(plain[i + 1])) plain[i] = '.';
        return plain is ['.', >= '0' and <= '9', ..] ? "0" + new string(plain) : new(plain);
    }

    /// <summary>
    /// What two texts must share to be the same answer: neither blanks, nor a stop at the end, nor how wide its marks are, nor how a
    /// power of ten is written. The key of the stroke writes 、 on Chinese keyboards, and none has the letters of CO₂, Fe³⁺ and 10⁻².
    /// </summary>
    public static string Bare(string text) => Power().Replace(PowerOfTen().Replace(string.Concat(Raised().Replace(Plain(text), "^").Where(static letter => !char.IsWhiteSpace(letter)).Select(static letter => letter switch
    {
        >= '！' and < '～' => (char)(letter - '！' + '!'),
        '、' or '\\' => '/',
        '。' => '.',
        '−' or '⁻' or '–' or '—' or '~' or '～' => '-',
        '⁺' => '+',
        '¹' => '1',
        '²' or '³' => (char)(letter - '²' + '2'),
        '⁰' or >= '⁴' and <= '⁹' => (char)(letter - '⁰' + '0'),
        >= '₀' and <= '₉' => (char)(letter - '₀' + '0'),
        _ => letter,
    })).TrimEnd('.', ',', ';'), "e$1"), "$1$2");

    /// <summary>A number as it stands behind its name and before its unit, if it is one of these.</summary>
    public static string WithoutUnit(string text, params IEnumerable<string> units)
    {
        // V1 24.56: of a name with a figure, only the blank tells where it ends.
        if (NameAndBlank().Match(text) is { Success: true } name && units.Any(part => Bare(part).Contains(Bare(name.Value), StringComparison.OrdinalIgnoreCase))) text = text[name.Length..];
        var written = Name().Replace(Bare(text), "");
        var typed = OnKeys(written);
        foreach (var unit in units.Select(Bare).Select(OnKeys).SelectMany(static unit => Units.Where(ways => ways.Any(way => OnKeys(way) == unit)).SelectMany(static ways => ways).Select(OnKeys).DefaultIfEmpty(unit)))
            if (unit is [not (>= '0' and <= '9' or '.'), ..] && typed.TrimEnd(')') is var end && end.EndsWith(unit, StringComparison.OrdinalIgnoreCase)
                && end[..^unit.Length].TrimEnd('(') is [.., >= '0' and <= '9'] number) return WithoutTitle(number);
        return WithoutTitle(written);

        // 脉搏104 or 体积24.56: the title names the value as well as its unit.
        string WithoutTitle(string number) => Word().Match(number) is { Success: true } word && units.Any(part => Bare(part).Contains(word.Value, StringComparison.OrdinalIgnoreCase)) ? number[word.Length..] : number;

        // mol·L⁻¹ is typed as mol.L-1, too.
        static string OnKeys(string text) => Signs.Aggregate(Joint().Replace(text, ""), static (typed, sign) => typed.Replace(sign[..1], sign[1..]));
    }

    /// <summary>The same where nothing but a number is asked for: it may stand behind its sum, or with a power of ten.</summary>
    public static string Number(string text, params IEnumerable<string> units)
    {
        var number = WithoutUnit(text[(text.LastIndexOfAny(['=', '＝', '≈']) + 1)..], units);
        // Planck's constant has more decimals than are kept, and would be 0.
        return number.Contains('e') && decimal.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var value) && value.Scale < 28 ? value.ToString(CultureInfo.InvariantCulture) : number;
    }

    /// <summary>Between a number and its power: 10³ is not 103.</summary>
    [GeneratedRegex("(?<=[0-9])(?=[⁺⁻⁰¹²³⁴-⁹])")]
    private static partial Regex Raised();

    /// <summary>Where the power is not raised, only its sign tells it from a product.</summary>
    [GeneratedRegex(@"(?<=[0-9])(?:[×*xX]10(?:\^\(([-+]?[0-9]+)\)|\^(?=[-+]?[0-9])|(?=[-+][0-9]))|E(?=[-+]?[0-9]))")]
    private static partial Regex PowerOfTen();

    /// <summary>BP:102/64 and BP=102/64. A ratio has numbers on both sides.</summary>
    [GeneratedRegex(@"^\p{L}[^:=]*[:=](?=[-+]?[0-9])")]
    private static partial Regex Name();

    [GeneratedRegex(@"^.*\p{L}.*\s(?=[-+]?[0-9])")]
    private static partial Regex NameAndBlank();

    [GeneratedRegex(@"^\p{L}+(?=[-0-9./e]+$)")]
    private static partial Regex Word();

    /// <summary>L^-1 and L^(-1) are L⁻¹, and SO4^2- is SO₄²⁻.</summary>
    [GeneratedRegex(@"(?<=\p{L})\^(?:\(([-+]?[0-9]+)\)|(?=[-+]?[0-9]))|(?<=\p{L}[0-9]*|\])\^(?:\(([0-9]*[-+])\)|(?=[0-9]*[-+](?![0-9])))")]
    private static partial Regex Power();

    /// <summary>What stands between the parts of a unit.</summary>
    [GeneratedRegex(@"[·•∙⋅*.](?=\p{L})")]
    private static partial Regex Joint();
}
