using Engine.Interface;

namespace Player.Core;

/// <summary>A window that shows a report.</summary>
public interface IReportContentScrollViewer
{
    void OpenReportWindow();

    /// <summary>What shows the whole report.</summary>
    ScrollView? GetReportScrollRect();

    bool HaveExtServerLoginDone();
}
