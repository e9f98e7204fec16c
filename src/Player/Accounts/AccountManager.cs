using System.Globalization;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;
using Player.CourseModel;

namespace Player.Accounts;

/// <summary>
/// What the platform server says about the signed-in account: allowances, school with its catalogues, and what was used
/// lately. Filled by every successful sign-in.
/// </summary>
[OneInProgram]
public sealed class AccountManager : Component
{
    /// <summary>Said to a learner whose question is refused.</summary>
    public const string UsedUp = "智能问答的额度已用完，请联系老师";

    /// <summary>So many resources the server remembers.</summary>
    private const int RecentCount = 20;

    /// <summary>The manager that woke last.</summary>
    public static AccountManager? Instance => World.Latest<AccountManager>();

    [NotAuthored] public string? safeQuestion;

    /// <summary>The student number and the bound telephone, as far as the server tells them.</summary>
    [NotAuthored] public string number = "", phoneNum = "";

    [NotAuthored] public List<RecentSource> recentSrcListFromNet = [];
    [NotAuthored] public bool isGettingRecentSrcsList;

    // The cloud drive: days from its grant (0 is for ever), megabytes.
    [NotAuthored] public bool isCloudServer, spaceAllocated;
    [NotAuthored] public int spaceDayCount;
    [NotAuthored] public string spaceExpDate = "";
    [NotAuthored] public int spaceSize, usedSpaceSize;
    [NotAuthored] public bool spaceExpDateValid, spaceSizeValid;

    /// <summary>Not uploaded yet.</summary>
    [NotAuthored] public List<AIRequestRecord> aiRequestRecordList = [];
    [NotAuthored] public List<UserAIVerifiedInfo> aiVerifiedInfosList = [];

    /// <summary>Whom the services work for. An answer may end when he has left.</summary>
    private (UserRequestManager Requests, string Account, string Server, string Token) charged;

    /// <summary>None for an account that belongs to no school.</summary>
    [NotAuthored] public Org? org;

    /// <summary>The list of this machine, from whoever keeps it.</summary>
    [NotAuthored] public IRecentSources? localRecentSources;

    /// <summary>How much a service of artificial intelligence may be used.</summary>
    public sealed class UserAIVerifiedInfo
    {
        public string agentId = "", model = "";
        public int aiTokenAllocatedCount, aiTokenUsedCount;
    }

    /// <param name="result">What a successful sign-in brings.</param>
    public void SetAccountInfo(Json result)
    {
        if (result.Has("userInfo")) SetUserInfo(result["userInfo"]);
        if (result["myCategories"].Count > 0 && CloudManager.Instance != null) CloudManager.Instance.Initialize(result["myCategories"]);
        else Log.Info("没有云盘记录。");
        if (result["org"].To<Org>() is { } found) org = found;
        else Log.Info("不属于任何指定组织");
    }

    private void SetUserInfo(Json user)
    {
        var role = user["role"].Text;
        (SystemSetting.userAcount, SystemSetting.userName) = (user["account"].Text, user["name"].Text);
        SystemSetting.userRole = role is "Teacher" or "teacher" ? "教师" : role is "Student" or "student" ? "学生" : "用户";
        // The editors ask for this one.
        SystemSetting.SetUserType(SystemSetting.userRole == "教师" ? UserType.Teacher : UserType.General);
        safeQuestion = user["secretQuestion"].Text;
        (number, phoneNum) = (user["number"].Text, user["phoneNum"].Text);
        if (user.Has("isCloudServer")) isCloudServer = user["isCloudServer"].Bool;
        if (user.Has("spaceAllocated")) spaceAllocated = user["spaceAllocated"].Bool;
        if (user.Has("spaceDayCount")) spaceDayCount = user["spaceDayCount"].Int;
        if (user.Has("spaceSize")) spaceSize = user["spaceSize"].Int;
        if (user.Has("usedSpaceSize")) usedSpaceSize = user["usedSpaceSize"].Int;
        UpdateSizeAndExpDate(user.Has("spaceExpDate") ? user["spaceExpDate"].Text : $"{Time.LocalNow:yyyy-MM-dd}", usedSpaceSize);
        foreach (var info in user["aiVerifiedInfos"].Items)
            if (info.To<UserAIVerifiedInfo>() is { } allowance) aiVerifiedInfosList.Add(allowance);
    }

    /// <summary>Takes the state of the cloud drive, and whether it can still be used.</summary>
    public void UpdateSizeAndExpDate(string spaceExpDate, int usedSpaceSize)
    {
        (this.spaceExpDate, this.usedSpaceSize) = (spaceExpDate, usedSpaceSize);
        spaceExpDateValid = spaceDayCount == 0 || (DateTime.TryParse(spaceExpDate, CultureInfo.InvariantCulture, out var end) && end > Time.LocalNow);
        spaceSizeValid = usedSpaceSize < spaceSize;
    }

    /// <summary>Fetches the server's list. While that runs, a second call does nothing.</summary>
    public void GetRecentSrcsList(Action? doneAction, Action<string>? failedAction)
    {
        if (isGettingRecentSrcsList) return;
        isGettingRecentSrcsList = true;
        UserRequestManager.Instance.GetRecentSrcList(reply =>
        {
            isGettingRecentSrcsList = false;
            ParseRecentSrcsList(reply);
            doneAction?.Invoke();
        }, reason =>
        {
            isGettingRecentSrcsList = false;
            failedAction?.Invoke(reason);
        });
    }

    /// <param name="reply">The whole reply.</param>
    public void ParseRecentSrcsList(Json reply)
    {
        // It lies beside the result, not in it.
        if (!reply.Has("recentSources"))
        {
            Log.Info("无recentSources记录。");
            return;
        }
        recentSrcListFromNet = [.. reply["recentSources"].Items.Take(RecentCount).Select(Read)];
    }

    /// <summary>Whether a row of the list is for whoever works now: others at this machine have left theirs, and some lead into their drives.</summary>
    public static bool IsOwn(RecentSource source)
    {
        const string server = "[VLVR]";
        var own = SignedInUser.Current.Account.Account;
        var path = source.path ?? "";
        // The mark stands for a server, whichever that is at the moment.
        var drive = path.StartsWith(server, StringComparison.Ordinal) ? Provenance.DriveOf("http://server/" + path[server.Length..]) : WebAddress.IsWeb(path) ? Provenance.DriveOf(path) : null;
        return (source.account is null || source.account == own) && (drive is null || drive.Length > 0 && drive == own);
    }

    /// <summary>Adds this machine's list to the server's, but for what only this machine has.</summary>
    public void SubmitRecentSourcesList(Action? doneAction, Action<string>? failedAction)
    {
        var local = localRecentSources;
        if (!local.IsAlive() || !local.DiffersFromServer) return;
        var account = SignedInUser.Current.Account.Account;
        var own = local.Local.Where(IsOwn).Take(RecentCount).ToLookup(source => source.path.StartsWith("[VLVR]") || (source.path.StartsWith("http") && source.path.Contains(':')));
        // The server keeps one list for an account, and another machine may have handed in its own.
        UserRequestManager.Instance.GetRecentSrcList(reply =>
        {
            if (account != SignedInUser.Current.Account.Account)
            {
                Fail("登录的账号已经更换。");
                return;
            }
            var sent = new RecentSource[RecentCount];
            var count = 0;
            foreach (var source in own[true].Concat(RecentIn(reply)).DistinctBy(source => (source.id, source.path, source.loadTime)).OrderByDescending(TimeOf).Take(RecentCount)) sent[count++] = source;
            Send(sent);
        }, Fail);

        void Send(RecentSource[] sent) => UserRequestManager.Instance.SubmitRecentSrcList(account, sent, () =>
        {
            recentSrcListFromNet = [.. sent];
            local.DiffersFromServer = false;
            if (own[false].Count() is > 0 and var left) TipsWinManager.Tell($"学习记录已同步，其中{left}条学习记录是本地资源，仅本地记录，无需提交");
            doneAction?.Invoke();
        }, Fail);

        void Fail(string reason)
        {
            Log.Warn("提交资源出错." + reason, this);
            failedAction?.Invoke("提交资源出错." + reason);
        }
    }

    /// <summary>Slots that nobody filled come back as empty records.</summary>
    private static IEnumerable<RecentSource> RecentIn(Json reply) => reply["recentSources"].Items.Select(Read).Where(static source => source.path.Length > 0);

    private static RecentSource Read(Json item) => new() { id = item["id"].Text, name = item["name"].Text, path = item["path"].Text, loadTime = item["loadTime"].Text, duration = item["duration"].Int };

    /// <summary>Machines write their times in their own way.</summary>
    private static DateTime TimeOf(RecentSource source) =>
        DateTime.TryParse(source.loadTime, CultureInfo.CurrentCulture, out var time) || DateTime.TryParse(source.loadTime, CultureInfo.InvariantCulture, out time) ? time : default;

    /// <summary>
    /// Lets the services below a host use what the account has left. Each agent and model has one number for all that
    /// goes in and comes out; the host counts only the first, so that of the resource's own model comes first.
    /// </summary>
    public void Supply(FarweaveSrc host, string? model)
    {
        charged = (UserRequestManager.Instance, SignedInUser.Current.Account.Account, WebRequestUtility.hostUrl, WebRequestUtility.token);
        var allowances = aiVerifiedInfosList.OrderBy(allowance => allowance.model != model).ToList();
        host.aiVerifiedInfos = allowances.ConvertAll(allowance => new AIVerifiedInfo
        {
            aiFunctionType = AIFunctionType.LLM,
            agentId = allowance.agentId,
            model = allowance.model,
            tokenInputAllocatedCount = allowance.aiTokenAllocatedCount,
            tokenOutputAllocatedCount = allowance.aiTokenAllocatedCount,
            tokenInputUsedCount = allowance.aiTokenUsedCount,
            tokenOutputUsedCount = allowance.aiTokenUsedCount,
        });
        host.onAIRequestFailedCallback = _ => TipsWinManager.Tell(UsedUp, TipsKind.Warning);
        host.onAIRequestRecordToSrcCallback = record =>
        {
            // The next resource is supplied with what is left then.
            if (record.AIFunctionType == AIFunctionType.LLM && allowances.Count > 0) allowances[0].aiTokenUsedCount += record.TotalTokens;
            RecordAIEquestRecord(record);
            // At once: whoever quits right after an answer has used it as well.
            UploadUserAIEquestRecordsList();
        };
    }

    public void RecordAIEquestRecord(AIRequestRecord record) => aiRequestRecordList.Add(record);

    /// <summary>Sends what was recorded, if the server knows whose use that is. It leaves the list at once: sent twice, it would charge the user twice.</summary>
    public void UploadUserAIEquestRecordsList()
    {
        if (aiRequestRecordList.Count == 0 || string.IsNullOrEmpty(charged.Token)) return;
        charged.Requests.UploadUserAIRequestRecordList(charged.Account, charged.Server, charged.Token, aiRequestRecordList, null, _ => TipsWinManager.Tell("上传用户的AI请求记录数据失败"));
        aiRequestRecordList.Clear();
    }
}
