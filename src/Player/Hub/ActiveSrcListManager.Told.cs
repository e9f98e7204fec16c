using Engine.Interface;
using Player.Core;
using Player.CourseModel;
using Player.Missions;

namespace Player.Hub;

// The names by which windows, scenes and scripts know what three others own: what is open, what was opened lately, and
// the way of records and reports.
public sealed partial class ActiveSrcListManager : IReport, IOpenList
{
    private readonly OpenResources open = new();
    private readonly RecentList recent = new();
    private readonly HandingIn handingIn;

    public ActiveSrcListManager() => handingIn = new(open);

    /// <summary>What is open, from back to front.</summary>
    public List<QVSrcCell> activeSrcCellList => open.Entries;

    /// <summary>The resource in front.</summary>
    public QVSrcCell? curActiveSrcCell => open.Front;
    public QVSrcCell? CurActiveSrcCell => open.Front;

    /// <summary>Nothing is open but what leads him to lessons. Whoever was started for one resource alone is never without it, and can be asked before he begins.</summary>
    public bool IsAtRest => open.Entries.TrueForAll(OnlyLeadsOn) || IsForOneResource && !open.Entries.Exists(static entry => HandingIn.ContainerOf(entry) is { HasBegun: true } and not GeneralSrcOpDataContainer);

    /// <summary>A list, or a room or tour in which nothing is judged.</summary>
    private static bool OnlyLeadsOn(QVSrcCell entry) => entry is QVCourse or QVSubject or QVCourseLine or QVKnowledgeMap
        || OpenResources.RoleOf(entry) is SceneRole.Scene or SceneRole.Panorama && !entry.Loading && HandingIn.ContainerOf(entry) is null;

    public List<RecentSource> localRecentSrcsList => recent.Local;
    public event Action? RecentListWritten { add => recent.Written += value; remove => recent.Written -= value; }
    public List<QVSrcCell> waitToRecordQVSrcsList => recent.Waiting;
    public bool localListNotEqualNetList { get => recent.DiffersFromServer; set => recent.DiffersFromServer = value; }
    public void ParseLocalRecentList() => recent.Read();
    public void RecordStudyDuration(QVSrcCell entry) => recent.Note(entry);
    public void RecordLocalRecentSourcesList() => recent.Write();
    public static void SaveRecentSRCListInfo(RecentSource[] items) => RecentList.Put(items);

    public bool IsInFront(object visit) => handingIn.IsInFront(visit);
    public bool HaveSubmitDataToVLVRServer() => handingIn.HaveSubmitDataToVLVRServer();
    public bool HaveSubmitDataToExtServer(string serverId) => handingIn.HaveSubmitDataToExtServer(serverId);
    public void SubmitSrcOpData(ScrollView? scrollView, Action? done, Action<string>? error) => handingIn.SubmitSrcOpData(scrollView, done, error);
    public void DownloadSrcReport(ScrollView? scrollView, Action? done, Action<string>? failed) => handingIn.DownloadSrcReport(scrollView, done, failed);
    public void SubmitPdfReportBytesToServer(ScrollView? scrollView, Action? done, Action<string>? error) => handingIn.SubmitPdfReportBytesToServer(scrollView, done, error);
    public void UploadReportFile() => handingIn.UploadReportFile();
}
