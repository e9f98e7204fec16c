namespace Player.Controllers;

/// <summary>The buttons of the mouse: left is the function button, right the menu button.</summary>
public sealed class MouseInput : GeneralInput
{
    public override void ParseInputStatus() => TakeMouse();
}
