using System.Numerics;
using Engine.Devices;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>The model in the right hand.</summary>
public sealed class RightControlleranim() : ControllerAnimation(TrackedPart.RightHand, "R", "A", "B")
{
    /// <summary>The model's stick.</summary>
    [Part("Axis")] public SceneObject? R_Axis;

    protected override void Lean(Vector2 stick)
    {
        if (R_Axis != null) R_Axis.LocalEuler = new(-stick.X, 0, -stick.Y);
    }
}
