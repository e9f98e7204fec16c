namespace Player.CourseModel.Records;

/// <summary>
/// The record of one run of a resource: who worked, when, how well, and step by step. Its fields are sent under their
/// names and in their order. Times are milliseconds since 1970 in UTC, durations whole seconds.
/// </summary>
public class SrcOpData
{
    /// <summary>The account of who worked.</summary>
    public string username = "";

    /// <summary>What the resource or its mission is called.</summary>
    public string title = "";

    /// <summary>1 when everything was finished, else 2.</summary>
    public int status;

    /// <summary>Out of 100.</summary>
    public int score;

    public long startTime, endTime;
    public int timeUsed;

    // How the data server knows the resource and the learner's group; filled in before the record is sent.
    public string appid = "", originId = "", group_id = "", group_name = "", role_in_group = "", group_members = "";

    /// <summary>The steps that the chosen data server wants to see.</summary>
    public SrcOpStep[] steps = [];

    /// <summary>How many steps the resource has, also those that are not among <see cref="steps"/>.</summary>
    [NonSerialized]
    public int stepsCount;

    /// <summary>What the learner knows the resource as, where the title is not that: servers know quizzes by their files.</summary>
    [NonSerialized]
    public string knownAs = "";

    public string report = "";

    /// <summary>Hands the totals and the report over to another record; what belongs to one data server stays behind.</summary>
    internal SrcOpData CopyTo(SrcOpData other)
    {
        (other.title, other.knownAs, other.status, other.score, other.stepsCount, other.report) = (title, knownAs, status, score, stepsCount, report);
        (other.startTime, other.endTime, other.timeUsed) = (startTime, endTime, timeUsed);
        return other;
    }

    /// <summary>The rest but for the steps: as which learner's work on which resource one data server knows a record.</summary>
    internal void CopyIdsTo(SrcOpData other)
    {
        (other.username, other.appid, other.originId) = (username, appid, originId);
        (other.group_id, other.group_name, other.role_in_group, other.group_members) = (group_id, group_name, role_in_group, group_members);
    }
}
