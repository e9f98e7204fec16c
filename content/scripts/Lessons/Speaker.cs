using Engine.Animation;
using Player.Missions;
using Player.Viewers;

namespace Lessons;

/// <summary>
/// Moves a person as long as the line of a talk is heard that begins now, in whatever language. It stands beside his animator;
/// an event calls it with the trigger that moves him, such as "Talk".
/// </summary>
public sealed class Speaker : HotFixClassBase
{
    private bool speaks;

    /// <summary>0 until it is known.</summary>
    private int line;

    public override void VDefaultVoidMethodStr(string str)
    {
        (speaks, line) = (true, 0);
        Show(str);
    }

    public override void Update()
    {
        if (!speaks) return;
        var heard = CommonChatTrigger.LineHeard;
        // The call comes just before the line.
        if (line == 0) line = heard;
        if (heard != 0 && heard == line) return;
        speaks = false;
        Show("Idle");
    }

    private void Show(string trigger) => myTransform!.Get<Animator>()!.SetTrigger(trigger);
}
