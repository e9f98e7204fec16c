using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

/// <summary>A form that ends with a new password and is confirmed with a code sent to a telephone.</summary>
public abstract class NewPasswordWindow : QVStaticWindow
{
    [Part("Acount/InputField")] public InputField acountIF = null!;
    [Part("PhoneNum/InputField")] public InputField phoneNumIF = null!;
    [Part] public Button getCaptchaBtn = null!;
    [Part("Captcha/InputField")] public InputField captchaIF = null!;
    [Part("Password/InputField")] public InputField passwordIF = null!;
    [Part("PasswordAgain/InputField")] public InputField passwordAgainIF = null!;

    private ShownAnswer answer;

    /// <summary>Copied from a list, it has a blank behind it that nobody sees, and could never sign in without.</summary>
    protected string Account => acountIF.Text.Trim();

    public override void OpenWindow(bool immediately)
    {
        base.OpenWindow(immediately);
        acountIF.Activate();
    }

    protected override void OnWake()
    {
        base.OnWake();
        Owner.Get<Window>()!.onClosed.Add(Clear);
    }

    /// <summary>Nothing is left behind for whoever sits here next.</summary>
    private void Clear()
    {
        foreach (var field in Owner.GetAllBelow<InputField>(inactiveToo: true)) (field.Text, field.Revealed) = ("", false);
    }

    /// <param name="oriBtn">Counts down until another code can be asked for.</param>
    protected static void SendCaptcha(string phoneNum, Button oriBtn) => UserRequestManager.Instance.SendCaptcha(phoneNum, oriBtn, null, null);

    /// <summary>A server may answer between the clicks of a double click. The second one would be refused, since a code holds once.</summary>
    protected bool MaySubmit(Button submit) => !submit.Waiting && answer.WasSeen && PasswordsAgree();

    /// <summary>The server has answered; the window may be gone by then.</summary>
    protected void EndWaiting(Button submit)
    {
        if (submit != null) submit.Waiting = false;
        answer.Show();
    }

    /// <summary>Tells the learner if they differ.</summary>
    private bool PasswordsAgree()
    {
        if (passwordIF.Text == passwordAgainIF.Text) return true;
        TipsWinManager.Tell("两次输入的密码不一样，请核对后再提交", TipsKind.Warning);
        return false;
    }
}
