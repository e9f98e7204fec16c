using Engine.Scenes;
using Player.Controllers;
using Player.Missions;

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

    private bool startPressEventLoaded;

    public DraggableStage dragStage { get; protected set; }

    /// <summary>The hand that drags; none once the object went back, even if the button is still down.</summary>
    public Hand? curHand { get; private set; }

    /// <summary>Who hides what is held ends the drag.</summary>
    protected override void OnDisable()
    {
        base.OnDisable();
        if (curHand != null && Owner != null) Abandon();
    }

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        if (!pressEventsNeedCondition) TellStart();
        // What is not dragged lets the learner look round.
        pausingMouseRotViewWhenHolding = !triggerIsExecuting && base.JudgeSpecialCondition(hand);
        if (!pausingMouseRotViewWhenHolding) return;
        if (pressEventsNeedCondition) TellStart();
        OnStartDraggingTrigger(hand);
        (curHand, dragStage) = (hand, DraggableStage.IsDragging);
    }

    public override void DoWnFuncBtnHold(Hand hand)
    {
        base.DoWnFuncBtnHold(hand);
        if (curHand == hand) OnHoldingTrigger(hand);
    }

    /// <summary>A press out of turn ends in a click that is out of turn as well, and each costs its points.</summary>
    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        var refused = !pausingMouseRotViewWhenHolding && hand.ReleasedOnPressed;
        // The pointer may have gone on since the last frame of holding.
        if (curHand == hand) OnHoldingTrigger(hand);
        if (curHand == hand || refused && !triggerIsExecuting) OnEndDrag(hand);
        TellEnd();
        if (curHand == hand) (curHand, dragStage) = (null, DraggableStage.Done);
    }

    /// <summary>Sends the object back where it came from; its release counts for nothing.</summary>
    public virtual void UnholdMe()
    {
        BackToOri(false);
        LetGo();
    }

    /// <summary>The object was hidden in mid-drag.</summary>
    protected virtual void Abandon() => UnholdMe();

    /// <summary>Ends the drag where the object is.</summary>
    protected void LetGo()
    {
        (curHand, dragStage) = (null, DraggableStage.Initial);
        TellEnd();
    }

    protected virtual void OnStartDraggingTrigger(Hand hand) { }

    /// <summary>Every frame from the press to the release.</summary>
    protected abstract void OnHoldingTrigger(Hand hand);

    /// <summary>The release: of a drag, or of a press that was refused.</summary>
    protected virtual void OnEndDrag(Hand hand) => ExecuteTrigger(hand);

    /// <summary>Each start that was told has one end.</summary>
    private void TellEnd()
    {
        if (!startPressEventLoaded) return;
        startPressEventLoaded = false;
        endPressEvent.Invoke();
    }

    private void TellStart()
    {
        if (!startPressEvent.IsSet) return;
        startPressEventLoaded = true;
        startPressEvent.Invoke();
    }
}
