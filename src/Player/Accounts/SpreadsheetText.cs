using System.Text.RegularExpressions;

namespace Player.Accounts;

/// <summary>
/// Texts that a spreadsheet program would take for something else when it opens a table: it drops the zeros before an
/// account, rounds a long one, and makes a date of "3-1". A tab behind them keeps them as they are.
/// </summary>
public static partial class SpreadsheetText
{
    public static string Keep(string text) => Number().IsMatch(text) || Date().IsMatch(text) ? text + '\t' : text;

    /// <summary>With a zero before it, more than 11 digits, or an exponent.</summary>
    [GeneratedRegex(@"^(0\d+|\d{12,}|\d+(\.\d+)?E[+-]?\d+)$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex Number();

    private const string Month = "(jan(uary)?|feb(ruary)?|mar(ch)?|apr(il)?|may|june?|july?|aug(ust)?|sept?(ember)?|oct(ober)?|nov(ember)?|dec(ember)?)";

    /// <summary>Also times, and the names of months with a number.</summary>
    [GeneratedRegex(@"^(\d{1,4}[-/]\d{1,2}([-/]\d{1,4})?|\d{1,2}:\d{2}(:\d{2})?|(\d{4}年)?\d{1,2}月(\d{1,2}日)?|\d{4}年|\d{1,2}[- ]?" + Month + @"([- ]?\d{1,4})?|" + Month + @"[- ]?\d{1,4})$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex Date();
}
