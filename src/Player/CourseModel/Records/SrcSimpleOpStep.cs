namespace Player.CourseModel.Records;

/// <summary>One thing that a learner did of his own accord, in a resource without steps. Times are local.</summary>
public sealed class SrcSimpleOpStep
{
    public int seq;
    public string title = "";
    public DateTime startTime, endTime;
    public string evaluation = "";

    /// <summary>What was done.</summary>
    public string opDesc = "";
}
