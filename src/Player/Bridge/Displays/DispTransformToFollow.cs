using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Lets an object follow another one on a plane, always looking at a point near it.</summary>
public sealed class DispTransformToFollow : DisplayBase
{
    /// <summary>Who follows: the one set, else the one named, else its own object.</summary>
    public SceneObject? sourceTransform;
    public string sourceTransformName = "";

    /// <summary>Who is followed: the one set, else the one named.</summary>
    public SceneObject? targetFollowedTransform;
    public string targetFollowedTransformName = "";
    public bool followAtBeginning = true;

    /// <summary>Its up is that of the plane; without one the world's.</summary>
    public SceneObject? basePlaneTransform;

    /// <summary>Which share of the way is made in a second; 0 for all of it at once.</summary>
    public float speed = 5;

    /// <summary>Where it goes and where it looks, seen from whom it follows: to the right, up from the plane, forward.</summary>
    public Vector3 posOffset, lookingAtPointOffset;

    private readonly Originals<SceneObject, (Vector3 Position, Quaternion Rotation)> originals =
        new(static target => (target.Position, target.Rotation), static (target, pose) => target.SetPose(pose.Position, pose.Rotation));
    private bool following;

    public string TargetTransformName { get => targetFollowedTransformName; set => targetFollowedTransformName = value ?? ""; }

    protected override void OnStart()
    {
        var ready = Resolve();
        if (sourceTransform != null) originals.Note(sourceTransform);
        following |= followAtBeginning && ready;
        if (following) originals.Keep(sourceTransform!);
    }

    public void Show()
    {
        OnStartShow();
        following = Resolve();
        if (following) originals.Keep(sourceTransform!);
        else Warn(" 缺少 source 或 target，无法跟随");
        OnEndShow();
    }

    public void Show(SceneObject? targetPoseTransform)
    {
        OnStartShow();
        following = targetPoseTransform != null;
        if (following)
        {
            targetFollowedTransform = targetPoseTransform;
            Resolve();
            originals.Keep(sourceTransform!);
        }
        else Warn(".Show 传入的目标为空");
        OnEndShow();
    }

    public void Stop() => following = false;

    public override void Reset()
    {
        following = false;
        originals.Restore();
    }

    protected override void OnUpdate()
    {
        if (!following || sourceTransform == null || targetFollowedTransform == null) return;
        var normal = basePlaneTransform == null ? Vector3.UnitY : basePlaneTransform.Up;
        var (place, seen) = (PointAt(posOffset, normal), PointAt(lookingAtPointOffset, normal));
        var old = sourceTransform.Position;
        sourceTransform.Position = speed > 0 ? Vector3.Lerp(old, place, Math.Clamp(Time.Delta * speed, 0, 1)) : place;
        var look = seen - sourceTransform.Position;
        if (look.LengthSquared() > 1e-10f) sourceTransform.Rotation = Angles.LookAlong(look, normal);
    }

    private bool Resolve()
    {
        if (sourceTransform == null) sourceTransform = NamedObjects.Find(sourceTransformName, Owner) is { } source ? source : Owner;
        if (targetFollowedTransform == null) targetFollowedTransform = NamedObjects.Find(targetFollowedTransformName, Owner);
        return targetFollowedTransform != null;
    }

    private Vector3 PointAt(Vector3 offset, Vector3 normal)
    {
        var target = targetFollowedTransform!;
        return target.Position + offset.X * OnPlane(target.Right, normal) + offset.Y * normal + offset.Z * OnPlane(target.Forward, normal);
    }

    private static Vector3 OnPlane(Vector3 axis, Vector3 normal)
    {
        axis -= normal * Vector3.Dot(axis, normal);
        return axis.LengthSquared() < 0.000001f ? default : Vector3.Normalize(axis);
    }
}
