using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Worlds;

namespace Player.Shell;

// What happens without a click: whose installation this is, the entry that the launch arguments ask for, and the session.
public sealed partial class LoginManagerUI
{
    private const float FadeTime = 0.5f;

    /// <summary>Seconds that somebody who wants to come in waits for what his link names, where the network is silent.</summary>
    private const double PatienceWithLink = 15;

    /// <summary>Seconds between two questions whether the session still holds.</summary>
    public float heartBeatIntervalTime = 300;
    [NotAuthored] public float heartBeatTime;

    /// <summary>Seconds until a machine that has slept has its network back, or somebody has read why his result was refused.</summary>
    private const float TimeToConnect = 15;

    private double slept;
    private int refused;

    /// <summary>The entry has begun, and none that arguments or build ask for is to follow.</summary>
    [NotAuthored] public bool openSrcLocked;
    [NotAuthored] public bool bgChanged;

    private (string Server, string Client) shownVersion = ("?", "");
    private bool namesShown;

    /// <summary>Leaves the sign-in behind and opens the main scene, with the scene around the learner that the settings name first.</summary>
    public void EnterMainScene()
    {
        // The school's settings may come later, and with them what a link asks for. By then the learner is at work.
        openSrcLocked = true;
        loginCanvasGroup.Interactable = loginCanvasGroup.BlocksPointers = false;
        Tween.Alpha(loginCanvasGroup, 0, FadeTime);
        if (PlatformLoadingUI.Instance != null) PlatformLoadingUI.Instance.EnterMainScene();
        StartRoutine(OpenMainScene());
    }

    /// <summary>
    /// Somebody has signed in, or is a guest. Where a link has started the program he finds what it names, though the school's
    /// settings may have been silent so far, and the link with them.
    /// </summary>
    private void Enter()
    {
        SystemSetting.Instance.ChooseReceiver();
        if (!SystemSetting.isOpenSrc) EnterMainScene();
        // Otherwise it is asked for already, and that answer leads on.
        else if (!openSrcLocked)
        {
            openSrcLocked = enterBtn.Waiting = true;
            AskForOpenResource(SystemSetting.openSrcID, enters: true);
        }
    }

    private static IEnumerator<IWait?> OpenMainScene()
    {
        ShowSurroundings(0);
        yield return Wait.For(SystemSetting.Instance.AskForMissedCopy());
        yield return BuiltInScenes.Load(1);
        // Reading a scene takes all cores, and the home screen comes first.
        for (var i = 0; i < BuiltInScenes.FramesForHome; i++) yield return null;
        if (CussesManager.Instance == null || Installation.Current.Scenes.Count == 0) ShowSurroundings(1);
        // It is there when it says so, not when all of it has been read.
        else
        {
            CussesManager.Instance.isCovered = true;
            CussesManager.Instance.BackMainSceneUnit(true, () => ShowSurroundings(1), share => ShowSurroundings(Math.Min(share, 0.99f)), reason =>
            {
                ShowSurroundings(1);
                TipsWinManager.Tell("加载失败。" + reason, TipsKind.Warning);
            });
            CussesManager.Instance.isCovered = false;
        }
    }

    private static void ShowSurroundings(float share)
    {
        if (PlatformLoadingUI.Instance != null) PlatformLoadingUI.Instance.surroundings = share;
    }

    private void EnterByArguments()
    {
        if (openSrcLocked) return;
        if (SystemSetting.isOpenSrc || SystemSetting.srcIDbyExtRequest != "") ShowWaiting("请稍等，外链资源正在打开……", () => AskForOpenResource(SystemSetting.openSrcID));
        else if (SystemSetting.isBindingSrc)
        {
            if (SystemSetting.Instance.bindingSrcName is { Length: > 0 } name) softNameText.Text = name;
            ShowWaiting("加载中，请稍等……", EnterMainScene);
        }

        void ShowWaiting(string label, Action enter)
        {
            (enterBtn.Label!.Text, enterBtn.Interactable) = (label, false);
            if (PlatformLoadingUI.Instance == null || !PlatformLoadingUI.Instance.CheckScene0Loaded()) return;
            openSrcLocked = true;
            enter();
        }
    }

    /// <param name="enters">The learner comes in though the link leads nowhere.</param>
    private void AskForOpenResource(string id, bool enters = false) => userRequestManager.GetOpenSrc(id, found =>
    {
        (SystemSetting.openSrcName, SystemSetting.openSrcPath) = (found["name"].Text, found["path"].Text);
        if (found.Has("extDataServerInfos")) SystemSetting.dicFromSrcIDToExtDataServerInfosList.TryAdd(id, found["extDataServerInfos"].ToString());
        TipsWinManager.Tell($"即将打开资源：{found["name"].Text}该资源为开放资源，总访问量：{found["visitorCount"].Text}");
        EnterMainScene();
    }, reason =>
    {
        // Whoever came by the link can still sign in, or look round as a guest.
        SystemSetting.Instance.ForgetLink();
        (enterBtn.Label!.Text, enterBtn.Interactable) = ("登录", true);
        if (enters || WebRequestUtility.token != "") EnterMainScene();
        else Unlock(reason);
        // The page is only just coming into sight.
        TipsWinManager.Tell(reason, TipsKind.Warning, seconds: 8);
    }, enters ? PatienceWithLink : 0);

    private static void AskForServers()
    {
        if (SystemSetting.standalone || !PlatformLoadingUI.NeedsServers || IndexManagerUI.Instance == null || IndexManagerUI.Instance.Owner.Active) return;
        IndexManagerUI.Instance.OpenWindow(0);
        TipsWinManager.Tell("第一次使用需要先配置服务器地址");
    }

    private void KeepSessionAlive()
    {
        if (WebRequestUtility.token == "") return;
        heartBeatTime += Time.Delta;
        // The server may have ended the session meanwhile: nobody should work on for minutes in a test that he cannot finish.
        var refusals = GeneralSrcOpDataManager.Instance is var records && records != null ? records.Refusals : 0;
        if ((slept, refused) != (Time.Asleep, refusals)) (slept, refused, heartBeatTime) = (Time.Asleep, refusals, Math.Max(heartBeatTime, heartBeatIntervalTime - TimeToConnect));
        if (heartBeatTime <= heartBeatIntervalTime) return;
        heartBeatTime = 0;
        userRequestManager.HeartBeat(SignedInUser.Current.Account.Account, (int)SystemSetting.curPlatformNum, SystemSetting.loginCode, () =>
        {
            if (ActiveSrcListManager.Instance is var hub && hub != null) hub.LeaveEndedSession(() => BuiltInScenes.StartAgain());
            else BuiltInScenes.StartAgain();
        }, null);
    }

    private void ShowHeader()
    {
        if (SystemSetting.about_platformName != "" && !SystemSetting.isBindingSrc)
        {
            softNameText.Text = SystemSetting.about_platformName;
            FadeInNames();
        }
        if (orgNameText.Text == "") orgNameText.Text = SystemSetting.about_authorizeObjectName;
        var version = (SystemSetting.about_version, SystemSetting.Instance.curVersionID);
        if (shownVersion != version) versionText.Text = VersionLine(shownVersion = version);
        copyRightText.Text = SystemSetting.about_copyright;
        if (!logoImage.Owner.Active && SystemSetting.systemLogo is { } logo)
        {
            (logoImage.Owner.Active, logoImage.Color, logoImage.Texture) = (true, Color.Clear, logo.Texture);
            Tween.To(logoImage, InterfaceValues.ImageColor, Color.White, 1);
        }
        if (bgChanged || SystemSetting.systemIndexBG is null) return;
        bgChanged = true;
        // Only a picture that stands there already has to go first.
        if (indexBGImage.Texture is null) ShowBackground();
        else Tween.To(indexBGImage, InterfaceValues.ImageColor, Color.Black, FadeTime).Then(ShowBackground);
    }

    private void ShowBackground()
    {
        indexBGImage.Texture = SystemSetting.systemIndexBG!.Texture;
        Tween.To(indexBGImage, InterfaceValues.ImageColor, Color.White, 1);
    }

    private static string VersionLine((string Server, string Client) version) => version.Server == "" ? "Client:" + version.Client
        : $"Server:{version.Server}  Client:{(version.Client.StartsWith("v", StringComparison.OrdinalIgnoreCase) ? "" : "v")}{version.Client}";

    private void FadeInNames()
    {
        if (namesShown) return;
        namesShown = true;
        Tween.Alpha(names, 1, FadeTime);
    }
}
