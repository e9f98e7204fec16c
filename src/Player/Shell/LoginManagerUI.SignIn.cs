using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Shell;

// What the buttons of the two ways to sign in do. The panel is locked until the server has answered.
public sealed partial class LoginManagerUI
{
    private static readonly string[] WantsCaptcha = ["需要提供验证码", "验证码不正确", "验证码错误"];

    private Texture? captchaPicture;
    private Routine? captchaLoading;

    protected override void OnDestroy() => captchaPicture?.Dispose();

    public void LoginByAccountSecret()
    {
        if (!loginPanelCanvasGroup.Interactable) return;
        if (SystemSetting.about_version is { Length: > 0 } version && !version.StartsWith('3') && !version.StartsWith("v3", StringComparison.OrdinalIgnoreCase))
        {
            TipsWinManager.Tell("当前您正在使用Veltrano3.0客户端登录Veltrano2.x的服务器，高版本客户端不支持低版本服务器");
            return;
        }
        // Copied from a list, a name has a blank behind it that nobody sees. A remembered password belongs to it as it stands.
        if (secretPwd == "") acountIF.SetTextWithoutNotify(acountIF.Text.Trim());
        var isGuest = acountIF.Text == "" && passwordIF.Text == "";
        // Enter reaches the page through the cover of the start. Whoever has not seen the page yet does not want to be a guest.
        if (isGuest && PlatformLoadingUI.Instance is var cover && cover != null && cover.HidesSignIn) return;
        loginPanelCanvasGroup.Interactable = false;
        if (isGuest)
        {
            EnterWithoutAccount();
            return;
        }
        if (NeedsNoAccount()) return;
        if (acountIF.Text == "")
        {
            TipsWinManager.Tell("登录名不能为空");
            loginPanelCanvasGroup.Interactable = true;
            return;
        }
        enterBtn.Waiting = true;
        if (secretPwd == "") secretPwd = Encipher(acountIF.Text, passwordIF.Text);
        Preferences.SetText(AccountKey, acountIF.Text);
        Keyring.Set(PasswordKey, remeberPassword ? secretPwd : "");
        userRequestManager.SignIn(acountIF.Text, secretPwd, (int)SystemSetting.curPlatformNum, SystemSetting.loginCode, captchaIF.Text, _ =>
        {
            Enter();
            captchaGObj.Active = false;
        }, Refuse, TryAgain);
    }

    public void LoginByPhoneCaptcha()
    {
        if (!loginPanelCanvasGroup.Interactable || NeedsNoAccount()) return;
        if (phoneNumIF.Text == "" || phoneCodeIF.Text == "")
        {
            TipsWinManager.Tell("请输入手机号，点击获取验证码后，输入短信收到的验证码。");
            return;
        }
        loginPanelCanvasGroup.Interactable = false;
        phoneLoginBtn.Waiting = true;
        userRequestManager.SignInByPhoneCaptcha(phoneNumIF.Text, phoneCodeIF.Text, (int)SystemSetting.curPlatformNum, SystemSetting.loginCode, _ => Enter(), Unlock);
    }

    public void GetCaptcha()
    {
        if (!NeedsNoAccount()) GetCaptcha(phoneNumIF.Text, getPhoneCodeBtn);
    }

    /// <param name="oriBtn">Counts down until another code can be asked for.</param>
    public void GetCaptcha(string phoneNum, Button oriBtn) => userRequestManager.SendCaptcha(phoneNum, oriBtn, null, null);

    public void ShowCaptchaUI(bool showing)
    {
        captchaGObj.Active = showing;
        if (showing) ReloadCaptcha();
    }

    /// <summary>Another picture, when this one cannot be read.</summary>
    public void ReloadCaptcha()
    {
        if (acountIF.Text == "") return;
        // The server means the one that was asked for last; one before it may come after it.
        StopRoutine(captchaLoading);
        captchaLoading = StartRoutine(LoadCaptcha());
    }

    public IEnumerator<IWait?> LoadCaptcha()
    {
        var address = WebRequestUtility.CombineHostUrlAndRelativeUrl(WebRequestUtility.hostUrl, "/user/captchaImg") + "?account=" + Uri.EscapeDataString(acountIF.Text);
        using var request = Request.Get(address).Decode(bytes => Picture.Decode(bytes)).Send();
        yield return request;
        if (request.Result<Picture>() is not { } picture)
        {
            Log.Error("Failed to load captcha. Error: " + request.Error, this);
            yield break;
        }
        var before = captchaPicture;
        captchaImg.Texture = captchaPicture = new(picture);
        before?.Dispose();
    }

    private void EnterWithoutAccount()
    {
        if (Platform.IsWebBuild && !SystemSetting.isOpenSrc) Unlock("请正确输入账户名和密码");
        else
        {
            Enter();
            // While his link is asked for nobody else signs in.
            loginPanelCanvasGroup.Interactable = !SystemSetting.isOpenSrc;
        }
    }

    /// <summary>Without a platform server there are no accounts: whoever looks for one is shown the way in.</summary>
    private bool NeedsNoAccount()
    {
        if (!Installation.Current.HasNoPlatform) return false;
        if (loginTypeToggles.Length > 0) loginTypeToggles[0]!.IsOn = true;
        acountIF.SetTextWithoutNotify("");
        ForgetWithAccount("");
        Unlock("这里没有平台服务器，不需要账号：账户名和密码都留空，直接点“登录”");
        return true;
    }

    private void Unlock(string problem)
    {
        loginPanelCanvasGroup.Interactable = true;
        enterBtn.Waiting = phoneLoginBtn.Waiting = false;
        TipsWinManager.Tell(problem, TipsKind.Warning);
    }

    /// <summary>Nobody has said that the password is wrong: a remembered one, which the learner may not know by heart, stays for the next click.</summary>
    private void TryAgain(string problem)
    {
        // What was typed goes: when the network is back, another one may sit there.
        if (passwordIF.Text != secretPwd)
        {
            Refuse(problem);
            return;
        }
        Unlock(problem);
        passwordIF.Activate();
    }

    private void Refuse(string problem)
    {
        var isTyped = false;
        var needsCaptcha = WantsCaptcha.Any(problem.Contains);
        if (problem.StartsWith("pwdErrorCnt=") && problem.Split('|') is [var count, var message, ..])
        {
            needsCaptcha |= int.TryParse(count.Split('=')[1], out var mistakes) && mistakes > 3;
            (problem, isTyped) = (message == "" ? "登录失败，请检查用户名、密码、验证码,注意大小写。" : message, true);
        }
        Unlock(problem);
        if (needsCaptcha)
        {
            captchaIF.Text = "";
            ShowCaptchaUI(true);
        }
        ForgetWithAccount("");
        if (remeberPassword) acountIF.onValueChanged.Add(TakeTickOff);
        passwordIF.Activate();
        if (!isTyped) return;
        // It stays where it can be mended.
        (needsCaptcha && problem.Contains("验证码") ? captchaIF : passwordIF).Error = problem;
        TipsWinManager.Instance!.CloseWindow(true);
    }
}
