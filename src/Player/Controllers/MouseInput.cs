using Engine.Input;

namespace Player.Controllers;

/// <summary>The buttons of the mouse: left is the function button, right the menu button.</summary>
public sealed class MouseInput : GeneralInput
{
    public override void ParseInputStatus()
    {
        (funcBtnDown, funcBtn, funcBtnUp) = (Mouse.Pressed(0), Mouse.Held(0), Mouse.Released(0));
        (menuBtnDown, menuBtn, menuBtnUp) = (Mouse.Pressed(1), Mouse.Held(1), Mouse.Released(1));
        (middleBtnDown, middleBtn, middleBtnUp) = (Mouse.Pressed(2), Mouse.Held(2), Mouse.Released(2));
        scrollValue = Axes.Get("Mouse ScrollWheel");
        FollowPointer(Mouse.Position);
    }
}
