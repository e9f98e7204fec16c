namespace Player.CourseModel.Records;

/// <summary>Tells of a run: the record for a data server, and the report for people.</summary>
public interface ISrcOpData
{
    /// <summary>When the run began, in milliseconds since 1970 in UTC.</summary>
    long StartTimeStamp { get; set; }

    /// <summary>The record; none when there is nothing to tell of.</summary>
    SrcOpData? GetSrcOpData();

    string GetReportText();
}
