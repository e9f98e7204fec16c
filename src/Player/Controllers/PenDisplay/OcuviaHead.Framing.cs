/*
 * Works out where the view must go and how large the scene must look for a preset camera or a
 * thing, and switches between looking from above and walking. From above, a request becomes a
 * place and a scale for the glass, which MoveGlass applies; on foot MoveBody or StandBefore serves
 * instead. ScaleForHeight reads the field window, so its callers run ViewWin first to fill it.
 * ApplyPersonStatus stores the way back from walking, and while firstPersonBound is set the late
 * update holds the glass before Owner.
 */
using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Devices;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

// Where others send the view: the glass goes to what is to be seen, in the scale at which that fills it.
public sealed partial class OcuviaHead
{
    /// <summary>A thing to look at gets so many times its told size, one that was brought ahead so many times its own.</summary>
    private const float AroundTarget = 1.6f, AroundModel = 1.3f;

    /// <summary>
    /// The parent and local pose of Owner from before it was hung on the body, valid only while
    /// firstPersonBound is set.
    /// </summary>
    private SceneObject? firstPersonHeadHome;
    private (Vector3 Position, Quaternion Rotation) firstPersonHeadLocal;
    private bool firstPersonBound;
    private float scaleFromAbove;
    /// <summary>
    /// Only the last camera is remembered: repeated moves to it warn once, but going to another
    /// short one and back warns again.
    /// </summary>
    private Camera? warnedPresetCamera;

    protected override SceneObject WalkingEye => firstPersonBound ? Owner : base.WalkingEye;

    /// <summary>The scale at which so much of the scene is as high as the glass.</summary>
    private float ScaleForHeight(float height) =>
        MathF.Max(height, 1e-3f) / StereoDisplay.Size.Y / (window == null || window.Owner.Parent == null ? 1 : window.Owner.Parent.WorldScale.X);

    /// <summary>
    /// A null look leaves the turn as it is, a null scale the size. Running glides are stopped
    /// first, or they would pull the glass towards their old goal.
    /// </summary>
    private void MoveGlass(Vector3 place, Vector3? look, float? scale, float seconds)
    {
        if (ViewWin() is not { } glass) return;
        Tween.StopAll(glass.Owner);
        Glide.Position(glass.Owner, place, seconds);
        if (look is { } euler) Glide.Rotation(glass.Owner, TurnOf(euler.X, euler.Y), seconds);
        if (scale is { } wanted) SetViewWinScale(wanted, seconds);
    }

    /// <summary>The height that a preset camera shows at its target.</summary>
    private static float HeightAt(Camera preset, float distance) =>
        2 * MathF.Max(distance, 0.05f) * MathF.Tan(float.DegreesToRadians(preset.FieldOfView > 1 ? preset.FieldOfView : 60) / 2);

    protected override Action<float> MoveToPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        var eye = presetCamera.Owner;
        var (from, look) = (eye.Position, eye.Euler);
        // Without a target, a point 1.5 ahead of the camera is looked at.
        var place = targetTran == null ? eye.PointToWorld(new(0, 0, 1.5f)) : targetTran.Position;
        var distance = Vector3.Distance(from, place);
        RaiseLimit(distance, initialDist);
        _ = ViewWin();
        // At distance 2 and a field of view of 60 degrees, HeightAt gives 2 * 2 * tan(30°), about
        // 2.31, and the scale makes that fill the glass.
        var scale = ScaleForHeight(HeightAt(presetCamera, distance));
        // SetViewWinScale clamps to Smallest, so a preset below it cannot be shown as it was set.
        if (scale < Smallest && warnedPresetCamera != presetCamera)
        {
            warnedPresetCamera = presetCamera;
            TipsWinManager.Tell("该资源制作时设置的观察距离过短，在当前设备上很难获得预设的观察效果。");
        }
        // Place and scale are fixed by now, but whether the learner walks is asked only when the
        // move runs. On foot he takes the camera's own place; from above the glass goes to the
        // target.
        return seconds =>
        {
            if (IsFirstPerson) MoveBody(from, look, seconds);
            else MoveGlass(place, look, scale, seconds);
        };
    }

    /// <summary>
    /// Follows without gliding: each call sets pose and scale at once, from where camera and target
    /// are now.
    /// </summary>
    public override void FollowingPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        base.FollowingPreCam(presetCamera, targetTran);
        if (targetTran == null || ViewWin() is not { } glass) return;
        var (eye, look) = (presetCamera.Owner, presetCamera.Owner.Euler);
        glass.Owner.SetPose(targetTran.Position, TurnOf(look.X, look.Y));
        SetViewWinScale(ScaleForHeight(HeightAt(presetCamera, Vector3.Distance(eye.Position, targetTran.Position))), 0);
    }

    /// <summary>
    /// The larger of 0.6 of the footprint's diagonal and the height decides. A box 3 wide, 1 high
    /// and 4 deep gives max(5 * 0.6, 1) * 1.6 = 4.8.
    /// </summary>
    public override void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction) =>
        LookAt(refFocusPos, MathF.Max(new Vector2(boundSize.X, boundSize.Z).Length() * 0.6f, MathF.Abs(boundSize.Y)) * AroundTarget, loadedAction);

    /// <summary>
    /// A null target moves nothing, and loadedAction is not called.
    /// </summary>
    public override void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView)
    {
        Log.Info($"聚焦观察：{Owner.Name}");
        if (target == null) return;
        var bounds = CtrllerUtility.GetBounds(target);
        // Something that cannot be seen is looked at as large as everything is.
        if (bounds.IsEmpty) LookAt(target.Position, null, loadedAction);
        else LookAt(bounds.Center, bounds.Size.Length(), loadedAction);
    }

    /// <summary>
    /// A null height keeps the scale of the glass, and counts as 1 on foot.
    /// </summary>
    private void LookAt(Vector3 place, float? height, Action? loadedAction)
    {
        _ = ViewWin();
        var scale = height is { } seen ? ScaleForHeight(seen) : (float?)null;
        Go(false, seconds =>
        {
            // A display shows so much at the distance at which it is watched.
            if (IsFirstPerson) StandBefore(place, (height ?? 1) / StereoDisplay.Size.Y * StereoDisplay.EyePlace.Length(), seconds);
            else MoveGlass(place, null, scale, seconds);
        }, loadedAction);
    }

    public override void AlignHeadToView(Vector3 camPos, Vector3 camEulur, Vector3 targetPos, float fieldOfView, Action? loadedAction)
    {
        _ = ViewWin();
        // ScaleForHeight divides by the display's height again, so only the ratio of distances is
        // left: a camera 3 away, with the eye 0.5 from the glass, gives scale 6 under an unscaled
        // parent.
        var scale = ScaleForHeight(Vector3.Distance(camPos, targetPos) / StereoDisplay.EyePlace.Length() * StereoDisplay.Size.Y);
        Go(false, seconds =>
        {
            if (IsFirstPerson) MoveBody(camPos, camEulur, seconds);
            else MoveGlass(targetPos, camEulur, scale, seconds);
        }, loadedAction);
    }

    protected override bool GoesToWhatIsBrought => !IsFirstPerson;

    public override void SetGodViewTarget(float distance, Vector3 targetPos)
    {
        _ = ViewWin();
        var scale = ScaleForHeight(distance * AroundModel);
        if (!IsFirstPerson) Go(false, seconds => MoveGlass(targetPos, null, scale, seconds), null);
    }

    /// <summary>Brings a thing onto the glass, as it is.</summary>
    public void BringExhibitIntoView(SceneObject? exhibit)
    {
        if (exhibit != null && ViewWin() is { } glass) exhibit.Position += glass.Owner.Position - CtrllerUtility.GetBounds(exhibit).Center;
    }

    public override bool TryGetOcuviaViewFrame(out Vector3 eyePosition, out Vector3 planePosition, out Quaternion planeRotation, out float visibleHeight)
    {
        var display = StereoDisplay.Current;
        if (ViewWin() is not { } glass || display == null || display.Eye == null) return base.TryGetOcuviaViewFrame(out eyePosition, out planePosition, out planeRotation, out visibleHeight);
        (eyePosition, planePosition, planeRotation) = (display.Eye.Position, glass.Owner.Position, glass.Owner.Rotation);
        // A height of almost nothing is reported as failure, though the out values are set.
        visibleHeight = StereoDisplay.Size.Y * display.Scale;
        return visibleHeight > 1e-4f;
    }

    public override void ApplyPersonStatus(bool firstPerson)
    {
        if (myCtrller == null || myCtrller.firstPersonBody == null || ViewWin() is not { } glass) return;
        var body = myCtrller.firstPersonBody;
        if (!firstPerson)
        {
            // Read before Owner goes back to its old parent, which moves it; the glass is then
            // placed for this same eye.
            var (place, look) = (Owner.Position, Owner.Rotation);
            if (firstPersonBound && firstPersonHeadHome != null)
            {
                Owner.Parent = firstPersonHeadHome;
                Owner.SetLocalPose(firstPersonHeadLocal.Position, firstPersonHeadLocal.Rotation);
            }
            if (firstPersonBound)
            {
                SetViewWinScale(scaleFromAbove, 0);
                // The glass is farther before the eye in that scale, and must not push him back through the wall.
                PlaceBeforeEye(place, look);
            }
            (firstPersonBound, BlockFirstPersonLook, body.Active) = (false, false, false);
            return;
        }
        Tween.StopAll(glass.Owner);
        var eye = StereoDisplay.Current is var display && display != null && display.Eye != null ? display.Eye : glass.Owner;
        body.Active = true;
        // Only the turn about the vertical is taken over, so the body stands upright however the
        // eye was tilted.
        body.Euler = new(0, Angles.ToEuler(eye.Rotation).Y, 0);
        body.Position = FeetBelow(eye.Position);
        // Saved on the first entry only. A repeated call would otherwise store the body as home
        // and the walking scale as the one from above.
        if (!firstPersonBound) (firstPersonHeadHome, firstPersonHeadLocal, scaleFromAbove) = (Owner.Parent, (Owner.LocalPosition, Owner.LocalRotation), glass.ViewerScale);
        firstPersonBound = true;
        Owner.Parent = body;
        Owner.SetLocalPose(new(0, Ctrller.EyeHeight, 0), Quaternion.Identity);
        // He stands there as large as he is, and with his eyes as far apart.
        SetViewWinScale(glass.Owner.Parent == null ? 1 : 1 / MathF.Max(glass.Owner.Parent.WorldScale.X, 1e-3f), 0);
        PlaceBeforeEye(Owner.Position, Owner.Rotation);
    }

    /// <summary>
    /// Ground is sought from just above the eye, then from 100 above it. Only the height changes:
    /// ground at 2 puts the feet at 2.3. Where none is found, they go EyeHeight below the eye.
    /// </summary>
    private static Vector3 FeetBelow(Vector3 eye) =>
        Ctrller.Ground(eye + Vector3.UnitY * 0.1f, out var ground) || Ctrller.Ground(eye + Vector3.UnitY * 100, out ground)
            ? eye with { Y = ground + 0.3f } : eye - Vector3.UnitY * Ctrller.EyeHeight;

    protected override void UpdateFirstPersonHead()
    {
        // In the frame of the press funcBtn is already true as well, so the else keeps that frame
        // for the start alone, and turning begins with the next.
        if (!firstPersonBound || BlockFirstPersonLook || PaintOwnsClick || !IsEffective || Hand == null || Hand.HandInput is not { } input) return;
        if (input.funcBtnDown) actionFPControllerStartRotate?.Invoke(Owner);
        else if (input.funcBtn) actionFPControllerRotate?.Invoke(Owner, input.deltaXY);
    }
}
