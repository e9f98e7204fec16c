/*
 * Changes the name, number, phone number or password of the signed-in account, or ends the
 * account, through forms that open as folds. WireChanges ties the folds to ShowForm and the
 * buttons to the methods that send. Such a method checks its fields, has Await block its button,
 * and passes the two callbacks it gets back to UserRequestManager. Success runs the local change
 * if there is one, frees the button and closes the form; the other outcomes only free the button,
 * so that the input stays for another try. ShowForm empties a form that closes and carries the
 * shared password field to the one that opens.
 */
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;

namespace Player.Shell;

// The forms that change the account, or end it: one at a time, so that Enter sends the one that is seen. The first three
// need the password, which stands once, in the open one.
public sealed partial class AccountManagerUI
{
    /// <summary>
    /// The form numbers are indexes into accountManagerToggles and accountManageWinGOs alike, so
    /// both arrays must keep this order. FormsWithPassword is a bound: 0 to 2 are below 3 and get
    /// the shared password field, 3 and 4 have fields of their own. Another form that needs it
    /// would have to be numbered before PasswordForm.
    /// </summary>
    private const int NameForm = 0, NumberForm = 1, PhoneForm = 2, PasswordForm = 3, LogOffForm = 4, FormsWithPassword = 3;
    private const string PasswordMissing = "修改用户信息需要提供账户密码", WrongPhone = "手机号格式不正确，请确认";

    public Fold[] accountManagerToggles = [];
    public SceneObject[] accountManageWinGOs = [];

    [Part("ConditionPassword/InputField")] public InputField conditionPasswordIF = null!;
    [Part("NewUserName/InputField")] public InputField newUserNameIF = null!;
    [Part("NewNumber/InputField")] public InputField newNumberIF = null!;
    [Part] public Button modifyUserNameBtn = null!, modifyNumberBtn = null!;

    [Part("PhoneNum/InputField")] public InputField phoneNumIF = null!;
    [Part("PhoneCaptcha/InputField")] public InputField phoneCaptchaIF = null!;
    [Part("GetPhoneCaptchaBtn")] public Button getphoneCaptchaBtn = null!;
    [Part] public Button modifyPhoneNumBtn = null!;

    [Part("OriPassword/InputField")] public InputField oriPasswordIF2 = null!;
    [Part("PhoneNum2/InputField")] public InputField phoneNumIF2 = null!;
    [Part("Captcha2/InputField")] public InputField captchaIF2 = null!;
    [Part("GetPhoneCaptchaBtn2")] public Button getphoneCaptchaBtn2 = null!;
    [Part("NewPassword/InputField")] public InputField newPasswordIF2 = null!;
    [Part("RenewPassword/InputField")] public InputField renewPasswordIF2 = null!;
    [Part] public Button changePasswordBtn = null!;

    [Part("LogoffPassword/InputField")] public InputField logoffPasswordIF = null!;
    [Part("LogoffPhoneNum/InputField")] public InputField logoffPhoneNumIF = null!;
    [Part("LogoffCaptcha/InputField")] public InputField logoffCaptchaIF = null!;
    [Part] public Button getCaptchaForLogoffingBtn = null!, logoffBtn = null!;

    private static string Account => SignedInUser.Current.Account.Account;

    /// <param name="oriBtn">Counts down until another code can be asked for.</param>
    public void GetCaptcha(string phoneNum, Button oriBtn) => UserRequestManager.Instance.SendCaptcha(phoneNum, oriBtn, null, null);

    public void ModifyUserName()
    {
        if (!Given(conditionPasswordIF, PasswordMissing) || !Given(newUserNameIF, "未填写新名字")) return;
        // Copied before the request, because the field may be edited or emptied by the time the
        // answer comes; what is kept then has to be what was sent.
        var name = newUserNameIF.Text;
        var (done, ended) = Await(modifyUserNameBtn, NameForm, () => SystemSetting.userName = name);
        UserRequestManager.Instance.ModifyUserName(conditionPasswordIF.Text, name, _ => done(), _ => ended(), ended);
    }

    public void ModifyNumber()
    {
        if (!Given(conditionPasswordIF, PasswordMissing) || !Given(newNumberIF, "未填写学号")) return;
        var number = newNumberIF.Text;
        var (done, ended) = Await(modifyNumberBtn, NumberForm, () => Know(account => account.number = number));
        UserRequestManager.Instance.ModifyNumber(conditionPasswordIF.Text, number, _ => done(), _ => ended(), ended);
    }

    public void ModifyPhoneNum()
    {
        // The checks stop at the first that fails, so the learner gets one tip at a time, in the
        // order of this line.
        if (!Given(conditionPasswordIF, PasswordMissing) || !Given(phoneNumIF, "未提供手机号") || !IsPhone(phoneNumIF) || !Given(phoneCaptchaIF, "请填入手机收到的验证码")) return;
        // Trimmed once for both uses, so that the number sent and the number kept are the same:
        // eleven digits after a blank become eleven characters.
        var phone = phoneNumIF.Text.Trim();
        var (done, ended) = Await(modifyPhoneNumBtn, PhoneForm, () => Know(account => account.phoneNum = phone));
        UserRequestManager.Instance.ModifyPhoneNum(conditionPasswordIF.Text, phone, phoneCaptchaIF.Text, _ => done(), _ => ended(), ended);
    }

    /// <summary>Takes the present password as proof if it is given, else the telephone.</summary>
    public void ChangePassword()
    {
        // Both are copied for the callbacks, which run after the answer, when another user may be
        // signed in or the fields may be empty.
        var (account, password) = (Account, newPasswordIF2.Text);
        // A present password decides alone: with it, whatever stands in the phone and code fields
        // is neither checked nor sent.
        if (oriPasswordIF2.Text.Length > 0)
        {
            if (!Agree("。")) return;
            var (done, ended) = Await(changePasswordBtn, PasswordForm, () => LoginManagerUI.RememberChanged(account, password));
            UserRequestManager.Instance.ChangePasswordByOriPwd(Account, oriPasswordIF2.Text, newPasswordIF2.Text, _ => done(), _ => ended(), ended);
        }
        else if (phoneNumIF2.Text.Length == 0) TipsWinManager.Tell("原密码和手机验证码至少需要一项才能设置密码。", TipsKind.Warning);
        else if (phoneNumIF2.Text.Length <= 10 || captchaIF2.Text.Length < 6) TipsWinManager.Tell("请提供正确的手机号和验证码", TipsKind.Warning);
        else if (Agree(""))
        {
            var (done, ended) = Await(changePasswordBtn, PasswordForm, () => LoginManagerUI.RememberChanged(account, password));
            UserRequestManager.Instance.SetNewPasswordWithPhone(Account, phoneNumIF2.Text, captchaIF2.Text, newPasswordIF2.Text, done, _ => ended());
        }

        // Judges the new password for both ways: eight characters are enough, seven are not, and
        // the repetition must match exactly. The parameter only ends the sentence of the tip.
        bool Agree(string end)
        {
            if (newPasswordIF2.Text.Length < 8) TipsWinManager.Tell("新密码强度太低，请增加密码难度" + end, TipsKind.Warning);
            else if (newPasswordIF2.Text != renewPasswordIF2.Text) TipsWinManager.Tell("新密码和重复密码输入不一致，请仔细校对" + end, TipsKind.Warning);
            else return true;
            return false;
        }
    }

    /// <summary>Ends the account for good.</summary>
    public void LogOffUser()
    {
        if (!Given(logoffPasswordIF, "未输入原密码。") || !Given(logoffPhoneNumIF, "请输入注册绑定的手机号") || !IsPhone(logoffPhoneNumIF) || !Given(logoffCaptchaIF, "请输入验证码。")) return;
        // No local change is passed, as there is no account left to update. The callback below
        // frees the button and closes the form first, and then signs out with the server's reply.
        var (done, ended) = Await(logoffBtn, LogOffForm);
        UserRequestManager.Instance.LogOff(Account, logoffPasswordIF.Text, logoffPhoneNumIF.Text, logoffCaptchaIF.Text, reply =>
        {
            done();
            LogoutNoRequest(reply);
        }, _ => ended(), ended);
    }

    /// <summary>The button waits until the server has answered. A form that has done its work closes.</summary>
    private (Action Done, Action Ended) Await(Button button, int form, Action? change = null)
    {
        button.Waiting = true;
        // The change comes first and does not depend on this window, so an accepted change is kept
        // even if the window is gone when the answer comes. Only the button and the fold need the
        // check on this.
        return (() =>
        {
            change?.Invoke();
            End();
            if (this != null) accountManagerToggles[form].IsOpen = false;
        }, End);

        void End()
        {
            if (this != null) button.Waiting = false;
        }
    }

    /// <summary>
    /// Brings the account held in memory in line with what the server has just accepted, and then
    /// has the window show it. Either of the two may be gone by then, so each is checked by itself.
    /// </summary>
    private void Know(Action<AccountManager> change)
    {
        if (AccountManager.Instance is var account && account != null) change(account);
        if (this != null) ShowUser();
    }

    private void WireChanges()
    {
        for (var i = 0; i < accountManagerToggles.Length; i++)
        {
            // A for loop has one variable for all its rounds. Handlers that captured i itself
            // would all see its last value, 5 with five folds, instead of the number of their own
            // form.
            var number = i;
            accountManagerToggles[i].onValueChanged.Add(open => ShowForm(number, open));
        }
        modifyUserNameBtn.onClick.Add(ModifyUserName);
        modifyNumberBtn.onClick.Add(ModifyNumber);
        modifyPhoneNumBtn.onClick.Add(ModifyPhoneNum);
        changePasswordBtn.onClick.Add(ChangePassword);
        getphoneCaptchaBtn.onClick.Add(() => GetCaptcha(phoneNumIF.Text, getphoneCaptchaBtn));
        getphoneCaptchaBtn2.onClick.Add(() => GetCaptcha(phoneNumIF2.Text, getphoneCaptchaBtn2));
        getCaptchaForLogoffingBtn.onClick.Add(() => GetCaptcha(logoffPhoneNumIF.Text, getCaptchaForLogoffingBtn));
        // LogOffUser is handed over as the action to confirm, so its checks of the fields run only
        // after the question has been answered.
        logoffBtn.onClick.Add(() => MsgWinManager.Instance!.ShowMsg("你确定将此账号及所有信息从本平台注销和移除吗？（这个操作是不可撤销的）", "确定注销账号", LogOffUser, destroys: true));
    }

    private void ShowForm(int number, bool open)
    {
        if (number < accountManageWinGOs.Length) accountManageWinGOs[number].Active = open;
        if (!open)
        {
            // No password is left behind for whoever sits here next.
            foreach (var field in accountManageWinGOs[number].GetAllBelow<InputField>(inactiveToo: true)) (field.Text, field.Revealed) = ("", false);
            return;
        }
        // The others close before the password field moves. The form that had it is emptied while
        // the field is still below it, so a typed password does not travel into the next form.
        for (var i = 0; i < accountManagerToggles.Length; i++)
            if (i != number) accountManagerToggles[i].IsOpen = false;
        if (number >= FormsWithPassword) return;
        // The parent is moved, not the field alone, so that what surrounds the field comes along;
        // as first sibling it stands above the form's own fields.
        var password = conditionPasswordIF.Owner.Parent!;
        password.Parent = accountManageWinGOs[number];
        password.SetAsFirstSibling();
    }

    /// <summary>
    /// Tells the tip itself when the field is empty, so callers only have to return. Only the
    /// length counts: a single blank passes as given.
    /// </summary>
    private static bool Given(InputField field, string tip)
    {
        if (field.Text.Length > 0) return true;
        TipsWinManager.Tell(tip, TipsKind.Warning);
        return false;
    }

    /// <summary>
    /// Wants at least eleven characters after trimming, the first being 0 or 1. Ten digits fail,
    /// and the remaining characters are not looked at.
    /// </summary>
    private static bool IsPhone(InputField field)
    {
        // The code has come to it, though it was copied with a blank before it.
        if (field.Text.Trim() is { Length: > 10 } phone && phone[0] is ('0' or '1')) return true;
        TipsWinManager.Tell(WrongPhone, TipsKind.Warning);
        return false;
    }
}
