using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>A drag that sets values. When it is let go they are judged, and the learner can go on adjusting.</summary>
public abstract class AdjustedTrigger(bool moves = true) : DraggableTrigger(moves)
{
    /// <summary>A right value finishes the step without a question.</summary>
    public bool autoFinishWhenDatumGetRight;

    /// <summary>The learner confirms a wrong value.</summary>
    public SceneEvent datumWrongAction = new();

    protected abstract bool HasDatum { get; }
    protected abstract bool IsRight { get; }

    /// <summary>Nothing is left to adjust.</summary>
    protected virtual bool IsAllRight => IsRight;

    /// <summary>What the learner has not done yet, if he has only clicked.</summary>
    protected abstract string? Missing { get; }

    /// <summary>Its value counts already and stays.</summary>
    protected virtual bool IsSet => triggered;

    /// <summary>What was turned or pushed stays as it is.</summary>
    protected override void Abandon() => Drag.GiveUp(home: false);

    protected override void OnEndDrag(Hand hand)
    {
        if (!JudgeSpecialCondition(hand)) return;
        var right = IsRight;
        // Its value stands since an earlier step: a mere click does not do this one.
        var missing = IsAllRight && !triggered ? null : Missing;
        ValueQuestion.Ask(this, !HasDatum || IsAllRight && autoFinishWhenDatumGetRight && missing is null, Drag.Value, right ? null : datumWrongAction, missing, () => ExecuteTrigger(hand));
    }

    /// <summary>Says what the thing is set to, as long as it is held.</summary>
    protected void Tell(Datum? one, Datum? other = null)
    {
        if (!IsSet) Drag.Value = string.Join("  ", new[] { one, other }.Where(datum => datum != null).Select(datum => $"{Wording.Of(datum!.showName)} {datum.GetValueString()}".Trim()));
    }

    /// <summary>Shows a value while it changes, or with the last one notes what the learner did.</summary>
    protected void Drive(TaskDatum? datum, float value, bool record = false)
    {
        if (datum == null || IsSet) return;
        if (datum is TaskFloatDatum) datum.SetValue(Culture.Text(value), record);
        else if (datum is TaskIntDatum) datum.SetValue($"{(int)MathF.Round(value)}", record);
        else Log.Warn("拖拽到目标仅支持驱动TaskFloatDatum和TaskIntDatum类型的数据。", source: this);
    }

    protected void Correct(TaskDatum? datum)
    {
        if (datum != null && !IsSet) targetStep!.Judge(datum, datum.showTipsAfterSettingRightValue ? RightValue.Reason : RightValue.Untold);
    }

    protected void PutRight(TaskDatum? datum)
    {
        if (datum != null && !IsSet) datum.SetRightValue();
    }
}
