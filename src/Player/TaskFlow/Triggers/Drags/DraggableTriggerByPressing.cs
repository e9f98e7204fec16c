using Engine.Base;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>A button that must be held for a time. How long it was held becomes a value.</summary>
public sealed class DraggableTriggerByPressing() : AdjustedTrigger(moves: false)
{
    /// <summary>A yes or no, a whole number or a decimal.</summary>
    public TaskDatum? triggerDatum;

    /// <summary>Seconds that make a yes.</summary>
    public float targetPressingDuration = 1;

    private readonly Holding holding = new();

    /// <summary>Seconds, to a tenth.</summary>
    public float pressingDuration { get; private set; }

    protected override bool HasDatum => triggerDatum != null;
    protected override bool IsRight => triggerDatum != null && triggerDatum.IsRight();

    protected override string? Missing => holding.IsMeant ? null : ValueQuestion.Hold;

    /// <summary>Of a whole number, only what is complete counts.</summary>
    private string Measured => triggerDatum switch
    {
        TaskBoolDatum => pressingDuration >= targetPressingDuration ? "true" : "false",
        TaskIntDatum => $"{(int)pressingDuration}",
        _ => Culture.Text(pressingDuration),
    };

    protected override void OnStartDraggingTrigger(Hand hand)
    {
        holding.Begin();
        pressingDuration = 0;
    }

    protected override void OnHoldingTrigger(Hand hand)
    {
        holding.Follow();
        var now = Culture.Round(holding.Seconds, 1);
        // Who only clicks is told, too, that nothing is reached yet.
        if (now == pressingDuration && Drag.Value.Length > 0) return;
        pressingDuration = now;
        Set(record: false);
        if (triggerDatum is TaskIntDatum or TaskFloatDatum) Tell(triggerDatum);
        else Drag.Value = holding.Progress(Wording.Of(actorName), targetPressingDuration);
    }

    protected override void OnEndDrag(Hand hand)
    {
        // Numbers are seen in the value itself, and what is right is noted when it counts.
        if (curHand == hand)
        {
            Set(record: false);
            if (!IsRight) Set(record: triggerDatum is TaskBoolDatum && holding.IsMeant);
        }
        base.OnEndDrag(hand);
    }

    protected override void OnExecuteTrigger()
    {
        if (triggerDatum == null || triggered) return;
        // Confirmed, a hold that was too short counts.
        if (triggerDatum is TaskBoolDatum && IsRight) triggerDatum.SetValue(Measured);
        else if (triggerDatum is TaskBoolDatum) triggerDatum.BeRight();
        else if (triggerDatum is TaskStringDatum) Log.Warn("暂未定义按压时间驱动该类型的数据——" + triggerDatum.GetType().Name, source: this);
        else Set(record: false);
        Correct(triggerDatum);
    }

    protected override void OnAutoExecute()
    {
        if (!triggered) QVStep.PutRight(triggerDatum);
    }

    private void Set(bool record)
    {
        if (triggerDatum != null && triggerDatum is not TaskStringDatum && !triggered) triggerDatum.SetValue(Measured, record);
    }
}
