using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>
/// A trigger that is pressed, held while the pointer moves, and let go. What holding does, and what the release is worth,
/// its kinds say.
/// </summary>
public abstract class CommonHoldableTrigger : CommonStepTrigger
{
    public SceneEvent startPressEvent = new(), endPressEvent = new();

    /// <summary>Only a press that may begin a drag tells the scene.</summary>
    public bool pressEventsNeedCondition = true;

    /// <param name="moves">It goes with the pointer.</param>
    protected CommonHoldableTrigger(bool moves = true) => Drag = new(this, moves);

    protected Drag Drag { get; }

    /// <summary>Presses on it though it may not drag. That is judged when it lets go in the same place: whoever drags on looks round.</summary>
    private Hand? refused;

    /// <summary>The refused press was meant for what lies beside it, or came a little early.</summary>
    private bool missed;

    /// <summary>How often it was dragged in vain with an empty hand: who does so once may be looking round, who tries again means the thing.</summary>
    private int emptyHanded;

    public DraggableStage dragStage => Drag.Stage;

    /// <summary>The hand that drags; none once the drag was abandoned, even if the button is still down.</summary>
    public Hand? curHand => Drag.Hand;

    protected override void OnWake()
    {
        base.OnWake();
        pausingMouseRotViewWhenHolding = true;
    }

    /// <summary>Whoever is quick takes it while the scene still answers for the step before: it goes with him once that is over.</summary>
    protected virtual bool CanBeTakenEarly => false;

    private bool ComesNext => CanBeTakenEarly && targetStep != null && Mission() is { } mission && mission.ComesNext(targetStep);

    public override bool WaitsForDrag => !IsAnswering && (IsInTurn || ComesNext) && Array.TrueForAll(conditionTools, static tool => tool == null || tool.curHand != null);

    /// <summary>Who hides what is held ends the drag.</summary>
    protected override void OnDisable()
    {
        base.OnDisable();
        if (curHand != null && Owner != null) Abandon();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (curHand != null) Drag.Lose();
    }

    public override void DoWnFuncBtnDn(Hand hand)
    {
        base.DoWnFuncBtnDn(hand);
        Take(hand);
    }

    private void Take(Hand hand)
    {
        var begun = Drag.Press(hand, MayDrag, startPressEvent, endPressEvent, pressEventsNeedCondition);
        (refused, missed) = (begun || IsAnswering || IsReady(hand) ? null : hand, hand.PressSparesView);
        // What is not dragged lets the learner look round.
        if (curHand == null || begun) pausingMouseRotViewWhenHolding = begun;
        if (begun) OnStartDraggingTrigger(hand);
        else if (curHand == null) Drag.TellEnd();
    }

    public override void DoWnFuncBtnHold(Hand hand)
    {
        base.DoWnFuncBtnHold(hand);
        if (refused == hand && CanBeTakenEarly && hand.PressSparesView && IsReady(hand)) Take(hand);
        if (!Drag.IsBy(hand)) return;
        OnHoldingTrigger(hand);
        Drag.ShowValue();
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (refused == hand)
        {
            refused = null;
            if (hand.ReleasedOnPressed) JudgeHolddableSpecialCondition(hand);
            // Nor has his view turned.
            else if (missed) Mission()?.TellToReadOn();
            // Which of the two it is would tell what to do.
            else if (DragsInVain(hand) && !RefuseEarly()) TipsWinManager.Tell(CommonUiLang.Text(Mission(), "现在拖不动：没轮到它，或者要先拿对工具"));
            return;
        }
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
        Drag.End(hand);
    }

    /// <summary>Gives the drag up: the object is back where it came from, and its release counts for nothing.</summary>
    public virtual void UnholdMe() => Drag.GiveUp(home: true);

    /// <summary>Whether this hand may begin a drag; if not, the learner hears why and pays for it.</summary>
    protected virtual bool JudgeHolddableSpecialCondition(Hand hand) => base.JudgeSpecialCondition(hand);

    protected virtual void OnStartDraggingTrigger(Hand hand) { }

    /// <summary>Every frame from the press to the release.</summary>
    protected abstract void OnHoldingTrigger(Hand hand);

    /// <summary>The release. The scene hears of it before it is judged.</summary>
    protected virtual void OnEndDrag(Hand hand)
    {
        Drag.TellEnd();
        ExecuteTrigger(hand);
    }

    /// <summary>The object was hidden in mid-drag.</summary>
    protected virtual void Abandon() => UnholdMe();

    /// <summary>With a tool in his hand he means to move it, and only his view has turned. Whoever is quick, or has just missed the right thing, would change the right tool.</summary>
    private bool DragsInVain(Hand hand)
    {
        if (missed || IsReady(hand) || Mission() is { IsAnswering: true } || hand.HandInput is { funcBtnCancelled: true }) return false;
        if (hand.curGrabActor != null) return true;
        if (Mission() is { IsEarly: true }) return false;
        emptyHanded++;
        return emptyHanded % 2 == 0;
    }

    private bool MayDrag(Hand hand) => !IsAnswering && IsReady(hand) && JudgeHolddableSpecialCondition(hand);
}
