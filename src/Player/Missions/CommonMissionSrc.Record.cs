namespace Player.Missions;

// What is left of a run when its resource closes.
public sealed partial class CommonMissionSrc
{
    /// <summary>The report as it was first asked for; empty before.</summary>
    public string reportContent { get; private set; } = "";

    /// <summary>How the resource used artificial intelligence.</summary>
    public CommonAIDataRecorder? aiDataRecorders { get; private set; }

    public void SetReportContent(string text) => reportContent = text;

    /// <summary>Keeps a record of this run from now on.</summary>
    public void AddSrcOpDataContainer() => Owner.GetOrAdd<CommonOpDataContainer>();
}
