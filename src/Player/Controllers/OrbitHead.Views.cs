using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

// Where others send the view: it glides there, and whoever sent it hears once that it has arrived.
public abstract partial class OrbitHead
{
    protected override Action<float> MoveToPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        var eye = presetCamera.Owner;
        var (place, look) = (eye.Position, eye.Euler);
        var nearer = place + eye.Forward * StepTowards(presetCamera, targetTran);
        var distance = targetTran == null ? curViewL : Vector3.Distance(targetTran.Position, nearer);
        var focus = targetTran == null ? nearer + eye.Forward * distance : targetTran.Position;
        if (targetTran != null) limitL.Y = MathF.Max(limitL.Y, distance);
        return seconds =>
        {
            if (IsFirstPerson) MoveBody(place, look, seconds);
            else MovePivot(focus, look, new(0, 0, -distance), seconds);
            // Whoever went along with a camera still has its angle.
            if (KeepsItsAngle) foreach (var camera in ViewCameras) Glide.FieldOfView(camera, ownFieldOfView, seconds);
        };
    }

    private bool KeepsItsAngle => myCtrller != null && myCtrller.Device.IsStereo && myMainCam != null;

    /// <summary>
    /// Screens that show depth keep their own angle, in which all that a narrow camera is to show would look small: the learner
    /// stands nearer to it, but never so near that the first thing in that camera's sight leaves his windows no room.
    /// </summary>
    private float StepTowards(Camera presetCamera, SceneObject? targetTran)
    {
        if (!KeepsItsAngle) return 0;
        var (wanted, own) = (Opening(presetCamera.FieldOfView), Opening(ownFieldOfView));
        var free = CanvasShowCtrl.Free(myCtrller!.Owner.Root, presetCamera.Owner, new Vector2(myMainCam!.Aspect, 1) * wanted);
        if (targetTran != null) free = MathF.Min(free, Vector3.Distance(targetTran.Position, presetCamera.Owner.Position));
        return float.IsFinite(free) ? MathF.Max(0, MathF.Min(free * (1 - wanted / own), free - CanvasShowCtrl.LeastRoom)) : 0;

        static float Opening(float fieldOfView) => MathF.Tan(float.DegreesToRadians(fieldOfView) / 2);
    }

    public override void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction)
    {
        var distance = MathF.Max(new Vector2(boundSize.X, boundSize.Z).Length() * 0.6f, MathF.Abs(boundSize.Y))
            * 0.8f / HalfHeight / FreeShare;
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
            if (IsFirstPerson) MoveBody(camPos, camEulur, seconds);
            else MovePivot(targetPos, camEulur, Vector3.Transform(camPos - targetPos, Quaternion.Inverse(Angles.FromEuler(camEulur))), seconds);
            foreach (var camera in ViewCameras) Glide.FieldOfView(camera, fieldOfView, seconds);
        }, loadedAction);
    }

    public override void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView)
    {
        if (target == null) return;
        if (!IsFirstPerson && target.Get<BetweenWindows>() is { } model)
        {
            model.ShowAgain();
            if (loadedAction is not null) CtrllerUtility.After(GlideTime, this, loadedAction);
            return;
        }
        var bounds = CtrllerUtility.GetBounds(target);
        // Something that cannot be seen is looked at from where the view is.
        var (center, distance) = bounds.IsEmpty ? (target.Position, curViewL) : (bounds.Center, bounds.Size.Length());
        Go(false, seconds =>
        {
            if (IsFirstPerson) StandBefore(center, distance, seconds);
            else MovePivot(center, null, new(0, 0, -distance), seconds);
        }, loadedAction);
    }

    protected override bool GoesToWhatIsBrought => !IsFirstPerson;

    public override void SetGodViewTarget(float distance, Vector3 targetPos)
    {
        if (!IsFirstPerson) Go(false, seconds => MovePivot(targetPos, null, new(0, 0, -distance), seconds), null);
    }

    /// <summary>The share of the screen's height that windows leave to a model.</summary>
    internal float FreeShare { get; set; } = 1;

    internal bool IsWalking => IsFirstPerson;

    internal Camera[] Cameras => ViewCameras;

    internal void GlideTo(Vector3 focus, float distance, Action arrived)
    {
        limitL.Y = MathF.Max(limitL.Y, distance);
        // A list that opens beside the model leads the view a little elsewhere, still on its first way.
        var isFirst = AwaitsFirstView;
        Go(false, seconds => MovePivot(focus, null, new(0, 0, -distance), seconds), arrived);
        if (isFirst) AwaitFirstView();
    }

    protected override void ShowBetweenWindows(SceneObject model, Vector3 middle, float growth)
    {
        if (myMainCam != null && myCtrller != null && myCtrller.Device.IsFlat) model.GetOrAdd<BetweenWindows>().Show(this, middle, growth);
    }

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

    private (Camera? Camera, long Frame, double Since, Vector3 Aside, Quaternion Turned) followed;

    public override void KeepUpWith(Camera presetCamera, SceneObject? targetTran)
    {
        var eye = presetCamera.Owner;
        // One that was not followed in the frame before: how far the view is from it melts away.
        if (followed.Camera != presetCamera || followed.Frame < Time.Frame - 1)
            followed = (presetCamera, 0, Time.Now, Owner.Position - eye.Position, Owner.Rotation * Quaternion.Conjugate(eye.Rotation));
        followed.Frame = Time.Frame;
        FollowingPreCam(presetCamera, targetTran);
        var left = 1 - (float)Math.Clamp((Time.Now - followed.Since) / GlideTime, 0, 1);
        if (left <= 0 || IsFirstPerson) return;
        left *= left * (3 - 2 * left);
        Owner.Position = eye.Position + followed.Aside * left;
        Owner.Rotation = Quaternion.Slerp(Quaternion.Identity, followed.Turned, left) * eye.Rotation;
    }

    private void MovePivot(Vector3 focus, Vector3? look, Vector3 eye, float seconds)
    {
        if (rootObj == null) return;
        Glide.Position(rootObj, focus, seconds);
        if (look is { } euler) Glide.Euler(rootObj, euler, seconds);
        Glide.LocalPosition(Owner, eye, seconds);
        Glide.LocalEuler(Owner, default, seconds);
    }
}
