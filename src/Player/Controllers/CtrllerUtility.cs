using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Audio;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Controllers;

/// <summary>
/// Preset cameras and sizes of objects. An author marks a view with a camera below an object; it never draws, and its
/// first child is what it looks at.
/// </summary>
public static class CtrllerUtility
{
    /// <summary>The preset camera of an object and what it looks at; a missing target is made as far off as the camera is from the object.</summary>
    public static void ParsePreCam(SceneObject actorTran, out Camera? presetCam, out SceneObject? presetCamTarget)
    {
        presetCam = ParsePreCam(actorTran);
        presetCamTarget = presetCam == null ? null : ParsePreCamTarget(actorTran, presetCam);
    }

    public static Camera? ParsePreCam(SceneObject actorTran)
    {
        var camera = actorTran.GetBelow<Camera>();
        if (camera != null) GeneralUtility.Silence(camera);
        return camera;
    }

    public static SceneObject ParsePreCamTarget(SceneObject actorTran, Camera presetCam) =>
        ParsePreCamTarget(presetCam, Vector3.Distance(actorTran.Position, presetCam.Owner.Position));

    /// <summary>What a preset camera looks at, moved onto its forward axis; made at the given distance if it has nothing.</summary>
    public static SceneObject ParsePreCamTarget(Camera presetCam, float defaultDistance)
    {
        GeneralUtility.Silence(presetCam);
        var eye = presetCam.Owner;
        if (eye.ChildCount == 0) return new SceneObject("Target", eye) { LocalPosition = new(0, 0, defaultDistance) };
        var target = eye.Child(0);
        target.LocalPosition = new(0, 0, target.LocalPosition.Z);
        return target;
    }

    /// <summary>All preset cameras of an object with a target each; none if it has none.</summary>
    public static void ParsePreCams(SceneObject actorTran, out Camera[]? presetCams, out SceneObject[]? presetCamTargets)
    {
        var cameras = actorTran.GetAllBelow<Camera>();
        presetCams = cameras.Count == 0 ? null : [.. cameras];
        presetCamTargets = cameras.Count == 0 ? null : [.. cameras.Select(camera => ParsePreCamTarget(camera, 1))];
    }

    /// <summary>The box around everything at and below an object, hidden parts included.</summary>
    public static Bounds GetBounds(SceneObject? targetGO) => GeneralUtility.GetBounds(targetGO, inactiveToo: true);

    /// <summary>The box around those of several objects that have a surface, hidden parts included.</summary>
    public static Bounds GetBounds(SceneObject[]? targetGOs) => GeneralUtility.GetBounds(targetGOs, inactiveToo: true);

    /// <summary>What an object must be scaled by for the diagonal of its box to get a length; 1 if nothing of it can be seen.</summary>
    public static float GetScaleFactorInBounds(SceneObject targetGO, float qiWangKongJianDuiJiaoChang)
    {
        var diagonal = GetBounds(targetGO).Size.Length();
        return diagonal > 0 ? qiWangKongJianDuiJiaoChang / diagonal : 1;
    }

    /// <summary>
    /// Calls once when so much time has passed: what waits for a move then hears of its end even if the object that
    /// moved is gone by then.
    /// </summary>
    internal static Tween After(float seconds, EngineObject owner, Action done) =>
        Tween.Number(owner, 0, 1, seconds, static _ => { }).Finally(done);

    /// <summary>
    /// Lets only the rig hear and draw over the whole screen, whatever else a scene brings along. What hangs from the
    /// program's own root was there before the scene.
    /// </summary>
    public static void SilenceScene(SceneObject? own = null)
    {
        foreach (var camera in World.All<Camera>())
            if (IsOfScene(camera) && camera.Viewport.Z * camera.Viewport.W >= 1) GeneralUtility.Silence(camera);
        foreach (var listener in World.All<AudioListener>())
            if (IsOfScene(listener)) listener.Destroy();

        bool IsOfScene(Component component) => component.Owner.Layer != Layers.GeneralCtrller && (own == null || component.Owner.Root != own);
    }
}
