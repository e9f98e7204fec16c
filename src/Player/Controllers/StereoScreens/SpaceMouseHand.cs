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
        if (MyCtrller == null || MyCtrller.head == null) return;
        var head = MyCtrller.head;
        // Several cameras have to be asked for the one whose screen the mouse is on.
        var through = MyCtrller.mInteractiveType is InteractiveType.SpaceMouseCtrllerAtScreen3SideBySide or InteractiveType.SpaceMouseCtrllerAtScreen2SideBySide
            ? head.GetScreenToWorldPointForMultiDisplay(0.5f) : head.GetScreenToWorldPoint(0.5f);
        Owner.SetPose(head.Owner.Position, Angles.LookAlong(through - head.Owner.Position, Vector3.UnitY));
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ)
    {
        target.LocalScale = new(scale);
        base.Grabing(target, scale, biasY, biasZ);
    }
}
