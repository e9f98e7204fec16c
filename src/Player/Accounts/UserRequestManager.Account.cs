/*
 * Sends the requests that create, change, close or leave an account, and turns the outcome into a
 * tip and a callback. Post gets three handlers: for a reply that agrees, for one that refuses, and
 * for a reason when no usable answer came. Registration and the reset by phone have their own
 * endings, while the other changes and the closing of an account share Change. Where a check of
 * the input fails, nothing is sent and no callback runs. Logout stands apart: it empties the token
 * in WebRequestUtility and reports only to the log.
 */
using Engine.Base;
using Engine.Files;
using Player.Core;

namespace Player.Accounts;

// Making, changing and leaving an account. Passwords go as the calling window hands them over.
public sealed partial class UserRequestManager
{
    /// <summary>
    /// TryNewPassword is added only where no answer came: the server may have changed the password
    /// already, and then the old one no longer works.
    /// </summary>
    private const string WeakPassword = "密码强度过低，建议八个以上字符，包含大小写字母和数字", TryNewPassword = "如果原密码不再有效，请用新密码登录。";

    /// <param name="answered">The server has said yes or no, or cannot be asked.</param>
    /// <returns>Whether it is asked at all.</returns>
    public bool Regist(string account, string password, string number, string username, string secretQuestion, string secretAnswer, string email, string phoneNum, string captcha, string orgDesc, Action? answered = null)
    {
        // The chain stops at the first check that fails, so the later ones do not run. False also
        // means that answered will not be called, so a caller must not wait for it.
        if (!Given(account, "账号不能为空") || !Strong(password) || !Given(username, "用户名不能为空") || !Given(phoneNum, "注册手机号不能为空")
            || !Given(captcha, "未提供手机验证码") || !Given(orgDesc, "为提供所在单位的名称信息")) return false;
        // A refusal is passed on with the server's message. A lost answer leaves open whether the
        // account exists, hence the added advice to try signing in.
        Post("/user/signUp", Body(("account", account), ("password", password), ("number", number), ("username", username), ("secretQuestion", secretQuestion),
                ("secretAnswer", secretAnswer), ("email", email), ("phoneNum", Together(phoneNum)), ("captcha", Together(captcha)), ("orgDesc", orgDesc)),
            _ => End("注册成功，你可以登录平台进行使用了", TipsKind.Success), reply => End("注册失败。" + MessageOf(reply), TipsKind.Warning),
            reason => End("注册失败。" + Reason.With(reason, "也可能已经注册成功，请先试试登录。"), TipsKind.Warning));
        return true;

        void End(string tip, TipsKind kind)
        {
            TipsWinManager.Tell(tip, kind);
            answered?.Invoke();
        }
    }

    /// <returns>Whether the server is asked at all.</returns>
    public bool SetNewPasswordWithPhone(string account, string phoneNum, string captcha, string newPassword, Action? doneAction, Action<string>? failedAction)
    {
        if (!Given(account, "账号不能为空") || !Strong(newPassword) || !Given(phoneNum, "注册手机号不能为空") || !Given(captcha, "未提供手机验证码")) return false;
        Post("/user/setNewPasswordWithPhone", Body(("account", account), ("newPwd", newPassword), ("phoneNum", Together(phoneNum)), ("captcha", Together(captcha))), _ =>
        {
            TipsWinManager.Tell("设置新密码成功", TipsKind.Success);
            doneAction?.Invoke();
        }, reply => Fail(MessageOf(reply)), reason => Fail(Reason.With(reason, TryNewPassword)));
        return true;

        // A refusal and a lost answer both end here, and failedAction gets the same prefixed text
        // as the tip; Change hands its callers the bare reason instead.
        void Fail(string reason)
        {
            TipsWinManager.Tell("设置新密码失败。" + reason, TipsKind.Warning);
            failedAction?.Invoke("设置新密码失败。" + reason);
        }
    }

    /// <summary>
    /// A refusal reaches refusedAction, without a text; doneFailAction runs only when no answer
    /// came. A caller that has a waiting state to end needs both.
    /// </summary>
    public void ModifyUserName(string pwd, string userName, Action<Json>? doneAction, Action<string>? doneFailAction, Action? refusedAction = null) =>
        Change("/user/modifyUserName", Body(("pwd", pwd), ("userName", userName)), "用户名修改成功。", "用户名修改失败。", doneAction, doneFailAction, refusedAction);

    /// <param name="number">The student number.</param>
    public void ModifyNumber(string pwd, string number, Action<Json>? doneAction, Action<string>? doneFailAction, Action? refusedAction = null) =>
        Change("/user/modifyNumber", Body(("pwd", pwd), ("number", number)), "学号修改成功。", "学号修改失败。", doneAction, doneFailAction, refusedAction);

    public void ModifyPhoneNum(string pwd, string phoneNum, string phoneCaptcha, Action<Json>? doneAction, Action<string>? doneFailAction, Action? refusedAction = null) =>
        Change("/user/modifyPhoneNum", Body(("pwd", pwd), ("phoneNum", Together(phoneNum)), ("phoneCaptcha", Together(phoneCaptcha))), "手机绑定修改成功。", "手机绑定失败。", doneAction, doneFailAction, refusedAction);

    public void ChangePasswordByOriPwd(string account, string oriPwd, string newPwd, Action<Json>? doneAction, Action<string>? doneFailAction, Action? refusedAction = null)
    {
        if (!Given(account, "登录名不能为空")) return;
        Change("/user/changePwd", Body(("account", account), ("oriPassword", oriPwd), ("newPassword", newPwd)), "密码修改成功。", "密码修改失败。", doneAction, doneFailAction, refusedAction, TryNewPassword);
    }

    /// <summary>Closes the account for good.</summary>
    public void LogOff(string account, string pwd, string phoneNum, string captcha, Action<Json>? doneAction, Action<string>? doneFailAction, Action? refusedAction = null)
    {
        if (!Given(account, "登录名不能为空") || !Given(pwd, "登录密码不能为空") || !Given(phoneNum, "手机号不能为空") || !Given(captcha, "手机验证码不能为空")) return;
        Change("/user/logOff", Body(("account", account), ("pwd", pwd), ("phoneNum", Together(phoneNum)), ("captcha", Together(captcha))), "账户注销成功。", "账户注销失败。", doneAction, doneFailAction, refusedAction);
    }

    /// <summary>Ends the session here at once; the server hears of it without the token and lets its side lapse.</summary>
    public void Logout()
    {
        // Has to precede Post, or the request would still carry the token. An answer and a lost
        // answer are logged alike; a refusal passes in silence.
        WebRequestUtility.token = "";
        Post("/user/logout", "", _ => Log.Info("已退出登录"), _ => { }, _ => Log.Info("已退出登录"));
    }

    /// <summary>A change of the account.</summary>
    /// <param name="done">Gets the whole reply.</param>
    /// <param name="refused">Runs before a refusal is told.</param>
    /// <param name="advice">What to do if the change was made and only the answer was lost.</param>
    private void Change(string path, string body, string success, string failure, Action<Json>? done, Action<string>? failed, Action? refused, string advice = "") => Post(path, body, reply =>
    {
        TipsWinManager.Tell(success, TipsKind.Success);
        done?.Invoke(reply);
    }, reply => End(failure + MessageOf(reply), refused), reason =>
    {
        // An empty advice leaves the reason as it is; of the callers, only the password change
        // gives one. The callback gets neither the advice nor the failure text.
        TipsWinManager.Tell(failure + (advice.Length > 0 ? Reason.With(reason, advice) : reason), TipsKind.Warning);
        failed?.Invoke(reason);
    });

    /// <summary>
    /// Length alone decides: seven characters are turned down with WeakPassword, eight pass. The
    /// check by Given comes first because reading the length relies on the password not being null.
    /// </summary>
    private static bool Strong(string? password)
    {
        if (!Given(password, "密码不能为空")) return false;
        if (password!.Length >= 8) return true;
        TipsWinManager.Tell(WeakPassword, TipsKind.Warning);
        return false;
    }
}
