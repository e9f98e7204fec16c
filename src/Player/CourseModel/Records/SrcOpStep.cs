namespace Player.CourseModel.Records;

/// <summary>What is recorded of one step. Its fields are sent under their names and in their order.</summary>
public sealed class SrcOpStep
{
    /// <summary>The step's place in the run; below 0 as long as the step was never recorded.</summary>
    public int seq = -1;

    public string title = "";
    public long startTime, endTime;
    public int timeUsed, expectTime;

    /// <summary>Points without their fraction, for the platforms that take whole ones only.</summary>
    public int maxScore, score;

    /// <summary>How often the step was recorded.</summary>
    public int repeatCount;

    /// <summary>The verdict, in short.</summary>
    public string evaluation = "";

    /// <summary>Why points were taken off.</summary>
    public string scoringModel = "";

    /// <summary>The step's hint or description.</summary>
    public string remarks = "";

    public string ext_data = "";

    /// <summary>The exact points. They are no fields, and so are never sent as such.</summary>
    public float OriScore { get; set; }

    public float OriMaxScore { get; set; }

    /// <summary>As it is now, whatever becomes of the step.</summary>
    public SrcOpStep Copy() => (SrcOpStep)MemberwiseClone();
}
