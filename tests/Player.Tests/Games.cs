using System.Globalization;

namespace Player.Tests;

/// <summary>
/// Games play what can happen in any order, by a number that a failing test names. A few run with all other tests;
/// `scripts/clumsy` plays more, and CLUMSY=7-9 those.
/// </summary>
internal static class Games
{
    public static IEnumerable<int> Numbers(int usual)
    {
        if (Environment.GetEnvironmentVariable("CLUMSY")?.Split('-') is not [var first, var last]) return Enumerable.Range(1, usual);
        var from = int.Parse(first, CultureInfo.InvariantCulture);
        return Enumerable.Range(from, int.Parse(last, CultureInfo.InvariantCulture) - from + 1);
    }

    public static IEnumerable<TheoryDataRow<int>> Rows(int usual) => Numbers(usual).Select(static number => new TheoryDataRow<int>(number));
}
