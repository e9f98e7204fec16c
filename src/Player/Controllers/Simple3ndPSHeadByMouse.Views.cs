/*
 * Sends the view to a preset camera, a box, a given pose or an object. Except for FollowingPreCam,
 * which sets the view without Go, the public methods work out a goal and pass Go a step that
 * tweens the body in first person and the pivot otherwise. Go first closes the move under way,
 * then starts the step and a timer, at whose end Arrive runs the waiting actions.
 */
using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Controllers;

// Where others send the view: it glides there, and whoever sent it hears once that it has arrived.
public sealed partial class Simple3ndPSHeadByMouse
{
    private const float GlideTime = 0.5f, TimeInTheDark = 0.3f;

    private Action? awaited;
    private int moves;

    public override void AlignHeadToPreCam(Camera presetCamera, SceneObject? targetTran, Action? loadedAction, bool fade, bool lockHead)
    {
        GeneralUtility.Silence(presetCamera);
        var eye = presetCamera.Owner;
        var (place, look) = (eye.Position, eye.Euler);
        var distance = targetTran == null ? curViewL : Vector3.Distance(targetTran.Position, place);
        // Without a target the pivot goes ahead of the camera by the current distance, so that the
        // eye, set back as far, lands on the camera: at z 0 facing +Z with distance 3, the pivot
        // goes to z 3.
        var focus = targetTran == null ? place + eye.Forward * distance : targetTran.Position;
        // TranslateL moves out no farther than limitL.Y, so without this the wheel could not
        // return here after coming nearer.
        if (targetTran != null) limitL.Y = MathF.Max(limitL.Y, distance);
        var locked = lockHead || eye.Get<CameraLocker>() is not null;
        Go(fade || eye.Get<CameraFadingTransfer>() is not null, seconds =>
        {
            if (IsFirstPerson) MoveBody(place, look, seconds);
            else MovePivot(focus, look, new(0, 0, -distance), seconds);
            // After a fade the step runs later than the call, and the camera may be gone by then.
            if (presetCamera != null) ApplyCameraData(presetCamera, false);
        }, () =>
        {
            loadedAction?.Invoke();
            if (ViewManager.Instance != null) ViewManager.Instance.SetKeyView();
        }, locked);
    }

    public override void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction)
    {
        var opening = myMainCam == null ? 60 : myMainCam.FieldOfView;
        // The larger of 0.6 of the floor diagonal and the height counts. A box of 3 by 2 by 4
        // gives max(3, 2) * 0.8 / tan 30°, about 4.2, at an opening of 60 degrees.
        var distance = MathF.Max(new Vector2(boundSize.X, boundSize.Z).Length() * 0.6f, MathF.Abs(boundSize.Y))
            * 0.8f / MathF.Tan(float.DegreesToRadians(opening) / 2);
        limitL.Y = MathF.Max(limitL.Y, distance);
        Go(false, seconds =>
        {
            if (IsFirstPerson) StandBefore(refFocusPos, distance, seconds);
            else MovePivot(refFocusPos, null, new(0, 0, -distance), seconds);
        }, loadedAction);
    }

    public override void AlignHeadToView(Vector3 camPos, Vector3 camEulur, Vector3 targetPos, float fieldOfView, Action? loadedAction)
    {
        Go(false, seconds =>
        {
            // The offset from target to camera is turned back into the pivot's frame, since
            // MovePivot takes the eye's place as a local one.
            if (IsFirstPerson) MoveBody(camPos, camEulur, seconds);
            else MovePivot(targetPos, camEulur, Vector3.Transform(camPos - targetPos, Quaternion.Inverse(Angles.FromEuler(camEulur))), seconds);
            foreach (var camera in ViewCameras) Tween.FieldOfView(camera, fieldOfView, seconds);
        }, loadedAction);
    }

    public override void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView)
    {
        if (target == null) return;
        var bounds = CtrllerUtility.GetBounds(target);
        // Something that cannot be seen is looked at from where the view is.
        var (center, distance) = bounds.IsEmpty ? (target.Position, curViewL) : (bounds.Center, bounds.Size.Length());
        Go(false, seconds =>
        {
            if (IsFirstPerson) StandBefore(center, distance, seconds);
            else MovePivot(center, null, new(0, 0, -distance), seconds);
        }, loadedAction);
    }

    public override void SetGodViewTarget(float distance, Vector3 targetPos)
    {
        if (!IsFirstPerson) Go(false, seconds => MovePivot(targetPos, null, new(0, 0, -distance), seconds), null);
    }

    /// <summary>
    /// The pivot is set before the eye, its child, which would otherwise be carried off again.
    /// </summary>
    public override void FollowingPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        var target = targetTran != null ? targetTran : CtrllerUtility.ParsePreCamTarget(presetCamera, 1);
        var eye = presetCamera.Owner;
        if (IsFirstPerson) MoveBody(eye.Position, eye.Euler, 0);
        else if (rootObj != null)
        {
            (rootObj.Position, rootObj.Euler) = (target.Position, target.Euler);
            (Owner.Position, Owner.Euler) = (eye.Position, eye.Euler);
        }
        foreach (var camera in ViewCameras) camera.FieldOfView = presetCamera.FieldOfView;
    }

    /// <summary>Begins a move in place of the one under way, whose sender is told at once. Whatever locked the view locked the one before.</summary>
    private void Go(bool fade, Action<float> move, Action? done, bool locked = false)
    {
        // Must come before the lock and the count are set, as a told sender may call Go itself. If
        // moves is 4, that call takes 5 and this one 6, so the timer of 5 does nothing.
        Arrive();
        lockHeadViewViaCamera = locked;
        var mine = ++moves;
        // What the other sender began when it was told is replaced too, and hears of the end with us.
        awaited += done;
        if (fade) FadeTran(TimeInTheDark * 3, () => Begin(TimeInTheDark));
        else Begin(GlideTime);

        void Begin(float seconds)
        {
            // A newer move can come during the fade or the glide, so the number is checked before
            // moving and again before arriving.
            if (mine != moves) return;
            move(seconds);
            CtrllerUtility.After(seconds, this, () => { if (mine == moves) Arrive(); });
        }
    }

    private void Arrive()
    {
        var told = awaited;
        // Cleared before the call: an action that starts a new move comes back here through Go and
        // would otherwise be run again.
        awaited = null;
        try { told?.Invoke(); }
        catch (Exception e) { Log.Error("What follows a move of the view failed", e, this); }
    }

    private void MovePivot(Vector3 focus, Vector3? look, Vector3 eye, float seconds)
    {
        if (rootObj == null) return;
        Tween.Position(rootObj, focus, seconds);
        if (look is { } euler) Tween.Euler(rootObj, euler, seconds);
        Tween.LocalPosition(Owner, eye, seconds);
        // The eye's own turn goes to zero, so it looks along the pivot's axis; a null look keeps
        // the pivot's turn.
        Tween.LocalEuler(Owner, default, seconds);
    }

    /// <summary>Puts the body on the ground below a place, so that the eye stands there and looks the given way.</summary>
    private void MoveBody(Vector3 eye, Vector3 look, float seconds)
    {
        if (myCtrller == null || myCtrller.firstPersonBody == null) return;
        var body = myCtrller.firstPersonBody;
        // Where no ground is found, it is taken to lie EyeHeight below the eye. The body gets the
        // yaw, the carrier the height and pitch.
        if (!Ctrller.Ground(eye, out var ground)) ground = eye.Y - Ctrller.EyeHeight;
        Tween.Position(body, eye with { Y = ground }, seconds);
        Tween.Euler(body, new(0, look.Y, 0), seconds);
        Tween.LocalPosition(Carrier, new(0, eye.Y - ground, 0), seconds);
        Tween.LocalEuler(Carrier, new(look.X, 0, 0), seconds);
    }

    /// <summary>Lets the learner stand so far from a place, on the side where he is, and look at it.</summary>
    private void StandBefore(Vector3 focus, float distance, float seconds)
    {
        var eye = Carrier.Position;
        var level = Maths.Normalize((focus - eye) with { Y = 0 });
        // Straight above or below the place there is no level direction to keep.
        if (level == default) level = Carrier.Forward;
        // The eye keeps its height: from (0, 1.6, 0) towards (0, 1, 10) at distance 4 it goes to
        // (0, 1.6, 6) and looks slightly down.
        var place = focus with { Y = eye.Y } - level * distance;
        MoveBody(place, Angles.ToEuler(Angles.LookAlong(focus - place, Vector3.UnitY)), seconds);
    }
}
