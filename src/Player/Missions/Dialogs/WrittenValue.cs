using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>What a learner writes down, as he means it. Keyboards, languages and habits differ, the value does not.</summary>
public static partial class WrittenValue
{
    /// <summary>What units are made of: one way to write it, then all others. Each line finds what the ones before have made.</summary>
    private static readonly string[][] PartsOfUnits =
    [
        ["%", "percent", "﹪"], ["/", "每", "per"], ["db", "分贝", "decibels"], ["u", "国际单位", "个单位", "单位", "units", "unit"],
        // Chinese keyboards offer these as single letters.
        ["mm", "㎜"], ["cm", "㎝", "公分"], ["km", "㎞", "公里"], ["m2", "㎡"], ["mg", "㎎"], ["kg", "㎏", "公斤"], ["ml", "㎖"], ["cc", "㏄"],
        ["l", "公升"], ["lx", "勒克斯", "lux"], ["f", "法拉", "法"], ["h", "亨利", "亨"],
        ["k", "千", "kilo"], ["m", "毫", "milli", "兆", "mega"], ["c", "厘", "centi"], ["u", "微", "micro", "µ", "μ"],
        ["n", "纳", "nano"], ["m", "米", "meters", "meter", "metres", "metre"], ["ml", "cm3", "cc", "mls"],
        ["l-1", "dm-3"], ["ml-1", "cm-3"], ["l", "升", "dm3", "liters", "liter", "litres", "litre"], ["g", "克", "grams", "gram"], ["t", "吨"],
        ["mol/l", "molar"], ["mol", "摩尔", "摩", "moles", "mole"], ["hg", "汞柱"], ["h2o", "水柱"], ["bar", "巴"], ["倍", "×", "x"], ["pa", "帕斯卡", "帕", "pascals", "pascal"],
        ["s", "秒钟", "秒", "seconds", "second", "secs", "sec"], ["min", "分钟", "分", "minutes", "minute", "mins"], ["h", "个小时", "小时", "时", "hours", "hour", "hrs", "hr"], ["r/min", "转/min", "rpm", "转", "revolutions/min", "rev/min"],
        ["v", "伏特", "伏", "volts", "volt"], ["a", "安培", "安", "amperes", "ampere", "amps"], ["w", "瓦特", "瓦", "watts", "watt"],
        ["n", "牛顿", "牛", "newtons", "newton"], ["j", "焦耳", "焦", "joules", "joule"], ["hz", "赫兹", "赫", "hertz"],
        ["°", "摄氏度", "度", "℃", "°c", "degreescelsius", "degc", "celsius", "degrees", "deg"], ["ω", "欧姆", "欧", "ohms", "ohm"],
    ];

    /// <summary>That of "micrograms per cubic centimetre".</summary>
    private const int LongestUnit = 32;

    /// <summary>What is longer stands beside a field to be read, and would take long to search.</summary>
    private const int LongestTitle = 300;

    /// <summary>Stands for each unit of measure.</summary>
    private const string Any = "*";

    /// <summary>Stands before a letter that is a unit, or the name of what is measured, as in 体积（V） and 质量（m）. Only kV and mm are surely others.</summary>
    private const string PartOf = "#";

    /// <summary>What may stand behind all of it: some put what they fill in into brackets, and those before it are gone with its name.</summary>
    private static readonly char[] Closing = [' ', '!', '/', ')', ']', '】'];

    /// <summary>Wide letters and round stops of Chinese keyboards as plain ones, and a nought before the point, which English readers leave out.</summary>
    public static string Plain(string text)
    {
        var plain = text.Trim().Select(static letter => letter is >= '０' and <= '９' or '．' or '－' ? (char)(letter - '０' + '0') : letter).ToArray();
        for (var i = 1; i < plain.Length - 1; i++)
            if (plain[i] == '。' && char.IsAsciiDigit(plain[i - 1]) && char.IsAsciiDigit(plain[i + 1])) plain[i] = '.';
        return plain is ['.', >= '0' and <= '9', ..] ? "0" + new string(plain) : new(plain);
    }

    /// <summary>
    /// What two texts must share to be the same answer: neither blanks, nor marks between a word and a number or at the end, nor how wide
    /// they are, nor how a power of ten is written. The keys of / and > write 、 and 》 on Chinese keyboards, and none has the letters of CO₂, Fe³⁺ and 10⁻².
    /// </summary>
    public static string Bare(string text) =>
        Product().Replace(Power().Replace(PowerOfTen().Replace(Mark().Replace(string.Concat(OnKeys(text).Where(static letter => !char.IsWhiteSpace(letter))), ""), "e$1"), "$1$2"), "×");

    /// <summary>How a text can be taken: as it stands, without units, as a number alone.</summary>
    public static string[] Readings(string text, string[] asked) => [Bare(text), WithoutUnit(text, asked), Number(text, asked)];

    /// <summary>Who reads English writes English words, and they may begin large. Formulas and units may not: CO is not Co.</summary>
    public static bool IsAmong(string[] readings, string answer, string english) =>
        readings.Contains(Bare(answer)) || english != answer && readings.Contains(Bare(english), StringComparer.OrdinalIgnoreCase);

    /// <summary>Whether only figures are right, as 120/80: then a number is asked for, also where words could be written.</summary>
    public static bool AreFigures(IReadOnlyCollection<string> right) => right.Count > 0 && right.All(static answer => answer.Any(char.IsAsciiDigit) && !answer.Any(char.IsLetter));

    /// <summary>What may stand behind a number: the units that its titles or its value name, and any where none is named.</summary>
    /// <param name="isNumber">Whether nothing but a number is asked for.</param>
    public static string[] Units(bool isNumber, string ofValue, params IEnumerable<string> titles)
    {
        var named = titles.Where(static title => title.Length <= LongestTitle).SelectMany(static title => UnitsIn(title).Prepend((title, false))).Prepend((ofValue, true))
            .Select(static unit => (Name: OneWay(Bare(unit.Item1)), IsMeant: unit.Item2)).Where(static unit => unit.Name.Length > 0).Distinct().ToArray();
        var asked = named.Select(static unit => unit.Name).Distinct();
        return [.. isNumber && !Array.Exists(named, static unit => unit.IsMeant && Measure().IsMatch(unit.Name)) ? asked.Append(Any) : asked];
    }

    /// <summary>All that a title may mean by a unit: much of it is none, and nobody writes that behind a number.</summary>
    private static IEnumerable<(string Name, bool IsMeant)> UnitsIn(string title)
    {
        foreach (Match begin in Begins().Matches(title))
            for (var end = Math.Min(title.Length, begin.Index + LongestUnit); end > begin.Index; end--)
            {
                if (GoesOn().IsMatch(title, end)) continue;
                var (name, isAsked, isAlone) = (title[begin.Index..end], begin.Groups["asked"].Success, Ends().IsMatch(title, end));
                var isLetter = !isAsked && isAlone && Letter().IsMatch(name) && !OfTime().IsMatch(title[..end]);
                yield return (name, (isAsked || isAlone) && !isLetter);
                if (isLetter) yield return (PartOf + name, false);
            }
    }

    /// <summary>Without the units behind its numbers, if they are asked for.</summary>
    private static string WithoutUnit(string text, string[] asked)
    {
        var written = Bare(text);
        for (var start = 1; start < written.Length; start++)
        {
            if (!char.IsAsciiDigit(written[start - 1]) || char.IsAsciiDigit(written[start])) continue;
            for (var end = Math.Min(written.Length, start + LongestUnit); end > start; end--)
                if ((end == written.Length || !char.IsAsciiDigit(written[end])) && IsAsked(written[start..end], asked))
                {
                    written = written.Remove(start, end - start);
                    break;
                }
        }
        return Mark().Replace(written, "");
    }

    /// <summary>
    /// What is counted, as in 几圈 or 齿数, need only stand in the title. Many write 3M for three metres; where those are asked for, nobody
    /// means mol/L. Nor do they write the ohm of 4.7k.
    /// </summary>
    private static bool IsAsked(string unit, string[] asked)
    {
        var known = OneWay(unit);
        return asked.Contains(known) || unit == "M" && asked.Contains("m") || asked.Contains(OneWay(unit + "Ω"))
            || (Measure().IsMatch(known) || known == "u" ? asked.Contains(Any) && !asked.Contains(PartOf + known[1..]) : Word().IsMatch(known) && Array.Exists(asked, title => title.Contains(known)));
    }

    /// <summary>A unit in the one way in which it is compared.</summary>
    private static string OneWay(string unit)
    {
        unit = Joint().Replace(unit, "").Trim('(', ')', '[', ']');
        var known = PartsOfUnits.Aggregate(Spoken().Replace(unit.ToLowerInvariant(), static power => power.Groups[2].Value + (power.Groups[1].Value is "平方" or "square" ? '2' : '3')), static (unit, ways) => ways.Aggregate(unit, (made, way) => made.Replace(way, ways[0])));
        // Small, it is a metre.
        return unit == "M" ? "mol/l" : known == "c" ? "°" : known == "iu" ? "u" : Beats().IsMatch(known) ? "/min" : Per().Replace(known, "/$1$2");
    }

    /// <summary>The number alone, which may stand behind its name or its sum, or have a power of ten.</summary>
    public static string Number(string text, string[] asked)
    {
        var named = Plain(Name().Replace(OnKeys(text).Replace("零下", "-").Replace("负", "-").Replace("minus", "-"), ""));
        if (!named.Contains('(')) named = named.TrimEnd(Closing);
        var number = WithoutUnit(named, asked);
        if (HasWords(number)) number = WithoutUnit(WithoutRemark(named, asked), asked);
        // 二氯1,2-乙烷 is one word.
        if (HasWords(number)) return WithoutUnit(text, asked);
        // Planck's constant has more decimals than are kept, and would be 0.
        return number.Contains('e') && decimal.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var value) && value.Scale < 28 ? value.ToString(CultureInfo.InvariantCulture) : number;

        static bool HasWords(string number) => number.Any(static letter => char.IsLetter(letter) && letter != 'e');
    }

    /// <summary>The figures alone where only a unit that is asked for, or none, stands between them and what is said, as in 24.56 mL NaOH, 24.56毫升氢氧化钠 or 104，偏快.</summary>
    private static string WithoutRemark(string named, string[] asked)
    {
        var figures = Figures().Match(named).Length;
        for (var end = Math.Min(named.Length - 1, figures + LongestUnit); figures > 0 && end >= figures; end--)
        {
            if (Remark().Match(named, end) is not { Success: true } remark) continue;
            var (unit, said, isParted) = (Bare(named[figures..end]), remark.Groups[2].Value, remark.Groups[1].Value.AsSpan().ContainsAny(",;()"));
            // Of a unit that goes on, as in 牛米, the rest can be written in plain letters, too. So can another one in brackets.
            var isWord = said.Length > 0 && !char.IsAscii(said[0]) && !OneWay(said).All(char.IsAscii);
            if (unit.Length == 0 ? isWord && isParted : (isWord || remark.Groups[1].Length > 0) && IsAsked(unit, asked)) return named[..figures];
        }
        return named;
    }

    /// <summary>With the letters that every keyboard has, and single blanks: long rows of them would take minutes to read.</summary>
    private static string OnKeys(string text) => Thousands().Replace(string.Concat(Raised().Replace(Blanks().Replace(Plain(text), " "), "^").Select(static letter => letter switch
    {
        >= '！' and < '～' => (char)(letter - '！' + '!'),
        '、' or '\\' or '∕' or '⁄' => '/',
        '。' => '.',
        '∶' => ':',
        '《' => '<',
        '》' => '>',
        '−' or '⁻' or '–' or '—' or '~' or '～' => '-',
        '⁺' => '+',
        '′' or '‘' or '’' => '\'',
        '″' or '“' or '”' => '"',
        '˚' or 'º' => '°',
        'Φ' or 'ø' or 'Ø' or '∅' or '⌀' => 'φ',
        '¹' => '1',
        '²' or '³' => (char)(letter - '²' + '2'),
        '⁰' or >= '⁴' and <= '⁹' => (char)(letter - '⁰' + '0'),
        >= '₀' and <= '₉' => (char)(letter - '₀' + '0'),
        _ => letter,
    })), static number => number.Value.Replace(",", "").Replace(" ", ""));

    /// <summary>
    /// What may stand before a number: its sum, or any words, also with a figure of their own (V1). Not what makes it another one, as in -3,
    /// 约 3, 1:3, 2,500, 选 2 和 3 or "2.9 or 3".
    /// </summary>
    [GeneratedRegex(@"^(?!.*(?:或|[0-9]\s*[到至]|\bor\b))(?:.*[=≈]|(?:[^0-9.]|(?<=\p{L})\.(?![0-9])|(?<=[\p{L}(]\.?\s*)[0-9](?![0-9.]|,[0-9]))*(?<!(?:[-+*/^×÷<>≤≥≠±√和与及]|[0-9]\s*(?:[,;]|to)|[约不][为是到足]?|[大小高低多少]于|超过|\b(?:about|not|negative|below|above|over|under|than|and))\s*)|)\s*\+?(?=-?\s*\.?[0-9])", RegexOptions.IgnoreCase)]
    private static partial Regex Name();

    /// <summary>A number with its power.</summary>
    [GeneratedRegex(@"^-?[0-9](?>[-0-9.×*xX^]*)")]
    private static partial Regex Figures();

    /// <summary>What parts it from what is said, and that. Not the rest of m per second, nor what makes it another number, as in 24.56 mL 以上.</summary>
    [GeneratedRegex(@"\G(?![半多])((?>[\s,;()]*))(?<![a-z](?=[a-z]))(?![·•∙⋅*.^]|per\b|每|.*(?:[或约]|左右|上下|以[上下内]|不[到足]|\b(?:or\b|about|approx)))([^0-9/]*)$", RegexOptions.IgnoreCase)]
    private static partial Regex Remark();

    /// <summary>Of 收缩压：102，舒张压：64。 Not that of 1:3 or 2,5.</summary>
    [GeneratedRegex(@"(?<=\p{L})[:=为是](?=[0-9])|(?<=[0-9])[,;](?=\p{L})|[.,;]+$")]
    private static partial Regex Mark();

    [GeneratedRegex(@"\s+")]
    private static partial Regex Blanks();

    /// <summary>Where a title may name a unit: not behind a number, as in 1 L 溶液, unless one reads to that, as in 估读到 0.01 mL.</summary>
    [GeneratedRegex(@"(?<=(?<asked>(?:几|多少)个?|单位[为是]?|到\s*[0-9.]+|\b(?:[Hh]ow many|in)\s)|^|[\s(（\[【,，;；:：、_](?<!(?:[0-9]|\bper)\s*)|[一-龥](?=[a-zA-Z])|^[^/(（几多]*(?:[(（][^)）]*[)）])?/)(?!a |[左以上不多半(（\[【])")]
    private static partial Regex Begins();

    /// <summary>The beginning of 毫升, 米/秒, 牛米 or 时间 is no unit. That of 毫克/次 is.</summary>
    [GeneratedRegex(@"\G(?:(?<=[毫微纳厘千兆])|(?<=[a-z])(?=[a-z0-9²³])|(?=\s*[/每·•](?!次))|(?<=摩)(?=尔)|(?<=牛顿?)(?=米)|(?<=帕)(?=秒)|(?<=[瓦安])(?=时)|(?<=米)(?=[汞水]柱)|(?<=时)(?=间))", RegexOptions.IgnoreCase)]
    private static partial Regex GoesOn();

    /// <summary>Where one surely ends that is not asked for: 天平, 转移的体积, V2 的读数, 质量 m and "second run" only begin with one, or look like it.</summary>
    [GeneratedRegex(@"\G(?:(?<!(?:^|(?<!\p{P})\s|[一-龥])[a-z][0-9]?)\s*(?:$|\p{P})|\s*(?:计|为单|表示))", RegexOptions.IgnoreCase)]
    private static partial Regex Ends();

    [GeneratedRegex(@"^[a-zA-Z]\W*$")]
    private static partial Regex Letter();

    /// <summary>Time is t: in 时间（s） and 时间（h） stands its unit, and minutes are another one.</summary>
    [GeneratedRegex(@"(?:时间|时长|time|duration)[\s(（\[【,，]{1,3}[sh]\W*$", RegexOptions.IgnoreCase)]
    private static partial Regex OfTime();

    /// <summary>Units that say what was measured, in the one way in which they are compared.</summary>
    [GeneratedRegex("^(?:(?:^|/百?)(?:min|mmhg|cmh2o|bar|ppm|db|l倍|psi|gpa|rad|k?va|pf|[kmcun]?(?:mol|cfu|pas?|hz|[wa]h|nm|js|[mlgsvawnjωtfh][23]?)|[hrk%°个岁天]))+$|^/min$")]
    private static partial Regex Measure();

    /// <summary>The S of H2S is none, nor the beginning of 左右, 以上, 不到 or 多.</summary>
    [GeneratedRegex(@"^(?![左以上不多半])(?:[一-龥]+|\p{L}{3,})$")]
    private static partial Regex Word();

    /// <summary>1,450 is 1450. 0,250 is none of these, nor 24,56. Of two values, 434,486 and 434, 486 have to stay the same.</summary>
    [GeneratedRegex("(?<![0-9.,])[1-9][0-9]{0,2}(?: ?, ?[0-9]{3})+(?![0-9]| ?,)")]
    private static partial Regex Thousands();

    /// <summary>Between a number and its power: 10³ is not 103.</summary>
    [GeneratedRegex("(?<=[0-9])(?=[⁺⁻⁰¹²³⁴-⁹])")]
    private static partial Regex Raised();

    /// <summary>Where the power is not raised, only its sign tells it from a product.</summary>
    [GeneratedRegex(@"(?<=[0-9])(?:[×*xX]10(?:\^\(([-+]?[0-9]+)\)|\^(?=[-+]?[0-9])|(?=[-+][0-9]))|E(?=[-+]?[0-9]))")]
    private static partial Regex PowerOfTen();

    /// <summary>M8*20 and M8x20 are M8×20.</summary>
    [GeneratedRegex("(?<=[0-9])[*xX](?=[0-9])")]
    private static partial Regex Product();

    /// <summary>L^-1 and L^(-1) are L⁻¹, and SO4^2- is SO₄²⁻.</summary>
    [GeneratedRegex(@"(?<=\p{L})\^(?:\(([-+]?[0-9]+)\)|(?=[-+]?[0-9]))|(?<=\p{L}[0-9]*|\])\^(?:\(([0-9]*[-+])\)|(?=[0-9]*[-+](?![0-9])))")]
    private static partial Regex Power();

    /// <summary>What stands between the parts of a unit.</summary>
    [GeneratedRegex(@"[·•∙⋅*.](?=\p{L})")]
    private static partial Regex Joint();

    /// <summary>平方厘米 is cm².</summary>
    [GeneratedRegex("(平方|立方|square|cubic)(.*?(?:米|met(?:er|re)s?))")]
    private static partial Regex Spoken();

    /// <summary>m·s⁻² is m/s², and kJ·mol⁻¹ is kJ/mol.</summary>
    [GeneratedRegex("(?<=.)(min|mol|ml|kg|[a-z])-(?:1|([23]))$")]
    private static partial Regex Per();

    /// <summary>What is counted need not be named, nor the minute.</summary>
    [GeneratedRegex("^(?:(?:次|下|跳|滴|beats?|breaths?|times)(?:/?min)?|b?/min|min-1|bpm)$")]
    private static partial Regex Beats();
}
