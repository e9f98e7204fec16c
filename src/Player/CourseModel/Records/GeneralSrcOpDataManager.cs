using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>
/// Sends records of operations and reports to the data server that is chosen. Each submission ends in one call: done only
/// when the server has accepted it, else an error with what it answered.
/// </summary>
[OneInProgram]
public sealed partial class GeneralSrcOpDataManager : Component
{
    private const string RecordFailed = "数据提交失败。", ReportFailed = "实验报告附件提交失败。", NoAdapter = "所选平台暂时不能接收数据。";

    /// <summary>What the learner is told of a run that no server has taken.</summary>
    public const string KeptHere = "成绩已保存在这台电脑上，请在这里重新登录提交。";

    /// <summary>The same where the disk does not take it.</summary>
    public const string NotKept = "成绩在这台电脑上也保存不了。请检查磁盘空间，不要关闭程序，然后再次提交。";

    /// <summary>What he is told of it when he leaves.</summary>
    public const string AskedAgain = "成绩已保存在这台电脑上：选“不提交”的话，下次在这里登录时会再问。";

    /// <summary>The same where he has chosen a national platform in the report: the school's sign-in gives no access there.</summary>
    public const string KeptForPlatform = "成绩已保存在这台电脑上。以后用测试模式打开本资源，操作之前在学习报告里点该平台登录，离开时就可以提交。";

    private const int LongestTip = 64;

    public static GeneralSrcOpDataManager? Instance => World.Latest<GeneralSrcOpDataManager>();

    /// <summary>The data server chosen last; none before the settings have told.</summary>
    public string? DataServerId { get; private set; }

    /// <summary>Speaks to the server chosen last; none if nobody can.</summary>
    public DataServerAdapterBase? dataServerAdapter { get; private set; }

    /// <summary>A record is on its way; a second one is not sent meanwhile.</summary>
    public bool IsSubmittingSrcOpData { get; private set; }

    /// <summary>The server has accepted the last record.</summary>
    public bool LastSubmitAccepted { get; private set; }

    /// <summary>How often the platform has refused something: it may have ended the session.</summary>
    public int Refusals { get; private set; }

    /// <summary>Sent by name from the settings on the same object.</summary>
    private void InitializeDataServerAdapter(string id)
    {
        Log.Info("初始化外接服务器适配器:" + id);
        DataServerId = id.ToLowerInvariant();
        dataServerAdapter = DataServerId switch
        {
            "ilabx" => Owner.GetOrAdd<IlabxAdapter>(),
            "ilabxtest" => Owner.GetOrAdd<IlabxtestAdapter>(),
            "smartedu" => Owner.GetOrAdd<SmartEduAdapter>(),
            "qvstatic" => Owner.GetOrAdd<QVStaticAdapter>(),
            _ => Owner.GetOrAdd<VLVRAdapter>(),
        };
        dataServerAdapter.InitializeDataServerInfo(null);
        SignedInUser.Current.Outside = dataServerAdapter.Learner;
    }

    /// <summary>Says of a record whose it is and which resource it belongs to, as the chosen server knows them.</summary>
    /// <param name="oriUrl">The address of the resource as it was first given.</param>
    public void FillSystemInfoToSrcOpData(SrcOpData opData, string id, string oriUrl)
    {
        opData.username = SystemSetting.userAcount;
        (opData.appid, opData.originId) = dataServerAdapter != null ? dataServerAdapter.Identify(opData, id, oriUrl) : (id, oriUrl);
        // It has a date in it, and may lack only its report since yesterday.
        if (dataServerAdapter is ExperimentAdapter outside && taken.TryGetValue(outside.ServerId, out var last) && (last.AppId, last.End) == (opData.appid, opData.endTime)) opData.originId = last.OriginId;
        (opData.group_id, opData.group_name, opData.role_in_group, opData.group_members) = ("1", "小组", "学生", "自己");
    }

    /// <summary>Hands a record in. While another one is on its way, nothing happens: that one's caller hears of the end.</summary>
    public void SubmitSrcOpData(SrcOpData srcOpData, Action? doneAction, Action<string>? errorAction)
    {
        if (IsSubmittingSrcOpData) return;
        LastSubmitAccepted = false;
        // The access may still be that of the resource before, whose record this is not.
        if (dataServerAdapter == null || !dataServerAdapter.haveLogined || dataServerAdapter is OutsideAdapter { KnowsResource: false } || dataServerAdapter is not IDataServerSubmitOpData adapter)
        {
            Fail(RecordFailed, NoAdapter, errorAction);
            return;
        }
        IsSubmittingSrcOpData = true;
        var target = TargetOf(dataServerAdapter);
        var kept = Keep(srcOpData, target, UnsentRuns.Keep);
        // One that was cut short may never be taken, for having too few steps.
        if (kept is not null && srcOpData.status != UnsentRuns.Unfinished) UnsentRuns.RemoveOlder(srcOpData, target);
        if (dataServerAdapter is OutsideAdapter outside) StartRoutine(SubmitOutside(outside, srcOpData, isLate: false, Ended));
        else SubmitToPlatform(adapter, srcOpData, Ended);

        void Ended(string? refusal)
        {
            if (refusal is null) Settle(srcOpData, target, kept);
            else if (refusal == ExperimentAdapter.HasOneToday && kept is not null) UnsentRuns.Postpone(kept, srcOpData.originId);
            // Nor would it be taken later: he has to go on, unless an earlier state waits that has enough.
            else if (refusal == ExperimentAdapter.TooFewSteps && (kept is null || UnsentRuns.BetterThan(srcOpData, kept) is null))
            {
                Forget(srcOpData, target, kept);
                kept = null;
            }
            (IsSubmittingSrcOpData, LastSubmitAccepted) = (false, refusal is null);
            if (refusal is null) doneAction?.Invoke();
            else Fail(RecordFailed, refusal, errorAction, kept is null ? UnsentRuns.IsHeld(srcOpData, target) ? NotKept : "" : target.Receiver == UnsentRuns.OwnPlatform || Launch.Current.AskedResource.Length > 0 ? KeptHere : KeptForPlatform);
        }
    }

    /// <summary>Sends a record to the school's own platform, whose class page knows it as soon as it is accepted.</summary>
    private void SubmitToPlatform(IDataServerSubmitOpData adapter, SrcOpData record, Action<string?> ended)
    {
        var own = Owners.Of<Submitted>().Own;
        record.report = NormalizeReportText(record.report);
        Post(adapter.GetRequestUrl4SubmitOpData(""), SrcOpDataTransferForVLVR.TransformOpDataToJsonForVLVR(record), adapter.GetRequestResult4SubmitOpData, _ =>
        {
            // Somebody else may have signed in meanwhile.
            if (own == Owners.Of<Submitted>().Own) RememberSubmittedSrcOpData(record);
            ended(null);
        }, ended);
    }

    /// <summary>Hands in the text of a report.</summary>
    public void UploadReportJson(string reportStr, string srcPath, Action? doneAction, Action<string>? failedAction)
    {
        // Platforms outside take files only.
        if (dataServerAdapter is not VLVRAdapter adapter)
        {
            Fail(ReportFailed, NoAdapter, failedAction);
            return;
        }
        Post(adapter.GetRequestUrl4UploadReport("", "", "", ""), Json.Write(new ReportText { srcPath = srcPath, report = reportStr }), adapter.GetRequestResult4UploadReport, message =>
        {
            TipsWinManager.Tell(message, TipsKind.Success);
            doneAction?.Invoke();
        }, reason => Fail(ReportFailed, reason, failedAction));
    }

    /// <summary>Sends to the platform, which alone may see the token of the session.</summary>
    /// <param name="explain">What a code of the reply means.</param>
    /// <param name="done">Gets what the code means.</param>
    private void Post(string address, string body, Func<int, string> explain, Action<string> done, Action<string> failed) =>
        StartRoutine(HTTPUtility.RequestPost(address, body, text =>
        {
            var reply = Json.TryParse((string)text, out var parsed) && parsed.IsObject ? parsed : default;
            var code = reply["code"].Int;
            if (code == 1)
            {
                done(explain(code));
                return;
            }
            Refusals++;
            failed(reply["errMsg"].Text is { Length: > 0 } message ? message : explain(code));
        }, HTTPUtility.HandleType.kHttpTEXT, WebRequestUtility.token, failed));

    /// <param name="more">What the learner can do about it.</param>
    private static void Fail(string what, string reason, Action<string>? errorAction, string more = "")
    {
        var tip = what + reason + (more.Length > 0 && !reason.EndsWith('。') ? "。" : "") + more;
        // With its end cut off it would say nothing of where the run is.
        if (tip.Length > LongestTip) TipsWinManager.TellWhole(tip);
        else TipsWinManager.Tell(tip, TipsKind.Error);
        errorAction?.Invoke(reason);
    }
}
