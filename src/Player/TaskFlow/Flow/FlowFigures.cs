using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.TaskFlow;

/// <summary>The points and the time of a run. Written only when something changes.</summary>
public abstract class FlowFigures : Component
{
    [Part("Score/Value")] public Label scoreText = null!;
    [Part("Time/Value")] public Label timeText = null!;

    /// <summary>The points are shown without their fraction.</summary>
    public bool wholePoints;

    private float shownScore = -1;
    private int shownSeconds;

    /// <summary>Hours, minutes and seconds: 00:01:05.</summary>
    public static string ParseTime(float seconds)
    {
        var whole = (int)seconds;
        return $"{whole / 3600:D2}:{whole % 3600 / 60:D2}:{whole % 60:D2}";
    }

    protected void Write(Flow mission)
    {
        var score = wholePoints ? Culture.Round(mission.Score) : mission.Score;
        if (score != shownScore) scoreText.Text = Culture.Text(shownScore = score);
        // One that is opened after another shows no time of that.
        var seconds = !mission.Run.HasBegun ? 0 : (int)(mission.FinishedAll ? mission.TotalUsedTime : mission.PastTime);
        if (seconds != shownSeconds) timeText.Text = ParseTime(shownSeconds = seconds);
    }
}
