using Engine.Devices;

namespace Player.Controllers;

/// <summary>The buttons of a headset's controller.</summary>
public sealed class GVRInput(GVRHand hand) : GeneralInput
{
    public GVRHand myHand { get; } = hand;

    public override void ParseInputStatus()
    {
        TakeButtons(Tracked.Get(myHand.Part), myHand.funcBtnInputActionReference, myHand.menuBtnInputActionReference);
        FollowPointer(default);
    }
}
