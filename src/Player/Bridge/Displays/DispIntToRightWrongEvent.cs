using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Draws a number and says of every other one whether it is that: one of a few, or any from start to end.</summary>
public sealed class DispIntToRightWrongEvent : DisplayBase
{
    public SceneEvent eventOfEqualTarget = new(), eventOfNotEqualTarget = new();
    public int[] rightIntsPool = [];
    public int rightIntsAreaStart, rightIntsAreaEnd;

    private bool hasValidTarget;

    /// <summary>The number drawn.</summary>
    public int CurrentTargetInt { get; private set; }

    protected override void OnWake() => Reset();

    public void Show(int value)
    {
        OnStartShow();
        if (hasValidTarget) (value == CurrentTargetInt ? eventOfEqualTarget : eventOfNotEqualTarget).Invoke();
        else Warn(" 正确答案未配置有效，跳过比较");
        OnEndShow();
    }

    /// <summary>Draws another number.</summary>
    public override void Reset()
    {
        hasValidTarget = rightIntsPool.Length > 0 || rightIntsAreaStart <= rightIntsAreaEnd;
        if (!hasValidTarget) Warn($" 范围无效：rightIntsAreaEnd 必须 ≥ rightIntsAreaStart（当前 {rightIntsAreaStart} ~ {rightIntsAreaEnd}）");
        else if (rightIntsPool.Length > 0) CurrentTargetInt = rightIntsPool[Random.Shared.Next(rightIntsPool.Length)];
        else CurrentTargetInt = (int)Random.Shared.NextInt64(rightIntsAreaStart, rightIntsAreaEnd + 1L);
    }
}
