using System.Numerics;
using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>The model in the left hand.</summary>
public sealed class LeftControlleranim() : ControllerAnimation(TrackedPart.LeftHand, "L", "X", "Y")
{
    /// <summary>The model's stick.</summary>
    [Part("Axis")] public SceneObject? L_Axis;

    protected override void Lean(Vector2 stick)
    {
        if (L_Axis != null) L_Axis.LocalEuler = new(stick.Y, -stick.X, 0);
    }
}
