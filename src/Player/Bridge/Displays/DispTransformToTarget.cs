using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Brings an object to where another one is, at once or in some seconds.</summary>
public sealed class DispTransformToTarget : DisplayBase
{
    public float duration;
    public bool alignPos = true, alignRot, alignScale;

    /// <summary>Who moves: the one set, else the one named, else its own object.</summary>
    public SceneObject? targetTransform;
    public string targetTransformName = "";

    private readonly Originals<SceneObject, (Vector3 Position, Quaternion Rotation, Vector3 Scale)> originals =
        new(static target => (target.Position, target.Rotation, target.LocalScale), static (target, pose) =>
        {
            target.SetPose(pose.Position, pose.Rotation);
            target.LocalScale = pose.Scale;
        });

    public string TargetTransformName { get => targetTransformName; set => targetTransformName = value ?? ""; }

    private SceneObject Target => targetTransform != null ? targetTransform : NamedObjects.Find(targetTransformName, Owner) is { } named ? named : Owner;

    protected override void OnWake() => originals.Note(Target);

    public void Show(SceneObject? poseReference)
    {
        OnStartShow();
        if (poseReference == null)
        {
            Warn(".Show 传入的姿态参考为空");
            OnEndShow();
            return;
        }
        var target = Target;
        originals.Keep(target);
        Tween.StopAll(target);
        if (duration > 0 && (alignPos || alignRot || alignScale))
        {
            if (alignPos) Tween.Position(target, poseReference.Position, duration);
            if (alignRot) Tween.Rotation(target, poseReference.Rotation, duration);
            if (alignScale) Tween.Scale(target, poseReference.LocalScale, duration);
            // What is there already would end at once.
            Tween.Number(target, 0, 1, duration, static _ => { }).Then(OnEndShow);
            return;
        }
        if (alignPos) target.Position = poseReference.Position;
        if (alignRot) target.Rotation = poseReference.Rotation;
        if (alignScale) target.LocalScale = poseReference.LocalScale;
        OnEndShow();
    }

    public override void Reset()
    {
        Tween.StopAll(Target);
        originals.Restore();
    }
}
