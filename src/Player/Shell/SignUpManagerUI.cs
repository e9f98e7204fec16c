using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

/// <summary>Makes a new account. What is missing and what the server says is told by the request.</summary>
[OneInProgram]
public sealed class SignUpManagerUI : QVStaticWindow
{
    public static SignUpManagerUI? Instance => World.Latest<SignUpManagerUI>();

    [Part("PhoneNum/InputField")] public InputField phoneNumIF = null!;
    [Part("Captcha/InputField")] public InputField captchaIF = null!;
    [Part] public Button getCaptchaBtn = null!;
    [Part("Acount/InputField")] public InputField acountIF = null!;
    [Part("Password/InputField")] public InputField passwordIF = null!;
    [Part("PasswordAgain/InputField")] public InputField passwordAgainIF = null!;
    [Part("UserName/InputField")] public InputField userNameIF = null!;
    [Part("Number/InputField")] public InputField numberIF = null!;
    [Part("OrgDesc/InputField")] public InputField orgDescIF = null!;

    public void GetCaptcha() => GetCaptcha(phoneNumIF.Text, getCaptchaBtn);

    /// <param name="oriBtn">Counts down until another code can be asked for.</param>
    public void GetCaptcha(string phoneNum, Button oriBtn) => UserRequestManager.Instance.SendCaptcha(phoneNum, oriBtn, null, null);

    public void SignUpUser()
    {
        if (passwordIF.Text != passwordAgainIF.Text) TipsWinManager.Tell("两次输入的密码不一样，请核对后再提交", TipsKind.Warning);
        else UserRequestManager.Instance.Regist(acountIF.Text, passwordIF.Text, numberIF.Text == "" ? acountIF.Text : numberIF.Text, userNameIF.Text,
            "未设置安全问题", "未设置安全问题答案", "", phoneNumIF.Text, captchaIF.Text, orgDescIF.Text);
    }
}
