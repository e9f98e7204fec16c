using Engine.Base;

namespace Player.Core;

/// <summary>
/// What the learner is told once he has answered or sent something, such as the marks of a judged question. The second
/// half of a double click must not take it away unread.
/// </summary>
public struct ShownAnswer
{
    private const float DoubleClick = 0.4f;

    private double since;

    public readonly bool WasSeen => Time.Now - since > DoubleClick;

    public void Show() => since = Time.Now;
}
