namespace Player.AI;

/// <summary>Cuts a reply that is still arriving into its events, between which lines are empty.</summary>
internal sealed class EventStream
{
    private const string Gap = "\n\n";

    private string text = "";
    private int at, searched;
    private bool isOver;

    /// <summary>Nothing has come yet.</summary>
    public bool IsEmpty { get; private set; } = true;

    /// <param name="isOver">Nothing follows, so what is left is an event, too.</param>
    /// <returns>Whether there may be something to read.</returns>
    public bool Add(string more, bool isOver)
    {
        // Some gateways end lines as Windows does.
        more = more.Replace("\r", "");
        IsEmpty &= more.Length == 0;
        this.isOver = isOver;
        if (more.Length > 0) (text, searched, at) = (text[at..] + more, Math.Max(0, text.Length - at - 1), 0);
        return more.Length > 0 || isOver;
    }

    /// <summary>The next event that is whole; none until more has come.</summary>
    public string? Next()
    {
        while (at < text.Length)
        {
            var end = text.IndexOf(Gap, Math.Max(at, searched), StringComparison.Ordinal);
            if (end < 0 && !isOver) break;
            var found = end < 0 ? text[at..] : text[at..end];
            at = end < 0 ? text.Length : end + Gap.Length;
            if (found.Length > 0) return found;
        }
        searched = Math.Max(at, text.Length - 1);
        return null;
    }
}
