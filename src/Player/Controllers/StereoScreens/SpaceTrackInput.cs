using Engine.Input;

namespace Player.Controllers;

/// <summary>The buttons of a tracked wand, which its tracking system sends as the keys F11 and F12.</summary>
public sealed class SpaceTrackInput : GeneralInput
{
    public override void ParseInputStatus()
    {
        (funcBtnDown, funcBtn, funcBtnUp) = (Keyboard.PressedRaw(Key.F11), Keyboard.HeldRaw(Key.F11), Keyboard.ReleasedRaw(Key.F11));
        (menuBtnDown, menuBtn, menuBtnUp) = (Keyboard.PressedRaw(Key.F12), Keyboard.HeldRaw(Key.F12), Keyboard.ReleasedRaw(Key.F12));
        TakeWheel();
        FollowPointer(Mouse.Position);
    }
}
