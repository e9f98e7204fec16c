using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Worlds;

/// <summary>Lets content scenes take the place of the present one and leads back; knows which is the main one, and which came before.</summary>
[OneInProgram]
public sealed partial class CussesManager : Component, ISceneTransition
{
    public static CussesManager? Instance => World.Latest<CussesManager>();

    /// <summary>Scenes that were opened by their address.</summary>
    public readonly List<CussUnit> listOfCussUnits = [];

    [NotAuthored] public CussUnit? mainSceneUnit, preSceneUnit, curSceneUnit;

    /// <summary>What stands before the view while a scene is loading.</summary>
    public SceneObject? transitionScenePrefab;
    [NotAuthored] public SceneObject? TransitionScenePortalTran;

    /// <summary>The scene that is on its way into the world.</summary>
    [NotAuthored] public SceneLoad? asyncOperation;

    /// <summary>The camera that the loaded scene brought along, and what it looks at.</summary>
    [NotAuthored] public Camera? myMainCamera;
    [NotAuthored] public SceneObject? myMainCameraTarget;

    /// <summary>Whether the learner shall stand where the next scene's camera stands.</summary>
    [NotAuthored] public bool alignMainCamera;

    [NotAuthored] public Action? actionLoadedNewSene;

    /// <summary>A scene that was asked for while another was on its way.</summary>
    private sealed record Wish(Action Begin, Action<string>? Dropped);

    private Wish? wish;

    /// <summary>The one that is on its way, whose name stands on the portal.</summary>
    private CussUnit? arriving;

    /// <summary>The one that stands around the learner; none before the first.</summary>
    private CussUnit? standing;

    /// <summary>The addresses of scenes that have stood around the learner: only there he has a place to come back to.</summary>
    private readonly HashSet<string> seen = [];

    /// <summary>Around the learner stands what he comes home to.</summary>
    internal bool IsMainThere => standing is null || standing == mainSceneUnit;

    /// <summary>Whether the scene that was opened by this name or address stands around the learner.</summary>
    internal bool Shows(string nameOrUrl) => standing is not null && (standing.url == nameOrUrl || standing == Known(nameOrUrl));

    /// <summary>It is on its way: whoever asks for it again need not wait for another one.</summary>
    internal bool IsMainComing => ResManager.Instance.IsChangingScene && arriving is not null && arriving.url == mainSceneUnit?.url;

    /// <summary>It is the one on its way, or was the last, and waits for no other.</summary>
    internal bool HasBegun(string nameOrUrl) => arriving is not null && (arriving.url == nameOrUrl || arriving == Known(nameOrUrl));

    private static List<CussUnit> KnownUnits => Installation.Current.Scenes;

    protected override void OnWake()
    {
        Owner.KeepAcrossScenes();
        curSceneUnit = mainSceneUnit = KnownUnits.FirstOrDefault();
    }

    protected override void OnStart()
    {
        if (CtrllerManager.instance != null) CtrllerManager.instance.InitializeCanvasesMode();
    }

    /// <summary>Opens a scene that counts as the main one from now on.</summary>
    public void LoadSceneUnitToMain(CussUnit? unit, bool alignMainCamera, Action? loaded = null, Action<float>? progress = null, Action<string>? failed = null)
    {
        if (unit is not null) Load(unit, () => (unit, preSceneUnit, curSceneUnit), alignMainCamera, loaded, progress, failed);
    }

    /// <summary>Leads back to the main scene; the first one of the settings if none was opened as such.</summary>
    public void BackMainSceneUnit(bool alignMainCamera, Action? loaded = null, Action<float>? progress = null, Action<string>? failed = null) =>
        LoadSceneUnitToMain(mainSceneUnit ??= KnownUnits.FirstOrDefault(), alignMainCamera, loaded, progress, failed);

    public void LoadSceneUnit(CussUnit? unit, bool alignMainCamera, Action? loaded = null, Action<float>? progress = null, Action<string>? failed = null)
    {
        if (unit is not null) Load(unit, () => (mainSceneUnit, preSceneUnit, unit), alignMainCamera, loaded, progress, failed);
    }

    /// <summary>Leads back to the scene from which the last one was opened by its address.</summary>
    public void BackPreSceneUnit(bool alignMainCamera, Action? loaded = null, Action<float>? progress = null, Action<string>? failed = null)
    {
        preSceneUnit ??= KnownUnits.FirstOrDefault();
        if (preSceneUnit is null) return;
        Log.Info("preSceneUnit.url : " + preSceneUnit.url);
        LoadSceneUnit(preSceneUnit, alignMainCamera, loaded, progress, failed);
    }

    /// <summary>Opens a scene of the settings by its bare name, or any other by its address.</summary>
    /// <param name="title">What the learner calls it; its file's name if not told.</param>
    public void LoadCussSrc(string nameOrUrl, bool alignMainCamera, Action? loaded = null, Action<float>? progress = null, Action<string>? failed = null, string title = "")
    {
        Log.Info("cussNameOrUrl : " + nameOrUrl);
        if (nameOrUrl.AsSpan().IndexOfAny(Platform.IsAndroid ? "/\\" : ":/\\") < 0)
        {
            var known = Known(nameOrUrl);
            if (known is null) failed?.Invoke($"没有名为“{nameOrUrl}”的场景");
            else LoadSceneUnit(known, alignMainCamera, loaded, progress, failed);
            return;
        }
        var unit = new CussUnit { name = title, url = nameOrUrl, thumbnailUrl = nameOrUrl, para = "" };
        listOfCussUnits.Add(unit);
        Load(unit, () => (mainSceneUnit, curSceneUnit, unit), alignMainCamera, loaded, progress, failed);
    }

    private static CussUnit? Known(string called) => KnownUnits.Find(known =>
    {
        var name = Address.NameWithoutEnding(known.url);
        return name.Replace("[cuss]", "").Equals(called, StringComparison.OrdinalIgnoreCase) || name.Equals(called, StringComparison.OrdinalIgnoreCase);
    });

    public void WaitCussUnit(SceneLoad load) => asyncOperation = load;

    protected override void OnUpdate()
    {
        SetUpView();
        if (wish is not { } next) return;
        // Behind one whose server is silent it would wait for that server. The way home is not given up: the view comes back with it.
        if (arriving is { } awaited && Time.Now - changing > Patience && !IsMainComing && ResManager.Instance.CallOffScene(awaited.url, Replaced)) seen.Remove(awaited.url);
        if (ResManager.Instance.IsChangingScene) return;
        wish = null;
        next.Begin();
    }

    private const string Replaced = "已改为打开另一个场景";

    /// <summary>Seconds that a server has for a scene while the learner wants another one.</summary>
    private const double Patience = 1.5;

    private double changing;

    /// <summary>Begins now, or when the change that is under way has ended. What was asked for last counts.</summary>
    private void Load(CussUnit unit, Func<(CussUnit?, CussUnit?, CussUnit?)> after, bool align, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        wish?.Dropped?.Invoke(Replaced);
        wish = null;
        if (!ResManager.Instance.IsChangingScene) Change(unit, after(), align, loaded, progress, failed);
        // An impatient second click would load the scene twice.
        else if (unit.url == arriving?.url) failed?.Invoke("正在切换场景，请稍候");
        else wish = new(() => Change(unit, after(), align, loaded, progress, failed), failed);
    }

    private void Change(CussUnit unit, (CussUnit?, CussUnit?, CussUnit?) after, bool align, Action? loaded, Action<float>? progress, Action<string>? failed)
    {
        (arriving, changing) = (unit, Time.Now);
        var before = (mainSceneUnit, preSceneUnit, curSceneUnit, alignMainCamera);
        ((mainSceneUnit, preSceneUnit, curSceneUnit), alignMainCamera) = (after, align);
        ResManager.Instance.LoadBundleSceneFromStreamingAssetsPath(unit.url, unit.thumbnail, () =>
        {
            standing = unit;
            seen.Add(unit.url);
            try { loaded?.Invoke(); }
            finally { actionLoadedNewSene?.Invoke(); }
        }, progress, problem =>
        {
            // The learner is still where he was.
            (mainSceneUnit, preSceneUnit, curSceneUnit, alignMainCamera) = before;
            if (ViewManager.Instance is var views && views != null && views.willDelayToGetSourseEndViewList)
            {
                views.ForgetSourceEndView();
                views.willDelayToGetSourseEndViewList = false;
            }
            failed?.Invoke(problem);
        });
    }
}
