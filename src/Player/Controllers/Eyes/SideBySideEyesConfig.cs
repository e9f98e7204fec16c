using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Two eyes with cameras of their own, for the left and the right half of each picture. They look straight on, side by side.</summary>
public sealed class SideBySideEyesConfig : StereoEyesConfig
{
    public SceneObject? leftEyeRootTran, rightEyeRootTran;

    protected override void OnStart()
    {
        base.OnStart();
        if (leftEyeRootTran == null) Log.Error("leftEyeRootTran == null", this);
        if (rightEyeRootTran == null) Log.Error("rightEyeRootTran == null", this);
    }

    protected override void OnSetSeparation()
    {
        var half = (leftIsLeft ? stereoSeparation : -stereoSeparation) / 2;
        if (leftEyeRootTran != null) leftEyeRootTran.LocalPosition = new(-half, 0, 0);
        if (rightEyeRootTran != null) rightEyeRootTran.LocalPosition = new(half, 0, 0);
    }
}
