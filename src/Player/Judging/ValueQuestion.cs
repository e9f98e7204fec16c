using Engine.Scenes;
using Player.Core;

namespace Player.Judging;

/// <summary>What becomes of a value that a drag has set, when the thing is let go.</summary>
public static class ValueQuestion
{
    /// <summary>Where nearly all is clicked, many click what is to be turned or held, and would agree that their step is done.</summary>
    public const string Drag = "它还没有动：要按住拖动，不动就换个方向", Hold = "点一下不够，要按住不放";

    /// <summary>Asks whether the value shall count; otherwise the learner goes on adjusting.</summary>
    /// <param name="counts">It counts without a question.</param>
    /// <param name="value">What the thing is set to: the question may cover where that is read.</param>
    /// <param name="wrong">Fires when a wrong value is confirmed; none if it is right.</param>
    /// <param name="missing">What he has to do before a wrong value can be meant; none once he has done so, or if nothing is wrong.</param>
    public static void Ask(Component trigger, bool counts, string value, SceneEvent? wrong, string? missing, Action execute)
    {
        if (counts) execute();
        else if (missing is not null) TipsWinManager.Tell(missing);
        else if (MsgWinManager.Instance is var box && box != null)
        {
            box.ShowMsg("本步骤需要验证操作的结果数据，确定的话将完成当前步骤并锁定此操作数据，取消的话还可以重新调节。" + (value.Length > 0 ? "\n" + value : ""), "确定", () =>
            {
                if (trigger == null) return;
                wrong?.Invoke();
                execute();
            }, destroys: true);
            box.LiesOverDrag = true;
        }
    }
}
