using System.Numerics;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Points into the scene through the mouse's place on the screen. Its ray root is the object of the main camera.</summary>
public sealed class MouseHand : Hand
{
    /// <summary>A press that moves further than this, in pixels, turns the view and clicks nothing.</summary>
    private const float ClickTolerance = 10;

    private Vector3 pressPoint;

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        HandInput = new MouseInput();
    }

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
        NoticeDrag();
    }

    private void NoticeDrag()
    {
        if (HandInput is not { } input) return;
        // A second button during a drag does not make a new one of it.
        var begins = input.funcBtnDown && !input.menuBtn || input.menuBtnDown && !input.funcBtn || input.funcBtnDown && input.menuBtnDown;
        if (begins) (pressPoint, HasDraggedView) = (actPoint, false);
        else if ((input.funcBtn || input.menuBtn) && MyCtrller != null && MyCtrller.head != null && MyCtrller.head.IsEffective)
            HasDraggedView |= Vector3.Distance(pressPoint, actPoint) > ClickTolerance;
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ)
    {
        if (myRayRootTran == null || MyCtrller == null || MyCtrller.head == null || MyCtrller.head.myMainCam == null) return;
        target.LocalScale = new(scale);
        var underPointer = MyCtrller.head.myMainCam.ScreenToWorld(new(Mouse.Position, biasZ));
        target.LocalPosition = myRayRootTran.PointToLocal(underPointer) + new Vector3(0, biasY, 0);
    }
}
