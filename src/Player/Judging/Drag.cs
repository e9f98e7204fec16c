using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Judging;

public enum DraggableStage { Initial, IsDragging, Done }

/// <summary>
/// One life of a drag. Only the hand that pressed moves and ends it, each start that the scene hears of has one end, and
/// whoever gives it up or hides the thing ends it, too: its release then counts for nothing.
/// </summary>
/// <param name="moves">The ray goes through the thing while it is held, so that the hand finds what lies behind it.</param>
public sealed class Drag(Actor thing, bool moves = true)
{
    private readonly Holding press = new();
    private SceneEvent? owed;
    private string value = "";

    public DraggableStage Stage { get; private set; }

    /// <summary>The hand that drags; none once the drag was given up, even if the button is still down.</summary>
    public Hand? Hand { get; private set; }

    /// <summary>Nearly all else is clicked: whoever does so here has led the thing nowhere yet.</summary>
    public bool IsClick => Hand != null && !press.HasMoved(Hand.CreateRay());

    /// <summary>Whether he has only clicked, which is no mistake; then he has been told.</summary>
    public bool RefuseClick()
    {
        if (!IsClick) return false;
        TipsWinManager.Tell(ValueQuestion.Drag);
        return true;
    }

    public bool IsBy(Hand hand) => Hand != null && Hand == hand;

    /// <summary>What the thing is set to; it stands where the hand names things, as long as the thing is held.</summary>
    public string Value
    {
        get => value;
        set
        {
            this.value = value;
            ShowValue();
        }
    }

    /// <summary>Names of what the pointer passes take its place: to be asked for every frame.</summary>
    public void ShowValue()
    {
        if (value.Length == 0) return;
        if (OwnText is var text && text != null)
        {
            text.Active = true;
            if (text.GetBelow<IText>() is { } label && label.Text != value) label.Text = value;
        }
        else if (HoverTips.Instance is var tips && tips != null) tips.KeepTips(value);
    }

    /// <summary>In space, names hang from the hand.</summary>
    private SceneObject? OwnText => Hand != null && Hand.hitInfoTextTran != null ? Hand.hitInfoTextTran : null;

    /// <summary>Whether the press begins a drag.</summary>
    /// <param name="needsTurn">The scene hears only of a press that does.</param>
    public bool Press(Hand hand, Func<Hand, bool> mayDrag, SceneEvent started, SceneEvent ended, bool needsTurn)
    {
        if (Hand != null) return false;
        if (!needsTurn) TellStart(started, ended);
        if (!mayDrag(hand)) return false;
        (Hand, Stage) = (hand, DraggableStage.IsDragging);
        press.Begin(hand.CreateRay());
        if (needsTurn) TellStart(started, ended);
        // Whoever listens may have hidden the thing.
        if (Hand != hand) return false;
        if (moves) thing.SetColliderActive(false);
        return true;
    }

    /// <summary>The hand has let go: the thing can be hit again. What the release is worth is judged while the hand still counts.</summary>
    public void Drop()
    {
        if (moves) thing.SetColliderActive(true);
    }

    /// <summary>The release is judged. Of a press that was refused, too, the scene hears the end.</summary>
    public void End(Hand hand)
    {
        if (Hand != null && Hand != hand) return;
        Leave(DraggableStage.Done);
    }

    /// <summary>Gives the drag up.</summary>
    /// <param name="home">The thing goes back where it came from; otherwise it stays as it is.</param>
    public void GiveUp(bool home)
    {
        if (home) thing.BackToOri(false);
        else thing.SetColliderActive(true);
        Leave(DraggableStage.Initial);
    }

    /// <summary>The thing is gone while it is held.</summary>
    public void Lose() => Leave(DraggableStage.Initial);

    /// <summary>The thing has found its place, which is its home from now on.</summary>
    public void Settle()
    {
        Stage = DraggableStage.Done;
        thing.SetCurPoseToOriPose();
    }

    public void TellEnd()
    {
        var ended = owed;
        owed = null;
        ended?.Invoke();
    }

    private void Leave(DraggableStage stage)
    {
        if (value.Length > 0)
        {
            if (OwnText is var text && text != null) text.Active = false;
            else if (HoverTips.Instance is var tips && tips != null) tips.HideTips();
        }
        (Hand, Stage, value) = (null, stage, "");
        TellEnd();
    }

    private void TellStart(SceneEvent started, SceneEvent ended)
    {
        if (!started.IsSet) return;
        owed = ended;
        started.Invoke();
    }
}
