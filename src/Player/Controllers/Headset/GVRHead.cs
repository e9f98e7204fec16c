using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Devices;
using Engine.Devices.OpenXr;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// The view of a headset. Only the learner turns it; others can put the place where he stands elsewhere, and make him
/// small before things that are to look large.
/// </summary>
public sealed class GVRHead : Head
{
    private const float NearestTarget = 0.1f, Smallest = 0.2f;

    /// <summary>Half the height that a view of 72 degrees sees at a distance of one.</summary>
    private const float UsualOpening = 0.7265f;

    /// <summary>What the learner stands on, and his eyes.</summary>
    public SceneObject? playerTran, vrCameraTran;

    private Camera? refused;

    /// <summary>Where the learner was led last, and where his ground has been since.</summary>
    private (Vector3 Place, Vector3 Forward, float Scale, Vector3 Ground)? led;

    /// <summary>Whether he sees the scene, though something else may lie over it.</summary>
    private bool looksIn;

    protected override float GlideTime => 0;

    private SceneObject Eye => vrCameraTran != null ? vrCameraTran : Carrier;

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        // Whoever goes somewhere stands there, as large as he is.
        if (World.First<TeleportProvider>() is { } provider) provider.Leaving = () => rig.SwitchPersonType(true);
    }

    protected override void UpdateFirstPersonHead() { }

    /// <summary>He has gone nowhere himself since he was led somewhere.</summary>
    private bool IsWhereLed(out (Vector3 Place, Vector3 Forward, float Scale, Vector3 Ground) view)
    {
        view = led.GetValueOrDefault();
        return led is not null && playerTran != null && playerTran.Position == view.Ground;
    }

    /// <summary>
    /// Recentring turns him away from his work, and on the table the headset looked anywhere: he is led there again, unless he
    /// has gone somewhere himself, and finds his windows before him.
    /// </summary>
    protected override void OnLateUpdate()
    {
        var looked = looksIn;
        looksIn = Headset.State is HeadsetState.Worn or HeadsetState.Covered;
        if (!Headset.HasRecentred && (looked || !looksIn)) return;
        if (IsWhereLed(out var view)) PutEye(view.Place, view.Forward, view.Scale);
        else BringWindows();
    }

    public override void FollowingPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        base.FollowingPreCam(presetCamera, targetTran);
        if (refused == presetCamera) return;
        refused = presetCamera;
        Log.Info("VR 模式不开放跟踪摄像机，会产生眩晕感。", this);
    }

    protected override Action<float> MoveToPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        var eye = presetCamera.Owner;
        var (place, forward) = (eye.Position, eye.Forward);
        if (IsFirstPerson) return _ => PutEye(place, forward, 1);
        var (target, distance) = targetTran != null ? (targetTran.Position, Vector3.Dot(targetTran.Position - place, forward))
            : Colliders.Raycast(new(place, forward), out var seen, 0.5f, HandRay.Hittable) ? (seen.Point, seen.Distance) : (place + forward * 0.5f, 0.5f);
        // A narrow view shows things large on a screen; whoever wears the headset has to stand nearer for that.
        var nearer = MathF.Min(1, MathF.Tan(float.DegreesToRadians(presetCamera.FieldOfView) / 2) / UsualOpening);
        return _ => LookAt(target, distance * nearer, forward);
    }

    public override void AlignHeadToView(Vector3 camPos, Vector3 camEulur, Vector3 targetPos, float fieldOfView, Action? loadedAction)
    {
        var forward = Vector3.Transform(Vector3.UnitZ, Angles.FromEuler(camEulur));
        Go(false, _ =>
        {
            if (IsFirstPerson) PutEye(camPos, forward, 1);
            else LookAt(targetPos, Vector3.Dot(targetPos - camPos, forward), forward);
        }, loadedAction);
    }

    public override void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction)
    {
        var size = MathF.Max(boundSize.X, MathF.Max(boundSize.Y, boundSize.Z));
        Go(false, _ =>
        {
            if (playerTran == null) return;
            if (!IsFirstPerson) playerTran.LocalScale = new(MathF.Max(size * 2, Smallest));
            playerTran.Position += refFocusPos - (Eye.Position + Eye.Forward * size);
        }, loadedAction);
    }

    /// <summary>The thing comes to the learner, so large that he sees all of it.</summary>
    public override void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView)
    {
        Log.Info($"聚焦观察：{Owner.Name}");
        if (target == null) return;
        var bounds = CtrllerUtility.GetBounds(target);
        var grown = Eye.WorldScale.Z;
        var largest = MathF.Max(0.6f * MathF.Max(bounds.Size.X, bounds.Size.Z), bounds.Size.Y);
        var (factor, middle) = largest > 0 ? (0.5f * grown / largest, bounds.Center) : (1, target.Position);
        var place = Eye.PointToWorld(new(0, -0.05f, 0.5f)) + (target.Position - middle) * factor;
        Go(false, seconds =>
        {
            Tween.Position(target, place, seconds);
            if (largest > 0) Tween.Scale(target, new Vector3(target.LocalScale.X * factor), seconds);
        }, loadedAction, glideTime: 0.5f);
    }

    /// <summary>Small things are looked at from near by, by a learner who is as small.</summary>
    private void LookAt(Vector3 target, float distance, Vector3 forward) =>
        PutEye(target - forward * MathF.Max(distance, NearestTarget), forward, Math.Clamp(distance * 2, Smallest, 1));

    /// <summary>Brings the eyes to a place. Only the heading is turned: a tilted floor makes people fall.</summary>
    private void PutEye(Vector3 place, Vector3 forward, float scale)
    {
        if (playerTran == null) return;
        playerTran.LocalScale = new(scale);
        playerTran.RotateAboutWorldAxis(Vector3.UnitY, Maths.AngleDifference(Heading(Eye.Forward), Heading(forward)));
        playerTran.Position += place - Eye.Position;
        led = (place, forward, scale, playerTran.Position);
        // He has not turned away from his windows: he was led away, and they go with him.
        BringWindows();
    }

    private static void BringWindows()
    {
        if (CtrllerManager.instance is var manager && manager != null) manager.BringCanvases();
    }

    private static float Heading(Vector3 direction) => float.RadiansToDegrees(MathF.Atan2(direction.X, direction.Z));
}
