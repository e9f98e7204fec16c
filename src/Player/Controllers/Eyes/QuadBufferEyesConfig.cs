/*
 * Hands the shared eye distances to one stereo camera; in dynamic mode each update replaces the
 * convergence with a viewing distance worked out from the rig.
 */
using Engine.Physics;
using Engine.Rendering;

namespace Player.Controllers;

/// <summary>One camera that draws both eyes. If wanted, both see the same where the learner looks.</summary>
public sealed class QuadBufferEyesConfig : StereoEyesConfig
{
    /// <summary>How far ahead the learner looks, on foot, where nothing is nearer.</summary>
    private const float Farthest = 3;

    private Camera? stereoCamera;
    private bool wasDynamic;

    protected override void OnStart()
    {
        // Must precede the base start, which loads the kept values and pushes them through both
        // setters below; without a camera those do nothing.
        stereoCamera = Owner.Get<Camera>();
        base.OnStart();
    }

    protected override void OnUpdate()
    {
        if (useDynamicSeparationConvergence && stereoCamera != null)
        {
            stereoCamera.StereoConvergence = ViewingDistance;
            OnSetSeparation();
        }
        else if (wasDynamic) OnSetConvergence();
        // Lets the fixed convergence come back once, in the first update after dynamic mode ends.
        wasDynamic = useDynamicSeparationConvergence;
    }

    private float ViewingDistance
    {
        get
        {
            var pivot = CtrllerManager.TryGetHead(out var head) && head.headRootTran != null ? head.headRootTran : Owner;
            // Without a first-person rig no ray is cast: a pivot at local Z -2 gives 2.
            if (!CtrllerManager.TryGetRig(out var rig) || !rig.IsFirstPerson) return MathF.Abs(pivot.LocalPosition.Z);
            return Colliders.Raycast(new(pivot.Position, pivot.Forward), out var hit, Farthest, HandRay.Hittable) ? hit.Distance : Farthest;
        }
    }

    protected override void OnSetSeparation()
    {
        // With leftIsLeft false, 0.07 becomes -0.07, which exchanges the eyes.
        if (stereoCamera != null) stereoCamera.StereoSeparation = leftIsLeft ? stereoSeparation : -stereoSeparation;
    }

    protected override void OnSetConvergence()
    {
        if (stereoCamera != null) stereoCamera.StereoConvergence = stereoConvergence;
    }
}
