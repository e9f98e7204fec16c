namespace Player.CourseModel.Records;

/// <summary>A report as it is sent on its own, with the path of the resource that it tells of.</summary>
public sealed class ReportText
{
    public string srcPath = "", report = "";
}
