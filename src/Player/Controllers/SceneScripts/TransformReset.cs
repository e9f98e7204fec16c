using System.Numerics;
using Engine.Devices;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Brings the bodies below it back to where they began while the right controller's menu key is held.</summary>
public sealed class TransformReset : Component
{
    private (RigidBody Body, Vector3 Position, Quaternion Rotation)[] bodies = [];

    protected override void OnWake() =>
        bodies = [.. Owner.GetAllBelow<RigidBody>(inactiveToo: true).Select(body => (body, body.Owner.Position, body.Owner.Rotation))];

    protected override void OnUpdate()
    {
        if (Tracked.Get(TrackedPart.RightHand).Axis("MenuButton") == 0) return;
        foreach (var (body, position, rotation) in bodies)
        {
            if (!body.IsAlive()) continue;
            (body.Owner.Position, body.Owner.Rotation) = (position, rotation);
            (body.Velocity, body.AngularVelocity) = (default, default);
        }
    }
}
