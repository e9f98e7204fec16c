using Engine.Base;
using Player.Core;

namespace Player.CourseModel.Records;

// What each account handed in to the platform since the program started, by the address of the resource.
public sealed partial class GeneralSrcOpDataManager
{
    private sealed class Submitted
    {
        private readonly Dictionary<string, (Dictionary<string, SrcOpData> Records, Dictionary<string, string> Reports)> byAccount = [];

        /// <summary>Of earlier sessions.</summary>
        public readonly HashSet<SrcOpData> Old = [];

        /// <summary>Somebody else at the same computer sees nothing of it.</summary>
        public (Dictionary<string, SrcOpData> Records, Dictionary<string, string> Reports) Own
        {
            get
            {
                var account = SignedInUser.Current.Account.Account;
                if (!byAccount.TryGetValue(account, out var own)) byAccount[account] = own = ([], []);
                return own;
            }
        }
    }

    public static Dictionary<string, SrcOpData> dicFromSrcPathToSrcOpData => Owners.Of<Submitted>().Own.Records;

    public static Dictionary<string, string> dicFromSrcPathToReport => Owners.Of<Submitted>().Own.Reports;

    /// <summary>What the learner has handed in at a resource since he signed in. An earlier record may not be his last one: he can have been at another machine meanwhile.</summary>
    public static SrcOpData? LastHandedIn(string srcPath) =>
        dicFromSrcPathToSrcOpData.GetValueOrDefault(srcPath) is { } record && !Owners.Of<Submitted>().Old.Contains(record) ? record : null;

    /// <summary>A session has begun.</summary>
    public static void BeginSession() => Owners.Of<Submitted>().Old.UnionWith(dicFromSrcPathToSrcOpData.Values);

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
