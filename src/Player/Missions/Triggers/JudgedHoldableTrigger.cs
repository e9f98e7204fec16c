using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>A trigger that sets values while it is held. When it is let go they are judged, and the learner can go on adjusting.</summary>
public abstract class JudgedHoldableTrigger(bool moves = true) : CommonHoldableTrigger(moves)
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

    protected override void OnEndDrag(Hand hand)
    {
        Drag.TellEnd();
        JudgeRelease(hand);
    }

    protected void JudgeRelease(Hand hand)
    {
        if (!JudgeSpecialCondition(hand)) return;
        var right = IsRight;
        // Who has only tried it may still choose how he wants to work.
        if (HasDatum && !right && RefuseEarly()) return;
        // Its value stands since an earlier step: a mere click does not do this one.
        var missing = IsAllRight && !triggered ? null : Missing;
        ValueQuestion.Ask(this, !HasDatum || IsAllRight && autoFinishWhenDatumGetRight && missing is null, Drag.Value, right ? null : datumWrongAction, missing, () => ExecuteTrigger(hand));
    }

    /// <summary>What was turned or pushed stays as it is.</summary>
    protected override void Abandon() => Drag.GiveUp(home: false);

    /// <summary>Says what the thing is set to, as long as it is held.</summary>
    protected void Tell(Datum? one, Datum? other = null)
    {
        if (!triggered) Drag.Value = string.Join("  ", new[] { one, other }.Where(datum => datum != null).Select(datum => $"{Wording.Of(datum!.showName)} {datum.GetValueString()}".Trim()));
    }

    /// <summary>Shows a value while it changes, or with the last one notes what the learner did.</summary>
    protected void Drive(CommonDatum? datum, float value, bool record)
    {
        if (datum == null || triggered) return;
        switch (datum)
        {
            case CommonFloatDatum: Set(datum, Culture.Text(value), record); break;
            case CommonIntDatum: Set(datum, $"{(int)MathF.Round(value)}", record); break;
            default: Log.Warn("拖拽到目标仅支持驱动CommonFloatDatum和CommonIntDatum类型的数据。", source: this); break;
        }
    }

    protected static void Set(CommonDatum datum, string text, bool record)
    {
        datum.SetValue(text, false);
        // As the learner has read it, and not with all decimals of a hand.
        if (record) datum.SetValue(datum is CommonFloatDatum number ? Culture.Text(number.value) : text);
    }

    /// <summary>A wrong value costs the whole step and is put right, so that later steps can rely on it.</summary>
    protected void Correct(CommonDatum? datum)
    {
        if (datum == null || triggered || datum.IsRight()) return;
        SoundManager.TellMistake();
        var reason = datum.showTipsAfterSettingRightValue ? $"正确取值应该为： {datum.GetRightValueString()}，已自动更正以确保后续步骤正常执行" : "";
        if (targetStep != null) targetStep.MinusOperateScoreOfStepByRatio(Scoring.WrongValue, reason);
        else TipsWinManager.Tell(reason);
        datum.SetRightValue();
    }
}
