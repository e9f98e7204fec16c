using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.TaskFlow;

/// <summary>
/// A trigger that is pressed, held while the pointer moves, and let go. What holding does, and what the release is worth, its
/// kinds say.
/// </summary>
public abstract class DraggableTrigger : OperableTrigger
{
    public SceneEvent startPressEvent = new(), endPressEvent = new();

    /// <summary>Only a press that begins a drag tells the scene.</summary>
    public bool pressEventsNeedCondition = true;

    /// <param name="moves">It goes with the pointer.</param>
    protected DraggableTrigger(bool moves = true) => Drag = new(this, moves);

    protected Drag Drag { get; }
    /// <summary>Presses on it out of turn. That is judged when it lets go in the same place: whoever drags on looks round.</summary>
    private Hand? refused;

    /// <summary>The refused press was meant for what lies beside it, or came a little early.</summary>
    private bool missed;

    /// <summary>How often it was dragged in vain: who does so once may be looking round, who tries again means the thing.</summary>
    private int vain;

    public DraggableStage dragStage => Drag.Stage;

    /// <summary>The hand that drags; none once the object went back, even if the button is still down.</summary>
    public Hand? curHand => Drag.Hand;

    /// <summary>Whoever is quick takes it while the scene still answers for the step before: it goes with him once that is over.</summary>
    protected virtual bool CanBeTakenEarly => false;

    private bool ComesNext => CanBeTakenEarly && myTaskFlowSrc != null && myTaskFlowSrc.CurStep() is { IsAnswering: true } step
        && TargetSteps.Any(next => next.OfTask() == step.OfTask() && next.NumInTask == step.NumInTask + 1);

    public override bool WaitsForDrag => !triggerIsExecuting && (IsInTargetStep() || ComesNext);

    /// <summary>Who hides or removes what is held ends the drag.</summary>
    protected override void OnDisable()
    {
        base.OnDisable();
        if (curHand == null) return;
        if (this == null) Drag.GiveUp(home: false);
        else Abandon();
    }

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        Take(hand);
    }

    private void Take(Hand hand)
    {
        var begun = Drag.Press(hand, MayDrag, startPressEvent, endPressEvent, pressEventsNeedCondition);
        (refused, missed) = (begun || triggerIsExecuting || IsInTargetStep() ? null : hand, hand.PressSparesView);
        // What is not dragged lets the learner look round.
        if (curHand == null || begun) pausingMouseRotViewWhenHolding = begun;
        if (begun) OnStartDraggingTrigger(hand);
    }

    public override void DoWnFuncBtnHold(Hand hand)
    {
        base.DoWnFuncBtnHold(hand);
        if (refused == hand && CanBeTakenEarly && hand.PressSparesView && MayDrag(hand))
        {
            // The scene may have heard of the press already.
            Drag.TellEnd();
            Take(hand);
        }
        if (!Drag.IsBy(hand)) return;
        OnHoldingTrigger(hand);
        Drag.ShowValue();
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        // A hand that is lost has decided nothing.
        if (Drag.IsBy(hand) && (!hand.IsPresent || hand.HandInput is { funcBtnCancelled: true }))
        {
            Abandon();
            return;
        }
        // The pointer may have gone on since the last frame of holding.
        if (Drag.IsBy(hand)) OnHoldingTrigger(hand);
        if (Drag.IsBy(hand))
        {
            Drag.Drop();
            OnEndDrag(hand);
        }
        else if (refused == hand && hand.ReleasedOnPressed) base.JudgeSpecialCondition(hand);
        else if (refused == hand && DragsInVain(hand)) TipsWinManager.Tell("现在拖不动：没轮到它");
        Drag.End(hand);
    }

    /// <summary>Sends the object back where it came from; its release counts for nothing.</summary>
    public virtual void UnholdMe() => Drag.GiveUp(home: true);

    /// <summary>The object was hidden in mid-drag.</summary>
    protected virtual void Abandon() => UnholdMe();

    protected virtual void OnStartDraggingTrigger(Hand hand) { }

    /// <summary>Every frame from the press to the release.</summary>
    protected abstract void OnHoldingTrigger(Hand hand);

    /// <summary>The release. The scene hears of it when it is judged.</summary>
    protected virtual void OnEndDrag(Hand hand) => ExecuteTrigger(hand);

    /// <summary>Whoever is quick, or has just missed the right thing, knows what he does.</summary>
    private bool DragsInVain(Hand hand)
    {
        if (missed || IsEarly || hand.HandInput is { funcBtnCancelled: true } || myTaskFlowSrc == null || myTaskFlowSrc.CurStep() is not { IsAnswering: false }) return false;
        vain++;
        return vain % 2 == 0;
    }

    private bool MayDrag(Hand hand) => !triggerIsExecuting && IsInTargetStep();
}
