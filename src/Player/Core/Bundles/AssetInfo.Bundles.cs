using Engine.Content;
using Engine.Files;
using Engine.Hosting;
using Engine.Net;
using Engine.Rendering;
using Engine.Routines;
using Engine.Scenes;
using RARadiz;

namespace Player.Core;

// The path leads to a bundle. It is brought here if it lies on a server, opened, and closed again as soon as its object
// or its scene has been taken out. Each of these ends by calling either "loaded" or "failed".
public sealed partial class AssetInfo
{
    private const string NoObject = "加载资源失败", NoScene = "资源不存在";

    /// <summary>The bundle of a scene while that scene is on its way.</summary>
    public Bundle? myLoadedAssetBundle;

    /// <summary>Where the file of an address lies that was downloaded; empty if it was not.</summary>
    public static string GetSrcCacheUrlIfHave(string url) => CachedIn(SystemSetting.cacheDir, url);

    /// <summary>The same for the files that came with the program.</summary>
    public static string GetSrcStreamingCacheUrlIfHave(string url) => CachedIn(SystemSetting.streamingCacheDir, url);

    /// <summary>Loads the object that the bundle is about, as a template to copy.</summary>
    public IEnumerator<IWait?> GetBundleObjFromStreamingAssetsPath(Action<SceneObject>? loaded, Action<float>? progress, Action<string>? failed)
    {
        string? file = null;
        yield return Wait.For(Bring(path => file = path, progress, failed));
        if (file is not null) yield return Wait.For(LoadBundleFromLocalSpecialPath(file, loaded, progress, failed));
    }

    /// <summary>The same from a file of this machine.</summary>
    public IEnumerator<IWait?> LoadBundleFromLocalSpecialPath(string localFullPath, Action<SceneObject>? loaded, Action<float>? progress, Action<string>? failed)
    {
        Bundle? bundle = null;
        yield return Wait.For(Open(localFullPath, opened => bundle = opened, progress));
        var template = bundle is { AssetNames: [var first, ..] } ? bundle.Load<SceneObject>(first) : null;
        bundle?.Dispose();
        if (template == null)
        {
            Log.Error($"{localFullPath} holds no object");
            failed?.Invoke(NoObject);
            yield break;
        }
        _Object = template;
        loaded?.Invoke(template);
    }

    /// <summary>Puts the bundle's scene in the place of the present one. Meanwhile a portal with a picture of it stands before the view.</summary>
    public IEnumerator<IWait?> GetBundleSceneFromStreamingAssetsPath(Texture? thumbnail, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        var scenes = CussesManager.Instance;
        var portal = scenes != null ? scenes.LoadTransitionScene(thumbnail) : null;
        try
        {
            string? file = null;
            yield return Wait.For(Bring(path => file = path, progress, problem =>
            {
                ClosePortal(portal);
                failed?.Invoke(problem);
            }));
            if (file is not null) yield return Wait.For(LoadBundleSceneFromLocalSpecialPath(file, portal, loaded, progress, failed));
        }
        finally { ClosePortal(portal); }
    }

    /// <summary>The same from a file of this machine, with the portal that stands there already.</summary>
    public IEnumerator<IWait?> LoadBundleSceneFromLocalSpecialPath(string localFullPath, SceneObject? transitionTran, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        Log.Info("_localFullPath :" + localFullPath);
        yield return Wait.Seconds(0.5f);
        yield return Wait.For(Open(localFullPath, opened => myLoadedAssetBundle = opened, progress));
        ClosePortal(transitionTran);
        // Held here too: whoever hears of the end may load the same scene again.
        using var bundle = myLoadedAssetBundle;
        var load = bundle is { ScenePaths: [var first, ..] } ? bundle.LoadScene(first) : null;
        if (load is not null)
        {
            if (CussesManager.Instance is var scenes && scenes != null) scenes.asyncOperation = load;
            yield return load;
        }
        myLoadedAssetBundle = null;
        if (load is { Failed: false })
        {
            yield return null;
            loaded?.Invoke();
            yield return null;
        }
        else
        {
            Log.Error($"{localFullPath} holds no scene");
            failed?.Invoke(NoScene);
        }
    }

    /// <summary>Finds the bundle on this machine, or brings it here.</summary>
    private IEnumerator<IWait?> Bring(Action<string> found, Action<float>? progress, Action<string>? failed)
    {
        Log.Info("所加载Bundle的Cache对应路径：" + FileCache.NameOf(Url));
        var address = GeneralUtility.GetTotalUrl(Url.Replace('\\', '/'), inStreamingAssets: true);
        if (WebAddress.IsWeb(address)) return ResManager.fileDownloader.OpenCached(address, Url, found, progress, failed);
        found(Address.Resolve(Folders.Persistent, address));
        return Enumerable.Empty<IWait?>().GetEnumerator();
    }

    private static IEnumerator<IWait?> Open(string path, Action<Bundle?> opened, Action<float>? progress)
    {
        BundleLoad load;
        if (Platform.IsAndroid && Address.IsContent(path))
        {
            var reading = Task.Run(() => Address.ContentAddresses?.Read(path));
            yield return Wait.For(reading);
            if (!reading.IsCompletedSuccessfully || reading.Result is null) Log.Error("读取文件字节失败！");
            load = BundleLoad.FromBytes(path, reading.IsCompletedSuccessfully && reading.Result is { } bytes ? bytes : []);
        }
        else load = BundleLoad.FromFile(Disk.Find(path) ?? path);
        while (!load.IsDone)
        {
            progress?.Invoke(load.Progress);
            yield return null;
        }
        progress?.Invoke(1);
        yield return null;
        opened(load.Bundle);
    }

    private static void ClosePortal(SceneObject? portal)
    {
        if (CussesManager.Instance is var scenes && scenes != null) scenes.CloseTransition(portal);
    }

    private static string CachedIn(string folder, string url) => Path.Combine(folder, FileCache.NameOf(url)) is var path && File.Exists(path) ? path : "";
}
