using Engine.Interface;

namespace Player.Core;

/// <summary>Captures all that a scroll view shows, from the first row to the last, wherever it stands.</summary>
public static class GeneralCapturer
{
    /// <returns>None while the view is not shown.</returns>
    public static Capture? CaptureContent(ScrollView scrollView)
    {
        var content = scrollView.content!;
        if (!content.Owner.ActiveInHierarchy) return null;
        var ends = new List<float>();
        var drawing = new Drawing(content.Owner);
        FindEnds(content, content, ends);
        return new(drawing, ends);
    }

    private static void FindEnds(Rect element, Rect whole, List<float> ends)
    {
        if (IsColumn(element))
            foreach (var row in Rows(element)) FindEnds(row, whole, ends);
        // A page that ended there would leave it alone.
        else if (!IsHeading(element)) ends.Add(whole.LocalMax.Y - whole.Owner.PointToLocal(element.WorldCorners.LowerLeft).Y);
    }

    /// <summary>Several things stand in it one below the other; a text in its frame is one row.</summary>
    private static bool IsColumn(Rect element) => Rows(element) is var rows && (rows.Count > 1 || rows is [var only] && IsColumn(only));

    private static bool IsHeading(Rect row) => row.Owner.GetBelow<Label>() is { Style: "title" or "strong" };

    private static List<Rect> Rows(Rect element) => element.Owner.Get<Stack>() is { Vertical: true }
        ? [.. element.Owner.Children.ToArray().Where(child => child.Active).Select(child => child.Get<Rect>()!).Where(row => !row.Free)] : [];
}

/// <summary>What was captured, and where its rows end, in units from the top. A heading belongs to the row below it.</summary>
public sealed record Capture(Drawing Drawing, IReadOnlyList<float> RowEnds) : IDisposable
{
    public void Dispose() => Drawing.Dispose();
}
