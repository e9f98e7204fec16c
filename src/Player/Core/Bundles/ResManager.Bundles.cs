using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Core;

// Bundles: objects to work with, and scenes that take the place of the present one.
public sealed partial class ResManager
{
    private Routine? sceneChange;

    private (AssetInfo Info, Action<string> Ended)? nextScene;

    private bool isLeaving;

    /// <summary>The start scene comes, and nothing may arrive in its place.</summary>
    public void LetNoSceneArrive()
    {
        isLeaving = true;
        StopRoutine(sceneChange);
    }

    /// <summary>Whether a scene is on its way into the place of the present one.</summary>
    public bool IsChangingScene => sceneChange is { IsDone: false };

    /// <summary>Whether a scene is asked for of which nothing has come yet.</summary>
    public bool IsSceneAwaited(string path) => IsChangingScene && nextScene is { Info: { IsAwaited: true } info } && info == dicAssetInfo.GetValueOrDefault(path);

    /// <summary>Whether a server is asked for a bundle, and may be silent.</summary>
    public bool IsAwaited(string path) => dicAssetInfo.GetValueOrDefault(path) is { IsAwaited: true };

    /// <summary>The learner does not wait for it any longer.</summary>
    /// <returns>False if it is here already, and comes.</returns>
    public bool CallOffScene(string path, string reason = "已取消")
    {
        if (!IsSceneAwaited(path)) return false;
        StopRoutine(sceneChange);
        sceneChange = null;
        nextScene!.Value.Ended(reason);
        return true;
    }

    /// <summary>Brings the bundles of servers; made with the loader if its object has none.</summary>
    public static FileDownloader fileDownloader
    {
        get
        {
            var owner = Instance.Owner;
            return owner.Get<FileDownloader>() is { } present ? present : owner.Add<FileDownloader>();
        }
    }

    /// <summary>Loads the object that a bundle is about, and makes a copy of it.</summary>
    /// <param name="progress">Told as long as something has to be fetched.</param>
    public Load<SceneObject> LoadObject(string path, Action<float>? progress = null) => new(this, load => GetAssetInfo(path) is not { } info ? Nothing(load)
        : info.GetBundleObjFromStreamingAssetsPath(template => Hand(info, template, load.Succeed), load.Report, load.Fail), progress);

    /// <summary>Hands over a copy of the object that a bundle is about, or tells why there is none. The copy belongs to the caller.</summary>
    public void LoadBundleObjFromStreamingAssetsPath(string path, Action<SceneObject?>? loaded, Action<float>? progress = null, Action<string>? failed = null)
    {
        if (GetAssetInfo(path, loaded) is { } info) StartRoutine(info.GetBundleObjFromStreamingAssetsPath(template => Hand(info, template, loaded), progress, failed));
        else Log.Info("_assetInfo==null:" + path);
    }

    private static IEnumerator<IWait?> Nothing(Load<SceneObject> load)
    {
        load.Fail("没有资源地址");
        yield break;
    }

    private void Hand(AssetInfo info, SceneObject template, Action<SceneObject>? loaded)
    {
        SceneObject? copy = null;
        Graphics.ExchangeScene();
        try
        {
            Instantiate(template, made =>
            {
                copy = made;
                Count(info, made);
                loaded?.Invoke(made);
            });
        }
        finally { if (info.IsOlder) BringUpToDate(copy); }
    }

    private void BringUpToDate(SceneObject? content)
    {
        var rendering = RenderManager.Instance;
        // Whoever got the content may have thrown it away already.
        if (content == null || rendering == null) return;
        SilenceCameras();
        rendering.UpdateChildrenRendererToURPMaterial(content);
        rendering.InitializeLineRenderInfo(Owner);
    }

    /// <summary>Puts a bundle's scene in the place of the present one. While one is on its way, others are refused.</summary>
    public void LoadBundleSceneFromStreamingAssetsPath(string path, Texture? thumbnail, Action? loaded, Action<float>? progress = null, Action<string>? failed = null)
    {
        if (GetAssetInfo(path) is not { } info)
        {
            failed?.Invoke(AssetInfo.NoScene);
            return;
        }
        if (isLeaving)
        {
            failed?.Invoke("正在回到首页");
            return;
        }
        if (IsChangingScene)
        {
            failed?.Invoke("正在切换场景，请稍候");
            return;
        }
        nextScene = (info, reason => failed?.Invoke(reason));
        sceneChange = StartRoutine(info.GetBundleSceneFromStreamingAssetsPath(thumbnail, () =>
        {
            // Whoever is told may ask for the next scene at once.
            sceneChange = null;
            try { loaded?.Invoke(); }
            finally { SilenceCameras(); }
        }, progress, problem =>
        {
            sceneChange = null;
            failed?.Invoke(problem);
        }));
    }

    /// <summary>Cameras inside loaded content mark views; only the rig's draw and hear.</summary>
    private void SilenceCameras()
    {
        foreach (var camera in Owner.GetAllBelow<Camera>(inactiveToo: true)) GeneralUtility.Silence(camera);
    }
}
