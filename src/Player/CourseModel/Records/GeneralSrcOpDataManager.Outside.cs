using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

// The platforms outside: getting access as soon as that is possible, records, and reports as files.
public sealed partial class GeneralSrcOpDataManager
{
    /// <summary>Seconds without any movement after which an outside platform counts as gone.</summary>
    [NotAuthored] public float patience = 60;

    /// <summary>The record that each outside platform took last. It would refuse the same once more, when only the report was lost.</summary>
    private readonly Dictionary<string, (string AppId, string OriginId, long End)> taken = [];

    /// <summary>Lets the learner sign in where his records will go, if he has to. For whoever has opened a resource.</summary>
    public static void SignInToDataServer()
    {
        if (Instance is var manager && manager != null && manager.dataServerAdapter is var adapter && adapter != null && !adapter.haveLogined) adapter.LoginExtDataServer();
    }

    /// <summary>The outside platform that is chosen now has let the learner in.</summary>
    public static bool HasAccess => Instance is var manager && manager != null && manager.dataServerAdapter is OutsideAdapter { haveLogined: true };

    protected override void OnUpdate()
    {
        LookForUnsent();
        if (dataServerAdapter is OutsideAdapter { CanAskForAccess: true } outside) StartRoutine(GetAccessInfo(outside));
    }

    private IEnumerator<IWait?> GetAccessInfo(OutsideAdapter adapter)
    {
        adapter.BeginAccess();
        var turn = adapter.Turn;
        var exchange = new Exchange();
        yield return Wait.For(exchange.Run(this, adapter.AskForAccess(exchange), patience));
        if (turn != adapter.Turn) yield break;
        if (exchange.Reply.IsObject) adapter.ParseAccessInfo(exchange);
        else adapter.Fail(adapter.NoAccess + exchange.Refusal(static _ => ""));
        if (!ReferenceEquals(adapter, dataServerAdapter)) yield break;
        SignedInUser.Current.Outside = adapter.Learner;
        if (adapter.haveLogined) StartRoutine(SendUnsent(adapter));
    }

    /// <summary>The platform has exactly this state of the run.</summary>
    private bool IsTaken(SrcOpData record, string server) => taken.TryGetValue(server, out var last) && last == (record.appid, record.originId, record.endTime);

    /// <summary>Hands in a record and then its report, both at the platform that is chosen now and with the access that the learner has now: he may leave meanwhile, and open something else.</summary>
    /// <param name="accepted">The platform has the record, whatever becomes of the report.</param>
    public void SubmitWithReport(SrcOpData record, Capture report, string fileName, Action accepted, Action? done, Action<string>? error)
    {
        var exchange = new Exchange { Moved = ShowReportOnItsWay };
        var adapter = dataServerAdapter as OutsideAdapter;
        var send = adapter != null && adapter.haveLogined && adapter.KnowsResource ? adapter.SendReport(record.originId, fileName, exchange) : null;
        SubmitSrcOpData(record, () =>
        {
            accepted();
            // It has not ended before the report is there.
            IsSubmittingSrcOpData = true;
            GeneralReportBytes(report, bytes => StartRoutine(Upload(adapter!, send!(bytes), exchange, () => End(done), reason => End(() => error?.Invoke(reason)), isOfRecord: true)), reason => End(() => Fail(ReportFailed, reason, error)));
        }, reason =>
        {
            report.Dispose();
            error?.Invoke(reason);
        });

        void End(Action? then)
        {
            IsSubmittingSrcOpData = false;
            then?.Invoke();
        }
    }

    /// <param name="isLate">It was handed in at an earlier time: what becomes of it does not touch what the learner is doing now.</param>
    private IEnumerator<IWait?> SubmitOutside(OutsideAdapter adapter, SrcOpData record, bool isLate, Action<string?> ended)
    {
        var (server, turn) = (adapter.ServerId, adapter.Turn);
        string? refusal = null;
        if (!IsTaken(record, server))
        {
            var (run, steps) = (new Exchange(), new Exchange());
            // Both are written now: the access may be another one when the first has been answered.
            var (sending, following) = (adapter.SendRecord(record, run), adapter is SmartEduAdapter smart ? smart.SendSteps(record, steps) : null);
            yield return Wait.For(run.Run(this, sending, patience));
            refusal = Judge(run, code => adapter.Hindrance(code) ?? ((IDataServerSubmitOpData)adapter).GetRequestResult4SubmitOpData(code));
            if (following is not null)
            {
                // Whatever became of the run: the steps count for themselves there.
                yield return Wait.For(steps.Run(this, following, patience));
                refusal ??= Judge(steps, ((SmartEduAdapter)adapter).GetRequestResult4SubmitOpStep);
            }
            // A report that the learner hands in belongs to what he has done now.
            if (refusal is null && !(isLate && taken.ContainsKey(server))) taken[server] = (record.appid, record.originId, record.endTime);
        }
        ended(refusal);

        string? Judge(Exchange exchange, Func<int, string> explain) => isLate || adapter.Turn != turn ? exchange.Refusal(explain) : GeneralSrcOpDataManager.Judge(adapter, exchange, explain);
    }

    /// <summary>Hands in a report as a PDF. It belongs to the record that the platform took last.</summary>
    public void UploadReportBytes(byte[] content, string fileName, string title, string remarks, Action? doneAction, Action<string>? errorAction)
    {
        if (dataServerAdapter is VLVRAdapter)
        {
            doneAction?.Invoke();
            TipsWinManager.Tell("暂时不支持直接上传Bytes数据文件");
        }
        else Upload((adapter, originId, exchange) => adapter.SendReport(originId, fileName, exchange)(content), doneAction, errorAction);
    }

    /// <summary>Hands in a report that the learner chooses.</summary>
    public void UploadReportFile()
    {
        var question = new FileQuestion(FileChoice.Open, "选择实验报告文件", "上传报告")
        {
            StartFolder = Folders.Desktop,
            Filters = [new("PDF", ".pdf"), new("PNG", ".png"), new("TXT", ".txt")],
        };
        FileDialog.Ask(question, path =>
        {
            if (path is null) return;
            TipsWinManager.Tell("实验报告上传中。");
            Upload((adapter, originId, exchange) => adapter.SendReportFile(originId, path, exchange), null, null);
        });
    }

    /// <summary>Asks what the platform has of the learner's run, and tells it.</summary>
    public void GetSrcResult()
    {
        if (dataServerAdapter is OutsideAdapter { haveLogined: true } and IDataServerGetSrcResult asked) StartRoutine(Ask(asked));

        static IEnumerator<IWait?> Ask(IDataServerGetSrcResult server)
        {
            var address = server.GetRequestUrl4GetSrcResult();
            if (!WebAddress.IsWeb(address))
            {
                TipsWinManager.Tell(address);
                yield break;
            }
            using var request = Request.Get(address).Send();
            yield return request;
            var exchange = new Exchange();
            if (request.Succeeded) exchange.Take(request.Text);
            else exchange.Fail(request.Error);
            TipsWinManager.Tell(exchange.Refusal(server.GetRequestResult4GetSrcResult) is { } refusal ? RecordFailed + refusal : server.GetRequestResult4GetSrcResult(0));
        }
    }

    private void Upload(Func<OutsideAdapter, string, Exchange, IEnumerator<IWait?>> send, Action? done, Action<string>? failed)
    {
        var exchange = new Exchange { Moved = ShowReportOnItsWay };
        if (dataServerAdapter is OutsideAdapter { haveLogined: true } adapter) StartRoutine(Upload(adapter, send(adapter, OriginOfReport(adapter), exchange), exchange, done, failed));
        else Fail(ReportFailed, NoAdapter, failed);
    }

    /// <param name="isOfRecord">It is the one that the program makes of the record, and no other one can be there in its place.</param>
    private IEnumerator<IWait?> Upload(OutsideAdapter adapter, IEnumerator<IWait?> sending, Exchange exchange, Action? done, Action<string>? failed, bool isOfRecord = false)
    {
        var turn = adapter.Turn;
        yield return Wait.For(exchange.Run(this, sending, patience));
        if (ProgressWin.Instance is var window && window != null) window.SetTips("正在加载");
        var explain = ((IDataServerUploadReport)adapter).GetRequestResult4UploadReport;
        if ((adapter.Turn == turn ? Judge(adapter, exchange, explain) : exchange.Refusal(explain)) is { } refusal && !(isOfRecord && adapter.HasReport(exchange.Code))) Fail(ReportFailed, refusal, failed);
        else
        {
            TipsWinManager.Tell(explain(0), TipsKind.Success);
            done?.Invoke();
        }
    }

    private static void ShowReportOnItsWay(float share)
    {
        ProgressWin.Report(share);
        if (ProgressWin.Instance is var window && window != null && window.isOpen) window.SetTips("正在提交报告");
    }

    private string OriginOfReport(OutsideAdapter adapter)
    {
        var (appId, originId) = adapter.Identify(new() { username = SystemSetting.userAcount }, "", "");
        return taken.TryGetValue(adapter.ServerId, out var last) && last.AppId == appId ? last.OriginId : originId;
    }

    private static string? Judge(OutsideAdapter adapter, Exchange exchange, Func<int, string> explain)
    {
        if (adapter.EndsAccess(exchange.Code)) adapter.ForgetAccess();
        return exchange.Refusal(explain);
    }
}
