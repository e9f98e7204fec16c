using System.Numerics;
using Engine.Interface;

namespace Player.Missions;

/// <summary>Gives a window at the right the room that its report needs, and takes it back for the other pages.</summary>
internal sealed class PageWidth(Rect window)
{
    private const float Narrow = 520, Report = 960;

    private (Vector2 From, Vector2 To)? movedFrom;

    /// <summary>A window that was dragged to the left has no room there for the report; afterwards it goes back to its place.</summary>
    public void Show(bool report)
    {
        var width = report ? Report : Narrow;
        if (window.Width == width || window.Above == null) return;
        var room = window.Above.Size.X;
        window.Width = width;
        if (movedFrom is { } old && window.Offset == old.To) window.Offset = old.From;
        movedFrom = null;
        var left = room * window.AnchorMin.X + window.Offset.X - window.Pivot.X * width;
        var inside = Math.Clamp(left, 0, Math.Max(0, room - width));
        if (inside == left) return;
        var from = window.Offset;
        window.Offset += new Vector2(inside - left, 0);
        movedFrom = (from, window.Offset);
    }
}
