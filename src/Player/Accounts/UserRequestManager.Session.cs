using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Accounts;

// Signing in, staying signed in, and the code that a telephone receives.
public sealed partial class UserRequestManager
{
    private const string CaptchaFailed = "验证码发送失败。请等待一分钟后再试。";
    private const string Expired = "登录失败，登录信息可能已经过期。";

    private const int LongestOfAccount = 10_000;

    /// <summary>Seconds that a platform may take to sign somebody in. Thirty at once keep it busy, and whoever asks again makes it wait longer.</summary>
    private const double PatienceToSignIn = 45;

    private int shownSeconds;

    /// <summary>The button that asked for a code and cannot be pressed again yet.</summary>
    [NotAuthored] public Button? captchaOriBtn;
    [NotAuthored] public Label? countSecondsTextForCaptcha;
    [NotAuthored] public string countSecondsTextOriString = "";
    [NotAuthored] public float secondCounter;

    private sealed class UserSignInInfo
    {
        public string account = "", password = "";
        public int platformNum;
        public string loginCode = "";
        public float version;
        public string captcha = "";
    }

    private sealed class PhoneUserSignInInfo
    {
        public string phoneNum = "", captcha = "";
        public int platformNum;
        public string loginCode = "";
    }

    /// <summary>People write the number of a telephone in groups, 138 1234 5678, and copy a code with a blank beside it.</summary>
    private static string Together(string digits) => digits.Replace(" ", "").Replace("-", "");

    /// <param name="oriBtn">Counts down until another code can be asked for.</param>
    public void SendCaptcha(string? phoneNum, Button? oriBtn, Action? doneAction, Action? errorAction)
    {
        if (!Given(phoneNum, "未提供手机号")) return;
        phoneNum = Together(phoneNum!);
        if (phoneNum.Length <= 10 || phoneNum[0] is not ('0' or '1'))
        {
            TipsWinManager.Tell("手机号格式不正确，请确认", TipsKind.Warning);
            return;
        }
        if (oriBtn != null) oriBtn.Interactable = false;
        Post("/user/sendCaptcha", Body(("mobile", phoneNum)), _ =>
        {
            if (oriBtn != null) StartCountDown(oriBtn);
            doneAction?.Invoke();
        }, _ => Fail(""), Fail);

        void Fail(string reason)
        {
            TipsWinManager.Tell(CaptchaFailed + reason, TipsKind.Warning);
            if (oriBtn != null) oriBtn.Interactable = true;
            errorAction?.Invoke();
        }
    }

    /// <param name="password">Enciphered by the caller.</param>
    /// <param name="unansweredAction">Called in place of the failure when the server has said neither yes nor no.</param>
    public void SignIn(string account, string password, int platformNum, string loginCode, string captcha, Action<Json>? signInWellAction, Action<string>? signInFailAction, Action<string>? unansweredAction = null)
    {
        if (!Given(account, "登录名不能为空") || !Given(password, "登录密码不能为空")) return;
        var info = new UserSignInInfo { account = account, password = password, platformNum = platformNum, loginCode = loginCode, captcha = Together(captcha), version = 3 };
        AskToSignIn("/user/signIn", info, signInWellAction, signInFailAction, reply =>
        {
            var message = MessageOf(reply);
            if (IsDone(reply)) return (Expired, Expired);
            if (reply["result"]["token"].Text != "") return ("登录失败：" + message, message);
            var tip = "登录失败，请检查用户名、密码、验证码,注意大小写。" + message;
            return reply["result"].Has("pwdErrorCnt") ? (tip, $"pwdErrorCnt={reply["result"]["pwdErrorCnt"].Int}|{message}") : (tip, "登录失败。" + message);
        }, unansweredAction);
    }

    public void SignInByPhoneCaptcha(string phoneNumber, string captcha, int platformNum, string loginCode, Action<Json>? signInWellAction, Action<string>? signInFailAction)
    {
        var info = new PhoneUserSignInInfo { phoneNum = Together(phoneNumber), captcha = Together(captcha), platformNum = platformNum, loginCode = loginCode };
        AskToSignIn("/user/signInByPhoneCaptcha", info, signInWellAction, signInFailAction, reply =>
        {
            var message = MessageOf(reply);
            if (IsDone(reply)) return (Expired, "");
            return reply["result"]["token"].Text != "" ? ("", "登录失败：" + message) : ("登录失败." + message, message);
        });
    }

    /// <param name="explain">What to tell, and what to hand to the caller, when a reply with a code signs nobody in.</param>
    private void AskToSignIn(string path, object info, Action<Json>? well, Action<string>? fail, Func<Json, (string Tip, string Failure)> explain, Action<string>? unanswered = null)
    {
        var server = WebRequestUtility.hostUrl;
        Post(path, Json.Write(info), Take, Take, reason =>
        {
            TipsWinManager.Tell(reason);
            (unanswered ?? fail)?.Invoke(reason);
        }, PatienceToSignIn);

        void Take(Json reply)
        {
            // What one server gave is not shown to another.
            if (server != WebRequestUtility.hostUrl)
            {
                Fail("服务器地址已更改，请重新登录", "服务器地址已更改，请重新登录");
                return;
            }
            SetAcountInfo(reply);
            if (WebRequestUtility.token != "") well?.Invoke(reply["result"]);
            else if (!IsOfServer(reply) && !reply.Has("errMsg"))
            {
                const string away = "服务器可能不在线。";
                TipsWinManager.Tell("登录失败:" + away);
                (unanswered ?? fail)?.Invoke(away);
            }
            else if (reply.Has("code"))
            {
                var (tip, failure) = explain(reply);
                Fail(tip, failure);
            }
            else Fail("登录失败:" + MessageOf(reply), MessageOf(reply));
        }

        void Fail(string tip, string failure)
        {
            if (tip != "") TipsWinManager.Tell(tip);
            fail?.Invoke(failure);
        }
    }

    /// <summary>Something else may answer in the server's place: a network that wants a sign-in, a page of maintenance, or a gateway, whose answers have no code or say why in a field of their own.</summary>
    private static bool IsOfServer(Json reply) => reply.Has("code") && (reply.Has("errMsg") || !reply.Has("msg") && !reply.Has("message"));

    /// <summary>Takes token and account from the reply to a sign-in. One that refuses leaves nobody signed in, whatever it carries.</summary>
    public void SetAcountInfo(Json jn)
    {
        // Without a token nothing could be handed in later; a list in its place is none.
        var token = jn["result"]["token"] is { IsArray: false, IsObject: false } given ? given.Text : "";
        var user = jn["result"]["userInfo"];
        // They go out with every request and stand in every record, which a server refuses that gets megabytes of them.
        var fits = Array.TrueForAll([token, user["account"].Text, user["name"].Text, user["number"].Text, user["phoneNum"].Text], text => text.Length < LongestOfAccount);
        var well = IsDone(jn) && !string.IsNullOrWhiteSpace(token) && fits;
        WebRequestUtility.token = well ? token : "";
        if (!well) return;
        if (AccountManager.Instance != null) AccountManager.Instance.SetAccountInfo(jn["result"]);
        GeneralSrcOpDataManager.BeginSession();
    }

    /// <summary>Asks whether the session still holds; if not, the learner is told and signed out.</summary>
    /// <param name="errorAction">Leads out, 3 s after the refusal.</param>
    /// <param name="doneFailAction">The server could not be asked; the session stays.</param>
    public void HeartBeat(string account, int platformNum, string loginCode, Action? errorAction, Action<string>? doneFailAction)
    {
        if (!Given(account, "登录名不能为空")) return;
        Post("/user/heartBeat", Json.Write(new UserSignInInfo { account = account, platformNum = platformNum, loginCode = loginCode }), _ => { }, reply =>
        {
            if (!IsOfServer(reply))
            {
                doneFailAction?.Invoke("服务器的答复无法识别");
                return;
            }
            TipsWinManager.Tell("3秒后注销此次登录。周期验证失败。" + MessageOf(reply));
            WebRequestUtility.token = "";
            StartRoutine(DelayLogout(3, errorAction));
        }, reason => doneFailAction?.Invoke(reason));
    }

    public IEnumerator<IWait?> DelayLogout(float delayTime, Action? logoutAction)
    {
        yield return Wait.Seconds(delayTime);
        logoutAction?.Invoke();
    }

    /// <summary>Looks an open resource up, which anybody may see.</summary>
    public void GetOpenSrc(string srcIDbyExtRequest, Action<Json>? signInWellAction, Action<string>? signInFailAction, double seconds = 0)
    {
        if (!Given(srcIDbyExtRequest, "访问开放资源要提供明确的资源ID")) return;
        Post("/user/getOpenSrcByID", Json.Write(new SrcID { id = srcIDbyExtRequest }),
            reply => signInWellAction?.Invoke(reply["result"]),
            reply => signInFailAction?.Invoke("进入失败。" + (reply.Has("errMsg") ? MessageOf(reply) : "请稍候再试。")),
            reason =>
            {
                TipsWinManager.Tell(reason);
                signInFailAction?.Invoke(reason);
            }, seconds);
    }

    private void StartCountDown(Button button)
    {
        EndCountDown();
        captchaOriBtn = button;
        countSecondsTextForCaptcha = button.Owner.GetBelow<Label>();
        countSecondsTextOriString = countSecondsTextForCaptcha != null ? countSecondsTextForCaptcha.Text : "";
        (secondCounter, shownSeconds) = (60, -1);
    }

    private void CountDown()
    {
        if (captchaOriBtn == null && countSecondsTextForCaptcha == null) return;
        secondCounter -= Time.Delta;
        var seconds = (int)MathF.Round(secondCounter);
        if (countSecondsTextForCaptcha != null && seconds != shownSeconds) countSecondsTextForCaptcha.Text = "已发送" + (shownSeconds = seconds);
        if (secondCounter < 0) EndCountDown();
    }

    private void EndCountDown()
    {
        if (captchaOriBtn != null) captchaOriBtn.Interactable = true;
        if (countSecondsTextForCaptcha != null) countSecondsTextForCaptcha.Text = countSecondsTextOriString;
        (captchaOriBtn, countSecondsTextForCaptcha, countSecondsTextOriString) = (null, null, "");
    }
}
