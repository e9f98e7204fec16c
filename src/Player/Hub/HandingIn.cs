using Engine.Base;
using Engine.Interface;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;
using RARadiz;

namespace Player.Hub;

/// <summary>
/// What leaves the run in front: its record for a data server, its report for the learner. Every call ends in one of its two
/// actions, since the windows that call hide their buttons meanwhile.
/// </summary>
public sealed class HandingIn(OpenResources open) : IReport
{
    private const string NoData = "本资源不存在操作数据容器，无数据可以提交", NoPdf = "此客户端不支持动态生成PDF格式实验报告进行提交", NotShown = "请打开学习报告再试";

    public bool IsInFront(object visit) => open.Front is { } front && front.Visit == visit;

    public bool HaveSubmitDataToVLVRServer() => open.Front is not { haveSubmitOpDataToVLVRServer: false };

    public bool HaveSubmitDataToExtServer(string serverId) =>
        open.Front is not { } front || front.haveSubmitOpDataToExtServerNames.Contains(serverId.ToLowerInvariant());

    /// <summary>Hands the record in at the server that is chosen now.</summary>
    public void SubmitSrcOpData(ScrollView? scrollView, Action? done, Action<string>? error)
    {
        Log.Info("Start Submit SrcOpData ……");
        var manager = GeneralSrcOpDataManager.Instance;
        if (open.Front is not { } front)
        {
            error?.Invoke("");
            return;
        }
        Installation.Current.Receiver.Serve(front.Visit);
        var run = ContainerOf(front);
        if (!ClosingQuestion.IsScored(front)) Refuse("本资源当前未标记为计分资源", error);
        else if (manager == null) Refuse("没有可以提交数据的服务器", error);
        else if (AsksToSignIn(manager)) error?.Invoke("");
        else if (manager.IsSubmittingSrcOpData) Refuse("正在提交，请稍候", error);
        else if (ClosingQuestion.IsHandedIn(front))
        {
            TipsWinManager.Tell("资源已经分数已经提交过，不重复提交。");
            done?.Invoke();
        }
        else if (run == null || run.GetSrcOpData() is not { } record) Refuse(NoData, error);
        else if (Installation.Current.Receiver.Server.IsNational()) SubmitOutside(manager, front, run, record, scrollView, done, NotTaken);
        else Submit(manager, front, run, record, done, NotTaken);

        // The learner may go on and hand in what he has by then; unless a server has the run already, and only misses its report.
        void NotTaken(string reason)
        {
            if (run != null) run.Release();
            error?.Invoke(reason);
        }
    }

    /// <summary>Saves the report in a folder that the learner chooses.</summary>
    public void DownloadSrcReport(ScrollView? scrollView, Action? done, Action<string>? failed)
    {
        if (open.Front is not { MyMainBody: var body } front || body == null) Refuse("没有找到下载入口，不允许下载。", failed);
        else if (ContainerOf(front) is not { } container) Refuse(NoData, failed);
        else if (scrollView != null)
        {
            if (GeneralCapturer.CaptureContent(scrollView) is not { } picture) Refuse(NotShown, failed);
            else ReportFile.AskForFolder(folder => Save(picture, $"{folder}/{FileNameOf(front.Name)}.pdf", done, failed), reason =>
            {
                picture.Dispose();
                failed?.Invoke(reason);
            });
        }
        else if (TextOf(container) is not var (title, text)) Refuse(NoData, failed);
        else ReportFile.AskForFolder(folder => ReportFile.Save(text, $"{folder}/{FileNameOf(title)}.txt", done, failed), failed);
    }

    /// <summary>The report as it stands now. What is done after saving it still counts, unless the run is being handed in or is there already.</summary>
    private static (string Title, string Text)? TextOf(SrcOpDataContainer run)
    {
        var (isKept, report) = (run.opData is not null, run.GetReportToSave());
        var record = run.GetSrcOpData();
        if (!isKept) run.Release();
        // Kept in one line for JSON; people read it line by line.
        return record is null ? null : (record.title, GeneralUtility.ForEditors(report.Replace(@"\n", "\n")));
    }

    /// <summary>Hands in the report alone, at a platform that takes it as a PDF.</summary>
    public void SubmitPdfReportBytesToServer(ScrollView? scrollView, Action? done, Action<string>? error)
    {
        var manager = GeneralSrcOpDataManager.Instance;
        if (open.Front is not { } front || manager == null) error?.Invoke("");
        else if (AsksToSignIn(manager)) error?.Invoke("");
        else if (scrollView == null) Refuse(NoPdf, error);
        else if (GeneralCapturer.CaptureContent(scrollView) is not { } report) Refuse(NotShown, error);
        else SubmitReport(manager, front, report, done, error);
    }

    /// <summary>Lets the learner choose a report to hand in.</summary>
    public void UploadReportFile()
    {
        var manager = GeneralSrcOpDataManager.Instance;
        if (!Installation.Current.Receiver.Server.IsNational() || manager == null) Refuse("该数据服务器暂时不支持外部指定报告进行上传", null);
        else if (!AsksToSignIn(manager)) manager.UploadReportFile();
    }

    /// <summary>Whether the learner has to sign in first at the platform that is chosen now. He is asked to, and then tries again.</summary>
    private static bool AsksToSignIn(GeneralSrcOpDataManager manager)
    {
        if (!Installation.Current.Receiver.Server.IsNational() || manager.dataServerAdapter is var adapter && (adapter == null || adapter.haveLogined)) return false;
        Refuse("尚未登录数服务器，请先登录", null);
        adapter.LoginExtDataServer();
        return true;
    }

    /// <summary>A national platform has a run when it has both the record and the report.</summary>
    private static void SubmitOutside(GeneralSrcOpDataManager manager, QVSrcCell entry, SrcOpDataContainer run, SrcOpData record, ScrollView? scrollView, Action? done, Action<string> error)
    {
        // The page may be turned before the record has arrived.
        var report = scrollView == null ? null : GeneralCapturer.CaptureContent(scrollView);
        if (scrollView != null && report is null)
        {
            Refuse(NotShown, error);
            return;
        }
        var (visit, server) = (entry.Visit, Installation.Current.Receiver.Server.ToString());
        manager.FillSystemInfoToSrcOpData(record, entry.ID, entry.OriUrl ?? "");
        // Where none can be made, none is waited for: the learner would be asked again and again for what the platform has.
        if (report is null) manager.SubmitSrcOpData(record, () =>
        {
            Accepted();
            End("成绩已提交，没有 PDF 报告");
        }, error);
        else manager.SubmitWithReport(record, report, ReportNameOf(entry), Accepted, () => End("数据和报告均已提交"), error);

        void Accepted()
        {
            Log.Info("向扩展服务器提交报告：" + server);
            run.IsHandedIn = true;
        }

        void End(string told)
        {
            if (run != null) visit.HandedInTo.Add(server);
            TipsWinManager.Tell(told, TipsKind.Success);
            done?.Invoke();
        }
    }

    private static void SubmitReport(GeneralSrcOpDataManager manager, QVSrcCell entry, Capture report, Action? done, Action<string>? error) =>
        GeneralSrcOpDataManager.GeneralReportBytes(report, bytes => manager.UploadReportBytes(bytes, ReportNameOf(entry), "", "", done, error), error);

    private static string ReportNameOf(QVSrcCell entry) => entry.ID.Replace('-', '_').Replace(' ', '_') + "_Report.pdf";

    private static void Submit(GeneralSrcOpDataManager manager, QVSrcCell entry, SrcOpDataContainer run, SrcOpData record, Action? done, Action<string> error)
    {
        // The learner may leave, and come back for another run, before the server answers.
        var visit = entry.Visit;
        manager.FillSystemInfoToSrcOpData(record, entry.ID, entry.OriUrl ?? "");
        manager.SubmitSrcOpData(record, () =>
        {
            // Its scene may have gone, and come anew with another run.
            if (run != null) visit.HandedIn = run.IsHandedIn = true;
            TipsWinManager.Tell("已提交，服务器正在登记，请稍后在课程班查看", TipsKind.Success);
            done?.Invoke();
        }, error);
    }

    internal static SrcOpDataContainer? ContainerOf(QVSrcCell entry) => SrcOpDataContainer.Of(entry.Visit);

    private static string FileNameOf(string title) => $"{ReportFile.NameOf(title)}_实验报告_{Time.LocalNow:yyMMddHHmmss}";

    private static void Refuse(string reason, Action<string>? error)
    {
        Log.Info(reason);
        TipsWinManager.Tell(reason);
        error?.Invoke(reason);
    }

    private static void Save(Capture report, string file, Action? done, Action<string>? failed) =>
        GeneralSrcOpDataManager.GeneralPdfReportFileForPC(file, report, () => ReportFile.TellSaved(file, done), reason => ReportFile.TellFailed(reason, failed));
}
