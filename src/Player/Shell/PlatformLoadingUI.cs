using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.Courses;

namespace Player.Shell;

/// <summary>Covers the screen while the start scene finds out its settings, and again while the main scene comes.</summary>
[OneInProgram]
public sealed class PlatformLoadingUI : Component
{
    private const float FadeTime = 0.5f;
    private const string Unanswered = "服务器不在线或正忙，请在设置中换个服务登录试试，或者等等再试，或者联系管理员";

    /// <summary>The main scene mostly comes sooner. Then the sign-in fades into the home screen, and no words flash up between them.</summary>
    private const float TimeWithoutWords = 0.5f;

    public static PlatformLoadingUI? Instance => World.Latest<PlatformLoadingUI>();

    // Nothing counts these yet.
    public static int loadedTaskCountAtMainScene, totalLoadTaskCountAtMainScene = 1;
    public static string loadingSrcDescAtMainScene = "";

    /// <summary>False keeps it away for the rest of the run.</summary>
    [NotAuthored] public bool isEffect = true;

    /// <summary>The page itself; this component stands above it and goes on while it is away.</summary>
    [Part("Page")] public Group canvasGroup = null!;
    [Part] public Label tipText = null!;
    [Part] public Label? tempTitleText;
    [Part] public ScaleMarks scale = null!;

    /// <summary>All that the page says.</summary>
    [Part("Progress")] public SceneObject words = null!;

    [NotAuthored] public SceneObject uiGObj = null!;
    [NotAuthored] public bool waitingScene0Loaded = true, waitingScene1Loaded;

    /// <summary>How much of the scene around the learner has come. Nobody needs to see the main scene without it.</summary>
    [NotAuthored] public float surroundings = 1;

    /// <summary>Seconds that are left for the start; every check takes the frame's time from it.</summary>
    [NotAuthored] public float waitingTimes = 15;
    [NotAuthored] public int loadedTaskCountForScene0, totalLoadedTaskCountForScene0 = 3;

    /// <summary>The first thing that a check found unfinished.</summary>
    [NotAuthored] public string loadingSrcDescForScene0 = "";

    private (int, int, string)? shown;
    private double covered;

    /// <summary>Settings that name no servers: the learner chooses some first.</summary>
    public static bool NeedsServers => !Platform.IsWebBuild && SystemSetting.systemSettingLoaded && SystemSetting.localSystemSettingXmlDoc is not null
        && (Installation.Current.RequestHost == "" || Installation.Current.StaticHost == "");

    /// <summary>The start is through, and the school's server has not answered so far.</summary>
    public bool IsServerMissing => !waitingScene0Loaded && SystemSetting.netSystemSettingUrl != "" && SystemSetting.netSystemSettingXDoc is null;

    /// <summary>Nobody has seen the sign-in yet, or it is just coming into sight.</summary>
    public bool HidesSignIn => uiGObj.Active && !waitingScene1Loaded;

    protected override void OnWake()
    {
        uiGObj = canvasGroup.Owner;
    }

    /// <summary>Whether the start is through, or has taken so long that the learner should not wait for it.</summary>
    public bool CheckScene0Loaded()
    {
        waitingTimes -= Time.Delta;
        if (waitingTimes < 0)
        {
            TipsWinManager.Tell(Unanswered, TipsKind.Warning);
            return true;
        }
        loadedTaskCountForScene0 = 0;
        if (SystemSetting.Instance == null) return false;
        Count(SystemSetting.copiedToPersistent, "资源本地化");
        Count(SystemSetting.systemSettingLoaded, "本地系统配置文件");
        // Where the school has none, nobody waits for it, and reads that the server does not answer.
        Count(SystemSetting.netSystemSettingLoaded || SystemSetting.systemSettingLoaded && SystemSetting.localSystemSettingXmlDoc is not null && SystemSetting.netSystemSettingUrl == "", "网络系统配置文件");
        return loadedTaskCountForScene0 == totalLoadedTaskCountForScene0;

        void Count(bool done, string description)
        {
            if (done) loadedTaskCountForScene0++;
            else if (loadingSrcDescForScene0 == "") loadingSrcDescForScene0 = description;
        }
    }

    public bool CheckScene1Loaded()
    {
        if (CourseManager.Instance != null) return SystemSetting.mainSceneLoaded = true;
        loadingSrcDescAtMainScene = "主场景";
        return false;
    }

    /// <summary>Covers the screen until the main scene stands.</summary>
    public void EnterMainScene()
    {
        Enabled = waitingScene1Loaded = true;
        // It fills once, from the sign-in to the scene.
        scale.Value = 0;
        if (!uiGObj.Active) words.Active = false;
        Cover();
    }

    protected override void OnStart()
    {
        if (SystemSetting.isBindingSrc && tempTitleText != null) tempTitleText.Text = SystemSetting.Instance.bindingSrcName + "载入中";
    }

    protected override void OnUpdate()
    {
        if (!isEffect || NeedsServers)
        {
            uiGObj.Active = false;
            // Without a platform server learners come in all the same, and others wait for the main scene, too.
            if (waitingScene1Loaded) waitingScene1Loaded = !CheckScene1Loaded();
        }
        else if (waitingScene0Loaded)
        {
            if (!uiGObj.Active)
            {
                uiGObj.Active = true;
                Tween.Alpha(canvasGroup, 1, FadeTime);
            }
            if (!CheckScene0Loaded())
            {
                Show(loadedTaskCountForScene0, totalLoadedTaskCountForScene0, loadingSrcDescForScene0);
                return;
            }
            // The server said no at once, which is no reason to wait, but worth the same word.
            if (SystemSetting.netSystemSettingLoaded && SystemSetting.netSystemSettingXDoc is null) TipsWinManager.Tell(Unanswered, TipsKind.Warning);
            waitingScene0Loaded = false;
            if (SystemSetting.standalone) uiGObj.Active = false;
            else Uncover();
            StartRoutine(PrepareMainScene());
        }
        else if (waitingScene1Loaded)
        {
            if (!uiGObj.Active)
            {
                Cover();
                Log.Info("主场景加载等待。");
            }
            if (!words.Active && Time.Now - covered > TimeWithoutWords)
            {
                Fades.Begin(words, FadeTime);
                words.Active = true;
            }
            if (!CheckScene1Loaded())
            {
                Show(loadedTaskCountAtMainScene, totalLoadTaskCountAtMainScene, loadingSrcDescAtMainScene);
                return;
            }
            (tipText.Text, scale.Value) = ("【正在载入】", surroundings);
            // Nor is it of use to see them being furnished. The home screen hides that, unless it is a board in the learner's room, and can be used meanwhile.
            var isHidden = Desktop.instance is var home && home != null && home.IsShown && home.Owner.GetAbove<Canvas>() is { InWorld: false };
            if (!isHidden && (surroundings < 1 || Graphics.IsSceneArriving)) return;
            waitingScene1Loaded = false;
            Uncover();
        }
    }

    private void Cover()
    {
        covered = Time.Now;
        uiGObj.Active = canvasGroup.BlocksPointers = true;
        Tween.Set(canvasGroup, InterfaceValues.GroupAlpha, 1);
    }

    /// <summary>While somebody signs in there is time for the windows that come after that.</summary>
    private static IEnumerator<IWait?> PrepareMainScene()
    {
        yield return Wait.Seconds(FadeTime);
        yield return Wait.For(Store.Prepare(BuiltInScenes.PathOf(1)));
    }

    private void Uncover()
    {
        (tipText.Text, scale.Value, canvasGroup.BlocksPointers) = ("【正在载入】", 1, false);
        Tween.Alpha(canvasGroup, 0, FadeTime).Then(() =>
        {
            uiGObj.Active = false;
            tipText.Text = "【加载中……】";
        });
    }

    private void Show(int done, int all, string description)
    {
        if (shown == (done, all, description)) return;
        shown = (done, all, description);
        scale.Value = (float)done / all;
        tipText.Text = $"【配置文件已加载：{MathF.Round((float)done / all * 100)}%】{(description == "" ? "" : "正在加载：" + description)}";
    }
}
