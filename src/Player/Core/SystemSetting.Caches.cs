using Engine.Base;
using Engine.Files;
using Engine.Net;

namespace Player.Core;

// Emptying the caches and forgetting the learner's settings. Folders inside them stay.
public sealed partial class SystemSetting
{
    /// <summary>What was downloaded in earlier runs, where nothing can be added to it any more; none otherwise.</summary>
    internal static string? KeptCacheFolder => Folders.Working == Folders.Persistent ? null : Path.Combine(Folders.Persistent, "SrcCache");

    /// <summary>Deletes all that was downloaded.</summary>
    public static void ClearCache()
    {
        Log.Info("清空Cache缓存资源 ：" + cacheDir);
        if (DeleteFiles(cacheDir)) Log.Info("Cache缓存已删除");
        Log.Info("Cache缓存资源已清空");
    }

    /// <summary>Deletes what was downloaded from one address. False if something still uses it.</summary>
    public static bool ClearCache(string url)
    {
        Log.Info("清空Cache缓存资源 ：" + cacheDir);
        var file = Path.Combine(cacheDir, FileCache.NameOf(url));
        if (!File.Exists(file)) Log.Info("当前资源未缓存");
        else if (!TryDelete(file)) return false;
        else Log.Info("当前资源的缓存已删除");
        return true;
    }

    /// <summary>Deletes the downloads that came with the program.</summary>
    public static void ClearStreamingCache()
    {
        Log.Info("清空streamingCacheDir缓存资源 ：" + streamingCacheDir);
        if (DeleteFiles(streamingCacheDir)) Log.Info("StreamingCacheDir缓存已删除");
        Log.Info("StreamingCacheDir缓存资源已清空");
    }

    /// <summary>Deletes the learner's settings; the next start takes the shipped ones.</summary>
    public static void ClearSetting()
    {
        var folder = Path.Combine(Folders.Persistent, "SystemSetting");
        Log.Info("清空系统设置：" + folder);
        if (DeleteFiles(folder)) Log.Info("系统设置已删除");
        Log.Info("系统设置已清空");
    }

    public static void ResetCache()
    {
        Log.Info("重置系统设置");
        ClearCache();
        ClearSetting();
        Log.Info("系统设置已重置");
    }

    /// <summary>Deletes the files directly in a folder.</summary>
    /// <returns>Whether there was such a folder and nothing resisted.</returns>
    private static bool DeleteFiles(string folder) =>
        Directory.Exists(folder) && Directory.GetFiles(folder).Count(file => !TryDelete(file)) == 0;

    private static bool TryDelete(string file)
    {
        try { File.Delete(file); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{file} cannot be deleted", e);
            return false;
        }
        return true;
    }
}
