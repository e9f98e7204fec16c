using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>
/// The platform server of the sample courses: a first school with its people and catalogues. What is changed at it stays
/// where it is told to keep the accounts; else it goes with the server.
/// </summary>
public sealed class SamplePlatform : PlatformServer
{
    private const string Model = "qwen-plus";

    /// <summary>So much each account may ask and be answered.</summary>
    private const int TokensEach = 200_000;

    private readonly SampleCatalogue catalogue;
    private readonly SampleDrive drive;

    /// <summary>Of a platform that stands alone.</summary>
    private readonly PassingFolder? ownSpace;

    /// <param name="folder">What the static server hands out, courses among it.</param>
    /// <param name="tell">Gets what a telephone would; no other secret goes there.</param>
    /// <param name="space">Where the cloud drives lie; the static server hands them out, too.</param>
    /// <param name="accounts">The file that keeps accounts and what was handed in; beside it stands who is signed in.</param>
    public SamplePlatform(int port = 0, string folder = ".", Action<string>? tell = null, string? space = null, string? accounts = null) : base(port)
    {
        catalogue = new(folder);
        Accounts = new(tell ?? (_ => { }), accounts);
        Accounts.Read();
        if (accounts is not null) KeepSessions(Path.ChangeExtension(accounts, ".sessions.json"));
        SampleScores.HandIn(Accounts);
        ownSpace = space is null ? new() : null;
        drive = new(space ?? ownSpace!.Path, catalogue);
        AnswerSignIns();
        AnswerAccountChanges();
        AnswerAboutCourses();
        AnswerAboutAssistants();
        TakeRuns();
        KeepVoices();
        new SampleClasses(Accounts, catalogue).Serve(this);
        drive.Serve(this);
    }

    public override void Dispose()
    {
        base.Dispose();
        // Who has stopped the servers may dispose of them once more.
        ownSpace?.Dispose();
        GC.SuppressFinalize(this);
    }

    public SampleAccounts Accounts { get; }

    /// <summary>Where the model service is that answers learners; without one there are no assistants.</summary>
    public string ModelRoot { get; init; } = "";

    private void AnswerSignIns()
    {
        Open("POST", "/user/sendCaptcha", ask =>
        {
            if (ask["mobile"].Length != 11) return Reply.Refuse("手机号格式不正确");
            Accounts.SendCode(ask["mobile"]);
            return Reply.Done();
        });
        OpenPicture("/user/captchaImg", query => Accounts.DrawPicture(query));
        Open("POST", "/user/signIn", ask =>
        {
            if (Accounts.Find(ask["account"]) is not { } person) return Reply.Refuse("账号或密码不正确", new JsonObject { ["pwdErrorCnt"] = 0 });
            var problem = Accounts.Check(person, ask["password"], ask["captcha"]);
            return problem == "" ? SignIn(person) : Reply.Refuse(problem, new JsonObject { ["pwdErrorCnt"] = person.WrongPasswords });
        });
        Open("POST", "/user/signInByPhoneCaptcha", ask =>
            !Accounts.TakeCode(ask["phoneNum"], ask["captcha"]) ? Reply.Refuse("手机验证码不正确")
            : Accounts.FindByPhone(ask["phoneNum"]) is { } person ? SignIn(person) : Reply.Refuse("该手机号还没有注册"));
        Protect("POST", "/user/heartBeat", ask => ask["account"] == ask.Account ? Reply.Done() : Reply.Refuse("账号与登录不符"));
        Open("POST", "/user/logout", _ => Reply.Done());
        Open("POST", "/user/loadedOpenSrcByID", _ => Reply.Done());
        Open("POST", "/user/getOpenSrcByID", ask => catalogue.Open(ask["id"]) is { } found ? Reply.Done(found) : Reply.Refuse("没有这个开放资源"));
    }

    private Reply SignIn(SampleAccount person) => Reply.Done(new JsonObject
    {
        ["token"] = OpenSession(person.Account),
        ["userInfo"] = new JsonObject
        {
            ["account"] = person.Account,
            ["name"] = person.Name,
            ["role"] = person.Role,
            ["number"] = person.Number,
            ["phoneNum"] = person.Phone,
            ["secretQuestion"] = "",
            ["isCloudServer"] = true,
            ["spaceAllocated"] = true,
            ["spaceDayCount"] = 0,
            ["spaceExpDate"] = "",
            ["spaceSize"] = SampleDrive.Capacity,
            ["usedSpaceSize"] = drive.Used(person.Account),
            ["aiVerifiedInfos"] = new JsonArray(new JsonObject { ["agentId"] = "titration", ["model"] = Model, ["aiTokenAllocatedCount"] = TokensEach, ["aiTokenUsedCount"] = person.UsedTokens }),
        },
        ["myCategories"] = drive.Categories(person.Account),
        ["org"] = person.School == SampleAccounts.School ? catalogue.School() : null,
    });

    private void AnswerAccountChanges()
    {
        Open("POST", "/user/signUp", ask =>
        {
            if (!Accounts.TakeCode(ask["phoneNum"], ask["captcha"])) return Reply.Refuse("手机验证码不正确");
            var problem = Accounts.Add(new()
            {
                Account = ask["account"],
                Password = ask["password"],
                Name = ask["username"],
                Number = ask["number"],
                Phone = ask["phoneNum"],
                School = ask["orgDesc"],
            });
            return problem == "" ? Reply.Done() : Reply.Refuse(problem);
        });
        Open("POST", "/user/setNewPasswordWithPhone", ask =>
        {
            if (!Accounts.TakeCode(ask["phoneNum"], ask["captcha"])) return Reply.Refuse("手机验证码不正确");
            if (Accounts.Find(ask["account"]) is not { } person || person.Phone != ask["phoneNum"]) return Reply.Refuse("该账号没有绑定这个手机号");
            (person.Password, person.WrongPasswords) = (ask["newPwd"], 0);
            Accounts.Keep(person);
            return Reply.Done();
        });
        Change("/user/modifyUserName", "pwd", (ask, person) => person.Name = ask["userName"]);
        Change("/user/modifyNumber", "pwd", (ask, person) => person.Number = ask["number"]);
        Change("/user/changePwd", "oriPassword", (ask, person) => person.Password = ask["newPassword"]);
        Change("/user/modifyPhoneNum", "pwd", (ask, person) => person.Phone = ask["phoneNum"], ask => (ask["phoneNum"], ask["phoneCaptcha"]));
        Change("/user/logOff", "pwd", (ask, person) =>
        {
            Accounts.Remove(person);
            drive.Forget(person.Account);
            CloseSessionsOf(person.Account);
        }, ask => (ask["phoneNum"], ask["captcha"]));
    }

    /// <summary>A change that only the owner can make, who proves it with the password, and with a telephone's code where one is named.</summary>
    private void Change(string path, string password, Action<Ask, SampleAccount> change, Func<Ask, (string Phone, string Code)>? proof = null) => Protect("POST", path, ask =>
    {
        if (Accounts.Find(ask.Account) is not { } person || !person.Has(ask[password])) return Reply.Refuse("密码不正确");
        if (proof is not null && proof(ask) is var (phone, code) && !Accounts.TakeCode(phone, code)) return Reply.Refuse("手机验证码不正确");
        change(ask, person);
        if (Accounts.Find(person.Account) is not null) Accounts.Keep(person);
        return Reply.Done();
    });

    private void AnswerAboutCourses()
    {
        Protect("POST", "/user/getCoursesListWithIDs", ask => Reply.Done(catalogue.Courses(ask.Body!["courseIDs"]!.AsArray().Select(id => (string)id!))));
        Open("POST", "/user/getFreeCoursesList", _ => Reply.Done(catalogue.FreeCourses()));
        Open("POST", "/user/getSrcsExtInfoBySrcIdsList", _ => Reply.Done(new JsonObject { ["srcsExtInfoList"] = new JsonArray() }));
        Protect("GET", "/user/getRecentSourcesList", ask => Reply.Done() with { Beside = ("recentSources", Accounts.Find(ask.Account)!.RecentSources) });
        Protect("POST", "/user/submitRecentSourcesList", ask => Changed(ask, person => person.RecentSources = ask.Body!["recentSources"]!.DeepClone()));
    }

    /// <summary>Where the model knows something there is an assistant: an agent for the exercise, the bare model for the rest.</summary>
    private void AnswerAboutAssistants()
    {
        Open("POST", "/user/getSrcAIAgentInfo", ask => AssistantOf(ask["srcId"]));
        Open("POST", "/user/getCourseAIAgentInfo", ask => AssistantOf(ask["courseId"]));
        Protect("POST", "/user/uploadAIRequestStatusList", ask =>
        {
            // Language models alone: what is spoken is counted in letters and seconds.
            return Changed(ask, person => person.UsedTokens += ask.Body!["aiRequestRecordsList"]!.AsArray().Where(record => (int)record!["AIFunctionType"]! == 0).Sum(record => (int)record!["TotalTokens"]!));
        });
    }

    /// <summary>Address and key are for the client that has the entry open.</summary>
    private Reply AssistantOf(string id) => ModelRoot == "" || !id.Contains("titration") ? Reply.Refuse("没有设置智能体") : Reply.Done(new JsonObject
    {
        ["aiAgentUrl"] = Cipher.Close(ModelRoot + (id.Contains("mission") ? ModelService.AgentPath : ModelService.ChatPath), id.ToLowerInvariant()),
        ["aiAgentAPIKey"] = Cipher.Close(ModelService.Key, id.ToLowerInvariant()),
        ["aiAgentModel"] = Model,
    });

    /// <summary>Takes what a learner hands in, which counts only for the learner who is signed in.</summary>
    private void TakeRuns()
    {
        Protect("POST", "/user/submitSrcOpData", ask =>
        {
            if (ask.Body is not JsonObject record || record["steps"] is not JsonArray) return new(6, "数据错误：未发现有效的JSON格式实验数据", null);
            if (!string.Equals(ask["username"], ask.Account, StringComparison.OrdinalIgnoreCase)) return new(4, "授权错误：username与access_token授权不一致", null);
            if (!int.TryParse(ask["score"], out var score) || score is < 0 or > 100) return new(9, "实验成绩错误：不符合[0, 100]范围", null);
            return HandedIn(ask, person => person.Records = [.. person.Records, record]);
        });
        Protect("POST", "/user/uploadReportText", ask =>
        {
            if (ask["srcPath"] == "" || ask["report"] == "") return new(-2001, "参数无效，请检查参数是否符合接口要求", null);
            return HandedIn(ask, person => person.Reports = [.. person.Reports, ask.Body!]);
        });
    }

    /// <summary>Whoever is told that it is here keeps no copy of his own.</summary>
    private Reply HandedIn(Ask ask, Action<SampleAccount> add)
    {
        var person = Accounts.Find(ask.Account)!;
        var before = (person.Records, person.Reports);
        add(person);
        if (Accounts.Keep(person)) return Reply.Done();
        (person.Records, person.Reports) = before;
        return Reply.Refuse("服务器的磁盘已满或不能写入，请稍后再提交");
    }

    private Reply Changed(Ask ask, Action<SampleAccount> change)
    {
        var person = Accounts.Find(ask.Account)!;
        change(person);
        Accounts.Keep(person);
        return Reply.Done();
    }

    /// <summary>Keeps the last voices that were recorded, for whoever judges them.</summary>
    private void KeepVoices()
    {
        const int most = 20, rate = 16000;
        var kept = new Queue<string>();
        Protect("POST", "/user/saveTemporaryAudio", ask =>
        {
            if (ask["format"] != "wav" || ask.Body!["audioData"] is not JsonArray samples) return Reply.Refuse("音频数据无效");
            var bytes = Voice.Bytes([.. samples.Select(sample => (float)sample!)]);
            var path = $"/temporaryAudio/{Guid.NewGuid():N}.wav";
            OpenFile(path, "audio/wav", [.. Voice.Header(rate, bytes.Length), .. bytes]);
            kept.Enqueue(path);
            if (kept.Count > most) CloseFile(kept.Dequeue());
            return Reply.Done(new JsonObject { ["audioUrl"] = Root.TrimEnd('/') + path });
        });
    }
}
