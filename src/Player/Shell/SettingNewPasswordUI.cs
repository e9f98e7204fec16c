/*
 * Sends the account, telephone number, captcha and new password to UserRequestManager, if the
 * inherited MaySubmit allows it. What the request returns becomes the button's Waiting, and either
 * callback ends that waiting.
 */
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;

namespace Player.Shell;

/// <summary>Gives an account a new password, for whoever has its telephone.</summary>
[OneInProgram]
public sealed class SettingNewPasswordUI : NewPasswordWindow
{
    public static SettingNewPasswordUI? Instance => World.Latest<SettingNewPasswordUI>();

    [Part] public Button setPasswordBtn = null!;

    public void GetPhoneCaptcha() => GetPhoneCaptcha(phoneNumIF.Text, getCaptchaBtn);

    public void GetPhoneCaptcha(string phoneNum, Button oriBtn) => SendCaptcha(phoneNum, oriBtn);

    public void SetNewPasswordWithPhone()
    {
        if (MaySubmit(setPasswordBtn)) setPasswordBtn.Waiting = UserRequestManager.Instance.SetNewPasswordWithPhone(Account, phoneNumIF.Text, captchaIF.Text, passwordIF.Text,
            () =>
            {
                EndWaiting(setPasswordBtn);
                // The login page is looked up only when this callback runs, and may be absent by
                // then.
                if (LoginManagerUI.Instance is var page && page != null) page.ForgetWithAccount("");
            }, _ => EndWaiting(setPasswordBtn));
    }
}
