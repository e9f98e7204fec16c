using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using RARadiz;

namespace Player.Core;

// The path leads to a bundle. It is brought here if it lies on a server, opened, and closed again as soon as its object
// or its scene has been taken out. Each of these ends by calling either "loaded" or "failed".
public sealed partial class AssetInfo
{
    internal const string NoScene = "资源不存在";
    private const string NoObject = "加载资源失败";

    /// <summary>The address from which the file came that is opened; none for a file that was given itself.</summary>
    private string? origin;

    /// <summary>The bundle of a scene while that scene is on its way.</summary>
    public Bundle? myLoadedAssetBundle;

    /// <summary>So long a lesson that is here already waits for its server to say whether there is a newer one.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(3);

    /// <summary>The server could not be asked for the file the last time, and what was kept has been opened.</summary>
    public bool IsServerAway { get; private set; }

    /// <summary>A server is being asked for the file, and may be silent.</summary>
    internal bool IsAwaited { get; private set; }

    /// <summary>A part of what was kept could not be read; and it has been fetched anew since the program began: the server has it like that.</summary>
    private bool isDamaged, isRenewed;

    /// <summary>Where the file of an address lies that was downloaded; empty if it was not.</summary>
    public static string GetSrcCacheUrlIfHave(string url) =>
        CachedIn(SystemSetting.cacheDir, url) is { Length: 0 } && SystemSetting.KeptCacheFolder is { } kept ? CachedIn(kept, url) : CachedIn(SystemSetting.cacheDir, url);

    /// <summary>The same for the files that came with the program.</summary>
    public static string GetSrcStreamingCacheUrlIfHave(string url) => CachedIn(SystemSetting.streamingCacheDir, url);

    /// <summary>Loads the object that the bundle is about, as a template to copy.</summary>
    public IEnumerator<IWait?> GetBundleObjFromStreamingAssetsPath(Action<SceneObject>? loaded, Action<float>? progress, Action<string>? failed)
    {
        var address = Resolve();
        if (Platform.IsWebBuild) return Fetch(address, bundle => TakeObject(bundle, address, loaded, failed), progress, failed);
        return Bring(address, file => LoadBundleFromLocalSpecialPath(file, loaded, progress, failed), progress, failed);
    }

    /// <summary>The same from a file of this machine.</summary>
    public IEnumerator<IWait?> LoadBundleFromLocalSpecialPath(string localFullPath, Action<SceneObject>? loaded, Action<float>? progress, Action<string>? failed)
    {
        if (HasTemplateOf(localFullPath))
        {
            yield return null;
            // It may have been let go in this very frame.
            if (_Object != null)
            {
                progress?.Invoke(1);
                loaded?.Invoke(_Object);
                yield break;
            }
        }
        var file = VersionOf(localFullPath);
        Bundle? bundle = null;
        yield return Wait.For(Open(localFullPath, origin ?? localFullPath, opened => bundle = opened, progress));
        yield return Wait.For(TakeObject(bundle, localFullPath, template =>
        {
            source = file;
            loaded?.Invoke(template);
        }, failed));
    }

    /// <summary>Puts the bundle's scene in the place of the present one. Meanwhile a portal with a picture of it stands before the view.</summary>
    public IEnumerator<IWait?> GetBundleSceneFromStreamingAssetsPath(Texture? thumbnail, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        var address = Resolve();
        var transition = Transition;
        var portal = transition.IsAlive() ? transition.LoadTransitionScene(thumbnail) : null;
        try
        {
            yield return Wait.For(Platform.IsWebBuild
                ? Fetch(address, bundle => EnterScene(bundle, address, portal, loaded, failed), progress, Fail)
                : Bring(address, file => LoadBundleSceneFromLocalSpecialPath(file, portal, loaded, progress, failed), progress, Fail));
        }
        finally { ClosePortal(portal); }

        void Fail(string problem)
        {
            ClosePortal(portal);
            failed?.Invoke(problem);
        }
    }

    /// <summary>The same from a file of this machine, with the portal that stands there already.</summary>
    public IEnumerator<IWait?> LoadBundleSceneFromLocalSpecialPath(string localFullPath, SceneObject? transitionTran, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        Log.Info("_localFullPath :" + localFullPath);
        Bundle? bundle = null;
        // It is opened during the pause that the portal has to itself.
        var begun = Time.Now;
        yield return Wait.For(Open(localFullPath, origin ?? localFullPath, opened => bundle = opened, progress));
        if (begun + 0.5f - Time.Now is > 0 and var left) yield return Wait.Seconds((float)left);
        yield return Wait.For(EnterScene(bundle, localFullPath, transitionTran, loaded, failed));
    }

    private IEnumerator<IWait?> TakeObject(Bundle? from, string name, Action<SceneObject>? loaded, Action<string>? failed)
    {
        using var bundle = from;
        var template = bundle is { AssetNames: [var first, ..] } ? bundle.Load<SceneObject>(first) : null;
        if (template != null)
        {
            (_Object, source) = (template, null);
            isDamaged |= bundle!.Source.IsDamaged;
            isOlder = !RenderManager.IsURPMaterial(template);
            loaded?.Invoke(template);
        }
        else
        {
            Log.Error($"{name} holds no object");
            failed?.Invoke(NoObject);
        }
        yield break;
    }

    private IEnumerator<IWait?> EnterScene(Bundle? from, string name, SceneObject? portal, Action? loaded, Action<string>? failed)
    {
        using var bundle = myLoadedAssetBundle = from;
        ClosePortal(portal);
        var load = bundle is { ScenePaths: [var first, ..] } ? bundle.LoadScene(first) : null;
        if (load is not null)
        {
            if (Transition is var transition && transition.IsAlive()) transition.WaitCussUnit(load);
            yield return load;
        }
        isDamaged |= bundle is { Source.IsDamaged: true };
        // Before anybody hears of the end, who may load the same scene again.
        myLoadedAssetBundle = null;
        if (load is { Failed: false })
        {
            yield return null;
            loaded?.Invoke();
            yield return null;
        }
        else
        {
            Log.Error($"{name} holds no scene");
            failed?.Invoke(NoScene);
        }
    }

    private string Resolve()
    {
        Log.Info("所加载Bundle的Cache对应路径：" + FileCache.NameOf(Url));
        var packed = GeneralUtility.GetTotalUrl(Url.Replace('\\', '/'), inStreamingAssets: true);
        // An author opens his folder as it lies there. For others it borrows nothing, and what was packed into it is whole.
        return Address.Resolve(Folders.Resources, Url) is var folder && !Shares.IsClosed(folder) && File.Exists(Path.Combine(folder, "bundle.xml"))
            && (Provenance.IsAuthors(folder) || !File.Exists(packed)) ? Path.GetFullPath(folder) : packed;
    }

    /// <summary>Finds the bundle on this machine, or brings it here, and goes on with its file.</summary>
    private IEnumerator<IWait?> Bring(string address, Func<string, IEnumerator<IWait?>> then, Action<float>? progress, Action<string>? failed)
    {
        var file = WebAddress.IsWeb(address) ? null : Address.Resolve(Folders.Persistent, address);
        if (file is null)
        {
            IsAwaited = true;
            try { yield return Wait.For(ResManager.fileDownloader.OpenCached(address, Url, download => (file, IsServerAway) = (download.Path, !download.Found), progress, failed, patience: Patience)); }
            finally { IsAwaited = false; }
        }
        origin = address;
        if (file is not null) yield return Wait.For(then(file));
    }

    /// <summary>Inside a web page there is no folder to keep bundles in: they come straight from the server each time.</summary>
    private static IEnumerator<IWait?> Fetch(string address, Func<Bundle?, IEnumerator<IWait?>> then, Action<float>? progress, Action<string>? failed)
    {
        using var request = Request.Get(address).AsFile().Send();
        while (!request.IsDone)
        {
            progress?.Invoke(request.DownloadProgress);
            yield return null;
        }
        progress?.Invoke(1);
        if (!request.Succeeded)
        {
            Log.Info(request.Error);
            failed?.Invoke("uwr.error : " + Reason.Of(request));
            yield break;
        }
        var load = BundleLoad.FromBytes(address, request.Bytes);
        yield return load;
        if (load.Bundle is { } bundle) yield return Wait.For(ForeignSums.Current.Note(bundle));
        yield return Wait.For(then(load.Bundle));
    }

    private IEnumerator<IWait?> Open(string path, string origin, Action<Bundle?> opened, Action<float>? progress)
    {
        BundleLoad load;
        if (Platform.IsAndroid && Address.IsContent(path))
        {
            var reading = Task.Run(() => Address.ContentAddresses?.Read(path));
            yield return Wait.For(reading);
            if (!reading.IsCompletedSuccessfully || reading.Result is not { } bytes)
            {
                Log.Error("读取文件字节失败！");
                yield break;
            }
            load = BundleLoad.FromBytes(path, bytes);
        }
        else load = BundleLoad.FromFile(Disk.Find(path) ?? path, origin, !Shares.IsClosed(path) && Provenance.IsAuthors(path));
        yield return Wait.For(Follow(load));
        // A power cut can damage what was kept, or a part of it: the server still has it whole.
        isDamaged |= load.Bundle is { Source.IsDamaged: true };
        if ((load.Bundle is null || isDamaged && !isRenewed) && WebAddress.IsWeb(origin) && path == GetSrcCacheUrlIfHave(Url))
        {
            Log.Warn($"{path} is damaged and is fetched again");
            load.Bundle?.Dispose();
            var (again, isThere) = (path, false);
            yield return Wait.For(ResManager.fileDownloader.OpenCached(origin, Url, download => (again, isThere) = (download.Path, download.Found), progress, null, renew: true));
            yield return Wait.For(Follow(load = BundleLoad.FromFile(again, origin, false)));
            isDamaged = load.Bundle is { Source.IsDamaged: true };
            isRenewed |= isThere;
        }
        if (load.Bundle is { } bundle) yield return Wait.For(ForeignSums.Current.Note(bundle));
        progress?.Invoke(1);
        yield return null;
        opened(load.Bundle);

        IEnumerator<IWait?> Follow(BundleLoad load)
        {
            for (var begun = Time.Now; !load.IsDone;)
            {
                // What lies here is mostly there at once: a window that only flashes up tells nothing.
                if (Time.Now - begun > 0.3f) progress?.Invoke(load.Progress);
                yield return null;
            }
        }
    }

    private static ISceneTransition? Transition => World.First<ISceneTransition>(inactiveToo: true);

    private static void ClosePortal(SceneObject? portal)
    {
        if (Transition is var transition && transition.IsAlive()) transition.CloseTransition(portal);
    }

    private static string CachedIn(string folder, string url) => Path.Combine(folder, FileCache.NameOf(url)) is var path && File.Exists(path) ? path : "";
}
