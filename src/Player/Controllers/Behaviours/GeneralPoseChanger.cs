using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Brings an object to the pose of another one when a scene event says so.</summary>
public sealed class GeneralPoseChanger : Component
{
    public SceneObject? transformWillChange, targetPoseRefTran;
    public float changingTime;

    protected override void OnWake()
    {
        if (transformWillChange == null) transformWillChange = Owner;
    }

    public void SetPose()
    {
        if (transformWillChange == null || targetPoseRefTran == null)
        {
            Log.Info("未指定transformWillChange", this);
            return;
        }
        if (MathF.Abs(changingTime) < 0.01f)
        {
            transformWillChange.SetPose(targetPoseRefTran.Position, targetPoseRefTran.Rotation);
            transformWillChange.LocalScale = targetPoseRefTran.LocalScale;
            return;
        }
        Tween.Position(transformWillChange, targetPoseRefTran.Position, changingTime);
        Tween.Rotation(transformWillChange, targetPoseRefTran.Rotation, changingTime);
        Tween.Scale(transformWillChange, targetPoseRefTran.LocalScale, changingTime);
    }
}
