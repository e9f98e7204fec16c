using Engine.Base;
using Engine.Content;
using Engine.Scenes;

namespace Player.Core;

/// <summary>What has been loaded for one path, and how often it was asked for.</summary>
public sealed partial class AssetInfo(string url)
{
    /// <summary>A template to copy; none until something loads it.</summary>
    public SceneObject? _Object;

    /// <summary>The path as it was first given.</summary>
    public string Url { get; } = url;

    public int RefCount;

    public bool IsLoaded => _Object != null;

    /// <summary>The template, read now from the program's own store if it is not there yet.</summary>
    public SceneObject? AssetObject
    {
        get
        {
            if (_Object == null) Keep(Store.Load<SceneObject>(Url));
            return _Object;
        }
    }

    public IEnumerator<IWait?> GetCoroutineObject(Action<SceneObject?>? loaded)
    {
        yield return null;
        if (_Object == null)
        {
            _ = AssetObject;
            yield return null;
        }
        loaded?.Invoke(_Object);
    }

    public IEnumerator<IWait?> GetAsyncObject(Action<SceneObject?>? loaded, Action<float>? progress = null)
    {
        if (_Object == null)
        {
            var load = Store.LoadLater<SceneObject>(Url);
            while (!load.IsDone)
            {
                progress?.Invoke(load.Progress);
                yield return null;
            }
            Keep(load.Result);
        }
        loaded?.Invoke(_Object);
    }

    private void Keep(SceneObject? found)
    {
        _Object = found;
        if (found == null) Log.Info("Resources Load Failure! Path:" + Url);
    }
}
