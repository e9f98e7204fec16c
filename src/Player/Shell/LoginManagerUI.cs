using Engine.Base;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

/// <summary>
/// The sign-in window: by account or telephone, or straight into a resource that everybody may see. It stays when the
/// main scene comes, unseen, and keeps the session alive from there.
/// </summary>
[OneInProgram]
public sealed partial class LoginManagerUI : Component
{
    public static LoginManagerUI? Instance => World.Latest<LoginManagerUI>();

    /// <summary>The key with which earlier versions stored remembered passwords.</summary>
    public string legacyPasswordKey = "";

    /// <summary>One toggle for each way of signing in, and the page that belongs to it.</summary>
    public Toggle?[] loginTypeToggles = [];
    public SceneObject?[] loginTypeWinGOs = [];

    /// <summary>The whole window, and what is locked while the server is asked.</summary>
    public Group loginCanvasGroup = null!;
    [Part("Form")] public Group loginPanelCanvasGroup = null!;

    [Part] public Image logoImage = null!, indexBGImage = null!;
    [Part] public Group names = null!;
    [Part] public SceneObject downloadPageBtn = null!;

    /// <summary>Tells whoever has no server how to get in all the same.</summary>
    [Part] public SceneObject offlineHint = null!;
    [Part] public Label softNameText = null!, orgNameText = null!, versionText = null!, copyRightText = null!;

    [Part("Acount/InputField")] public InputField acountIF = null!;
    [Part("Password/InputField")] public InputField passwordIF = null!;
    [Part("Password/InputField/Eye")] public SceneObject passwordEye = null!;
    [Part] public Button enterBtn = null!, phoneLoginBtn = null!;
    [Part] public Toggle remeberPasswordToggle = null!;

    [Part("CaptchaRow")] public SceneObject captchaGObj = null!;
    [Part("Captcha/InputField")] public InputField captchaIF = null!;
    [Part] public Image captchaImg = null!;

    [Part("PhoneNum/InputField")] public InputField phoneNumIF = null!;
    [Part("PhoneCode/InputField")] public InputField phoneCodeIF = null!;
    [Part] public Button getPhoneCodeBtn = null!;

    private static UserRequestManager userRequestManager => UserRequestManager.Instance;

    protected override void OnWake()
    {
        (loginCanvasGroup.Alpha, loginCanvasGroup.Interactable, loginCanvasGroup.BlocksPointers) = (1, true, true);
    }

    protected override void OnStart()
    {
        SystemSetting.Instance.enterMainSceneAction = EnterMainScene;
        for (var i = 0; i < loginTypeToggles.Length; i++)
        {
            var kind = i;
            loginTypeToggles[i]!.onValueChanged.Add(on =>
            {
                if (on) ShowLoginType(kind);
            });
        }
        RecallPassword();
        captchaGObj.Active = false;
        ShowLoginType(0);
        (acountIF.Text == "" ? acountIF : passwordIF).Activate();
        TipsWinManager.Tell(Launch.Current.WordAtStart.Text, Launch.Current.WordAtStart.Kind, seconds: 15);
        Launch.Current.WordAtStart = default;
    }

    protected override void OnUpdate()
    {
        EnterByArguments();
        AskForServers();
        KeepSessionAlive();
        ShowHeader();
        // What was remembered stands there enciphered, and is nothing to read.
        passwordEye.Active = secretPwd == "" || passwordIF.Text != secretPwd;
        offlineHint.Active = !Platform.IsWebBuild && PlatformLoadingUI.Instance is var cover && cover != null && cover.IsServerMissing;
        // Only some schools have such a page.
        downloadPageBtn.Active = SystemSetting.Instance.downloadPageUrl.Length > 0;
    }

    public void ShowSignUpWindow()
    {
        if (SignUpManagerUI.Instance != null && !NeedsNoAccount()) SignUpManagerUI.Instance.OpenWindow(false);
    }

    public void ShowSettingPasswordWindow()
    {
        if (SettingNewPasswordUI.Instance != null && !NeedsNoAccount()) SettingNewPasswordUI.Instance.OpenWindow(false);
    }

    public void ShowSettings()
    {
        if (IndexManagerUI.Instance != null) IndexManagerUI.Instance.OpenWindow(Platform.IsWebBuild ? 4 : 0);
    }

    public void ShowHelp()
    {
        if (HelpWin.Instance != null) HelpWin.Instance.OpenPage(0);
    }

    public void ShowDownloadPage()
    {
        if (IndexManagerUI.Instance != null) IndexManagerUI.Instance.OpenDownloadPage();
    }

    public void AskToQuit()
    {
        if (MsgWinManager.Instance != null) MsgWinManager.Instance.ShowMsg("你真的确定退出软件吗？", "确定", App.Quit);
    }

    private void ShowLoginType(int kind)
    {
        for (var i = 0; i < loginTypeWinGOs.Length; i++) loginTypeWinGOs[i]!.Active = i == kind;
        softNameText.Text = SystemSetting.about_platformName != "" ? SystemSetting.about_platformName : "虚拟仿真资源平台(需设置服务器）";
        if (SystemSetting.about_authorizeObjectName != "") orgNameText.Text = SystemSetting.about_authorizeObjectName;
        FadeInNames();
    }
}
