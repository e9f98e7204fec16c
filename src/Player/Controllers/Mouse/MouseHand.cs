using System.Numerics;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Points into the scene through the mouse's place on the screen. Its ray root is the object of the main camera.</summary>
public class MouseHand : Hand
{
    /// <summary>How many pixels a press may move and still be a click.</summary>
    internal const float ClickTolerance = 10;

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        HandInput = MakeInput();
    }

    protected virtual GeneralInput MakeInput() => new MouseInput();

    public override Ray CreateRay() =>
        MyCtrller != null && MyCtrller.head != null && MyCtrller.head.myMainCam != null
            ? MyCtrller.head.myMainCam.ScreenToRay(Mouse.Position) : base.CreateRay();

    public override void ParseHandInfo()
    {
        preActPoint = actPoint;
        base.ParseHandInfo();
        handPos = actPoint = new(Mouse.Position, 0);
        handDelta = actPoint - preActPoint;
        gameObjectByHitting = hittingObj && !overUI && Mouse.IsThere ? HitInfo.Object : null;
        NoticeDrag(actPoint, ClickTolerance);
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ)
    {
        if (myRayRootTran == null || MyCtrller == null || MyCtrller.head == null || MyCtrller.head.myMainCam == null) return;
        target.LocalScale = new(scale);
        var underPointer = MyCtrller.head.myMainCam.ScreenToWorld(new(Mouse.Position, biasZ));
        target.LocalPosition = myRayRootTran.PointToLocal(underPointer) + new Vector3(0, biasY, 0);
    }
}
