namespace Player.Controllers;

/// <summary>The buttons of a mouse that moves a pointer in space: the same as on the screen.</summary>
public sealed class SpaceMouseInput : GeneralInput
{
    public override void ParseInputStatus() => TakeMouse();
}
