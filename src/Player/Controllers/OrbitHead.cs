using System.Numerics;
using Engine.Base;
using Engine.Physics;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A view that turns about a pivot, its parent, and stands on the pivot's own axis at (0, 0, -distance). Devices say by how
/// much it turns, moves aside and comes nearer.
/// </summary>
public abstract partial class OrbitHead : Head
{
    /// <summary>The length of a frame in the formulas for a drag: pixels and notches hold the time already.</summary>
    protected const float DragFrame = 1 / 60f;

    private static readonly int CameraObstacles = Layers.AllBut(Layers.GeneralCtrller);
    private static readonly int Surroundings = Layers.Mask(Layers.Boundary);

    /// <summary>How fast the view moves aside (x, y), and nearer or forward (z).</summary>
    public Vector3 trsSpeed = Vector3.One;

    /// <summary>How fast it turns to the side and up.</summary>
    public Vector2 rotSpeedV2 = Vector2.One;

    /// <summary>The least and the greatest yaw and pitch of the pivot, in degrees.</summary>
    public Vector2 limitedXAngle = new(0, 360), limitedYAngle = new(-15, 75);

    /// <summary>The nearest and the farthest distance from the pivot. Views that lie farther off raise the latter.</summary>
    public Vector2 limitL = new(0.2f, 10);

    private float oriViewL = 1, ownFieldOfView;
    private float yaw, pitch;
    private Quaternion written;
    private bool blocked;

    /// <summary>The pivot.</summary>
    public SceneObject? rootObj { get; private set; }

    /// <summary>How far the view is from the pivot.</summary>
    public float curViewL => MathF.Abs(Owner.LocalPosition.Z);

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        rootObj = Owner.Parent;
        if (myMainCam != null) ownFieldOfView = myMainCam.FieldOfView;
        if (curViewL > 0) oriViewL = curViewL;
    }

    public override Vector3 GetForwardPosition() => rootObj == null ? base.GetForwardPosition() : rootObj.Position;

    /// <summary>What a speed of 1 means to the side and up.</summary>
    protected virtual Vector2 TurnFactors => new(30, 4);

    /// <summary>Turns by so many pixels of a drag, which stops at walls.</summary>
    protected void Turn(Vector2 moved)
    {
        var eye = Owner.Position;
        if (InverseRotating) Follow(moved);
        else
        {
            RotAtX(moved.X / 5, DragFrame);
            RotAtY(-moved.Y * 5, DragFrame);
        }
        AdjustByCollider(eye);
    }

    /// <summary>Turns so that what surrounds the learner stays under the pointer, as if he took hold of it.</summary>
    private void Follow(Vector2 moved)
    {
        if (rootObj == null || myMainCam == null) return;
        ReadAngles(rootObj);
        var way = moved * float.RadiansToDegrees(2 * myMainCam.HalfHeight / Screen.Height);
        yaw = Angles.Wrap360(yaw - way.X);
        pitch = Within(limitedYAngle, pitch, pitch + way.Y);
        WriteAngles(rootObj);
    }

    protected void RotAtX(float d, float seconds)
    {
        if (d == 0 || rootObj == null) return;
        ReadAngles(rootObj);
        var next = yaw + (InverseRotating ? -d : d) * rotSpeedV2.X * TurnFactors.X * seconds;
        yaw = limitedXAngle.Y - limitedXAngle.X >= 360 ? Angles.Wrap360(next) : Within(limitedXAngle, yaw, next);
        WriteAngles(rootObj);
    }

    protected void RotAtY(float d, float seconds)
    {
        if (d == 0 || rootObj == null) return;
        ReadAngles(rootObj);
        pitch = Within(limitedYAngle, pitch, pitch + (InverseRotating ? -d : d) * rotSpeedV2.Y * TurnFactors.Y * seconds);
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

    protected void TranslateXY(float dx, float dy, float seconds)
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
    protected void TranslateL(float d)
    {
        var distance = curViewL;
        var limits = limitL with { Y = MathF.Min(limitL.Y, Reach) };
        if (d == 0 || d > 0 && distance <= limits.X || d < 0 && distance >= limits.Y) return;
        var step = DragFrame * trsSpeed.Z * d * distance / oriViewL;
        var target = Within(limits, distance, distance - step);
        if (Meets(Owner, new(0, 0, step), MathF.Abs(step) * 1.5f, Layers.AllBut(Layers.IgnoreRaycast))) return;
        Owner.LocalPosition = Owner.LocalPosition with { Z = -target };
    }

    /// <summary>Walks on with the pivot, so that the view can come to any place.</summary>
    protected void TranslateZ(float d)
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
