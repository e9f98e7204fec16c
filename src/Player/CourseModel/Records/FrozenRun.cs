using System.Text.RegularExpressions;
using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>
/// A run as it was when it was first asked for, however long the learner goes on. Each data server gets copies, with the
/// steps that it wants to see.
/// </summary>
/// <param name="steps">All of them; one that was never done has no place in the run yet.</param>
/// <param name="numbered">They have numbers of their own. Otherwise the school's platform gets their places.</param>
public sealed partial class FrozenRun(SrcOpData totals, SrcOpStep[] steps, bool numbered = false)
{
    /// <summary>Whom its report names. Another server may know him by another account.</summary>
    private readonly SignedInUser.Person learner = SignedInUser.Current.Shown;

    /// <summary>What stands for a step in the record, done or not.</summary>
    public static SrcOpStep Step(SrcOpStep done, string name, int expectTime, float fullScore)
    {
        var record = done.Copy();
        if (record.seq >= 0) return record;
        record.title = name;
        record.expectTime = Math.Max(0, expectTime);
        (record.maxScore, record.OriMaxScore) = ((int)fullScore, fullScore);
        record.evaluation = "【该步骤未执行】";
        return record;
    }

    /// <summary>The record for the server that is chosen now.</summary>
    /// <param name="ai">How the run has used artificial intelligence so far; only one platform wants to know.</param>
    public SrcOpData ForChosenServer(Func<ILabAIData> ai)
    {
        var server = Installation.Current.Receiver.Server;
        var record = totals.CopyTo(server is ExtServer.ilabx or ExtServer.ilabxtest ? new SrcOpDataILabG1 { ai_data = ai() } : new SrcOpData());
        (record.username, record.report) = (SystemSetting.userAcount, Renamed(record.report, learner, SignedInUser.Current.Shown));
        record.steps = server switch
        {
            ExtServer.smartedu => OneAfterTheOther(Done()),
            ExtServer.ilabx or ExtServer.ilabxtest => [.. Done()],
            _ => [.. steps.Select((step, place) => { var copy = step.Copy(); if (!numbered) copy.seq = place; return copy; })],
        };
        return record;
    }

    /// <summary>A report with the learner's account and name at another server.</summary>
    internal static string Renamed(string report, SignedInUser.Person from, SignedInUser.Person to) =>
        report.Replace($@"账号：{from.Account}\n姓名：{from.Name}\n", $@"账号：{to.Account}\n姓名：{to.Name}\n");

    /// <summary>A report with the account and name that another one has.</summary>
    internal static string NamedAs(string report, string other) => Named().Match(other) is { Success: true } name ? Named().Replace(report, _ => name.Value, 1) : report;

    [GeneratedRegex(@"账号：.*?\\n姓名：.*?\\n")]
    private static partial Regex Named();

    /// <summary>Whole seconds; none when the clock was set back meanwhile.</summary>
    internal static int Seconds(long from, long to) => (int)Math.Max(0, (to - from) / 1000);

    private IEnumerable<SrcOpStep> Done() => steps.Where(step => step.seq >= 0).Select(step => step.Copy());

    /// <summary>In the order of their ends, without gaps.</summary>
    private static SrcOpStep[] OneAfterTheOther(IEnumerable<SrcOpStep> done)
    {
        var steps = done.OrderBy(step => step.endTime).ToArray();
        for (var i = 1; i < steps.Length; i++)
        {
            steps[i].startTime = steps[i - 1].endTime;
            steps[i].timeUsed = Seconds(steps[i].startTime, steps[i].endTime);
        }
        return steps;
    }
}
