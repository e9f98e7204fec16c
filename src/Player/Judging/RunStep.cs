using Player.Core;
using Player.CourseModel.Records;

namespace Player.Judging;

/// <summary>What a run knows of one step: its points, whether it is done, and its line in the record.</summary>
public sealed class RunStep
{
    public StepPoints Points { get; } = new();
    public SrcOpStep Record { get; private set; } = new();
    public bool IsFinished { get; internal set; }

    /// <summary>It was taken back, and nothing is known of it.</summary>
    internal void Forget() => Record = new();

    /// <summary>Why points are missing, for the record and for the learner.</summary>
    /// <param name="told">What he hears instead, where he must not hear all.</param>
    public void Explain(string note, string? told = null)
    {
        // Another sentence may follow.
        Record.scoringModel += note.Length > 0 && (note[^1] == ')' || char.IsLetterOrDigit(note[^1])) ? note + "；" : note;
        TipsWinManager.TellWhole(told ?? note);
    }
}
