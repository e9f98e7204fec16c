using System.Numerics;
using Engine.Devices;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A hand whose ray goes through space and works the windows there. What it points with is drawn into the scene.
/// </summary>
public abstract class SpaceHand : Hand
{
    /// <summary>The part of half the visible height that a unit of the name's panel is.</summary>
    private const float NameSize = 0.0015f;

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        HandInput = MakeInput();
    }

    protected abstract GeneralInput MakeInput();

    public override void ParseHandInfo()
    {
        base.ParseHandInfo();
        gameObjectByHitting = hittingObj && !overUI && IsPresent ? HitInfo.Object : null;
        NoticeDrag(DragPoint, DragTolerance);
        handRay?.SetLaserLine();
        if (handRay is not null && handRay.hitPointGObj != null && MyCtrller != null && MyCtrller.head != null) PlaceName(handRay.hitPointGObj.Position, MyCtrller.head);
    }

    /// <summary>Lets the name of a thing stand at its right, as large from afar as from near by, and before what is around it.</summary>
    private void PlaceName(Vector3 mark, Head head)
    {
        if (hitInfoTextTran == null || !hitInfoTextTran.Active) return;
        var eye = head.Carrier;
        var away = (mark - eye.Position) * 0.8f;
        var distance = MathF.Max(away.Length(), 0.05f) * HalfHeight(head);
        hitInfoTextTran.LocalScale = new(distance * NameSize / (hitInfoTextTran.Parent == null ? 1 : hitInfoTextTran.Parent.WorldScale.X));
        hitInfoTextTran.SetPose(eye.Position + away + (eye.Right * 0.035f - eye.Up * 0.05f) * distance, eye.Rotation);
    }

    /// <summary>Half of what can be seen from top to bottom where it is 1 away.</summary>
    protected virtual float HalfHeight(Head head) => head.HalfHeight;

    /// <summary>What moves while the view is dragged, and how far it may move in a click.</summary>
    protected virtual Vector3 DragPoint => new(Mouse.Position, 0);
    protected virtual float DragTolerance => MouseHand.ClickTolerance;

    protected static Vector3 Ahead(TrackedPart part) => Tracked.Get(part).Position + Vector3.Transform(Vector3.UnitZ, Tracked.Get(part).Rotation);

    /// <summary>The viewer's ray through the mouse.</summary>
    protected Ray? MouseRay()
    {
        if (MyCtrller == null || MyCtrller.head == null) return null;
        var head = MyCtrller.head;
        // Several cameras have to be asked for the one whose screen the mouse is on.
        var through = MyCtrller.Device is { HasCameras: true, QuadStereo: false } ? head.GetScreenToWorldPointForMultiDisplay(0.5f) : head.GetScreenToWorldPoint(0.5f);
        return new(head.Owner.Position, Vector3.Normalize(through - head.Owner.Position));
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ)
    {
        if (myRayRootTran != null) target.Position = myRayRootTran.PointToWorld(new(0, biasY, biasZ));
    }
}
