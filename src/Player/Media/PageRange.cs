using System.Globalization;

namespace Player.Media;

/// <summary>The pages of a deck that are meant, counted from 0; -1 where no page is named.</summary>
/// <param name="End">Before the start it limits nothing, and only the buttons stop there.</param>
public readonly record struct PageRange(int Start, int End)
{
    public static readonly PageRange All = new(-1, -1);

    private bool IsClosed => Start >= 0 && End >= Start;

    /// <summary>Reads "3-5" or "3", counted from 1.</summary>
    public static PageRange Parse(string text)
    {
        var parts = text.Split('-');
        return !int.TryParse(parts[0], CultureInfo.InvariantCulture, out var start) ? All
            : new(start - 1, parts.Length > 1 && int.TryParse(parts[1], CultureInfo.InvariantCulture, out var end) ? end - 1 : -1);
    }

    public bool Has(int index) => index >= Start && index <= End;

    /// <summary>The page to show when one is asked for, in a deck of so many.</summary>
    public int Limit(int index, int pages)
    {
        if (IsClosed) index = Math.Clamp(index, Start, End);
        else if (Start >= 0 && End < 0) index = Math.Max(index, Start);
        return Math.Clamp(index, 0, Math.Max(0, pages - 1));
    }

    public bool HasNext(int index, int pages) => index != (End >= 0 ? Math.Min(End, pages - 1) : pages - 1);

    public bool HasLast(int index) => index != Math.Max(0, Start);

    /// <summary>How whoever opened the deck knows a page: counted from the first that is meant.</summary>
    public int NumberOf(int index) => index - Math.Max(0, Start);

    public int CountOf(int pages) => IsClosed ? Math.Min(End, pages - 1) - Start + 1 : Start >= 0 && End < 0 ? pages - Start : pages;
}
