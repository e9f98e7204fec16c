using System.Numerics;
using Engine.Input;
using Player.Controllers;

namespace Player.Judging;

/// <summary>
/// What a hand that carries a tool clicks. A press that began or ended on the interface means that, and not the tool; one that
/// has moved on was to move the view.
/// </summary>
public sealed class CarryClicks
{
    private bool uses, drops;
    private Vector2 pressedAt;

    /// <summary>Whether the hand was clicked in this frame: to do something with the tool, or to put it back. To be asked once a frame.</summary>
    public (bool Used, bool Dropped) Follow(Hand hand)
    {
        if (hand.IsFuncButtonDown()) uses = !hand.overUI;
        // Whoever works with the tool keeps it: a hand that holds on tight meets both buttons.
        if (hand.IsMenuButtonDown()) (drops, pressedAt) = (!hand.overUI && !hand.IsFuncButtonHold(), Mouse.Position);
        if (hand.IsDraggingView) uses = drops = false;
        // The view may be held still: whoever wanted to move it keeps his tool all the same.
        if (Vector2.Distance(Mouse.Position, pressedAt) > MouseHand.ClickTolerance) drops = false;
        var clicked = (!hand.overUI && uses && hand.HandInput is { funcBtnUp: true, funcBtnCancelled: false }, !hand.overUI && drops && hand.IsMenuButtonUp());
        if (hand.IsFuncButtonUp()) uses = false;
        if (hand.IsMenuButtonUp()) drops = false;
        return clicked;
    }
}
