/*
 * Sends the sign-up form to UserRequestManager, if the inherited MaySubmit allows it. What the
 * request returns becomes the button's Waiting until the callback ends it, and captchas go through
 * the inherited SendCaptcha.
 */
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;

namespace Player.Shell;

/// <summary>Makes a new account. What is missing and what the server says is told by the request.</summary>
[OneInProgram]
public sealed class SignUpManagerUI : NewPasswordWindow
{
    public static SignUpManagerUI? Instance => World.Latest<SignUpManagerUI>();

    [Part("UserName/InputField")] public InputField userNameIF = null!;
    [Part("Number/InputField")] public InputField numberIF = null!;
    [Part("OrgDesc/InputField")] public InputField orgDescIF = null!;

    [Part] public Button regBtn = null!;

    public void GetCaptcha() => GetCaptcha(phoneNumIF.Text, getCaptchaBtn);

    public void GetCaptcha(string phoneNum, Button oriBtn) => SendCaptcha(phoneNum, oriBtn);

    public void SignUpUser()
    {
        // A number left blank, or made of spaces only, is replaced by the account, while a number
        // such as " 12 " goes out as "12".
        if (MaySubmit(regBtn)) regBtn.Waiting = UserRequestManager.Instance.Regist(Account, passwordIF.Text, numberIF.Text.Trim() is { Length: > 0 } number ? number : Account, userNameIF.Text.Trim(),
            "未设置安全问题", "未设置安全问题答案", "", phoneNumIF.Text, captchaIF.Text, orgDescIF.Text, () => EndWaiting(regBtn));
    }
}
