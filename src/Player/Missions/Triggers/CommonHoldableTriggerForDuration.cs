using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>A button that must be held for a time. How long it was held becomes a value.</summary>
public sealed class CommonHoldableTriggerForDuration() : JudgedHoldableTrigger(moves: false)
{
    public float targetHoldingDuration = 1;

    /// <summary>A yes or no, an integer or a float.</summary>
    public CommonDatum? triggerDatum;

    /// <summary>The values for no hold and for the whole time; the seconds themselves if not set.</summary>
    public Vector2 datumMinMax;

    /// <summary>Hands every listener how much of the time has passed, from 0 to 1, as long as its object is active.</summary>
    public SceneEvent<float> onPressingDurationChanged = new();

    private readonly Holding holding = new();
    private AuthoredCall[] listeners = [];
    private float? shownValue;

    public float pressingDuration => holding.Seconds;

    private bool IsLongEnough => pressingDuration >= targetHoldingDuration;

    /// <summary>What the hold has come to.</summary>
    public float totalValue => datumMinMax == default || targetHoldingDuration <= 0 ? pressingDuration
        // The share first: the whole time has to come to the last value, and not to a hair less, of which an integer loses one.
        : datumMinMax.X + (datumMinMax.Y - datumMinMax.X) * (pressingDuration / targetHoldingDuration);

    internal override IEnumerable<(CommonDatum? Datum, IEnumerable<float> Settings)> Sets =>
        [(triggerDatum, ValueScale.Settings(new(0, targetHoldingDuration), datumMinMax == default ? new(0, targetHoldingDuration) : datumMinMax, DistributionType.Linear, 0))];

    protected override bool HasDatum => triggerDatum != null;
    protected override bool IsRight => triggerDatum != null && triggerDatum.IsRight();

    protected override string? Missing => holding.IsMeant ? null : ValueQuestion.Hold;

    protected override void OnWake()
    {
        base.OnWake();
        // They get the progress whatever else was wired as their argument.
        listeners = [.. onPressingDurationChanged.Authored.Where(call => call.Target is Component).Select(call => new AuthoredCall(call.Target, call.Member, passValue: true))];
    }

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        holding.Begin();
        shownValue = null;
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        holding.Follow(targetHoldingDuration);
        if (targetHoldingDuration > 0)
            foreach (var call in listeners)
                if (call.Target is Component { Owner: var owner } && owner != null && owner.ActiveInHierarchy) call.Invoke(pressingDuration / targetHoldingDuration);
        if (shownValue == totalValue) return;
        shownValue = totalValue;
        ShowValue();
        if (triggerDatum is CommonIntDatum or CommonFloatDatum) Tell(triggerDatum);
        else Drag.Value = holding.Progress(ShownName, targetHoldingDuration);
    }

    /// <summary>Nothing has been held yet.</summary>
    protected override void OnReopen(CommonStepBase step)
    {
        holding.Begin();
        ShowValue();
    }

    private void ShowValue()
    {
        if (triggerDatum == null || triggered) return;
        if (triggerDatum is CommonBoolDatum) triggerDatum.SetValue(IsLongEnough ? "true" : "false", false);
        else if (triggerDatum is CommonIntDatum or CommonFloatDatum) Set(triggerDatum, Measured, record: false);
    }

    protected override void OnEndDrag(Hand hand)
    {
        JudgeRelease(hand);
        Drag.TellEnd();
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum == null || triggered) return;
        // Confirmed, a hold that was too short counts.
        if (triggerDatum is CommonBoolDatum) triggerDatum.BeRight();
        else if (triggerDatum is CommonIntDatum or CommonFloatDatum) Set(triggerDatum, Measured, record: true);
        else Log.Warn("暂未定义按压时间驱动该类型的数据——" + triggerDatum.GetType().Name, source: this);
        Correct(triggerDatum);
    }

    protected override void OnAutoExecute()
    {
        if (triggerDatum == null || triggered) return;
        triggerDatum.SetRightValue();
        TipsWinManager.Tell("该步骤的值已自动设置为" + triggerDatum.GetValueString(), seconds: 3);
    }

    /// <summary>Of an integer, only what is complete counts.</summary>
    private string Measured => triggerDatum is CommonIntDatum ? $"{(int)totalValue}" : Culture.Text(totalValue);
}
