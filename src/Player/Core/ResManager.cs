using Engine.Base;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// Loads what the program needs while it runs: templates of its own store, bundles, texts and pictures, from wherever
/// they lie. What a path has brought is kept for as long as this object lives.
/// </summary>
[OneInProgram]
public sealed partial class ResManager : Component
{
    /// <summary>The loader on the object "ResManager", made anew if there is none.</summary>
    public static ResManager Instance
    {
        get
        {
            if (World.Latest<ResManager>() is var known && known != null) return known;
            var owner = World.Find("ResManager");
            if (owner == null) owner = new SceneObject("ResManager");
            return owner.Add<ResManager>();
        }
    }

    /// <summary>By the path as it was asked for, letter by letter.</summary>
    public readonly Dictionary<string, AssetInfo> dicAssetInfo = [];

    /// <summary>What is known of a path; counts the request. Without a path there is none, and the caller is told that nothing was loaded.</summary>
    public AssetInfo? GetAssetInfo(string? path, Action<SceneObject?>? loaded = null)
    {
        if (string.IsNullOrEmpty(path))
        {
            Log.Error("Error: null _path name.", this);
            loaded?.Invoke(null);
            return null;
        }
        if (!dicAssetInfo.TryGetValue(path, out var info)) dicAssetInfo[path] = info = new(path);
        info.RefCount++;
        return info;
    }

    /// <summary>A template of the program's store, at once.</summary>
    public SceneObject? Load(string path) => GetAssetInfo(path)?.AssetObject;

    public SceneObject? LoadInstance(string path) => Instantiate(Load(path));

    /// <summary>Copies a template below this object. The copy belongs to the caller.</summary>
    public SceneObject? Instantiate(SceneObject? template, Action<SceneObject>? loaded = null)
    {
        if (template == null)
        {
            Log.Error("Error: null Resources Load return _obj.", this);
            return null;
        }
        var copy = template.Copy(Owner);
        if (copy == null)
        {
            Log.Error("Error: null Instantiate _retObj.", this);
            return null;
        }
        loaded?.Invoke(copy);
        return copy;
    }

    /// <summary>The same as <see cref="Load"/>, in a later frame.</summary>
    public void LoadCoroutine(string path, Action<SceneObject?>? loaded) => Start(GetAssetInfo(path, loaded)?.GetCoroutineObject(loaded));

    public void LoadCoroutineInstance(string path, Action<SceneObject>? loaded) => LoadCoroutine(path, template => Instantiate(template, loaded));

    /// <summary>The same as <see cref="Load"/>, read on another thread; at once if it is there already.</summary>
    public void LoadAsync(string path, Action<SceneObject?>? loaded, Action<float>? progress = null) => Start(GetAssetInfo(path, loaded)?.GetAsyncObject(loaded, progress));

    public void LoadAsyncInstance(string path, Action<SceneObject>? loaded, Action<float>? progress = null) =>
        LoadAsync(path, template => Instantiate(template, loaded), progress);

    private void Start(IEnumerator<IWait?>? steps)
    {
        if (steps is not null) StartRoutine(steps);
    }
}
