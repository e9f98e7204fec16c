using Engine.Input;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Tells where a tracked object is while left Ctrl and F10 are held, to set up a tracking system.</summary>
public sealed class QVVRPNHandTracker : Component
{
    protected override void OnUpdate()
    {
        if (Keyboard.Held(Key.LeftCtrl) && Keyboard.Held(Key.F10)) TipsWinManager.Tell($"transform.position:{Owner.Position}transform.rotation:{Owner.Rotation}");
    }
}
