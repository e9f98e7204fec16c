using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>
/// What a learner writes down, as he means it: perhaps a name or a sum, then the number, its unit, and a remark. Keyboards, languages and
/// habits differ, the value does not. A unit may be left out; another one than the field names is wrong.
/// </summary>
public static partial class WrittenValue
{
    /// <summary>What authors print, and the keys with which learners type it.</summary>
    private const string Printed = @"•∙⋅÷µ×、\∕⁄。∶《》−⁻–—~～⁺═・′‘’″“”˚ºΦфФøØ∅⌀¹²³⁰⁴⁵⁶⁷⁸⁹₀₁₂₃₄₅₆₇₈₉", Typed = @"···/μ*////.:<>------+=·'''""""""°°φφφφφφφ12304567890123456789";

    /// <summary>Wide letters and round stops of Chinese keyboards as plain ones, and a nought before the point, which English readers leave out.</summary>
    public static string Plain(string text)
    {
        var plain = text.Trim().Select(static letter => letter is >= '０' and <= '９' or '．' or '－' ? (char)(letter - '０' + '0') : letter).ToArray();
        for (var i = 1; i < plain.Length - 1; i++)
            if (plain[i] == '。' && char.IsAsciiDigit(plain[i - 1]) && char.IsAsciiDigit(plain[i + 1])) plain[i] = '.';
        var start = plain is ['-' or '−' or '+' or '±', ..] ? 1 : 0;
        return plain.AsSpan(start) is ['.', >= '0' and <= '9', ..] ? new string(plain).Insert(start, "0") : new(plain);
    }

    /// <summary>
    /// What two texts must share to be the same answer: neither blanks, nor marks between a word and a number or at the end, nor how wide
    /// they are, nor how a power of ten is written. The keys of / and > write 、 and 》 on Chinese keyboards, and none has the letters of CO₂, Fe³⁺ and 10⁻².
    /// </summary>
    public static string Bare(string text)
    {
        var bare = Mark().Replace(string.Concat(OnKeys(text).Where(static letter => !char.IsWhiteSpace(letter))), "");
        bare = Power().Replace(PowerOfTen().Replace(bare, "e$1"), "$1$2");
        return Thread().Replace(Product().Replace(Tolerance().Replace(bare, "±"), "×"), "M").Replace(">=", "≥").Replace("<=", "≤");
    }

    /// <summary>How a text can be taken: in words, or as a number.</summary>
    public static string[] Readings(string text, AskedUnits asked) => [.. Words(text, asked), Number(text, asked)];

    /// <summary>
    /// Authors may write the unit of the title once more. Who reads English writes English words, and they may begin large. What is printed in capitals, as ON, ABD, E03 and V-101, may
    /// be typed without them, but formulas, units and fits may not: CO is not Co, nor H7 h7.
    /// </summary>
    public static bool IsAmong(string[] readings, AskedUnits asked, string answer, string english) =>
        Words(answer, asked).Any(way => readings.Contains(way) || Capitals().IsMatch(way) && readings.Contains(way.ToLowerInvariant()))
        || english != answer && Words(english, asked).Any(way => readings.Contains(way, StringComparer.OrdinalIgnoreCase))
        || IsSameReading(readings, OnKeys(answer));

    /// <summary>
    /// Where the answer has the unit, it may be written in another way: 10KV and 10千伏 are 10kV. It may have been asked for, so 10 is not.
    /// What is only counted goes without saying: 3次 are 3. And 2.5×10⁻³ are 0.0025.
    /// </summary>
    private static bool IsSameReading(string[] readings, string answer)
    {
        if (Reading().Match(answer) is not { Success: true } number) return false;
        var (written, unit) = (readings[0], UnitOfMeasure.Read(answer, number.Length, isPrinted: true));
        if (unit.Ways.Length == 0) return Counted().IsMatch(answer, number.Length) && readings[^1] == Number(answer, new(""));
        var (last, asked) = (number.Groups["last"].Value, new AskedUnits(answer[number.Length..]));
        return unit.End == answer.Length && written.LastIndexOf(last, StringComparison.Ordinal) is >= 0 and var at && UnitOfMeasure.Read(written, at + last.Length).End > at + last.Length && Number(written, asked) == Number(answer, asked);
    }

    /// <summary>As it stands, without its unit and with figures for numbers in words, and with its parts however they are joined: 2、3、5 and 2 3 5, 20~25 and 20到25, A，B，D and ABD, 断电→验电 and 断电，验电.</summary>
    private static IEnumerable<string> Words(string text, AskedUnits asked)
    {
        var typed = OnKeys(text);
        var bare = asked.Without(typed);
        return [Bare(typed), Bare(SpokenNumber.InFigures(bare)), Bare(Joint().Replace(bare, static joint => joint.Groups["dot"].Success ? "·" : joint.Groups["range"].Success ? "-" : joint.Groups["close"].Success ? "" : ","))];
    }

    /// <summary>The number alone. Where there is none, or another unit than is asked for, the text as it stands.</summary>
    public static string Number(string text, AskedUnits asked)
    {
        var number = Figures(text, asked);
        // Planck's constant has more decimals than are kept, and would be 0.
        return number.Contains('e') && decimal.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var value) && value.Scale < 28 ? value.ToString(CultureInfo.InvariantCulture) : number;
    }

    private static string Figures(string text, AskedUnits asked)
    {
        if (asked.CountTenThousands) text = text.Replace("万", "");
        // 三个 are 3, but 一共 5 个 are not 1.
        var figures = text.Any(char.IsDigit) ? SpokenNumber.TenThousands(text) : SpokenNumber.InFigures(text.Replace("零下", "-"));
        var written = asked.Without(OnKeys(figures.Replace("零下", "-").Replace("负", "-").Replace("minus", "-")));
        var (number, at) = ("", Name().Match(written) is { Success: true } name ? name.Length : written.Length);
        var before = written[..at];
        // Each of 120 mmHg / 80 mmHg may have its unit.
        while (Figure().Match(written, at) is { Success: true } figure && (number.Length == 0 || figure.Groups[1].Length > 0))
        {
            number += figure.Value;
            (var unit, at) = UnitOfMeasure.Read(written, at + figure.Length);
            // 每分钟2升 are 2 L/min.
            if (!asked.Allow(unit) && !(UnitOfMeasure.Each(before, unit) is { Length: > 0 } each && asked.Allow(each))) return Bare(text);
        }
        // A ratio of 3:1 is 3.
        if (number.EndsWith(":1", StringComparison.Ordinal)) number = number[..^2];
        return Bare(number.Length > 0 && Remark().IsMatch(written, at) ? Plain(number) : text);
    }

    /// <summary>With the letters that every keyboard has, and single blanks: long rows of them would take minutes to read.</summary>
    internal static string OnKeys(string text) => To().Replace(Thousands().Replace(string.Concat(Raised().Replace(string.Join(' ', Plain(text).Replace("——", "—").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)), "^").Select(static letter =>
        Printed.IndexOf(letter) is >= 0 and var i ? Typed[i] : letter is >= '！' and < '～' ? (char)(letter - '！' + '!') : letter)), static number => number.Value.Replace(",", "").Replace(" ", "")), "-");

    /// <summary>
    /// What may stand before a number: its sum, or any words, also with a figure of their own (V1). Not what makes it another one, as in
    /// 约 3, 1:3, 2,500, 选 2 和 3 or "2.9 or 3".
    /// </summary>
    [GeneratedRegex("""
        ^(?! .*(?: 或 | \bor\b | [0-9]\s*[到至] ) )
        (?: .*[=≈]\s* | (?: [^0-9.] | (?<=\p{L})\. | (?<=[\p{L}(]\.?\s*)[0-9](?![0-9.]) )* )
        (?<! (?: [-+*/^<>≤≥≠±√和与及] | [0-9]\s*(?:[,;]|to) | [约不][为是到足]? | [大小高低多少]于 | 超过 | \b(?:about|not|negative|below|above|over|under|than|and) )\s* )
        \+?(?=-?\s*\.?[0-9])
        """, RegexOptions.IgnoreCase | RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex Name();

    /// <summary>A number with its power, or the next one of several.</summary>
    [GeneratedRegex(@"\G\s*([-/:,;]?)\s*\.?[0-9](?:[-0-9.,:/*xX^ ]*[0-9])?(?:\^\([-+]?[0-9]+\)|[eE][-+]?[0-9]+)?")]
    private static partial Regex Figure();

    /// <summary>What may stand behind it all: words and formulas, as in 24.56 mL H2SO4, but not what makes it another number, as in 3圈半, 24.56 mL 以上 or "5 or more".</summary>
    [GeneratedRegex(@"\G(?![^\W偏]?[半多余几]|.*(?:[或约]|左右|上下|以[上下内]|不[到足]|\b(?:or\b|about|approx)))(?:[^0-9=]|(?<=(?-i:[A-Z][a-z]?)|\))[0-9](?![0-9.]))*$", RegexOptions.IgnoreCase)]
    private static partial Regex Remark();

    /// <summary>Of 收缩压：102，舒张压：64。 Not that of 1:3 or 2,5. Who is asked for a colour may write 浅红 or 浅红色, and AB or AB型 for a type.</summary>
    [GeneratedRegex(@"(?<=\p{L})[色型档级](?=[.,;!/]*$)|(?<=\p{L})[:=为是](?=[0-9])|(?<=[0-9])[,;](?=\p{L})|(?<=[^.,;!/])[.,;!/]+$")]
    private static partial Regex Mark();

    /// <summary>1,450 is 1450. 0,250 is none of these, nor 24,56. Of two values, 434,486 and 434, 486 have to stay the same.</summary>
    [GeneratedRegex("(?<![0-9.,])[1-9][0-9]{0,2}(?: ?, ?[0-9]{3})+(?![0-9]| ?,)")]
    private static partial Regex Thousands();

    /// <summary>20到30度 and 20℃至30℃ are 20~30.</summary>
    [GeneratedRegex(@"(?<=[0-9][^0-9\s]{0,2})\s*[到至]\s*(?=-?[0-9])")]
    private static partial Regex To();

    /// <summary>Between a number and its power: 10³ is not 103.</summary>
    [GeneratedRegex("(?<=[0-9])(?=[⁰-⁻¹²³])")]
    private static partial Regex Raised();

    /// <summary>Where the power is not raised, only its sign tells it from a product.</summary>
    [GeneratedRegex(@"(?<=[0-9])(?:[*xX]10(?:\^\(([-+]?[0-9]+)\)|\^(?=[-+]?[0-9])|(?=[-+][0-9]))|E(?=[-+]?[0-9]))")]
    private static partial Regex PowerOfTen();

    /// <summary>One number, or two as in 20~30℃ and 20℃~30℃.</summary>
    [GeneratedRegex(@"^(?:-?[0-9.]+[^-0-9.,/]{0,4}[-,/])?-?(?<last>[0-9]+(?:\.[0-9]+)?)")]
    private static partial Regex Reading();

    [GeneratedRegex(@"\G(?:\*10\^-?[0-9]+)?\s*[一-龥]{0,2}$")]
    private static partial Regex Counted();

    /// <summary>No keyboard has ±, nor ≥.</summary>
    [GeneratedRegex(@"\+/?-|正负")]
    private static partial Regex Tolerance();

    /// <summary>Between words and letters to choose, it may also be left out. A sign before a number belongs to that, as in X50 Z-20. N·m is not N/m.</summary>
    [GeneratedRegex("""
        (?<=[0-9]) (?: (?<range> (?=\s*-) (?<=^[^0-9]*[0-9.]+) \s*-\s* (?=[-+]?[0-9.]+[^0-9]*$) ) | \s*-\s* | [,;/:比和与及→\s]+ ) (?=[-+]?\.?[0-9])
        | (?<close> (?<=[一-龥-[和与及]]) (?: ->? | [.,;:/和与及→\s] )+ (?=[一-龥]) | (?<=[A-H]) [,;/\s]+ (?=[A-H](?![a-zA-Z])) | \s*[·.*]\s* (?=\p{L}) )
        | (?<=[\p{L}0-9)℃°%-[和与及]][+-]?) (?: [,;/和与及→\s]+ | \s*(?:-+>|=+>?)\s* ) (?=[\p{L}0-9(])
        | (?<dot> \s*[·.*]\s* (?=[0-9]+[A-Z]) )
        """, RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex Joint();

    [GeneratedRegex("^[A-Z]+(?:-[0-9]+|0[0-9]+|[0-9]{3,})?$")]
    private static partial Regex Capitals();

    /// <summary>m8 and m8×20 are threads, too.</summary>
    [GeneratedRegex("^m(?=[0-9])")]
    private static partial Regex Thread();

    /// <summary>M8*20 and M8x20 are M8×20.</summary>
    [GeneratedRegex("(?<=[0-9])[*xX](?=[0-9])")]
    private static partial Regex Product();

    /// <summary>L^-1 and L^(-1) are L⁻¹, and SO4^2- is SO₄²⁻.</summary>
    [GeneratedRegex(@"(?<=\p{L})\^(?:\(([-+]?[0-9]+)\)|(?=[-+]?[0-9]))|(?<=\p{L}[0-9]*|\])\^(?:\(([0-9]*[-+])\)|(?=[0-9]*[-+](?![0-9])))")]
    private static partial Regex Power();
}
