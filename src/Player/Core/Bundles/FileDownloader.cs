using Engine.Base;
using Engine.Net;
using Engine.Scenes;
using Player.Core;

namespace RARadiz;

/// <summary>Brings files of servers onto this machine. Stands on the object of the loader, whose bundles come through it.</summary>
[OneInProgram]
public sealed class FileDownloader : Component
{
    private const string NotFound = "获取不到资源文件";

    /// <summary>After so many bytes the rest of a file is asked for anew.</summary>
    public double loadedBytes = 1_000_000_000;

    /// <summary>Whether a file is arriving now.</summary>
    [NotAuthored] public bool loading;

    private long BytesPerRequest => (long)Math.Clamp(loadedBytes, 1, long.MaxValue / 2);

    protected override void OnQuit() => StopAllRoutines();

    /// <summary>Fetches what a file at the path still lacks. One of the two callbacks tells the end, after a last progress of 1.</summary>
    public IEnumerator<IWait?> DownLoadRemotePackage(string loadPath, string savePath, Action? loadedAction, Action<float>? _progress, Action<string>? loadedFail)
    {
        using var download = Download.Resume(loadPath, savePath, BytesPerRequest);
        yield return Wait.For(Follow(download, true, _progress, loadedFail));
        if (!download.Succeeded) yield break;
        Log.Info("下载成功" + savePath);
        loadedAction?.Invoke();
    }

    /// <summary>Finds a file in the cache, or brings it there. Progress is only told of what has to be fetched.</summary>
    /// <param name="key">What the file is called after in the cache.</param>
    /// <param name="renew">The file in the cache cannot be read.</param>
    /// <param name="patience">How long the server may take to say whether it has something newer than that.</param>
    internal IEnumerator<IWait?> OpenCached(string address, string key, Action<Download> opened, Action<float>? progress, Action<string>? failed, bool renew = false, TimeSpan? patience = null)
    {
        var kept = new FileInfo(AssetInfo.GetSrcCacheUrlIfHave(key) is { Length: > 0 } here ? here : Path.Combine(SystemSetting.cacheDir, FileCache.NameOf(key)));
        var length = kept.Exists ? kept.Length : -1;
        var cache = new FileCache(SystemSetting.cacheDir, Platform.IsAndroid ? null : SystemSetting.streamingCacheDir)
        {
            BytesPerRequest = BytesPerRequest,
            Elsewhere = SystemSetting.KeptCacheFolder,
            Patience = patience ?? FileCache.UsualPatience,
        };
        using var download = renew ? cache.Renew(address, key) : cache.Open(address, key);
        yield return Wait.For(Follow(download, false, progress, failed));
        if (!download.Succeeded) yield break;
        if (download.Path != kept.FullName) Log.Info("从本地的StreamingCacheDir文件夹中加载：" + download.Path);
        else if (length >= 0 && !download.Found) Log.Info("检测远端资源大小失败");
        else if (length >= 0 && download.Length >= 0 && download.Length != length) Log.Info($"Cache文件大小：{length}；远端文件大小：{download.Length}");
        else if (length < 0) Log.Info("已经下载到Cache，从Cache加载：" + download.Path);
        if (length >= 0) Log.Info("从Cache加载：" + download.Path);
        opened(download);
    }

    /// <param name="told">Whether the end is told as progress even if nothing had to be fetched.</param>
    private IEnumerator<IWait?> Follow(Download download, bool told, Action<float>? progress, Action<string>? failed)
    {
        try
        {
            while (!download.IsDone)
            {
                loading = download.BytesLoaded > 0;
                if (loading) progress?.Invoke(download.Progress);
                told |= loading;
                yield return null;
            }
        }
        finally { loading = false; }
        if (download.Length >= 0) Log.Info("获取大小" + download.Length);
        if (download.Found && (told || !download.Succeeded)) progress?.Invoke(1);
        if (download.Succeeded) yield break;
        if (!download.Found) Log.Warn(NotFound);
        // Whoever reads that the network wants a sign-in can do something about it.
        failed?.Invoke(Reason.Of(download) is var reason && (download.Found || reason == Reason.NetworkSignIn) ? reason : NotFound);
    }

    /// <summary>Asks how long a file is, in three ways if need be; -1 if no way leads there.</summary>
    public static IEnumerator<IWait?> GetRemoteFileSize(string url, Action<long>? onResult)
    {
        using (var head = Request.Head(url).Header("Accept-Encoding", "identity").Send())
        {
            yield return head;
            // The length of something packed says nothing about the file.
            var plain = head.ReplyHeader("Content-Encoding") is null && head.ReplyHeader("Transfer-Encoding") is null;
            if (head.Succeeded && plain && long.TryParse(head.ReplyHeader("Content-Length"), out var length))
            {
                Log.Info("[GetRemoteFileSize] Content-Length (raw): " + length);
                onResult?.Invoke(length);
                yield break;
            }
        }
        using (var piece = Request.Peek(url).Send())
        {
            yield return piece;
            var range = piece.ReplyHeader("Content-Range") ?? "";
            if (piece.Succeeded && range.LastIndexOf('/') is > 0 and var stroke && long.TryParse(range.AsSpan(stroke + 1), out var length))
            {
                Log.Info("[GetRemoteFileSize] Content-Range: " + length);
                onResult?.Invoke(length);
                yield break;
            }
        }
        using var whole = Request.Get(url).Send();
        yield return whole;
        if (whole.Succeeded) Log.Info("[GetRemoteFileSize] Direct download: " + whole.Bytes.Length);
        onResult?.Invoke(whole.Succeeded ? whole.Bytes.Length : -1);
    }

    /// <summary>Asks how long a file is; 0 if the server does not say, or if it is too long for the number.</summary>
    public static IEnumerator<IWait?> CheckSizeOfRemotePackage(string loadPath, Action<int>? checkedAction)
    {
        Log.Info(loadPath);
        using var head = Request.Head(loadPath).Header("Accept-Encoding", "identity").Send();
        yield return head;
        if (head.Succeeded) Log.Info(head.ReplyHeader("Content-Length") ?? "");
        else Log.Error("Can't Load the file" + head.Error);
        checkedAction?.Invoke(head.Succeeded && int.TryParse(head.ReplyHeader("Content-Length"), out var length) ? length : 0);
    }

    /// <summary>Tells how much of a file is on this machine already, from 0 to 1, with the path and what the caller shows it on.</summary>
    public IEnumerator<IWait?> CheckUnloadedRemotePackage<T>(string loadPath, string savePath, T ui, Action<float, string, T>? checkedAction)
    {
        using var head = Request.Head(loadPath).Header("Accept-Encoding", "identity").Send();
        yield return head;
        if (!head.Succeeded)
        {
            Log.Error(NotFound);
            checkedAction?.Invoke(0, savePath, ui);
            yield break;
        }
        var present = File.Exists(savePath) ? new FileInfo(savePath).Length : 0;
        // Of one whose length nobody tells, something has to be here, and not what was cut off. Some answer HEAD as if every file were empty.
        if (!long.TryParse(head.ReplyHeader("Content-Length"), out var length) || length == 0) length = present > 0 && !Download.IsHalf(savePath) ? present : long.MaxValue;
        Log.Info("获取大小" + length);
        Log.Info("savePath " + savePath);
        checkedAction?.Invoke(present < length ? (float)((double)present / length) : 1, savePath, ui);
    }
}
