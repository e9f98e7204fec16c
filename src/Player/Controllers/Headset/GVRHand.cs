using System.Numerics;
using Engine.Base;
using Engine.Devices;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A controller of a headset. It points with the ray of its tracking system, or touches things directly with the shape of
/// the hand.
/// </summary>
public sealed class GVRHand : Hand
{
    public RayInteractor? mainXRRay;

    public GVRHand? siblingHand;

    /// <summary>The hand touches, and its ray only shows what it points at.</summary>
    public bool useHandTouch;

    /// <summary>The model of the hand; its part "body" is what touches.</summary>
    public SceneObject? bodyRoot;

    /// <summary>Which buttons of the controller are the function and the menu button.</summary>
    public int funcBtnInputActionReference, menuBtnInputActionReference = 1;

    public GHandBody? handBody { get; private set; }

    public bool isCollidingObj { get; private set; }

    /// <summary>What the hand touches, and what it touched in the frame before.</summary>
    public List<SceneObject> curColList { get; } = [];
    public List<SceneObject> preColList { get; } = [];

    /// <summary>The controller that this hand is.</summary>
    public TrackedPart Part => mainXRRay == null ? TrackedPart.RightHand : mainXRRay.Part;

    public override bool IsPresent => Tracked.Get(Part).Active;

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        HandInput = new GVRInput(this);
        // Windows come in front of all things but the hands.
        if (bodyRoot != null)
            foreach (var part in bodyRoot.GetAllBelow<Renderer>(inactiveToo: true))
            {
                part.AlwaysInFront = true;
                // It would fall onto the learner's work from nowhere.
                if (part is MeshRenderer shown) shown.CastsShadows = false;
            }
        if (!useHandTouch || bodyRoot == null) return;
        handBody = new(this, bodyRoot);
        StartRoutine(handBody.SetBodyCollider());
    }

    public override void ParseHandInfo()
    {
        HandInput?.Read();
        // The ray begins where the device says, and what is seen of it lies in the hand.
        if (Tracked.Get(Part).Grip is var (place, turn))
        {
            if (bodyRoot != null) bodyRoot.SetLocalPose(place, turn);
            if (mainXRRay != null) mainXRRay.Owner.LocalPosition = default;
        }
        (preActPoint, handPos) = (actPoint, myRayRootTran == null ? Owner.Position : myRayRootTran.Position);
        if (useHandTouch)
        {
            preColList.Clear();
            preColList.AddRange(curColList);
            isCollidingObj = handBody is not null && handBody.JudgeHandTouch();
            if (handBody is null) Log.Error("handBody不存在，请检查", this);
        }
        handRayLaserVisible = !isCollidingObj;
        if (mainXRRay == null) return;
        var pointer = mainXRRay.Pointer;
        // What is nearer, window or thing, is met.
        overUI = pointer.IsOverInterface;
        hittingObj = !isCollidingObj && !overUI && mainXRRay.Hit is not null;
        if (mainXRRay.Hit is { } hit) HitInfo = hit;
        gameObjectByHitting = hittingObj ? HitInfo.Object : null;
        if (overUI) actPoint = pointer.WorldPosition;
        else if (hittingObj) actPoint = HitInfo.Point;
        handDelta = actPoint - preActPoint;
    }

    public override void ExecuteAction()
    {
        if (!useHandTouch)
        {
            base.ExecuteAction();
            return;
        }
        hitTran = gameObjectByHitting;
        if (hitTran != preHitTran)
        {
            if (hitTran != null) OnEnterControl(hitTran);
            if (preHitTran != null && !curColList.Contains(preHitTran) && !IsMetByOther(preHitTran)) OnExitControl(preHitTran);
        }
        foreach (var left in preColList)
            if (left != null && left != hitTran && !curColList.Contains(left) && !IsMetByOther(left)) OnExitControl(left);
        foreach (var touched in curColList.ToArray())
        {
            if (!preColList.Contains(touched) && (siblingHand == null || !siblingHand.preColList.Contains(touched))) OnEnterControl(touched);
            hitTran = touched;
            Press();
        }
        if (curColList.Count > 0) hitTran = null;
        preHitTran = hitTran;
    }

    protected override void OnDoWnFuncBtnDown()
    {
        base.OnDoWnFuncBtnDown();
        // The learner feels that he has taken hold of something.
        if (curHoldActor != null) Tracked.Get(Part).Vibrate(0);
    }

    private bool IsMetByOther(SceneObject thing) =>
        siblingHand != null && (siblingHand.hitTran == thing || siblingHand.curColList.Contains(thing));

    private void Press()
    {
        if (HandInput is not { } input) return;
        if (input.funcBtnDown) OnDoWnFuncBtnDown();
        if (input.funcBtn) OnDoWnFuncBtn();
        if (input.funcBtnUp) OnDoWnFuncBtnUp();
        if (input.menuBtnDown) OnDoWnMenuBtnDown();
        if (input.menuBtn) OnDoWnMenuBtn();
        if (input.menuBtnUp) OnDoWnMenuBtnUp();
    }

    public override void Grabing(SceneObject target, float scale, float biasY, float biasZ) => target.LocalPosition = new(0, biasY, biasZ);

    public override Ray CreateRay() => Tracked.Get(Part).Sight ?? base.CreateRay();

    public override Vector3 GetPoint(float distance) =>
        Tracked.Get(Part).Sight is { } seen ? seen.At(distance) : (myRayRootTran == null ? Owner : myRayRootTran).PointToWorld(new(0, 0, distance));
}
