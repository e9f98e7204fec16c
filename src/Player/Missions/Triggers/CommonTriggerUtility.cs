using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using RARadiz;

namespace Player.Missions;

/// <summary>Preset cameras of triggers, for scripts of scenes.</summary>
public static class CommonTriggerUtility
{
    /// <summary>Makes cameras marks of views that neither draw nor hear.</summary>
    public static void DestroyAudioListenerAtCam(Camera[] cameras)
    {
        foreach (var camera in cameras) GeneralUtility.Silence(camera);
    }

    /// <summary>The first camera and what it looks at, made one metre ahead if it has nothing.</summary>
    public static void ParsePreCameras(Camera[]? cameras, out Camera? triggerCam, out SceneObject? triggerCamTarget)
    {
        triggerCam = cameras is { Length: > 0 } ? cameras[0] : null;
        triggerCamTarget = triggerCam == null ? null : CtrllerUtility.ParsePreCamTarget(triggerCam, 1);
    }
}
