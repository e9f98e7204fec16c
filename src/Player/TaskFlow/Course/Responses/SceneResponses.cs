/*
 * Changes what the learner sees of the scene when a response executes: one class aligns the view
 * with a reference camera and its target, the other switches the renderers and colliders of listed
 * objects. Neither keeps state between executions.
 */
using Engine.Base;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.TaskFlow.Course;

/// <summary>Brings the learner before something.</summary>
public sealed class TriggerResponseByCameraMoving : TriggerResponseBehaviour
{
    public SceneObject? cameraTargetRefTran;
    public Camera? cameraPosRefCamera;

    /// <summary>The camera only says where to stand.</summary>
    protected override void OnWake()
    {
        base.OnWake();
        // Only the camera component is switched off; Align still receives it as the reference for
        // the view.
        if (cameraPosRefCamera != null) cameraPosRefCamera.Enabled = false;
    }

    protected override void OnExecute()
    {
        if (cameraTargetRefTran == null || cameraPosRefCamera == null) Log.Info("操作触发器触发后应该要有摄像机动画响应的，然而并没有指定！", this);
        else PreView.Align(cameraPosRefCamera, cameraTargetRefTran, fade: false, locked: false);
    }
}

/// <summary>Shows and hides objects. A hidden one stays active, but can neither be seen nor hit.</summary>
public sealed class TriggerResponseShowHideObj : TriggerResponseBehaviour
{
    public SceneObject?[] willShowGObj = [], willHideGObj = [];

    public static void ShowOrHideByRendererCollider(SceneObject target, bool show)
    {
        if (show && !target.ActiveInHierarchy) target.Active = true;
        // Inactive descendants are switched as well, so one that is activated later already has
        // the matching state.
        foreach (var renderer in target.GetAllBelow<Renderer>(inactiveToo: true)) renderer.Enabled = show;
        foreach (var collider in target.GetAllBelow<Collider>(inactiveToo: true)) collider.Enabled = show;
    }

    protected override void OnExecute()
    {
        foreach (var target in willShowGObj)
            if (target != null) ShowOrHideByRendererCollider(target, true);
        // Hiding comes second, so an object in both lists ends up hidden.
        foreach (var target in willHideGObj)
            if (target != null) ShowOrHideByRendererCollider(target, false);
    }
}
