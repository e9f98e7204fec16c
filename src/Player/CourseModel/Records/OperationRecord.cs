namespace Player.CourseModel.Records;

/// <summary>A step as the smart-education platform reads it. Its fields are the keys of the JSON, in this order.</summary>
public sealed class OperationRecord
{
    public long operationTime;
    public int stepOrder;
    public string stepName = "";
    public int position;
    public string stepDescription = "";
    public double maxScore;
    public int isStart, isEnd, duration;
    public double stepScore, totalScore;
    public string describe = "", evaluation = "";
    public double percentage;
    public string startTime = "", endTime = "";
}
