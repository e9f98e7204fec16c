using Engine.Scenes;

namespace Player.Core;

/// <summary>A window that shows a report.</summary>
public interface IReportContentScrollViewer
{
    /// <summary>The object of the scroll view that holds the whole report.</summary>
    SceneObject? GetReportScrollRect();

    bool HaveExtServerLoginDone();
}
