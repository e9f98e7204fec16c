using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Points into the scene through the mouse's place on the screen. Its ray root is the object of the main camera.</summary>
public class MouseHand : Hand
{
    /// <summary>How many pixels a press may move and still be a click: more where they are finer.</summary>
    internal static float ClickTolerance => 10 * MathF.Max(1, Screen.Height / 1080f);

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

    /// <summary>A drag that misses its thing by a little is meant for it.</summary>
    protected override bool IsAtDraggable => base.IsAtDraggable || IsBeside(static thing => thing.WaitsForDrag);

    /// <summary>A finger hides what it points at, and sees no name before it presses: it may be farther off than the mouse.</summary>
    protected override bool JustMisses(Actor thing) => IsBeside(other => other != thing && other.WaitsForClick, Touches.Count > 0 ? 2 : 1);

    private bool IsBeside(Func<Actor, bool> isMeant, int rings = 2)
    {
        if (MyCtrller == null || MyCtrller.head == null || MyCtrller.head.myMainCam == null) return false;
        for (var i = 0; i < 8 * rings; i++)
        {
            var (up, across) = MathF.SinCos(i * MathF.Tau / 8);
            var beside = Mouse.Position + new Vector2(across, up) * (ClickTolerance * (i < 8 ? 1 : 2));
            if (Colliders.Raycast(MyCtrller.head.myMainCam.ScreenToRay(beside), out var hit, HandRay.MaxDistance, HandRay.Hittable)
                && NearestActor(hit.Object) is { } thing && isMeant(thing)) return true;
        }
        return false;
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ)
    {
        if (myRayRootTran == null || MyCtrller == null || MyCtrller.head == null || MyCtrller.head.myMainCam == null) return;
        target.LocalScale = new(scale);
        var underPointer = MyCtrller.head.myMainCam.ScreenToWorld(new(Mouse.Position, biasZ));
        target.LocalPosition = myRayRootTran.PointToLocal(underPointer) + new Vector3(0, biasY, 0);
    }
}
