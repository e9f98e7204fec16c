using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Hub;

// What leaves the run in front: its record for a data server, its report for the learner. Every call ends in one of its two
// actions, since the windows that call hide their buttons meanwhile.
public sealed partial class ActiveSrcListManager : IReport
{
    private const string NoData = "本资源不存在操作数据容器，无数据可以提交";

    public bool HaveSubmitDataToVLVRServer() => curActiveSrcCell is not { haveSubmitOpDataToVLVRServer: false };

    public bool HaveSubmitDataToExtServer(string serverId) =>
        curActiveSrcCell is not { } front || front.haveSubmitOpDataToExtServerNames.Contains(serverId.ToLowerInvariant());

    /// <summary>Hands the record in at the server that is chosen now.</summary>
    public void SubmitSrcOpData(ScrollView? scrollView, Action? done, Action<string>? error)
    {
        Log.Info("Start Submit SrcOpData ……");
        var manager = GeneralSrcOpDataManager.Instance;
        if (curActiveSrcCell is not { } front) error?.Invoke("");
        else if (!ClosingQuestion.IsScored(front)) Refuse("本资源当前未标记为计分资源", error);
        else if (manager == null) Refuse("没有可以提交数据的服务器", error);
        else if (manager.IsSubmittingSrcOpData) Refuse("正在提交，请稍候", error);
        else if (ClosingQuestion.IsHandedIn(front))
        {
            TipsWinManager.Tell("资源已经分数已经提交过，不重复提交。");
            done?.Invoke();
        }
        else if (ContainerOf(front)?.GetSrcOpData() is not { } record) Refuse(NoData, error);
        else Submit(manager, front, record, done, error);
    }

    /// <summary>Saves the report in a folder that the learner chooses.</summary>
    public void DownloadSrcReport(ScrollView? scrollView, Action? done, Action<string>? failed)
    {
        if (curActiveSrcCell is not { MyMainBody: var body } front || body == null) Refuse("没有找到下载入口，不允许下载。", failed);
        else if (ContainerOf(front) is not { } container || container.GetSrcOpData() is not { } record) Refuse(NoData, failed);
        else
        {
            // Kept in one line for JSON; people read it line by line.
            var report = container.GetReportText().Replace(@"\n", "\n");
            FileDialog.Ask(new(FileChoice.Folder, "保存报告", "保存") { StartFolder = Folders.Desktop }, folder =>
            {
                if (folder is null) failed?.Invoke("");
                else Save(report, $"{folder}/{FileNameOf(record.title)}.txt", done, failed);
            });
        }
    }

    public void SubmitPdfReportBytesToServer(ScrollView? scrollView, Action? done, Action<string>? error) =>
        Refuse("此客户端不支持动态生成PDF格式实验报告进行提交", error);

    public void UploadReportFile() => Refuse("该数据服务器暂时不支持外部指定报告进行上传", null);

    private void Submit(GeneralSrcOpDataManager manager, QVSrcCell entry, SrcOpData record, Action? done, Action<string>? error)
    {
        // The learner may leave, and come back for another run, before the server answers.
        var visit = entry.Visit;
        manager.FillSystemInfoToSrcOpData(record, entry.ID, entry.OriUrl ?? "");
        manager.SubmitSrcOpData(record, () =>
        {
            visit.HandedIn = true;
            TipsWinManager.Tell("已提交，服务器正在登记，请稍后在课程班查看", TipsKind.Success);
            done?.Invoke();
        }, error);
    }

    private static SrcOpDataContainer? ContainerOf(QVSrcCell entry) => entry.MyMainBody is var body && body != null ? body.GetBelow<SrcOpDataContainer>(inactiveToo: true) : null;

    private static string FileNameOf(string title) => $"{string.Concat(title.Select(letter => "<>:\"/\\|?*".Contains(letter) || letter < ' ' ? '_' : letter))}_实验报告_{Engine.Base.Time.LocalNow:yyMMddHHmmss}";

    private static void Refuse(string reason, Action<string>? error)
    {
        Log.Info(reason);
        TipsWinManager.Tell(reason);
        error?.Invoke(reason);
    }

    private static void Save(string report, string file, Action? done, Action<string>? failed)
    {
        try
        {
            // Without both, older editors and spreadsheets there show one line of odd signs.
            Disk.Write(file, OperatingSystem.IsWindows() ? "\uFEFF" + report.ReplaceLineEndings("\r\n") : report);
            TipsWinManager.Tell("报告已保存：" + Path.GetFileName(file), TipsKind.Success);
            done?.Invoke();
            Launcher.Open(Path.GetDirectoryName(file)!);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The report cannot be written to {file}", e);
            Refuse("保存失败：" + e.Message, failed);
        }
    }
}
