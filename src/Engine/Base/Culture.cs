using System.Globalization;
using System.Text;

namespace Engine.Base;

/// <summary>How the whole process writes and reads numbers, dates and times, whatever the machine is set to.</summary>
public static class Culture
{
    /// <summary>Numbers with a decimal point; dates and times as 2024/3/9 8:05:00.</summary>
    public static CultureInfo Fixed { get; } = Make();

    /// <summary>Makes it the culture of all threads, and old character sets such as GB2312 known by their names.</summary>
    public static void Install()
    {
        CultureInfo.CurrentCulture = CultureInfo.CurrentUICulture = CultureInfo.DefaultThreadCurrentCulture = CultureInfo.DefaultThreadCurrentUICulture = Fixed;
        Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);
    }

    /// <summary>A number with at most seven digits, as results and data show it: 0.1, 33.33333, 12.</summary>
    public static string Text(float value) => value.ToString("G7", CultureInfo.InvariantCulture);

    /// <summary>Rounds halves to the even side, in single precision, as all scores are: 0.75 to 0.8 and 6.25 to 6.2.</summary>
    public static float Round(float value, int decimals = 0) => MathF.Round(value, decimals);

    // The system's own cultures are switched off, so it is made by hand.
    private static CultureInfo Make()
    {
        var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        var form = culture.DateTimeFormat;
        form.DateSeparator = "/";
        form.ShortDatePattern = "yyyy/M/d";
        form.LongDatePattern = "yyyy'年'M'月'd'日'";
        form.ShortTimePattern = "H:mm";
        form.LongTimePattern = "H:mm:ss";
        return CultureInfo.ReadOnly(culture);
    }
}
