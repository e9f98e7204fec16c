using Engine.Interface;

namespace Player.Core;

/// <summary>
/// Delivers the record and the report of the run in front. Report windows look for it among the objects above them. Each
/// call ends in one of its two actions.
/// </summary>
public interface IReport
{
    /// <param name="visit">The opening of the resource that a report tells of.</param>
    bool IsInFront(object visit);

    bool HaveSubmitDataToVLVRServer();
    bool HaveSubmitDataToExtServer(string serverId);

    /// <param name="scrollView">Shows the whole report; none where it cannot be saved as a picture.</param>
    void DownloadSrcReport(ScrollView? scrollView, Action? done, Action<string>? failed);

    void SubmitSrcOpData(ScrollView? scrollView, Action? done, Action<string>? error);
    void SubmitPdfReportBytesToServer(ScrollView? scrollView, Action? done, Action<string>? error);
    void UploadReportFile();
}
