using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Courses;

/// <summary>
/// Brings all resources of a course to this machine ahead of time, or removes them again. Authors also fill with it the
/// folder that is shipped with the program.
/// </summary>
[OneInProgram]
public sealed class CourseSrcCacheWin : Component
{
    /// <summary>Files that are deleted in one frame.</summary>
    private const int RemovalsPerFrame = 16;

    public static CourseSrcCacheWin? Instance => World.Latest<CourseSrcCacheWin>();

    public QVCourse? curCourse;

    /// <summary>On: the learner's own folder. Off: the one that came with the program.</summary>
    public Toggle? usePersistentToggle;
    public Button? downloadCacheBtn, removeCacheBtn, closeBtn;
    public ListView? cacheSrcItemsParent;
    [NotAuthored] public bool loadedUI;

    /// <summary>The name under which the file being worked on is kept.</summary>
    [NotAuthored] public string curFocusSrcKey = "";

    private readonly List<(string Key, QVSource Source)> entries = [];
    private readonly Dictionary<string, int> places = [];

    /// <summary>How far each file has come, from 0 to 1; none for those that nothing was done with.</summary>
    private float?[] reached = [];
    private Routine? work;

    private readonly HashSet<string> refused = [];
    private string lastReason = "";

    protected override void OnStart()
    {
        downloadCacheBtn!.onClick.Add(() => Ask("课程资源将被缓存到本地持久数据文件夹中，需要相当一段时间，是否确定开始？", DownloadCache));
        removeCacheBtn!.onClick.Add(() => Ask("你确定移除本课程所有Cache资源么？", () => Begin(RemoveCache())));
        closeBtn!.onClick.Add(Close);
        usePersistentToggle!.onValueChanged.Add(_ => cacheSrcItemsParent!.Refresh());
    }

    protected override void OnDestroy() => StopRoutine(work);

    public void Close()
    {
        if (World.First<ISystemMenu>() is var menu && menu.IsAlive()) menu.SetBatchCacheWinVisible(false);
    }

    /// <summary>Lists a course's resources; a course that is listed already stays as it is.</summary>
    public void InitializeCourseCache(QVCourse course)
    {
        if (course == curCourse) return;
        curCourse = course;
        Log.Info("Initialize Coursecache：" + course.Url);
        entries.Clear();
        places.Clear();
        refused.Clear();
        foreach (var (key, source) in course.CacheSrcDic)
        {
            places[key] = entries.Count;
            entries.Add((key, source));
        }
        reached = new float?[entries.Count];
        cacheSrcItemsParent!.Show(entries.Count, Fill);
        cacheSrcItemsParent.Owner.GetAbove<ScrollView>()!.VerticalPosition = 1;
        loadedUI = true;
    }

    public void DownloadCache()
    {
        Lock(true);
        Begin(DownloadCacheCoroutine());
    }

    public IEnumerator<IWait?> DownloadCacheCoroutine()
    {
        var (folder, other) = (Folder(usePersistentToggle!.IsOn), Folder(!usePersistentToggle.IsOn));
        refused.Clear();
        foreach (var (key, source) in entries.ToArray())
        {
            GoOnTo(key);
            var target = Path.Combine(folder, key);
            if (File.Exists(target)) continue;
            // The address that is opened later, which can differ from the one that gives the file its name.
            var address = GeneralUtility.GetTotalUrl(source.Url, inStreamingAssets: true);
            yield return Wait.For(DownRemoteToLocalCache(address, target, Path.Combine(other, key), () => UpdateProgress(1), UpdateProgress, reason => Refuse(key, reason)));
        }
        cacheSrcItemsParent!.Refresh();
        if (refused.Count > 0) TipsWinManager.Tell($"有 {refused.Count} 个资源没能缓存：{lastReason}");
        Lock(false);
    }

    /// <summary>Puts one file into its place, where it appears only when it is whole.</summary>
    /// <param name="assistantCacheUrlTemp">A copy that spares the download.</param>
    public static IEnumerator<IWait?> DownRemoteToLocalCache(string UrlTemp, string targetCacheUrlTemp, string assistantCacheUrlTemp,
        Action? _loaded, Action<float>? _progress, Action<string>? loadedFail)
    {
        if (!WebAddress.IsWeb(UrlTemp))
        {
            Log.Info("本地资源无需处理");
            _loaded?.Invoke();
            yield break;
        }
        if (File.Exists(targetCacheUrlTemp))
        {
            using var head = Request.Head(UrlTemp).Header("Accept-Encoding", "identity").Send();
            yield return head;
            if (!head.Succeeded)
            {
                Log.Info("检测远端资源大小失败");
                loadedFail?.Invoke("检测远端资源大小失败");
                yield break;
            }
            var (here, there) = (new FileInfo(targetCacheUrlTemp).Length, head.ReplyHeader("Content-Length"));
            if (!long.TryParse(there, out var length) || length == here)
            {
                _loaded?.Invoke();
                yield break;
            }
            Log.Info($"Cache文件大小：{here}；远端文件大小：{length}");
        }
        else if (File.Exists(assistantCacheUrlTemp))
        {
            Log.Info("从辅助Cache文件夹中直接拷贝：" + assistantCacheUrlTemp);
            var copying = Task.Run(() => Copy(assistantCacheUrlTemp, targetCacheUrlTemp));
            yield return Wait.For(copying);
            if (copying.Exception?.InnerException is { } problem)
            {
                Log.Error($"{assistantCacheUrlTemp} cannot be copied", problem);
                loadedFail?.Invoke(Reason.Of(problem));
            }
            else _loaded?.Invoke();
            yield break;
        }
        using var download = Download.Start(UrlTemp, targetCacheUrlTemp);
        for (var told = -1f; !download.IsDone;)
        {
            if (told != download.Progress) _progress?.Invoke(told = download.Progress);
            yield return null;
        }
        if (download.Succeeded)
        {
            Log.Info("已经下载到Cache");
            _loaded?.Invoke();
        }
        else loadedFail?.Invoke(Reason.Of(download));
    }

    /// <summary>Shows how far the file that is being worked on has come.</summary>
    public void UpdateProgress(float percent)
    {
        if (!places.TryGetValue(curFocusSrcKey, out var place)) return;
        Log.Info("downloadingSrcKey:" + curFocusSrcKey);
        reached[place] = percent;
        cacheSrcItemsParent!.Refresh(place);
    }

    public IEnumerator<IWait?> RemoveCache()
    {
        Lock(true);
        refused.Clear();
        var (folder, removed, failed) = (Folder(usePersistentToggle!.IsOn), 0, 0);
        foreach (var (key, _) in entries.ToArray())
        {
            GoOnTo(key);
            string[] files = [.. Directory.GetFiles(folder, key), .. Directory.GetFiles(folder, key + ".part*")];
            if (files.Length == 0) continue;
            try { Array.ForEach(files, File.Delete); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                failed++;
                Log.Error($"{files[0]} cannot be deleted", e);
                continue;
            }
            UpdateProgress(0);
            if (++removed % RemovalsPerFrame == 0) yield return null;
        }
        TipsWinManager.Tell(failed == 0 ? "批量删除资源缓存成功。" : $"有 {failed} 个文件正在使用，没能删除");
        cacheSrcItemsParent!.Refresh();
        Lock(false);
    }

    /// <summary>Works on while a 3D resource has the screen and this window is switched off.</summary>
    private void Begin(IEnumerator<IWait?> steps) => work = CourseSrcUtility.instance!.StartRoutine(steps);

    private void Fill(SceneObject row, int index)
    {
        var (key, source) = entries[index];
        // What is no file of a server lies on this machine already.
        var local = !WebAddress.IsWeb(GeneralUtility.GetTotalUrl(source.Url, inStreamingAssets: true));
        var present = File.Exists(Path.Combine(Folder(usePersistentToggle!.IsOn), key));
        var failed = !present && refused.Contains(key);
        row.Name = key;
        row.Find("Icon/Text")!.Get<Label>()!.Text = (index + 1).ToString();
        var text = row.Find("Text")!.Get<Label>()!;
        (text.Text, text.Color) = (source.Name, present ? new(0, 1, 0) : local ? Theme.ColorOf("text1") : new(1, 0, 0));
        row.Find("UrlText")!.Get<Label>()!.Text = $"【{key}】{source.OriUrl}";
        var marks = row.Find("Progress")!.Get<ScaleMarks>()!;
        marks.Owner.Active = !present && !local && !failed && reached[index] > 0;
        marks.Value = reached[index] ?? 0;
        marks.Owner.Find("Text")!.Get<Label>()!.Text = reached[index] is { } part ? $"{(int)(part * 100)}%" : "";
        row.Find("Note")!.Get<Label>()!.Text = marks.Owner.Active ? "" : present ? "已缓存" : local ? "本机资源，无需缓存" : failed ? "没能缓存" : "未缓存";
        row.Find("State")!.Get<Icon>()!.Glyph = present ? "check" : "";
    }

    /// <summary>The list follows the work.</summary>
    private void GoOnTo(string key)
    {
        curFocusSrcKey = key;
        cacheSrcItemsParent!.Owner.GetAbove<ScrollView>()!.VerticalPosition = 1 - places[key] / MathF.Max(1, entries.Count - 1);
    }

    private void Refuse(string key, string reason)
    {
        refused.Add(key);
        lastReason = reason;
        UpdateProgress(0);
    }

    private void Lock(bool locked) => downloadCacheBtn!.Interactable = removeCacheBtn!.Interactable = usePersistentToggle!.Interactable = !locked;

    private static string Folder(bool persistent) => persistent ? SystemSetting.cacheDir : SystemSetting.streamingCacheDir;

    private static void Ask(string text, Action agreed)
    {
        if (MsgWinManager.Instance is var box && box != null) box.ShowMsg(text, "确定", agreed);
    }

    private static void Copy(string from, string to)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(to)!);
        var part = to + ".part";
        File.Copy(from, part, overwrite: true);
        Disk.Move(part, to);
    }
}
