/*
 * Shows one bundle's content by itself, on top of a newly added main scene. Begin hangs the
 * component on the first object it gets from there and starts Open as a routine, which waits for
 * the bundle's first scene or, if it lists none, copies the model in its first asset. Only then
 * are the view and the missions set up, since both steps come after the content is in place.
 */
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Hub;

namespace Desktop;

/// <summary>Opens a scene or a model alone: the learner looks from its camera, if it has one, and can act as in a course.</summary>
internal sealed class Visit : Component
{
    public static void Begin(Bundle bundle, string path)
    {
        BuiltInScenes.AddMain()[0].Add<Visit>().StartRoutine(Open(bundle, path));
    }

    private static IEnumerator<IWait?> Open(Bundle bundle, string path)
    {
        if (bundle.ScenePaths is [var first, ..])
        {
            yield return bundle.LoadScene(first);
            LookFromSceneCamera();
        }
        else if (bundle.Load<SceneObject>(bundle.AssetNames[0]) is { } model) ResourceHost.BringIntoView(model.Copy());
        ViewManager.Instance!.AddSceneInitialView();
        ViewManager.Instance.ClearKeyView();
        foreach (var mission in World.All<ICommonMissionSrc>()) ResourceHost.Show(((Component)mission).Owner, sideFile: SideFileOf(path));
    }

    private static void LookFromSceneCamera()
    {
        var cameras = World.All<Camera>(inactiveToo: true).FindAll(camera => camera.Owner.Layer != Layers.GeneralCtrller);
        // A camera tagged MainCamera wins, otherwise the first one found; with none, the head is
        // not made to follow anything.
        var camera = cameras.Find(candidate => candidate.Owner.Tag == "MainCamera") is { } main ? main : cameras.FirstOrDefault();
        CtrllerUtility.SilenceScene();
        if (camera != null && CtrllerManager.TryGetHead(out var head)) head.FollowingPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 1.5f));
    }

    /// <summary>An author's folder keeps it apart from what is packed.</summary>
    private static string SideFileOf(string path)
    {
        path = Path.GetFullPath(path);
        if (!Directory.Exists(path)) return ResourceHost.SideFileOf(path);
        // A folder with no XML file in "side" gives an empty string.
        var side = Path.Combine(path, "side");
        return Directory.Exists(side) ? Directory.GetFiles(side, "*.xml").FirstOrDefault() ?? "" : "";
    }
}
