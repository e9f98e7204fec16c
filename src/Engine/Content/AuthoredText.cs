/*
 * Turns the text of an attribute into a boxed value of the type wanted, and words the messages for
 * when that fails. TryParse picks a branch by type and passes texts of several numbers through
 * Numbers, while Form describes the same types and Hint looks for a near name. Colours are left to
 * ParseColor and ColorNames, which have to be set before a colour can be read or suggested. A text
 * that does not fit gives false, null or an empty array, not an exception.
 */
using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>Values as authors write them in an attribute.</summary>
internal static partial class AuthoredText
{
    /// <summary>
    /// A delegate of its own, since Func cannot have an out parameter.
    /// </summary>
    public delegate bool ColorParser(string text, out Color color);

    /// <summary>How colours are written; the interface's theme knows the names.</summary>
    public static ColorParser ParseColor { get; set; } = static (_, out color) => { color = default; return false; };

    /// <summary>
    /// Asked anew for each hint; while it is empty, a wrong colour gets no suggestion.
    /// </summary>
    public static Func<IEnumerable<string>> ColorNames { get; set; } = static () => [];

    /// <summary>What a value of this type looks like, for messages; none for types that are not written as one text.</summary>
    public static string? Form(Type type) =>
        type == typeof(string) ? "a text"
        : type == typeof(bool) ? "true or false"
        : type == typeof(float) || type == typeof(double) ? "a number"
        : type == typeof(int) || type == typeof(long) || type == typeof(byte) || type == typeof(ushort) ? "a whole number"
        : type == typeof(Vector2) ? "two numbers"
        : type == typeof(Vector3) ? "three numbers"
        : type == typeof(Vector4) ? "four numbers"
        : type == typeof(Quaternion) ? "three angles"
        : type == typeof(Color) ? "a colour such as accent, #62D5D1 or 1 0.5 0"
        : type == typeof(Gradient) ? "colours with their places, such as 0 white, 0.5 accent, 1 #62D5D1"
        : type == typeof(LayerMask) ? "names of layers"
        : type.IsEnum ? $"one of {string.Join(", ", Enum.GetNames(type))}"
        : null;

    /// <summary>The name that was probably meant where a value is one of many names; "" where it is not.</summary>
    public static string Hint(string text, Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(Color)) return Nearest.Hint(text, ColorNames());
        if (type.IsEnum) return Nearest.Hint(text, Enum.GetNames(type));
        if (type != typeof(LayerMask)) return "";
        // Only the first unknown layer is looked up: in "all but A, B" the prefix goes first, then
        // A and B are tried in turn.
        var wrong = text.Replace("all but ", "").Split(',', StringSplitOptions.TrimEntries).FirstOrDefault(name => Layers.Number(name) < 0);
        return wrong is null ? "" : Nearest.Hint(wrong, Layers.AllNames);
    }

    /// <summary>
    /// Form knows no nullable types, so they are unwrapped here. A type added to Form needs its
    /// branch in TryParse too, or it counts as plain and is never read.
    /// </summary>
    public static bool IsPlain(Type type) => Form(Nullable.GetUnderlyingType(type) ?? type) is not null;

    public static bool TryParse(string text, Type type, out object? value)
    {
        value = null;
        // Returned before the trimming below, so a text keeps its blanks.
        if (type == typeof(string)) { value = text; return true; }
        // A boxed int serves for int? as well, so the branches need only the inner type.
        type = Nullable.GetUnderlyingType(type) ?? type;
        text = text.Trim();
        if (type == typeof(bool))
        {
            if (text is not ("true" or "false")) return false;
            value = text == "true";
            return true;
        }
        // Whole numbers out of range fail instead of wrapping: 300 is no byte.
        if (type == typeof(int)) return int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var i) && Give(i, out value);
        if (type == typeof(long)) return long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var l) && Give(l, out value);
        if (type == typeof(byte)) return byte.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var b) && Give(b, out value);
        if (type == typeof(ushort)) return ushort.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var u) && Give(u, out value);
        // Goes through Numbers, so "0,5" becomes two numbers and is refused.
        if (type == typeof(float)) return Numbers(text) is [var f] && Give(f, out value);
        if (type == typeof(double)) return double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var d) && Give(d, out value);
        if (type == typeof(Vector2)) return Numbers(text) is [var x, var y] && Give(new Vector2(x, y), out value);
        // One number stands for all three: "2" gives (2, 2, 2).
        if (type == typeof(Vector3))
            return Numbers(text) switch
            {
                [var x, var y, var z] => Give(new Vector3(x, y, z), out value),
                [var all] => Give(new Vector3(all), out value),
                _ => false,
            };
        if (type == typeof(Vector4)) return Numbers(text) is [var x4, var y4, var z4, var w4] && Give(new Vector4(x4, y4, z4, w4), out value);
        if (type == typeof(Quaternion)) return Numbers(text) is [var p, var q, var r] && Give(Angles.FromEuler(new(p, q, r)), out value);
        if (type == typeof(Color)) return ParseColor(text, out var color) && Give(color, out value);
        if (type == typeof(Gradient)) return ParseGradient(text) is { } gradient && Give(gradient, out value);
        if (type == typeof(LayerMask)) return LayerMask.TryParse(text, out var mask) && Give(mask, out value);
        return type.IsEnum && Enum.TryParse(type, text, ignoreCase: true, out value);
    }

    /// <summary>
    /// Each part is a place, a blank and a colour, which may hold blanks itself: "0.5 1 0.5 0" is
    /// the colour "1 0.5 0" at 0.5. One bad part, or a place outside 0 to 1, refuses the whole.
    /// </summary>
    private static Gradient? ParseGradient(string text)
    {
        var stops = new List<(float, Color)>();
        foreach (var part in text.Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            var blank = part.IndexOf(' ');
            if (blank < 0 || Numbers(part[..blank]) is not [>= 0 and <= 1 and var place] || !ParseColor(part[blank..].Trim(), out var color)) return null;
            stops.Add((place, color));
        }
        return stops.Count == 0 ? null : new([.. stops]);
    }

    /// <summary>
    /// Always true, so that it can end an &amp;&amp; chain: value stays null unless everything
    /// before it succeeded.
    /// </summary>
    private static bool Give(object from, out object? value)
    {
        value = from;
        return true;
    }

    /// <summary>
    /// Failure is an empty array, which matches none of the callers' patterns, just as a wrong
    /// count does.
    /// </summary>
    private static float[] Numbers(string text)
    {
        // "0,5 1" has a comma for a point: read on, it would be three numbers. In a text of a million signs it would be looked for all day.
        if (text.Length < 1000 && text.Contains(',') && CommaForPoint().IsMatch(text)) return [];
        var parts = text.Split([' ', ',', '\n', '\t'], StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[parts.Length];
        // The check for finite numbers is needed because TryParse accepts "NaN" and turns "1e99"
        // into infinity.
        for (var i = 0; i < parts.Length; i++)
            if (!float.TryParse(parts[i], NumberStyles.Float, CultureInfo.InvariantCulture, out numbers[i]) || !float.IsFinite(numbers[i])) return [];
        return numbers;
    }

    /// <summary>
    /// A comma between two digits is suspect only if the text has a blank elsewhere: "0,5 1" and "1
    /// 0,5" match, "1,2,3" and "1, 2, 3" do not.
    /// </summary>
    [GeneratedRegex(@"\d,\d.*\s\S|\S\s.*\d,\d")]
    private static partial Regex CommaForPoint();
}
