using System.Numerics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A mouse before screens that show depth: its pointer stands where the ray from the viewer's eye through the mouse meets
/// something, so that both eyes see it there.
/// </summary>
public sealed class SpaceMouseHand : SpaceHand
{
    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        // The mouse's own arrow is hidden, and over nothing there must be something to see, too.
        if (handRay is not null && rig.head != null) handRay.RestDistance = rig.head.focusDistance;
    }

    protected override GeneralInput MakeInput() => new SpaceMouseInput();

    protected internal override void LayRay()
    {
        if (MouseRay() is { } ray) Owner.SetPose(ray.Origin, Angles.LookAlong(ray.Direction, Vector3.UnitY));
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ)
    {
        target.LocalScale = new(scale);
        base.Grabing(target, scale, biasY, biasZ);
    }
}
