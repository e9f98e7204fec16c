using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A view that turns about a pivot, its parent, and stands on the pivot's own axis at (0, 0, -distance): dragging with the
/// left button turns, with the right one moves aside, the wheel comes nearer. With Ctrl the arrow keys and plus and minus move.
/// </summary>
[OneInProgram]
public sealed partial class Simple3ndPSHeadByMouse : Head
{
    /// <summary>The length of a frame in the formulas for the mouse: its pixels and notches hold the time already.</summary>
    private const float MouseFrame = 1 / 60f;

    private static readonly int CameraObstacles = Layers.AllBut(Layers.GeneralCtrller);
    private static readonly int Surroundings = Layers.Mask(Layers.Boundary);

    public static Simple3ndPSHeadByMouse? Instance => World.Latest<Simple3ndPSHeadByMouse>();

    /// <summary>How fast the view moves aside (x, y), and nearer or forward (z).</summary>
    public Vector3 trsSpeed = Vector3.One;

    /// <summary>How fast it turns to the side and up.</summary>
    public Vector2 rotSpeedV2 = Vector2.One;

    /// <summary>The least and the greatest yaw and pitch of the pivot, in degrees.</summary>
    public Vector2 limitedXAngle = new(0, 360), limitedYAngle = new(-15, 75);

    /// <summary>The nearest and the farthest distance from the pivot. Views that lie farther off raise the latter.</summary>
    public Vector2 limitL = new(0.2f, 10);

    /// <summary>What a frame with Ctrl and an arrow, or with Ctrl and plus, counts for.</summary>
    public float panStepByKeys = 0.1f, walkStepByKeys = 0.02f;

    private float oriViewL = 1;
    private float yaw, pitch;
    private Quaternion written;
    private bool dragging;
    private Vector2 mouseStartV2;
    private bool blocked;

    /// <summary>The pivot.</summary>
    public SceneObject? rootObj { get; private set; }

    /// <summary>How far the view is from the pivot.</summary>
    public float curViewL => MathF.Abs(Owner.LocalPosition.Z);

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        rootObj = Owner.Parent;
        if (curViewL > 0) oriViewL = curViewL;
    }

    public override Vector3 GetForwardPosition() => rootObj == null ? base.GetForwardPosition() : rootObj.Position;

    public override void UpdateHead()
    {
        base.UpdateHead();
        // Whatever held the view or changed the person meanwhile, the drag goes on from where the pointer is.
        mouseStartV2 = Mouse.Position;
        if (!ButtonHeld) dragging = false;
    }

    protected override void JudgeEffective()
    {
        // A drag ends with its button, whatever held the view meanwhile; the frame of the release belongs to it.
        if (!ButtonHeld && !Mouse.Released(0) && !Mouse.Released(1)) dragging = false;
        var hand = myCtrller == null ? null : myCtrller.mainHand;
        var handBusy = hand != null && (hand.curGrabPartActorTemp != null || hand.curDisasmPartActorTemp != null
            || hand.curHoldActor != null && hand.curHoldActor.pausingMouseRotViewWhenHolding);
        var held = lockHeadViewViaSource ? !unlockHeadViewTempViaSource : lockHeadViewViaCamera || handBusy;
        if (held)
        {
            IsEffective = false;
            return;
        }
        // A drag that began in the scene goes on behind the windows that it crosses; one that began on a window never
        // moves the view.
        if (!dragging)
        {
            base.JudgeEffective();
            if (IsEffective && ButtonPressed) (dragging, mouseStartV2) = (true, Mouse.Position);
        }
        if (dragging || IsFirstPerson) IsEffective = dragging;
    }

    private static bool ButtonHeld => Mouse.Held(0) || Mouse.Held(1) || Keyboard.Held(Key.F11) || Keyboard.Held(Key.F12);

    private static bool ButtonPressed => Mouse.Pressed(0) || Mouse.Pressed(1) || Keyboard.Pressed(Key.F11) || Keyboard.Pressed(Key.F12);

    protected override void UpdateFirstPersonHead()
    {
        base.UpdateFirstPersonHead();
        // With Ctrl the keys mean something else, among it the way out of here.
        var way = Keyboard.Ctrl ? default : new Vector2(Axes.Get("Horizontal"), Axes.Get("Vertical"));
        if (way == default) return;
        FirstPersonWalkByVector2ByUI(way / MathF.Max(1, way.Length()) * Time.Delta);
    }

    protected override void UpdateThirdPersonHead()
    {
        MoveByKeys();
        var pointer = Mouse.Position;
        if (IsEffective)
        {
            var moved = pointer - mouseStartV2;
            if (dragging && moved != default)
            {
                if (Mouse.Held(0) || Mouse.Released(0) || Keyboard.Held(Key.F11))
                {
                    var eye = Owner.Position;
                    if (InverseRotating) Follow(moved);
                    else
                    {
                        RotAtX(moved.X / 5, MouseFrame);
                        RotAtY(-moved.Y * 5, MouseFrame);
                    }
                    AdjustByCollider(eye);
                }
                if (Mouse.Held(1) || Mouse.Released(1) || Keyboard.Held(Key.F12)) TranslateXY(-moved.X * 0.5f, -moved.Y * 0.5f, MouseFrame);
            }
            if (myCtrller != null && myCtrller.mainHand != null && !myCtrller.mainHand.overUI) TranslateL(Axes.Get("Mouse ScrollWheel"));
        }
    }

    private void MoveByKeys()
    {
        if (CtrllerManager.instance != null && CtrllerManager.instance.Device.HasWand)
        {
            RotAtX(Axes.Get("JK"), Time.Delta);
            RotAtY(Axes.Get("UI"), Time.Delta);
            TranslateXY(Axes.Get("Horizontal"), 0, Time.Delta);
            TranslateZ(Axes.Get("Vertical"));
            return;
        }
        if (!Keyboard.Ctrl) return;
        var x = Keyboard.Held(Key.Left) ? -1 : Keyboard.Held(Key.Right) ? 1 : 0;
        var y = Keyboard.Held(Key.Up) ? 1 : Keyboard.Held(Key.Down) ? -1 : 0;
        TranslateXY(x * panStepByKeys, y * panStepByKeys, Time.Delta);
        if (Keyboard.Held(Key.Plus) || Keyboard.Held(Key.Equals) || Keyboard.Held(Key.KeypadPlus)) TranslateZ(walkStepByKeys);
        else if (Keyboard.Held(Key.Minus) || Keyboard.Held(Key.KeypadMinus)) TranslateZ(-walkStepByKeys);
    }

    /// <summary>Turns so that what surrounds the learner stays under the pointer, as if he took hold of it.</summary>
    private void Follow(Vector2 moved)
    {
        if (rootObj == null || myMainCam == null) return;
        ReadAngles(rootObj);
        var way = moved * float.RadiansToDegrees(2 * MathF.Tan(float.DegreesToRadians(myMainCam.FieldOfView) / 2) / Screen.Height);
        yaw = Angles.Wrap360(yaw - way.X);
        pitch = Within(limitedYAngle, pitch, pitch + way.Y);
        WriteAngles(rootObj);
    }

    private void RotAtX(float d, float seconds)
    {
        if (d == 0 || rootObj == null) return;
        ReadAngles(rootObj);
        var next = yaw + (InverseRotating ? -d : d) * rotSpeedV2.X * 30 * seconds;
        yaw = limitedXAngle.Y - limitedXAngle.X >= 360 ? Angles.Wrap360(next) : Within(limitedXAngle, yaw, next);
        WriteAngles(rootObj);
    }

    private void RotAtY(float d, float seconds)
    {
        if (d == 0 || rootObj == null) return;
        ReadAngles(rootObj);
        pitch = Within(limitedYAngle, pitch, pitch + (InverseRotating ? -d : d) * rotSpeedV2.Y * 4 * seconds);
        WriteAngles(rootObj);
    }

    // The angles are kept as numbers, since those worked out from a rotation flip at 90 degrees. Whoever else turned the
    // pivot is noticed by the rotation.
    private void ReadAngles(SceneObject pivot)
    {
        if (pivot.LocalRotation == written) return;
        var euler = pivot.LocalEuler;
        var middle = (limitedXAngle.X + limitedXAngle.Y) / 2;
        (pitch, yaw) = (CheckAngle(euler.X), middle + Maths.AngleDifference(middle, euler.Y));
    }

    private void WriteAngles(SceneObject pivot)
    {
        pivot.LocalEuler = new(pitch, yaw, 0);
        written = pivot.LocalRotation;
    }

    /// <summary>An angle as one from -180 (excluded) to 180.</summary>
    public static float CheckAngle(float value)
    {
        var wrapped = Angles.Wrap360(value);
        return wrapped > 180 ? wrapped - 360 : wrapped;
    }

    /// <summary>Keeps a value within limits. One that was taken beyond them by others comes back step by step, without a jump.</summary>
    private static float Within(Vector2 limits, float now, float next) =>
        Math.Clamp(next, MathF.Min(limits.X, now), MathF.Max(limits.Y, now));

    private void TranslateXY(float dx, float dy, float seconds)
    {
        if (dx == 0 && dy == 0 || rootObj == null) return;
        // Longer steps from farther off: what is looked at stays under the pointer.
        var step = new Vector3(dx * trsSpeed.X, dy * trsSpeed.Y, 0) * (seconds * curViewL / focusDistance);
        var length = MathF.Abs(step.X) + MathF.Abs(step.Y);
        var hindrance = LockTranslating ? "视点平移锁定中……"
            : Meets(rootObj, step, length, Surroundings) ? "目标点超出环境边界"
            : Meets(Owner, step, length, CameraObstacles) ? "摄像机超出环境边界" : null;
        if (hindrance is null) rootObj.Position += rootObj.DirectionToWorld(step);
        else if (!blocked) Log.Info(hindrance, this);
        blocked = hindrance is not null;
    }

    /// <summary>Comes nearer to the pivot by so much of the wheel; farther from it, the steps are longer.</summary>
    private void TranslateL(float d)
    {
        var distance = curViewL;
        var limits = limitL with { Y = MathF.Min(limitL.Y, Reach) };
        if (d == 0 || d > 0 && distance <= limits.X || d < 0 && distance >= limits.Y) return;
        var step = MouseFrame * trsSpeed.Z * d * distance / oriViewL;
        var target = Within(limits, distance, distance - step);
        if (Meets(Owner, new(0, 0, step), MathF.Abs(step) * 1.5f, Layers.AllBut(Layers.IgnoreRaycast))) return;
        Owner.LocalPosition = Owner.LocalPosition with { Z = -target };
    }

    /// <summary>Walks on with the pivot, so that the view can come to any place.</summary>
    private void TranslateZ(float d)
    {
        if (d == 0 || rootObj == null) return;
        rootObj.Position += rootObj.Forward * (Time.Delta * trsSpeed.Z * d * curViewL / oriViewL);
    }

    private static bool Meets(SceneObject from, Vector3 step, float length, int layers)
    {
        var direction = Maths.Normalize(step);
        return direction != default
            && Colliders.Raycast(new(from.Position, from.DirectionToWorld(direction)), out _, length, layers, triggers: false);
    }
}
