using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

/// <summary>
/// The resources of one course as files of this machine: fetches them ahead of time and removes them again. There are two
/// folders for them, the learner's own and the one that came with the program.
/// </summary>
public sealed class CourseCache(QVCourse course)
{
    /// <summary>Files that are deleted in one frame.</summary>
    private const int RemovalsPerFrame = 16;

    private readonly Entry[] entries = [.. course.CacheSrcDic.Select(pair => new Entry(pair.Key, pair.Value))];

    public IReadOnlyList<Entry> Entries => entries;

    /// <summary>Fetches what is missing, one after the other.</summary>
    /// <param name="begun">Told whose turn it is.</param>
    /// <param name="progress">Told how far that one has come.</param>
    public IEnumerator<IWait?> Fetch(bool own, Action<Entry> begun, Action<float> progress)
    {
        foreach (var entry in entries) entry.Problem = "";
        foreach (var entry in entries)
        {
            begun(entry);
            // Without it, learners who work away from the network would be judged by other points than the rest.
            if (entry.SideFile is { } side) yield return Wait.For(SideFilePlace.Fetch(side, entry.Address, own, question =>
            {
                if (!File.Exists(SideFilePlace.KeptAt(side, own))) entry.Problem = Reason.Of(question);
            }));
            if (entry.IsIn(own)) continue;
            yield return Wait.For(Fetch(entry.Address, entry.File(own), entry.File(!own), () => progress(1), progress, problem =>
            {
                entry.Problem = problem;
                progress(0);
            }));
        }
    }

    /// <summary>Deletes the files, those of broken-off downloads too.</summary>
    /// <param name="begun">Told whose turn it is.</param>
    /// <param name="removed">Told that this one is gone.</param>
    public IEnumerator<IWait?> Remove(bool own, Action<Entry> begun, Action removed)
    {
        foreach (var entry in entries) entry.Problem = "";
        // Nothing was kept yet.
        if (!Directory.Exists(Folder(own))) yield break;
        var count = 0;
        foreach (var entry in entries)
        {
            begun(entry);
            string[] files = [.. Directory.GetFiles(Folder(own), entry.Key), .. Directory.GetFiles(Folder(own), entry.Key + ".part*"), .. entry.SideFile is { } side && SideFilePlace.KeptAt(side, own) is var kept && File.Exists(kept) ? [kept] : (string[])[]];
            if (files.Length == 0) continue;
            try { Array.ForEach(files, File.Delete); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                entry.Problem = Reason.Of(e);
                Log.Error($"{files[0]} cannot be deleted", e);
                continue;
            }
            removed();
            if (++count % RemovalsPerFrame == 0) yield return null;
        }
    }

    /// <summary>Puts one file into its place, where it appears only when it is whole.</summary>
    /// <param name="other">A copy that spares the download.</param>
    public static IEnumerator<IWait?> Fetch(string address, string target, string other, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        if (!WebAddress.IsWeb(address))
        {
            Log.Info("本地资源无需处理");
            loaded?.Invoke();
            yield break;
        }
        if (File.Exists(target))
        {
            using var head = Request.Head(address).Header("Accept-Encoding", "identity").Send();
            yield return head;
            if (!head.Succeeded)
            {
                Log.Info("检测远端资源大小失败");
                failed?.Invoke("检测远端资源大小失败");
                yield break;
            }
            var (here, there) = (new FileInfo(target).Length, head.ReplyHeader("Content-Length"));
            if (!long.TryParse(there, out var length) || length == here)
            {
                loaded?.Invoke();
                yield break;
            }
            Log.Info($"Cache文件大小：{here}；远端文件大小：{length}");
        }
        else if (File.Exists(other))
        {
            Log.Info("从辅助Cache文件夹中直接拷贝：" + other);
            var copying = Task.Run(() => Copy(other, target));
            yield return Wait.For(copying);
            if (copying.Exception?.InnerException is { } problem)
            {
                Log.Error($"{other} cannot be copied", problem);
                failed?.Invoke(Reason.Of(problem));
            }
            else loaded?.Invoke();
            yield break;
        }
        using var download = Download.Start(address, target);
        for (var told = -1f; !download.IsDone;)
        {
            if (told != download.Progress) progress?.Invoke(told = download.Progress);
            yield return null;
        }
        if (download.Succeeded)
        {
            Log.Info("已经下载到Cache");
            loaded?.Invoke();
        }
        else failed?.Invoke(Reason.Of(download));
    }

    private static string Folder(bool own) => own ? SystemSetting.cacheDir : SystemSetting.streamingCacheDir;

    private static void Copy(string from, string to)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(to)!);
        var part = to + ".part";
        File.Copy(from, part, overwrite: true);
        Disk.Move(part, to);
    }

    /// <param name="key">The name of its file.</param>
    public sealed class Entry(string key, QVSource source)
    {
        public string Key => key;
        public QVSource Source => source;

        /// <summary>How far it has come, from 0 to 1; none if nothing was done with it.</summary>
        public float? Reached;

        /// <summary>Why the last work on it failed; empty if it did not.</summary>
        public string Problem = "";

        /// <summary>Where it is opened from later, which can differ from the address that gives the file its name.</summary>
        public string Address => GeneralUtility.GetTotalUrl(source.Url, inStreamingAssets: true);

        /// <summary>What is no file of a server lies on this machine already.</summary>
        public bool IsLocal => !WebAddress.IsWeb(Address);

        /// <summary>Where the side file of a lesson would lie on its server.</summary>
        public string? SideFile => !IsLocal && ResourceKind.Of(source.Type).IsBundle ? SideFilePlace.Of(source.Url) : null;

        public string File(bool own) => Path.Combine(Folder(own), key);

        public bool IsIn(bool own) => System.IO.File.Exists(File(own));
    }
}
