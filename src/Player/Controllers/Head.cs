using System.Numerics;
using Engine.Input;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// The view of a rig: its cameras, what carries them, and who may hold them still. Each device moves the view in its own
/// way; everything else asks it here to go somewhere.
/// </summary>
public abstract partial class Head : Component
{
    /// <summary>Carries the cameras of rigs with several; not set where the main camera itself is moved.</summary>
    public SceneObject? headRootTran;

    /// <summary>The camera on the head's own object if not set.</summary>
    public Camera? myMainCam;

    /// <summary>The eyes of stereo rigs, with the cameras below them.</summary>
    public SceneObject? leftEyeTran, rightEyeTran;
    [NotAuthored] public Camera[] leftCams = [], rightCams = [];

    /// <summary>How far ahead of the view the pivot stands when the learner leaves first person.</summary>
    [Authored] public float focusDistance { get; protected set; } = 2;

    public Ctrller? myCtrller { get; private set; }

    // First person: what turns and walks the body adds itself here.
    [NotAuthored] public Action<SceneObject>? actionFPControllerStartRotate;
    [NotAuthored] public Action<SceneObject, Vector2>? actionFPControllerRotate;
    [NotAuthored] public Action<Vector2>? actionFPControllerWalk;
    [NotAuthored] public Action? actionFPControllerStopWalking;

    /// <summary>Told of the camera of a newly loaded content scene.</summary>
    [NotAuthored] public Action<Camera>? actionInitializeCameraEffect;

    /// <summary>The cameras of rigs with several screens, from left to right, and the part of the whole width that each fills.</summary>
    public Camera[] mainCams { get; private set; } = [];
    public Vector2[] mainCamsXStartAndEnd { get; private set; } = [];

    private readonly List<Component> holders = [];

    /// <summary>Whether a resource holds the view still.</summary>
    public bool lockHeadViewViaSource
    {
        get
        {
            holders.RemoveAll(static holder => holder == null || !holder.Owner.ActiveInHierarchy);
            return holders.Count > 0;
        }
    }

    /// <summary>The resource in front lets the learner turn the view for a while.</summary>
    [NotAuthored] public bool unlockHeadViewTempViaSource;

    /// <summary>A preset camera or an actor holds the view still, until it goes elsewhere.</summary>
    [NotAuthored] public bool lockHeadViewViaCamera;

    /// <summary>Whether the learner may move the view in this frame.</summary>
    public bool IsEffective { get; protected set; } = true;

    /// <summary>Whether the view may turn and zoom, but not be moved aside.</summary>
    public bool LockTranslating { get; set; }

    /// <summary>How far the learner may go from what the view turns about, if the rig lets him go that far.</summary>
    public float Reach { get; set; } = float.PositiveInfinity;

    /// <summary>Whether the view turns against the drag.</summary>
    public bool InverseRotating { protected get; set; }

    /// <summary>What moves when the view moves.</summary>
    public SceneObject Carrier => headRootTran != null ? headRootTran : myMainCam != null ? myMainCam.Owner : Owner;

    /// <summary>What stands on the learner's body while he walks.</summary>
    protected virtual SceneObject WalkingEye => Carrier;

    protected bool IsFirstPerson => myCtrller != null && myCtrller.IsFirstPerson;

    public virtual void Initialize(Ctrller rig)
    {
        myCtrller = rig;
        if (myMainCam == null) myMainCam = Owner.GetBelow<Camera>(inactiveToo: true);
        if (Owner.GetBelow<SideBySideEyesConfig>() is { } eyes)
        {
            if (leftEyeTran == null) leftEyeTran = eyes.leftEyeRootTran;
            if (rightEyeTran == null) rightEyeTran = eyes.rightEyeRootTran;
        }
        if (leftEyeTran != null) leftCams = [.. leftEyeTran.GetAllBelow<Camera>()];
        if (rightEyeTran != null) rightCams = [.. rightEyeTran.GetAllBelow<Camera>()];
        if (rig.Device.HasCameras && headRootTran != null)
        {
            mainCams = [.. headRootTran.GetAllBelow<Camera>()];
            mainCamsXStartAndEnd = Array.ConvertAll(mainCams, camera => new Vector2(camera.Viewport.X, camera.Viewport.X + camera.Viewport.Z));
            if (myMainCam == null && mainCams.Length > 0) myMainCam = mainCams[0];
        }
        ViewCameras = [.. mainCams.Concat(leftCams).Concat(rightCams).Append(myMainCam).OfType<Camera>().Distinct()];
        foreach (var camera in ViewCameras)
        {
            AddFadeSphere(camera);
            // Views are made for wide screens, and things to be clicked or read stand at their edges.
            if (rig.Device.IsFlat) camera.MeantFor = 16 / 9f;
        }
    }

    /// <summary>Half of what can be seen from top to bottom where it is 1 away.</summary>
    internal float HalfHeight => myMainCam == null ? 0.577f : myMainCam.HalfHeight;

    /// <summary>Everything that draws the view, for one eye or both: what a scene changes of its look has to reach them all.</summary>
    protected internal Camera[] ViewCameras { get; private set; } = [];

    /// <summary>Keeps the learner from moving the view, until the holder lets go, is hidden or is gone. Others may hold it at the same time.</summary>
    public void Hold(Component holder)
    {
        if (!holders.Contains(holder)) holders.Add(holder);
    }

    public void LetGo(Component holder) => holders.Remove(holder);

    /// <summary>What the learner drags the view with, in this frame.</summary>
    protected readonly record struct Grip(bool Pressed, bool Held, bool Released);

    /// <summary>Whether the learner has taken hold of the view: from a press in the scene to its release, whatever holds the view meanwhile.</summary>
    protected bool IsDragging { get; private set; }

    /// <summary>The buttons of the main hand, unless the device has others for it.</summary>
    protected virtual Grip ReadGrip() => myCtrller == null || myCtrller.mainHand == null || myCtrller.mainHand.HandInput is not { } input ? default : new(
        input.funcBtnDown || input.menuBtnDown || input.middleBtnDown,
        // Fingers are not held yet in the frame in which they land.
        input.funcBtn || input.menuBtn || input.middleBtn || input.funcBtnDown || input.menuBtnDown,
        input.funcBtnUp || input.menuBtnUp || input.middleBtnUp);

    protected virtual void BeginDrag() { }

    /// <summary>One frame of the view, after the hands.</summary>
    public virtual void UpdateHead()
    {
        var grip = ReadGrip();
        // The frame of the release belongs to the drag.
        if (!grip.Held && !grip.Released) IsDragging = false;
        JudgeEffective(grip);
        if (IsFirstPerson) UpdateFirstPersonHead();
        else UpdateThirdPersonHead();
        if (!grip.Held) IsDragging = false;
    }

    /// <summary>
    /// Decides whether the learner may move the view in this frame. A drag that began in the scene goes on behind the
    /// windows that it crosses; one that began on a window never moves the view.
    /// </summary>
    private void JudgeEffective(Grip grip)
    {
        IsEffective = !IsHeld && (IsDragging || MayBegin);
        if (IsHeld || IsDragging) return;
        if (IsEffective && grip.Pressed)
        {
            IsDragging = true;
            BeginDrag();
        }
        else if (IsFirstPerson) IsEffective = false;
    }

    /// <summary>Whether a resource, a camera or a thing in the hand keeps the view still. A mission that locks it stands outside the panorama in which the learner is.</summary>
    protected bool IsHeld => lockHeadViewViaSource && !LockTranslating ? !unlockHeadViewTempViaSource : lockHeadViewViaCamera || myCtrller != null && IsBusy(myCtrller.mainHand);

    private static bool IsBusy(Hand? hand) => hand != null && (hand.PressSparesView || hand.curGrabPartActorTemp != null || hand.curDisasmPartActorTemp != null
        || hand.curHoldActor != null && hand.curHoldActor.pausingMouseRotViewWhenHolding);

    private bool MayBegin => myCtrller != null && myCtrller.mainHand != null && myCtrller.mainHand is { overUI: false, HandInput: { } input }
        && (input.funcBtn || input.menuBtn || input.middleBtn || input.funcBtnDown || input.menuBtnDown || !IsFirstPerson && input.scrollValue != 0);

    /// <summary>For rigs that switch between first and third person in their own way.</summary>
    public virtual void ApplyPersonStatus(bool firstPerson) { }

    protected virtual void UpdateFirstPersonHead()
    {
        if (!IsEffective || myCtrller == null || myCtrller.mainHand == null || myCtrller.mainHand.HandInput is not { } input) return;
        if (input.funcBtnDown) actionFPControllerStartRotate?.Invoke(Carrier);
        else if (input.funcBtn) actionFPControllerRotate?.Invoke(Carrier, input.deltaXY);
    }

    protected virtual void UpdateThirdPersonHead() { }

    /// <summary>Walks in first person; the vector is a stick's deflection times the frame's length.</summary>
    public virtual void FirstPersonWalkByVector2ByUI(Vector2 hv)
    {
        actionFPControllerWalk?.Invoke(hv);
        // A view may have been taken from lower or higher than the learner stands.
        var eye = WalkingEye;
        if (!IsFirstPerson || eye.Parent != myCtrller!.firstPersonBody) return;
        var missing = Ctrller.EyeHeight - eye.LocalPosition.Y;
        if (missing != 0) eye.LocalPosition += new Vector3(0, missing * (1 - MathF.Exp(-6 * Engine.Base.Time.Delta)), 0);
    }

    public virtual void FirstPersonStopWalkingByUI() => actionFPControllerStopWalking?.Invoke();

    /// <summary>A place that the learner looks at.</summary>
    public virtual Vector3 GetForwardPosition() => Owner.PointToWorld(new(0, -0.3f, 1));

    /// <summary>For the light pen's display: where the eye and its window stand.</summary>
    public virtual bool TryGetOcuviaViewFrame(out Vector3 eyePosition, out Vector3 planePosition, out Quaternion planeRotation, out float visibleHeight)
    {
        (eyePosition, planePosition, planeRotation, visibleHeight) = (default, default, Quaternion.Identity, 0);
        return false;
    }

    /// <summary>The place in the world under the pointer, so far ahead of the camera that shows it.</summary>
    public Vector3 GetScreenToWorldPoint(float z)
    {
        var pointer = Mouse.Position;
        var camera = CameraAt(pointer.X / Engine.Base.Screen.Width);
        return camera == null ? default : camera.ScreenToWorld(new(pointer, z));
    }

    private Camera? CameraAt(float share)
    {
        if (mainCams.Length == 0) return myMainCam;
        for (var i = 0; i < mainCams.Length; i++)
            if (share > mainCamsXStartAndEnd[i].X && share < mainCamsXStartAndEnd[i].Y) return mainCams[i];
        return share <= mainCamsXStartAndEnd[0].X ? mainCams[0] : mainCams[^1];
    }

    /// <summary>The same where the screens stand side by side and each shows the pictures of both eyes, the left one first.</summary>
    public Vector3 GetScreenToWorldPointForMultiDisplay(float z)
    {
        if (leftEyeTran == null || rightEyeTran == null) Engine.Base.Log.Error("没有左右眼根物体", this);
        if (leftCams.Length < 2) return default;
        var across = Math.Clamp(Mouse.Position.X / Engine.Base.Screen.Width, 0, 0.9999f) * leftCams.Length;
        var camera = leftCams[(int)across];
        // The screen spreads one eye's half over its whole width.
        var x = (camera.Viewport.X + across % 1 * camera.Viewport.Z) * Engine.Base.Screen.Width;
        return camera.ScreenToWorld(new(x, Mouse.Position.Y, z));
    }
}
