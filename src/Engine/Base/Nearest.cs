namespace Engine.Base;

/// <summary>Finds the name that an author probably meant.</summary>
public static class Nearest
{
    /// <summary>"; did you mean X?", or nothing when no name is near enough.</summary>
    public static string Hint(string wrong, IEnumerable<string> names) => Of(wrong, names) is { } best ? $"; did you mean {best}?" : "";

    /// <summary>The name that is near enough; none if there is none.</summary>
    public static string? Of(string wrong, IEnumerable<string> names)
    {
        string? best = null;
        var least = Math.Max(3, wrong.Length / 2);
        foreach (var name in names)
        {
            if (Math.Abs(name.Length - wrong.Length) >= least) continue;
            var distance = Distance(wrong, name, static (a, b) => char.ToLowerInvariant(a) == char.ToLowerInvariant(b));
            if (distance < least) (best, least) = (name, distance);
        }
        return best;
    }

    /// <summary>The same; where no name is near, all of them.</summary>
    public static string HintOrAll(string wrong, IEnumerable<string> names) =>
        Hint(wrong, names) is { Length: > 0 } hint ? hint : $". There are: {string.Join(", ", names.Distinct().Order(StringComparer.OrdinalIgnoreCase))}";

    /// <summary>How many letters have to be added, left out or exchanged to make one text of the other.</summary>
    public static int Distance(string a, string b, Func<char, char, bool> same)
    {
        var row = new int[b.Length + 1];
        for (var j = 0; j <= b.Length; j++) row[j] = j;
        for (var i = 1; i <= a.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var j = 1; j <= b.Length; j++)
            {
                var cost = same(a[i - 1], b[j - 1]) ? 0 : 1;
                (diagonal, row[j]) = (row[j], Math.Min(Math.Min(row[j], row[j - 1]) + 1, diagonal + cost));
            }
        }
        return row[^1];
    }
}
