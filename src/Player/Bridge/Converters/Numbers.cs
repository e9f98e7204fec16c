using System.Globalization;
using System.Text.RegularExpressions;

namespace Player.Bridge;

internal static partial class Numbers
{
    /// <summary>Reads a number as it is written here, with a point. A comma separates thousands; elsewhere it is somebody's decimal sign, and "2,5" is not 25.</summary>
    public static bool TryRead(string text, out float value)
    {
        value = 0;
        return !StrayComma().IsMatch(text) && float.TryParse(text, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.CurrentCulture, out value);
    }

    [GeneratedRegex(@",(?!\d{3}(?!\d))")]
    private static partial Regex StrayComma();

    /// <summary>Whether two numbers differ by no more than rounding does.</summary>
    public static bool Same(float a, float b) => MathF.Abs(a - b) < MathF.Max(1e-6f * MathF.Max(MathF.Abs(a), MathF.Abs(b)), 8 * float.Epsilon);

    /// <summary>The whole part; what no int holds becomes the nearest one that does, and what is no number 0.</summary>
    public static int Whole(float value) => (int)value;
}
