using Engine.Devices;

namespace Player.Controllers;

/// <summary>The buttons of a headset's controller.</summary>
public sealed class GVRInput(GVRHand hand) : GeneralInput
{
    private const int Grip = 2;

    public GVRHand myHand { get; } = hand;

    public override void ParseInputStatus()
    {
        var (hand, before) = (Tracked.Get(myHand.Part), menuBtn);
        TakeButtons(hand, myHand.funcBtnInputActionReference, myHand.menuBtnInputActionReference);
        // Learners are told to open the hand that holds a tool; not every controller can tell that, and the menu key does the same.
        menuBtn |= hand.Held(Grip);
        (menuBtnDown, menuBtnUp) = (menuBtn && !before, before && !menuBtn && hand.Active);
        // One that is lost lets go of what it holds, which is no click.
        funcBtnCancelled = funcBtnUp && !hand.Active;
        FollowPointer(default);
    }
}
