using Engine.Base;

namespace Player.CourseModel.Records;

// What was handed in to the platform since the program started, by the address of the resource.
public sealed partial class GeneralSrcOpDataManager
{
    private sealed class Submitted
    {
        public readonly Dictionary<string, SrcOpData> Records = [];
        public readonly Dictionary<string, string> Reports = [];
    }

    public static Dictionary<string, SrcOpData> dicFromSrcPathToSrcOpData => Owners.Of<Submitted>().Records;

    public static Dictionary<string, string> dicFromSrcPathToReport => Owners.Of<Submitted>().Reports;

    /// <summary>Keeps a record under its resource's address; one with backslashes is found with slashes too.</summary>
    public void RememberSubmittedSrcOpData(SrcOpData? record)
    {
        if (record is null || string.IsNullOrEmpty(record.originId)) return;
        RememberSubmittedSrcOpData(record, record.originId);
        if (record.originId.Contains('\\')) RememberSubmittedSrcOpData(record, record.originId.Replace('\\', '/'));
    }

    public void RememberSubmittedSrcOpData(SrcOpData record, string key)
    {
        record.report = NormalizeReportText(record.report);
        (dicFromSrcPathToSrcOpData[key], dicFromSrcPathToReport[key]) = (record, record.report);
    }

    /// <summary>Makes every line break CR LF, also those that were written out as "\n".</summary>
    public static string NormalizeReportText(string? report) =>
        (report ?? "").Replace(@"\r\n", "\n").Replace(@"\n", "\n").Replace("\r\n", "\n").Replace('\r', '\n').Replace("\n", "\r\n");
}
