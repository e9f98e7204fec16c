using Engine.Base;

namespace Player.Judging;

/// <summary>The marks that a judged question shows. The second half of a double click must not take them away unread.</summary>
public struct ShownAnswer
{
    private const float DoubleClick = 0.4f;

    private double since;

    public readonly bool WasSeen => Time.Now - since > DoubleClick;

    public void Show() => since = Time.Now;
}
