using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Hub;

/// <summary>Brings a loaded 3D resource before the learner's eyes.</summary>
public static class ResourceView
{
    /// <summary>Looks from the resource's first camera; a model without one comes before the view.</summary>
    /// <returns>The light that was made because the resource brings none; whoever closes the resource puts it out.</returns>
    public static SceneObject? Show(SceneObject resource)
    {
        var light = resource.GetBelow<Light>() is null ? Store.Create("StageLight") : null;
        if (!CtrllerManager.TryGetHead(out var head)) return light;
        var camera = CtrllerUtility.ParsePreCam(resource);
        if (camera != null) head.FollowingPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.5f));
        else head.AlignGameObjectAheadOfView(resource, 1, null, true);
        return light;
    }
}
