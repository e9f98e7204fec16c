using Engine.Input;

namespace Player.Controllers;

/// <summary>The buttons of a tracked wand, which its tracking system sends as the keys F11 and F12.</summary>
public sealed class SpaceTrackInput : GeneralInput
{
    public override void ParseInputStatus()
    {
        (funcBtnDown, funcBtn, funcBtnUp) = (Keyboard.Pressed(Key.F11), Keyboard.Held(Key.F11), Keyboard.Released(Key.F11));
        (menuBtnDown, menuBtn, menuBtnUp) = (Keyboard.Pressed(Key.F12), Keyboard.Held(Key.F12), Keyboard.Released(Key.F12));
        TakeWheel();
        FollowPointer(Mouse.Position);
    }
}
