using Engine.Devices;
using Engine.Interface;

namespace Player.Controllers;

/// <summary>Works canvases in the world with the ray of the hand that it hangs from: the function button presses, the wheel scrolls.</summary>
public sealed class SpaceRaycaster : RayInteractor
{
    public Hand? myHand;

    protected override bool ReadDevice(Pointer pointer)
    {
        if (myHand == null || !myHand.IsActiveAndEnabled) return false;
        myHand.LayRay();
        var input = myHand.HandInput;
        input?.Read();
        pointer.Buttons[0] = input is { funcBtn: true };
        pointer.Scroll = new(0, (input?.scrollValue ?? 0) / ScrollOfANotch);
        // A press that was given up ends nowhere.
        return myHand.IsPresent && input is not { funcBtnUp: true, funcBtnCancelled: true };
    }

    /// <summary>What devices report for one notch of a wheel.</summary>
    private const float ScrollOfANotch = 0.1f;
}
