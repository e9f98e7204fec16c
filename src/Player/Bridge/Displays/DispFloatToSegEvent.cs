/*
 * Checks a number against ranges in array order and fires the first match between the starting and
 * ended events.
 */
using Engine.Scenes;

namespace Player.Bridge;

public sealed class FloatSegEvent
{
    public float dicKeyIncludeStart, dicKeyExcludeEnd;
    public SceneEvent targetEvent = new();
}

/// <summary>Fires the event of the first range that a number lies in.</summary>
public sealed class DispFloatToSegEvent : DisplayBase
{
    public FloatSegEvent?[] segToEventsDictionary = [];

    /// <summary>The last number shown.</summary>
    [NotAuthored] public float value;

    public void Show(float value)
    {
        OnStartShow();
        this.value = value;
        if (segToEventsDictionary.Length == 0) Warn(".segToEventsDictionary 未配置");
        for (var i = 0; i < segToEventsDictionary.Length; i++)
        {
            if (segToEventsDictionary[i] is not { } range) continue;
            // The start belongs to the range and the end does not: with [0, 10) and [10, 20), the
            // number 10 fires the second.
            var (start, end) = (range.dicKeyIncludeStart, range.dicKeyExcludeEnd);
            if (!(start < end)) Warn($" 第 {i} 个区段无效（起始 >= 终止）: [{start}, {end})");
            else if (start <= value && value < end)
            {
                range.targetEvent.Invoke();
                // Later ranges are not looked at, so invalid ones there give no warning.
                break;
            }
        }
        OnEndShow();
    }
}
