using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.Media;

namespace Player.Panorama;

/// <summary>Reads what a tour is made of. Callers run what it returns on a component of their own, so that a load ends with that.</summary>
[OneInProgram]
public sealed class PanoContentLoader : Component
{
    public static PanoContentLoader? Instance => World.Latest<PanoContentLoader>();

    /// <summary>Reads a tour and hands it to the player.</summary>
    /// <param name="failed">Told after the learner.</param>
    public IEnumerator<IWait?> LoadPanoFile(string path, Action<string>? failed = null)
    {
        Log.Info("正在加载全景文件: " + path);
        return ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(path, text =>
        {
            if (!ParsePanoSrc(text)) failed?.Invoke("全景源数据解析失败");
        }, reason =>
        {
            TipsWinManager.Tell("加载全景资源失败。" + reason, TipsKind.Error);
            failed?.Invoke(reason);
        });
    }

    /// <returns>Whether the text is a tour.</returns>
    public bool ParsePanoSrc(string text)
    {
        if (Json.Read<PanoSrc>(text) is { } tour) PanoSourcePlayer.Instance!.InitializePanoSource(tour);
        else
        {
            Log.Error("全景源数据解析失败", this);
            return false;
        }
        return true;
    }

    /// <summary>Reads a text whose address is whole.</summary>
    public IEnumerator<IWait?> LoadText(string address, Action<string>? done, Action<string>? failed)
    {
        if (address.Length == 0)
        {
            failed?.Invoke("文本文件路径为空");
            yield break;
        }
        Log.Info("正在加载文本文件: " + address);
        using var load = ResManager.Instance.LoadText(address);
        yield return load;
        if (load.Take() is not { } text) failed?.Invoke(load.Reason);
        else if (text.Length == 0) failed?.Invoke("文本内容为空");
        else done?.Invoke(text);
    }

    /// <summary>Puts a sound of the tour into a source. One that cannot be had leaves the source as it is.</summary>
    public IEnumerator<IWait?> LoadAudioClip(string path, AudioSource source, Action<AudioSource>? loaded)
    {
        var address = PanoUtility.GetFullPath(path);
        using var load = MediaFile.Read(this, RARadiz.GeneralUtility.ReplaceVLVR(address), bytes => AudioClip.Decode(Address.NameWithoutEnding(address), bytes));
        yield return load;
        if (load.Take() is not { } clip)
        {
            Log.Warn("背景音乐加载失败: " + load.Reason, this);
            yield break;
        }
        source.Clip = clip;
        loaded?.Invoke(source);
    }
}
