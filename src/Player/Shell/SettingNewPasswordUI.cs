using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

/// <summary>Gives an account a new password, for whoever has its telephone.</summary>
[OneInProgram]
public sealed class SettingNewPasswordUI : QVStaticWindow
{
    public static SettingNewPasswordUI? Instance => World.Latest<SettingNewPasswordUI>();

    [Part("Acount/InputField")] public InputField acountIF = null!;
    [Part("PhoneNum/InputField")] public InputField phoneNumIF = null!;
    [Part] public Button getCaptchaBtn = null!;
    [Part("Captcha/InputField")] public InputField captchaIF = null!;
    [Part("Password/InputField")] public InputField passwordIF = null!;
    [Part("PasswordAgain/InputField")] public InputField passwordAgainIF = null!;

    public void GetPhoneCaptcha() => GetPhoneCaptcha(phoneNumIF.Text, getCaptchaBtn);

    /// <param name="oriBtn">Counts down until another code can be asked for.</param>
    public void GetPhoneCaptcha(string phoneNum, Button oriBtn) => UserRequestManager.Instance.SendCaptcha(phoneNum, oriBtn, null, null);

    public void SetNewPasswordWithPhone()
    {
        if (passwordIF.Text != passwordAgainIF.Text) TipsWinManager.Tell("两次输入的密码不一样，请核对后再提交", TipsKind.Warning);
        else UserRequestManager.Instance.SetNewPasswordWithPhone(acountIF.Text, phoneNumIF.Text, captchaIF.Text, passwordIF.Text, null, null);
    }
}
