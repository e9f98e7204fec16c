using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Missions;

/// <summary>What a number counts, as how much of which quantity. Units are the same if both agree, however they are written: mL and cm³, mol·L⁻¹ and M.</summary>
/// <param name="Quantity">The powers of all that it is made of, five bits each.</param>
public readonly partial record struct UnitOfMeasure(double Size, long Quantity)
{
    /// <summary>How each can be written, and how much it is of one that stands above it. Without that it begins a quantity of its own.</summary>
    private static readonly (string Names, double Size, string Of)[] Table =
    [
        ("m,米,metre,meter", 1, ""), ("s,秒,秒钟,second,sec", 1, ""), ("g,克,gram", 1, ""), ("A,安,安培,ampere,amp", 1, ""), ("mol,摩,摩尔,mole", 1, ""),
        ("°,度,C,°C,℃,摄氏度,deg,degC,degree,degree Celsius,degrees Celsius,celsius", 1, ""), ("K,开,开尔文,kelvin", 1, ""), ("lm,流明,lumen", 1, ""), ("dB,分贝,decibel", 1, ""),
        // What is counted is a word like any other.
        ("个,次,下,跳,滴,转,倍,x,r,rev,revolution,beat,breath,time,U,IU,单位,个单位,国际单位,unit", 1, "1"),
        ("%,﹪,percent", 0.01, "1"), ("ppm", 1e-6, "1"), ("rad,弧度", 0.159155, "1"), ("°F,华氏度", 0.5556, "°"),
        ("min,分,分钟,minute", 60, "s"), ("h,时,小时,个小时,hour,hr", 3600, "s"), ("d,天,日,day,daily,24h,24 h,24小时", 24, "h"), ("rpm,bpm,r/m", 1, "/min"), ("Hz,赫,赫兹,hertz", 1, "/s"),
        ("公分,㎝", 1, "cm"), ("公里,㎞", 1, "km"), ("分米", 1, "dm"), ("㎜", 1, "mm"), ("inch,英寸", 2.54, "cm"), ("㎡,平米,平方", 1, "m2"), ("立方", 1, "m3"),
        ("L,l,升,公升,litre,liter", 1, "dm3"), ("cc,㏄,㎖", 1, "mL"), ("百毫升,100毫升,100mL,100 mL", 100, "mL"), ("M,molar", 1, "mol/L"),
        ("kilo,kilos,公斤,㎏", 1, "kg"), ("斤,市斤", 0.5, "kg"), ("㎎", 1, "mg"), ("t,吨,ton,tonne", 1000, "kg"), ("lb,磅,pound", 453.6, "g"),
        ("N,牛,牛顿,newton", 1, "kg·m/s2"), ("Nm,N m,N-m,牛米,牛顿米,newton metre,newton meter", 1, "N·m"), ("Pa,pa,帕,帕斯卡,pascal", 1, "N/m2"), ("帕秒,Pas,Pa s", 1, "Pa·s"), ("cP,厘泊", 0.001, "Pa·s"), ("bar,巴", 100, "kPa"), ("psi", 6895, "Pa"),
        ("mHg,m Hg,m/Hg,m汞柱,米汞柱,米水银柱", 133.322, "kPa"), ("mH2O,m H2O,米水柱", 9.80665, "kPa"), ("atm,标准大气压", 101.325, "kPa"),
        ("J,焦,焦耳,joule", 1, "N·m"), ("Js", 1, "J·s"), ("cal,卡", 4.184, "J"), ("W,瓦,瓦特,watt", 1, "J/s"), ("Wh,瓦时,瓦小时", 1, "W·h"), ("度,度电", 1, "kWh"),
        ("V,伏,伏特,volt", 1, "W/A"), ("VA,伏安", 1, "V·A"), ("Ah,安时", 1, "A·h"), ("Ω,欧,欧姆,ohm", 1, "V/A"), ("k", 1, "kΩ"), ("M", 1, "MΩ"), ("S,西门子", 1, "A/V"),
        ("F,法,法拉,farad", 1, "A·s/V"), ("pF,皮法", 1e-12, "F"), ("H,亨,亨利,henry", 1, "V·s/A"), ("T,特斯拉,tesla", 1, "V·s/m2"), ("lx,勒克斯,lux", 1, "lm/m2"),
    ];

    private static readonly (string Name, double Size)[] Prefixes =
    [
        ("", 1), ("k", 1e3), ("千", 1e3), ("kilo", 1e3), ("M", 1e6), ("兆", 1e6), ("mega", 1e6), ("G", 1e9), ("h", 100), ("百", 100), ("d", 0.1), ("c", 0.01), ("厘", 0.01), ("centi", 0.01),
        ("m", 1e-3), ("毫", 1e-3), ("milli", 1e-3), ("u", 1e-6), ("μ", 1e-6), ("微", 1e-6), ("micro", 1e-6), ("n", 1e-9), ("纳", 1e-9), ("nano", 1e-9),
    ];

    private const int LongestName = 24;

    private static readonly Dictionary<string, List<(string Name, UnitOfMeasure Unit)>> Known = new(StringComparer.OrdinalIgnoreCase);

    static UnitOfMeasure()
    {
        var quantities = 0;
        foreach (var (names, size, of) in Table)
        {
            var whole = of switch { "" => new(1, 1L << 5 * quantities++), "1" => new(1, 0), _ => Read(of, 0, isPrinted: true).Ways[0] };
            foreach (var name in names.Split(','))
            {
                if (!Known.TryGetValue(name, out var ways)) Known[name] = ways = [];
                ways.Add((name, new(whole.Size * size, whole.Quantity)));
            }
        }
    }

    public bool Is(UnitOfMeasure other) => Quantity == other.Quantity && Math.Abs(Size / other.Size - 1) < 0.001;

    /// <summary>The unit that begins there, in all ways in which it can be taken: nm is a nanometre or a newton metre. None where a word stands.</summary>
    /// <param name="isPrinted">Authors write mg and Mg as they mean it, learners in a hurry.</param>
    public static (UnitOfMeasure[] Ways, int End) Read(string text, int at, bool isPrinted = false)
    {
        var (ways, end, isPer) = (new UnitOfMeasure[] { new(1, 0) }, at, false);
        // No unit has more parts, and each can double the ways.
        for (var parts = 0; parts < 6; parts++)
        {
            var joint = Joint().Match(text, end);
            var (part, next) = Part(text, joint.Index + joint.Length, isPrinted);
            var power = Power().Match(text, next);
            next += power.Length;
            var times = power.Length > 0 ? int.Parse(power.Groups[1].ValueSpan, CultureInfo.InvariantCulture) : joint.Groups["square"].Success ? 2 : joint.Groups["cubic"].Success ? 3 : 1;
            // Behind a blank may stand the L-1 of mol L-1, but else what was measured.
            if (part.Length == 0 || end > at && joint.Groups["blank"].Success && times > 0) break;
            isPer |= joint.Groups["per"].Success;
            if (isPer) times = -times;
            ways = [.. from whole in ways from unit in part select new UnitOfMeasure(whole.Size * Math.Pow(unit.Size, times), whole.Quantity + times * unit.Quantity)];
            end = next;
        }
        return (Array.FindAll(ways, static way => way != new UnitOfMeasure(1, 0)), end);
    }

    /// <summary>What is taken 每日, in 24小时 or "per day" is written in mg or in mg/d: the units with and without what the text takes it for; none where it names nothing.</summary>
    public static UnitOfMeasure[] Each(string text, UnitOfMeasure[] units) => Every().Match(text) is not { Success: true } every ? []
        : [.. from unit in units from each in Read(every.Groups["each"].Value, 0).Ways from whole in (UnitOfMeasure[])
            [new(unit.Size / each.Size, unit.Quantity - each.Quantity), new(unit.Size * each.Size, unit.Quantity + each.Quantity)] where !whole.Is(new(1, 0)) select whole];

    private static (UnitOfMeasure[] Ways, int End) Part(string text, int at, bool isPrinted)
    {
        var letters = isPrinted ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;
        var ways = new List<UnitOfMeasure>();
        for (var end = Math.Min(text.Length, at + LongestName); end > at; end--)
        {
            foreach (var (prefix, size) in Prefixes)
                if (string.Compare(text, at, prefix, 0, prefix.Length, letters) == 0 && Known.TryGetValue(text[Math.Min(end, at + prefix.Length)..end], out var known))
                    foreach (var (name, unit) in known)
                        // M is a concentration or, in a hurry, a metre; m is no concentration.
                        if (string.Compare(text, end - name.Length, name, 0, name.Length, name == "M" ? StringComparison.Ordinal : letters) == 0) ways.Add(new(unit.Size * size, unit.Quantity));
            if (ways.Count > 0 && Ending().Match(text, end) is { Success: true } ending) return ([.. ways], end + ending.Length);
            ways.Clear();
        }
        return ([], at);
    }

    [GeneratedRegex(@"(?:每|\bper )(?<each>[^\W0-9]+)|(?<each>\bdaily\b|24 ?(?:小时|h\b))", RegexOptions.IgnoreCase)]
    private static partial Regex Every();

    /// <summary>What stands before each part. In brackets only what all of it is divided by.</summary>
    [GeneratedRegex(@"\G(?:\s*[(\[]?\s*(?<per>/|每|per\b)\s*\(?\s*|\s*[·*]\s*|\.|(?<blank>\s*[(\[]?\s*))(?:(?:(?<square>平方|二次方|square )|(?<cubic>立方|三次方|cubic ))(?=\w))?", RegexOptions.IgnoreCase)]
    private static partial Regex Joint();

    /// <summary>m2, m^2, m^(-2) and m-2.</summary>
    [GeneratedRegex(@"\G\^?(?:(?<1>[-+]?[1-3])|\((?<1>[-+]?[1-3])\))(?!\.?[0-9])")]
    private static partial Regex Power();

    /// <summary>Words may have their plural.</summary>
    [GeneratedRegex(@"\G(?:(?<![a-zA-Z])|(?<=[a-zA-Z]{2})s?(?![a-zA-Z])|(?![a-zA-Z]))")]
    private static partial Regex Ending();
}
