using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

public enum DraggableStage { Initial, IsDragging, Done }

/// <summary>
/// A trigger that is pressed, held while the pointer moves, and let go. What holding does, and what the release is worth,
/// its kinds say.
/// </summary>
public abstract class CommonHoldableTrigger : CommonStepTrigger
{
    public SceneEvent startPressEvent = new(), endPressEvent = new();

    /// <summary>Only a press that may begin a drag tells the scene.</summary>
    public bool pressEventsNeedCondition = true;

    private bool startPressEventLoaded;

    public DraggableStage dragStage { get; protected set; }

    /// <summary>The hand that drags; none once the drag was abandoned, even if the button is still down.</summary>
    public Hand? curHand { get; private set; }

    protected override void OnWake()
    {
        base.OnWake();
        pausingMouseRotViewWhenHolding = true;
    }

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
        if (IsAnswering || !JudgeHolddableSpecialCondition(hand))
        {
            hand.ClearCurHoldActor();
            return;
        }
        if (pressEventsNeedCondition) TellStart();
        OnStartDraggingTrigger(hand);
        (curHand, dragStage) = (hand, DraggableStage.IsDragging);
    }

    public override void DoWnFuncBtnHold(Hand hand)
    {
        base.DoWnFuncBtnHold(hand);
        if (curHand == hand) OnHoldingTrigger(hand);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        // The pointer may have gone on since the last frame of holding.
        if (curHand == hand) OnHoldingTrigger(hand);
        if (curHand == hand) OnEndDrag(hand);
        (curHand, dragStage) = (null, DraggableStage.Done);
    }

    /// <summary>Gives the drag up: the object is back where it came from, and its release counts for nothing.</summary>
    public virtual void UnholdMe()
    {
        BackToOri(false);
        LetGo();
    }

    /// <summary>Whether this hand may begin a drag; if not, the learner hears why and pays for it.</summary>
    protected virtual bool JudgeHolddableSpecialCondition(Hand hand) => base.JudgeSpecialCondition(hand);

    protected virtual void OnStartDraggingTrigger(Hand hand) { }

    /// <summary>Every frame from the press to the release.</summary>
    protected abstract void OnHoldingTrigger(Hand hand);

    protected virtual void OnEndDrag(Hand hand) => TellEnd();

    /// <summary>The object was hidden in mid-drag.</summary>
    protected virtual void Abandon() => UnholdMe();

    /// <summary>Ends the drag where the object is.</summary>
    protected void LetGo()
    {
        (curHand, dragStage) = (null, DraggableStage.Initial);
        TellEnd();
    }

    /// <summary>Each start that was told has one end.</summary>
    protected void TellEnd()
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
