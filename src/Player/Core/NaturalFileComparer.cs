using System.Text.RegularExpressions;

namespace Player.Core;

/// <summary>Orders files by their names as people do: "2.png" comes before "10.png".</summary>
public sealed partial class NaturalFileComparer : IComparer<string>
{
    public static readonly NaturalFileComparer Instance = new();

    public int Compare(string? x, string? y)
    {
        var (a, b) = (Runs().Matches(Path.GetFileName(x ?? "")), Runs().Matches(Path.GetFileName(y ?? "")));
        for (var i = 0; i < Math.Min(a.Count, b.Count); i++)
        {
            var order = int.TryParse(a[i].ValueSpan, out var first) && int.TryParse(b[i].ValueSpan, out var second) ? first.CompareTo(second)
                : string.Compare(a[i].Value, b[i].Value, StringComparison.OrdinalIgnoreCase);
            if (order != 0) return order;
        }
        return a.Count - b.Count;
    }

    [GeneratedRegex("[0-9]+|[^0-9]+")]
    private static partial Regex Runs();
}
