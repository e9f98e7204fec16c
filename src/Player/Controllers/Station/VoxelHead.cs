using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>
/// The view of a stereo station: moving the stylus with a button held turns it, moves it aside or scales it; so do keys and
/// ten buttons.
/// </summary>
[OneInProgram]
[RunOrder(-1)]
public sealed class VoxelHead : ScalingHead
{
    public static VoxelHead? Instance => World.Latest<VoxelHead>();

    public Button? rotUpBtn, rotDownBtn, rotLeftBtn, rotRightBtn, tranUpBtn, tranDownBtn, tranLeftBtn, tranRightBtn, transZPlusBtn, transZMinusBtn;

    private Vector3 mouseStartV3;

    protected override string[] SpeedFiles => ["VoxelSpeed.xml"];

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        Press(rotUpBtn, seconds => RotAtY(0.2f * seconds));
        Press(rotDownBtn, seconds => RotAtY(-0.2f * seconds));
        // In a tour a drag takes hold of the picture, but right is still right.
        Press(rotLeftBtn, seconds => RotAtX((InverseRotating ? 0.2f : -0.2f) * seconds));
        Press(rotRightBtn, seconds => RotAtX((InverseRotating ? -0.2f : 0.2f) * seconds));
        Press(tranUpBtn, seconds => TranslateXY(0, KeySpeed * seconds));
        Press(tranDownBtn, seconds => TranslateXY(0, -KeySpeed * seconds));
        Press(tranLeftBtn, seconds => TranslateXY(-KeySpeed * seconds, 0));
        Press(tranRightBtn, seconds => TranslateXY(KeySpeed * seconds, 0));
        Press(transZPlusBtn, seconds => TranslateZ(KeySpeed * seconds));
        Press(transZMinusBtn, seconds => TranslateZ(-KeySpeed * seconds));
    }

    protected override void OnLateUpdate()
    {
        base.OnLateUpdate();
        // On foot, his windows and the stylus go with him.
        if (IsFirstPerson && rootObj != null && Carrier.Parent != rootObj)
        {
            rootObj.SetPose(Carrier.PointToWorld(new(0, 0, initialDist)), Carrier.Rotation);
            rootObj.LocalScale = Vector3.One;
        }
        // The eyes stand twice as far off as the lesson's own view does: whatever stood behind that one would hide the lesson.
        if (myMainCam != null && rootObj != null) myMainCam.Near = IsFirstPerson ? 0.01f : refrentDist * rootObj.LocalScale.X;
    }

    /// <param name="action">Gets the seconds since the last time: few frames must not lead less far.</param>
    private static void Press(Button? button, Action<float> action)
    {
        if (button == null || button.Owner.Get<RepeatButton>() is not { } repeat) return;
        var last = double.NegativeInfinity;
        repeat.onLongPress.Add(() =>
        {
            var passed = Time.Now - last;
            last = Time.Now;
            action(passed < repeat.interval * 5 ? (float)passed : repeat.interval);
        });
    }

    protected override void BeginDrag() => mouseStartV3 = Stylus;

    private Vector3 Stylus => myCtrller == null || myCtrller.mainHand == null ? default : myCtrller.mainHand.Owner.LocalPosition;

    protected override void UpdateThirdPersonHead()
    {
        MoveByKeys();
        if (IsEffective && IsDragging && myCtrller != null && myCtrller.mainHand != null && myCtrller.mainHand.HandInput is { } input)
        {
            var moved = Stylus - mouseStartV3;
            if (input.funcBtn)
            {
                RotAtX(moved.X);
                RotAtY(-moved.Y);
            }
            if (input.menuBtn) TranslateXY(-moved.X, -moved.Y);
            if (input.middleBtn) TranslateL(moved.Z);
        }
        mouseStartV3 = Stylus;
    }

    protected override void RotAtX(float d)
    {
        if (d == 0 || rootObj == null) return;
        rootObj.RotateAboutWorldAxis(Vector3.UnitY, (InverseRotating ? -d : d) * rotSpeedV2.X);
        var euler = rootObj.LocalEuler;
        var yaw = Angles.Wrap360(euler.Y);
        rootObj.LocalEuler = new(euler.X, limitedXAngle.Y - limitedXAngle.X >= 360 ? yaw : Math.Clamp(yaw, limitedXAngle.X, limitedXAngle.Y), 0);
        Level(rootObj);
    }

    /// <summary>A tour leans what carries the view, to show a place as its author wants it seen first. Whoever turned there saw it aslant.</summary>
    private static void Level(SceneObject view) => view.Euler = view.Euler with { Z = 0 };

    protected override void RotAtY(float d)
    {
        if (d == 0 || rootObj == null) return;
        var euler = rootObj.LocalEuler;
        var pitch = OrbitHead.CheckAngle(euler.X) + (InverseRotating ? -d : d) * rotSpeedV2.Y;
        rootObj.LocalEuler = new(Math.Clamp(pitch, limitedYAngle.X, limitedYAngle.Y), euler.Y, 0);
        Level(rootObj);
    }

    protected override void TranslateL(float d)
    {
        if (d == 0 || rootObj == null) return;
        if (LockTranslating) Log.Info("视点平移锁定中……", this);
        else rootObj.LocalScale = Vector3.Clamp(rootObj.LocalScale + new Vector3(trsSpeed.Z * d / refrentDist), new(limitScale.X), new(limitScale.Y));
    }

    private void MovePivot(Vector3 place, Vector3? look, float scale, float seconds)
    {
        if (rootObj == null) return;
        Glide.Position(rootObj, place, seconds);
        if (look is { } euler) Glide.Euler(rootObj, euler, seconds);
        Glide.Scale(rootObj, Math.Clamp(scale, limitScale.X, limitScale.Y), seconds);
    }

    public override void FollowingPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        base.FollowingPreCam(presetCamera, targetTran);
        if (targetTran == null || rootObj == null) return;
        rootObj.SetPose(targetTran.Position, targetTran.Rotation);
        rootObj.LocalScale = new(Math.Clamp(Vector3.Distance(presetCamera.Owner.Position, targetTran.Position) / refrentDist, limitScale.X, limitScale.Y));
    }

    protected override Action<float> MoveToPreCam(Camera presetCamera, SceneObject? targetTran)
    {
        var eye = presetCamera.Owner;
        var (from, look) = (eye.Position, eye.Euler);
        var distance = targetTran == null ? 1 : Vector3.Distance(from, targetTran.Position);
        var (place, euler) = targetTran == null ? (eye.PointToWorld(new(0, 0, 1.5f)), look) : (targetTran.Position, targetTran.Euler);
        RaiseLimit(distance, initialDist);
        return seconds =>
        {
            if (IsFirstPerson) MoveBody(from, look, seconds);
            else MovePivot(place, euler, distance / refrentDist, seconds);
        };
    }

    public override void AlignHeadToTarget(Vector3 refFocusPos, Vector3 boundSize, Action? loadedAction)
    {
        var opening = myMainCam == null ? 28 : myMainCam.FieldOfView;
        var distance = MathF.Max(new Vector2(boundSize.X, boundSize.Z).Length() * 0.6f, MathF.Abs(boundSize.Y)) * 0.8f / MathF.Tan(1.5f * float.DegreesToRadians(opening));
        LookAt(refFocusPos, distance, loadedAction);
    }

    public override void FocusGameObject(SceneObject? target, Action? loadedAction, bool recordView)
    {
        Log.Info($"聚焦观察：{Owner.Name}");
        if (target == null) return;
        var bounds = CtrllerUtility.GetBounds(target);
        // Something that cannot be seen is looked at from as far as the view is.
        if (bounds.IsEmpty) LookAt(target.Position, (rootObj == null ? 1 : rootObj.LocalScale.X) * refrentDist, loadedAction);
        else LookAt(bounds.Center, bounds.Size.Length(), loadedAction);
    }

    private void LookAt(Vector3 place, float distance, Action? loadedAction)
    {
        RaiseLimit(distance, refrentDist);
        Go(false, seconds =>
        {
            if (IsFirstPerson) StandBefore(place, distance, seconds);
            else MovePivot(place, null, distance / refrentDist, seconds);
        }, loadedAction);
    }

    public override void AlignHeadToView(Vector3 camPos, Vector3 camEulur, Vector3 targetPos, float fieldOfView, Action? loadedAction)
    {
        var distance = Vector3.Distance(camPos, targetPos);
        RaiseLimit(distance, initialDist);
        Go(false, seconds =>
        {
            if (IsFirstPerson) MoveBody(camPos, camEulur, seconds);
            else MovePivot(targetPos, camEulur, distance / initialDist, seconds);
        }, loadedAction);
    }

    /// <summary>What was brought before the view is what it turns about from now on; the eye stays where it is.</summary>
    public override void SetGodViewTarget(float distance, Vector3 targetPos)
    {
        var eye = Owner.Position;
        var away = Vector3.Distance(eye, targetPos);
        RaiseLimit(away, initialDist);
        Go(false, seconds => MovePivot(targetPos, Angles.ToEuler(Angles.LookAlong(targetPos - eye, Vector3.UnitY)), away / initialDist, seconds), null);
    }
}
