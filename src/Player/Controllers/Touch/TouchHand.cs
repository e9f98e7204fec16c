namespace Player.Controllers;

/// <summary>Points into the scene with a finger on the screen.</summary>
public sealed class TouchHand : MouseHand
{
    protected override GeneralInput MakeInput() => new TouchInput();
}
