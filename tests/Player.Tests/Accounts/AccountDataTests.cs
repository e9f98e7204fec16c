/*
 * Checks the account side of the player against the sample platform: signing up, changes of the
 * account, recent resources, course lists, model tokens and the cipher for passwords. Most
 * operations go through Requests or Account, and their results come back in two ways, as a tip
 * that TipOf waits for and as a callback noted in Outcome that Answered waits for. Server.Calls
 * shows what was sent, and Server.On or Server.Between change the reply. Many tests sign in first,
 * since the token of the session decides what the server allows.
 */
using System.Text;
using Engine.Files;
using Engine.Scenes;
using Engine.Tests;
using Player.Accounts;
using Player.Bridge;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Tests.Accounts;

public class AccountDataTests : AccountTest
{
    /// <summary>
    /// Gives the account manager a list of this machine that the test sets. It differs from the
    /// server's unless told otherwise, so a submission has something to do.
    /// </summary>
    private sealed class Recent : IRecentSources
    {
        public IReadOnlyList<RecentSource> Local { get; init; } = [];
        public bool DiffersFromServer { get; set; } = true;
    }

    /// <summary>Runs an operation and waits for its tip.</summary>
    private static string TipOf(Action operation)
    {
        // An earlier tip would end the wait at once and be taken for the new one.
        TipsWinManager.Instance!.tipsString = "";
        operation();
        Until(() => Tip != "");
        return Tip;
    }

    [Fact]
    public void SigningUpIsCheckedHereAndThere()
    {
        // Every default but the code passes the checks here, so each call below spoils just the
        // field it names.
        void SignUp(string account = "new", string password = "12345678", string name = "新同学", string phone = "13700000000", string code = "1", string school = "一中") =>
            Requests.Regist(account, password, "1", name, "", "", "", phone, code, school);

        Assert.Equal("账号不能为空", TipOf(() => SignUp("", "")));
        Assert.Equal("密码强度过低，建议八个以上字符，包含大小写字母和数字", TipOf(() => SignUp(password: "1234567")));
        Assert.Equal("用户名不能为空", TipOf(() => SignUp(name: "")));
        Assert.Equal("为提供所在单位的名称信息", TipOf(() => SignUp(school: "")));
        // All four refusals were made before any request went out.
        Assert.Empty(Server.Calls);
        // The fields are fine now, but no message has been sent with the code "1", so the refusal
        // is the server's.
        Assert.Equal("注册失败。手机验证码不正确", TipOf(() => SignUp()));
        Requests.SendCaptcha("13700000000", null, () => Note("sent"), null);
        Answered();
        // The tab and the quote in the name must survive the way to the server and back, which the
        // sign-in below shows.
        Assert.Equal("注册成功，你可以登录平台进行使用了", TipOf(() => SignUp(name: "制表\t符\"", code: Codes[^1])));
        Assert.Equal("done", SignIn("new", "12345678"));
        Assert.Equal("制表\t符\"", SystemSetting.userName);
        Assert.Null(Account.org);
    }

    [Fact]
    public void ChangesOfTheAccountNeedItsPassword()
    {
        SignIn();
        Assert.Equal("用户名修改失败。密码不正确", TipOf(() => Requests.ModifyUserName("wrong", "某人", Note, Note)));
        Assert.Equal("用户名修改成功。", TipOf(() => Requests.ModifyUserName("sample", "某人", Note, Note)));
        // Also empties Outcome, so that the check at the end sees only what the last call told.
        Assert.Equal("done", Answered());
        Assert.Equal("密码修改成功。", TipOf(() => Requests.ChangePasswordByOriPwd("student", "sample", "another1", Note, Note)));
        Answered();
        Assert.Equal("done", SignIn(password: "another1"));
        Assert.Equal("某人", SystemSetting.userName);
        Requests.Logout();
        Assert.Equal("", WebRequestUtility.token);
        // After signing out the failure is shown as a tip only, and neither callback is called.
        Assert.Equal("用户名修改失败。请先登录", TipOf(() => Requests.ModifyUserName("another1", "无人", Note, Note)));
        Assert.Empty(Outcome);
    }

    /// <summary>He would go on with a password that the server no longer takes, or ask for an account that he has.</summary>
    [Fact]
    public void WhereOnlyTheAnswerWasLostNobodyIsToldThatNothingHasHappened()
    {
        SignIn();
        Requests.SendCaptcha("13700000000", null, () => Note("sent"), null);
        Answered();
        // The usual handler does its work but writes into a memory stream, then the connection is
        // cut. The server has made the change, and the client cannot know it.
        Server.Between = async (context, usual) =>
        {
            context.Response.Body = new MemoryStream();
            await usual(context);
            context.Abort();
        };
        Assert.Equal("密码修改失败。网络连接中断。如果原密码不再有效，请用新密码登录。", TipOf(() => Requests.ChangePasswordByOriPwd("student", "sample", "another1", Note, Note)));
        Answered();
        Assert.Equal("注册失败。网络连接中断。也可能已经注册成功，请先试试登录。", TipOf(() => Requests.Regist("new", "12345678", "1", "新同学", "", "", "", "13700000000", Codes[^1], "一中")));
        Server.Between = null;
        // Both signs-in succeed, so the password was changed and the account made although each
        // was told as a failure.
        Assert.Equal(("done", "done"), (SignIn(password: "another1"), SignIn("new", "12345678")));
        // With no server to reach nothing can have happened, so this message leaves out the hint
        // that the change may have worked.
        Server.Dispose();
        Assert.Equal("密码修改失败。无法连接服务器", TipOf(() => Requests.ChangePasswordByOriPwd("new", "12345678", "another1", Note, Note)));
    }

    /// <summary>
    /// A row with an account belongs to that account alone, and an empty one means that nobody was
    /// signed in, which differs from null. Where it is null the path decides: a folder under
    /// VLSpace belongs to the account it is named after, with or without the slash after [VLVR] and
    /// also in a web address. A path on a local drive is not judged by its folders, so
    /// C:\VLSpace\teacher counts as the student's own.
    /// </summary>
    [Theory]
    [InlineData("student", null, "[VLVR]/pump.txt", true)]
    [InlineData("student", "student", "[VLVR]/pump.txt", true)]
    [InlineData("student", "teacher", "[VLVR]/pump.txt", false)]
    [InlineData("student", "", "[VLVR]/pump.txt", false)]
    [InlineData("", "", "[VLVR]/pump.txt", true)]
    [InlineData("", "student", "[VLVR]/pump.txt", false)]
    [InlineData("student", null, "[VLVR]VLSpace/student/默认/a.txt", true)]
    [InlineData("student", null, "[VLVR]VLSpace/teacher/默认/a.txt", false)]
    [InlineData("student", null, "https://school.example/files/VLSpace/teacher/默认/a.txt", false)]
    [InlineData("", null, "[VLVR]/VLSpace/teacher/默认/a.txt", false)]
    [InlineData("student", null, @"C:\VLSpace\teacher\a.txt", true)]
    public void EverybodyHasOnlyTheOwnRowsOfTheListOfThisMachine(string who, string? account, string path, bool isOwn)
    {
        SignedInUser.Current.Account = new(who);
        Assert.Equal(isOwn, AccountManager.IsOwn(new() { account = account, path = path }));
    }

    [Fact]
    public void NobodyHandsInWhatAnotherHasLearnt()
    {
        SignIn();
        // The first row names another account and the third lies in another's folder, so only the
        // second may be sent.
        Account.localRecentSources = new Recent { Local = [new() { path = "[VLVR]/a", account = "teacher" }, new() { path = "[VLVR]/b", account = "student" }, new() { path = "[VLVR]VLSpace/teacher/c.txt" }] };
        Account.SubmitRecentSourcesList(() => Note("done"), Note);
        Answered();
        var sent = Json.Parse(Encoding.UTF8.GetString(Server.Calls[^1].Body))["recentSources"];
        // The place after the one row sent has an empty path, and the account is left out of what
        // the server gets.
        Assert.Equal(("[VLVR]/b", "", false), (sent[0]["path"].Text, sent[1]["path"].Text, sent[0].Has("account")));
    }

    /// <summary>Each machine knows only what was used there. Without the server's list nothing is sent, since that would take its place.</summary>
    [Fact]
    public void TheListOfAnotherMachineStays()
    {
        SignIn();
        Hand(Row("pump", 1), Row("valve", 3));
        Hand(Row("robot", 2));
        // Rows of both machines are merged and ordered by load time, newest first: hours 3, 2, 1.
        Assert.Equal(["[VLVR]/valve", "[VLVR]/robot", "[VLVR]/pump"], Shown());
        // Eighteen rows with hours 10 to 27 join the three known ones. The limit of 20 drops the
        // oldest, the pump of hour 1, and the robot of hour 2 comes last. The new rows share one
        // path and are still kept apart.
        Hand([.. Enumerable.Range(10, 18).Select(hour => Row("new", hour))]);
        Assert.Equal((20, "[VLVR]/robot"), (Shown().Length, Shown()[^1]));

        Server.On("/user/getRecentSourcesList").Times(1).Answer(200, """{"code":0,"errMsg":"x"}""");
        Account.localRecentSources = new Recent { Local = [Row("lost", 9)] };
        var calls = Server.Calls.Count;
        Account.SubmitRecentSourcesList(() => Note("done"), Note);
        Assert.Equal("提交资源出错.x", Answered());
        // The one call is the failed request for the server's list. No submission follows it.
        Assert.Equal(calls + 1, Server.Calls.Count);

        void Hand(params RecentSource[] rows)
        {
            Account.localRecentSources = new Recent { Local = [.. rows] };
            Account.SubmitRecentSourcesList(() => Note("done"), Note);
            Assert.Equal("done", Answered());
        }

        // Entries with an empty path only fill the list up and are not shown.
        string[] Shown() => [.. Account.recentSrcListFromNet.Select(source => source.path).Where(path => !string.IsNullOrEmpty(path))];

        // Hours above 23 run into the next day, so a larger number is always the later time.
        static RecentSource Row(string name, int hours) => new() { path = "[VLVR]/" + name, loadTime = $"{new DateTime(2026, 3, 1).AddHours(hours):G}" };
    }

    [Fact]
    public void RecentResourcesGoToTheServerAndComeBack()
    {
        // Rows 3, 13 and 23 are local files. Only the first 20 rows count, so two of them are
        // reported and 18 are sent.
        SignIn();
        Account.localRecentSources = new Recent
        {
            Local = [.. Enumerable.Range(0, 25).Select(i => new RecentSource { id = $"{i}", name = "泵", path = i % 10 == 3 ? @"C:\a.txt" : "[VLVR]/a", loadTime = "今天", duration = i })],
        };
        Assert.Equal("学习记录已同步，其中2条学习记录是本地资源，仅本地记录，无需提交", TipOf(() => Account.SubmitRecentSourcesList(null, Note)));
        Account.SubmitRecentSourcesList(() => Note("again"), Note);
        Account.GetRecentSrcsList(() => Note("got"), Note);
        Account.GetRecentSrcsList(() => Note("twice"), Note);
        // The second request for the list is made while the first is under way, and the last thing
        // told must still be the answer to the first.
        Assert.Equal("got", Answered());
        // The list is filled up to 20. With row 3 left out, place 3 holds id 4 and place 17 holds
        // row 19, and from place 18 on the entries are empty.
        Assert.Equal((20, "0", "4", 19, ""), (Account.recentSrcListFromNet.Count, Account.recentSrcListFromNet[0].id, Account.recentSrcListFromNet[3].id, Account.recentSrcListFromNet[17].duration, Account.recentSrcListFromNet[18].id));
    }

    [Fact]
    public void ListsOfCoursesAndAgentsArriveInTheirForms()
    {
        SignIn();
        // No ids means no courses, which is told as a tip.
        Assert.Equal("该目录下没有课程", TipOf(() => Requests.GetCoursesListWithIDs([], 0, Note, Note)));
        Requests.GetFreeCoursesList(2, Note, Note);
        Assert.Equal("done", Answered());
        // The page goes out as a string, not as a number.
        Assert.Equal("""{"page":"2"}""", Encoding.UTF8.GetString(Server.Calls[^1].Body));
        Requests.GetSrcsExtInfoBySrcIdsList(["a1", "b\"2"], Note, Note);
        Answered();
        Assert.Equal("""{"srcIdsList":["a1","b\"2"]}""", Encoding.UTF8.GetString(Server.Calls[^1].Body));

        var entry = new QVSource();
        Server.On("/user/getSrcAIAgentInfo").Times(1).Answer(200, """{"code":1,"result":{"aiAgentUrl":"u","aiAgentAPIKey":"k"}}""");
        // The first round gets a good answer, after which the server only refuses. The second
        // round must leave the entry as it was. The model is empty because the answer named none.
        foreach (var _ in (int[])[1, 2])
        {
            Requests.LoadSrcAIAgentInfo(entry, () => Note("loaded"), Note);
            Until(() => Outcome.Count > 0);
            Outcome.Clear();
            Assert.Equal(("u", "k", ""), (entry.AIAgentUrl, entry.AIAgentAPIKey, entry.AIAgentModel));
            Server.On("/user/getSrcAIAgentInfo").Answer(200, """{"code":0}""");
        }

        // Only who is still there hears that nobody could be asked.
        Server.On("/user/getSrcAIAgentInfo").Refuse();
        Assert.StartsWith("拉取资源AI智能体信息失败。", TipOf(() => Requests.LoadSrcAIAgentInfo(entry, null, Note)));
        TipsWinManager.Tell("别的");
        Requests.LoadSrcAIAgentInfo(entry, null, Note);
        // The visit ends while the request is under way. The failure callback still comes, as the
        // second entry in Outcome, but the tip of before stays.
        entry.Visit.Close();
        Until(() => Outcome.Count > 1);
        Assert.Equal("别的", Tip);
    }

    [Fact]
    public void ServicesUseFirstWhatIsLeftForTheModelOfTheirResource()
    {
        Account.aiVerifiedInfosList = [new() { model = "a", aiTokenAllocatedCount = 9 }, new() { model = "b", aiTokenAllocatedCount = 10, aiTokenUsedCount = 4 }];
        var host = new SceneObject("resource").Add<FarweaveSrc>();
        Account.Supply(host, "b");
        // The model asked for comes first. The account has one number for each model, so it is
        // given both as the input and as the output share.
        Assert.Equal([("b", 10, 10, 4, 4), ("a", 9, 9, 0, 0)],
            host.aiVerifiedInfos.Select(one => (one.model, one.tokenInputAllocatedCount, one.tokenOutputAllocatedCount, one.tokenInputUsedCount, one.tokenOutputUsedCount)));
        // Of model b 10 - 4 = 6 are left, and 4 in and 2 out use them up. The speech request is
        // recorded too, but takes nothing from model a.
        host.RecordAIRequestStat(AIFunctionType.LLM, 4, 2, "", "");
        host.RecordAIRequestStat(AIFunctionType.TTS, 50, 50, "", "");
        // All that went in and out counts against the one number.
        Account.Supply(host, "b");
        // Model a still has 9, yet the answer is no, because only the first model in the list
        // counts.
        Assert.Equal((false, 0, 2), (host.IsRemainTokenEnough(AIFunctionType.LLM), Account.aiVerifiedInfosList[0].aiTokenUsedCount, Account.aiRequestRecordList.Count));
        Account.Supply(host, "a");
        Assert.True(host.IsRemainTokenEnough(AIFunctionType.LLM));
    }

    [Fact]
    public void WhatAnAgentUsesIsToldToTheServerThatGaveTheSession()
    {
        SignIn();
        var token = WebRequestUtility.token;
        var host = new SceneObject("resource").Add<FarweaveSrc>();
        Account.Supply(host, null);
        // Changed after Supply, so a report that looked up the address only when sending would go
        // to the wrong server.
        WebRequestUtility.hostUrl = "http://127.0.0.1:9/";
        host.RecordAIRequestStat(AIFunctionType.LLM, 4, 2, "", "");
        Until(() => Server.Calls[^1].Path == "/user/uploadAIRequestStatusList");
        Assert.Equal(token, Server.Calls[^1].Headers["Authorization"]);
    }

    [Fact]
    public void CipherTextsAreThoseOfThePlatform()
    {
        // Made with openssl enc -aes-256-ecb.
        var cipher = new AESUtility(AESUtility.GenerateAESKey("student"));
        Assert.Equal("yiT6yKEHFEszxcmnD/q5pg==", cipher.AESEncrypt("密码 sample"));
        // The text mixes Chinese and Latin letters, so encoding and decoding must agree on the
        // bytes as well as on the key.
        Assert.Equal("密码 sample", cipher.AESDecrypt(cipher.AESEncrypt("密码 sample")));
        // Padding fills up to blocks of 16 bytes and always adds some. Empty text gives one block,
        // 24 characters in Base64, and 16 letters give two blocks, 44 characters.
        Assert.Equal((24, 44), (cipher.AESEncrypt("").Length, cipher.AESEncrypt("0123456789abcdef").Length));
    }
}
