using Player.CourseModel;

namespace Player.Hub;

/// <summary>The window in which learners talk to the assistant that belongs to what they have opened.</summary>
public interface IAIAgentWindow
{
    bool IsOpen { get; }

    /// <returns>Whether the assistant was set up.</returns>
    bool InitializeAIAgent(QVSrcCell entry);

    /// <param name="configuration">A JSON object with "url", "apiKey" and "model".</param>
    bool InitializeAIAgent(string sourceId, string configuration);

    void InitializeViewer();
    void OpenWindow();
    void CloseWindow();
}
