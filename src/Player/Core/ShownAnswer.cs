using System.Numerics;
using Engine.Base;
using Engine.Interface;

namespace Player.Core;

/// <summary>
/// What the learner is told or asked next once he has answered or sent something, such as the marks of a judged question. The
/// second half of a double click must not take it away unread.
/// </summary>
public struct ShownAnswer
{
    private const float DoubleClick = 0.4f;

    /// <summary>Seconds in which nobody has read a question and means the place where he has clicked last.</summary>
    private const float TimeToRead = 1;

    /// <summary>How far a hand slips between two clicks on one thing, as a share of the screen's height.</summary>
    private const float Slip = 0.03f;

    /// <summary>Nothing holds anybody up as long as nothing was shown.</summary>
    private double? since;
    private Vector2 clickedAt;

    public readonly bool WasSeen => !(Time.Now - since <= DoubleClick);

    /// <summary>Long enough to see that it is another question, wherever the pointer has gone.</summary>
    public readonly bool StoodLong => !(Time.Now - since <= TimeToRead);

    /// <summary>For questions, which a slow double click answers, too. Whoever has moved on knows them by heart.</summary>
    public readonly bool WasRead => StoodLong || Vector2.Distance(Pointers.Pointing, clickedAt) > Screen.Height * Slip;

    public void Show() => (since, clickedAt) = (Time.Now, Pointers.Pointing);
}
