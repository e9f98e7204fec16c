using Engine.Scenes;

namespace Player.Core;

/// <summary>Delivers the record and the report of a run. Report windows look for it among the objects above them.</summary>
public interface IReport
{
    bool HaveSubmitDataToVLVRServer();
    bool HaveSubmitDataToExtServer(string serverId);

    /// <param name="scrollView">The object of the scroll view that shows the report.</param>
    void DownloadSrcReport(SceneObject scrollView, Action? done, Action<string>? failed);
    void SubmitSrcOpData(SceneObject scrollView, Action? done, Action<string>? error);
    void SubmitPdfReportBytesToServer(SceneObject scrollView, Action? done, Action<string>? error);
    void UploadReportFile();
}
