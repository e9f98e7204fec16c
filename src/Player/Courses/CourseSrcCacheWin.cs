using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>
/// Brings all resources of a course to this machine ahead of time, or removes them again. Authors also fill with it the
/// folder that is shipped with the program.
/// </summary>
[OneInProgram]
public sealed class CourseSrcCacheWin : Component, IUnsavedWork
{
    public static CourseSrcCacheWin? Instance => World.Latest<CourseSrcCacheWin>();

    public QVCourse? curCourse;

    /// <summary>On: the learner's own folder. Off: the one that came with the program.</summary>
    public Toggle? usePersistentToggle;
    public Button? downloadCacheBtn, removeCacheBtn, closeBtn;
    public ListView? cacheSrcItemsParent;
    [NotAuthored] public bool loadedUI;

    /// <summary>The name under which the file being worked on is kept.</summary>
    [NotAuthored] public string curFocusSrcKey = "";

    private CourseCache? cache;

    /// <summary>Where the files stand in the list, by their names.</summary>
    private readonly Dictionary<string, int> places = [];
    private Routine? work;

    /// <summary>Files are on their way.</summary>
    public bool IsUnsaved { get; private set; }

    public void LeaveThen(Action next)
    {
        if (IsUnsaved) MsgWinManager.Instance!.ShowMsg("还在缓存资源，离开会中断。", "离开", next);
        else next();
    }

    protected override void OnStart()
    {
        downloadCacheBtn!.onClick.Add(() => Ask($"课程资源将被缓存到{(usePersistentToggle!.IsOn ? "本地持久数据" : "程序的")}文件夹中，需要相当一段时间，是否确定开始？", DownloadCache));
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
        cache = new(course);
        places.Clear();
        foreach (var (place, entry) in cache.Entries.Index()) places[entry.Key] = place;
        cacheSrcItemsParent!.Show(cache.Entries.Count, Fill);
        cacheSrcItemsParent.Owner.GetAbove<ScrollView>()!.VerticalPosition = 1;
        loadedUI = true;
    }

    public void DownloadCache()
    {
        if (cache is null) return;
        Lock(true);
        Begin(DownloadCacheCoroutine());
    }

    public IEnumerator<IWait?> DownloadCacheCoroutine()
    {
        if (cache is not { } fetched) yield break;
        IsUnsaved = true;
        try { yield return Wait.For(fetched.Fetch(usePersistentToggle!.IsOn, GoOnTo, UpdateProgress)); }
        finally { IsUnsaved = false; }
        cacheSrcItemsParent!.Refresh();
        var refused = fetched.Entries.Where(entry => entry.Problem.Length > 0).ToList();
        if (refused.Count > 0) TipsWinManager.Tell($"有 {refused.Count} 个资源没能缓存：{refused[^1].Problem}");
        Lock(false);
    }

    /// <summary>Puts one file into its place.</summary>
    public static IEnumerator<IWait?> DownRemoteToLocalCache(string UrlTemp, string targetCacheUrlTemp, string assistantCacheUrlTemp,
        Action? _loaded, Action<float>? _progress, Action<string>? loadedFail) =>
        CourseCache.Fetch(UrlTemp, targetCacheUrlTemp, assistantCacheUrlTemp, _loaded, _progress, loadedFail);

    /// <summary>Shows how far the file that is being worked on has come.</summary>
    public void UpdateProgress(float percent)
    {
        if (!places.TryGetValue(curFocusSrcKey, out var place)) return;
        Log.Info("downloadingSrcKey:" + curFocusSrcKey);
        cache!.Entries[place].Reached = percent;
        cacheSrcItemsParent!.Refresh(place);
    }

    public IEnumerator<IWait?> RemoveCache()
    {
        if (cache is not { } emptied) yield break;
        Lock(true);
        yield return Wait.For(emptied.Remove(usePersistentToggle!.IsOn, GoOnTo, () => UpdateProgress(0)));
        var refused = emptied.Entries.Count(entry => entry.Problem.Length > 0);
        TipsWinManager.Tell(refused == 0 ? "批量删除资源缓存成功。" : $"有 {refused} 个文件正在使用，没能删除");
        cacheSrcItemsParent!.Refresh();
        Lock(false);
    }

    /// <summary>Works on while a 3D resource has the screen and this window is switched off.</summary>
    private void Begin(IEnumerator<IWait?> steps) => work = CourseSrcUtility.instance!.StartRoutine(steps);

    private void Fill(SceneObject row, int index)
    {
        var entry = cache!.Entries[index];
        var (local, present) = (entry.IsLocal, entry.IsIn(usePersistentToggle!.IsOn));
        var failed = !present && entry.Problem.Length > 0;
        row.Name = entry.Key;
        row.Find("Icon/Text")!.Get<Label>()!.Text = (index + 1).ToString();
        var text = row.Find("Text")!.Get<Label>()!;
        (text.Text, text.Color) = (entry.Source.Name, present ? new(0, 1, 0) : local ? Theme.ColorOf("text1") : new(1, 0, 0));
        row.Find("UrlText")!.Get<Label>()!.Text = $"【{entry.Key}】{entry.Source.OriUrl}";
        var marks = row.Find("Progress")!.Get<ScaleMarks>()!;
        marks.Owner.Active = !present && !local && !failed && entry.Reached > 0;
        marks.Value = entry.Reached ?? 0;
        marks.Owner.Find("Text")!.Get<Label>()!.Text = entry.Reached is { } part ? $"{(int)(part * 100)}%" : "";
        row.Find("Note")!.Get<Label>()!.Text = marks.Owner.Active ? "" : present ? "已缓存" : local ? "本机资源，无需缓存" : failed ? "没能缓存" : "未缓存";
        row.Find("State")!.Get<Icon>()!.Glyph = present ? "check" : "";
    }

    /// <summary>The list follows the work.</summary>
    private void GoOnTo(CourseCache.Entry entry)
    {
        curFocusSrcKey = entry.Key;
        // Another course may be listed by now.
        if (places.TryGetValue(entry.Key, out var place)) cacheSrcItemsParent!.Owner.GetAbove<ScrollView>()!.VerticalPosition = 1 - place / MathF.Max(1, places.Count - 1);
    }

    private void Lock(bool locked) => downloadCacheBtn!.Interactable = removeCacheBtn!.Interactable = usePersistentToggle!.Interactable = !locked;

    private static void Ask(string text, Action agreed)
    {
        if (MsgWinManager.Instance is var box && box != null) box.ShowMsg(text, "确定", agreed);
    }
}
