using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

// The platforms outside: getting access as soon as that is possible, records, and reports as files.
public sealed partial class GeneralSrcOpDataManager
{
    /// <summary>Seconds without any movement after which an outside platform counts as gone.</summary>
    [NotAuthored] public float patienceForAccess = 15, patience = 60;

    /// <summary>The record that each outside platform took last. It would refuse the same once more, when only the report was lost.</summary>
    private readonly Dictionary<string, (string AppId, string OriginId, long End)> taken = [];

    /// <summary>Lets the learner sign in where his records will go, if he has to. For whoever has opened a resource.</summary>
    public static void SignInToDataServer()
    {
        if (Instance is var manager && manager != null && manager.dataServerAdapter is var adapter && adapter != null && !adapter.haveLogined) adapter.LoginExtDataServer();
    }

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
        yield return Wait.For(exchange.Run(this, adapter.AskForAccess(exchange), patienceForAccess));
        if (turn != adapter.Turn) yield break;
        if (exchange.Reply.IsObject) adapter.ParseAccessInfo(exchange);
        else adapter.Fail(adapter.NoAccess + exchange.Refusal(static _ => ""));
        if (!ReferenceEquals(adapter, dataServerAdapter)) yield break;
        SignedInUser.Current.Outside = adapter.Learner;
        if (adapter.haveLogined) StartRoutine(SendUnsent(adapter));
    }

    private IEnumerator<IWait?> SubmitOutside(OutsideAdapter adapter, SrcOpData record, Action<string?> ended)
    {
        var (server, mark) = (DataServerId!, (record.appid, record.originId, record.endTime));
        string? refusal = null;
        if (taken.GetValueOrDefault(server) != mark)
        {
            var run = new Exchange();
            yield return Wait.For(run.Run(this, adapter.SendRecord(record, run), patience));
            refusal = Judge(adapter, run, ((IDataServerSubmitOpData)adapter).GetRequestResult4SubmitOpData);
            if (adapter is SmartEduAdapter smart)
            {
                // Whatever became of the run: the steps count for themselves there.
                var steps = new Exchange();
                yield return Wait.For(steps.Run(this, smart.SendSteps(record, steps), patience));
                refusal ??= Judge(adapter, steps, smart.GetRequestResult4SubmitOpStep);
            }
            if (refusal is null) taken[server] = mark;
        }
        ended(refusal);
    }

    /// <summary>Hands in a report as a PDF. It belongs to the record that the platform took last.</summary>
    public void UploadReportBytes(byte[] content, string fileName, string title, string remarks, Action? doneAction, Action<string>? errorAction)
    {
        if (dataServerAdapter is VLVRAdapter)
        {
            doneAction?.Invoke();
            TipsWinManager.Tell("暂时不支持直接上传Bytes数据文件");
        }
        else Upload((adapter, originId, exchange) => adapter.SendReport(originId, content, fileName, exchange), doneAction, errorAction);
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
        if (dataServerAdapter is OutsideAdapter { haveLogined: true } adapter) StartRoutine(Steps());
        else Fail(ReportFailed, NoAdapter, failed);

        IEnumerator<IWait?> Steps()
        {
            var exchange = new Exchange { Moved = ProgressWin.Report };
            yield return Wait.For(exchange.Run(this, send(adapter, OriginOfReport(adapter), exchange), patience));
            var explain = ((IDataServerUploadReport)adapter).GetRequestResult4UploadReport;
            if (Judge(adapter, exchange, explain) is { } refusal) Fail(ReportFailed, refusal, failed);
            else
            {
                TipsWinManager.Tell(explain(0), TipsKind.Success);
                done?.Invoke();
            }
        }
    }

    private string OriginOfReport(OutsideAdapter adapter)
    {
        var (appId, originId) = adapter.Identify(new() { username = SystemSetting.userAcount }, "", "");
        return taken.TryGetValue(DataServerId!, out var last) && last.AppId == appId ? last.OriginId : originId;
    }

    private static string? Judge(OutsideAdapter adapter, Exchange exchange, Func<int, string> explain)
    {
        if (adapter.EndsAccess(exchange.Code)) adapter.ForgetAccess();
        return exchange.Refusal(explain);
    }
}
