/*
 * Sets up the world in which the tests run: lessons packed on disk, loopback servers for the
 * school and two outside platforms, and a settings file that points the program at them. The
 * constructor hooks Meet into the three platforms, so a run that is handed in is first noted in
 * owed and then treated by the server's current mood. The test changes moods from its own thread
 * while requests are running, and owed also serves as the lock for unsaid. Kept reads what waits
 * on the disk and Taken what the servers have recorded. Misplaced compares both with runs, which
 * must already know the second in which each run began.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Engine.Files;
using Engine.Rendering;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Core;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

// The school and the platforms, what they have, and what waits for them on the disk.
public sealed partial class OwedRunsTests
{
    /// <summary>
    /// Takes must stay first and the count at five, because the test casts numbers to moods. At the
    /// start it uses Math.Max(0, chance.Next(8) - 3), so 0 to 3 give Takes and 4 to 7 give one of
    /// the others each.
    /// </summary>
    private enum Mood { Takes, Refuses, HangsUp, IsSilent, TakesAndHangsUp }

    private readonly SamplePlatform school = new(0, Path.Combine(AppContext.BaseDirectory, "server"));
    private readonly ExperimentPlatform experiments = new();
    private readonly SmartEducationPlatform smart = new();
    private readonly FileServer files;
    /// <summary>
    /// The order matters: HandIn picks a server by position, 0 for the school, 1 for experiments
    /// and 2 for smart, to match the button that it presses.
    /// </summary>
    private readonly Dictionary<string, Mood> moods = new() { [School] = Mood.Takes, [Experiments] = Mood.Takes, [Smart] = Mood.Takes };

    /// <summary>What has ever been there.</summary>
    private readonly HashSet<(string Server, long Begun)> arrived = [];

    /// <summary>How often a server took a run without being able to say so.</summary>
    private readonly Dictionary<(string Server, long Begun), int> unsaid = [];

    public OwedRunsTests()
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        // Twenty steps hang on three objects: 0 to 9 on First, 10 to 14 on Second, 15 to 19 on
        // Third. Work switches these on in turn, which does half of the mission and then a quarter
        // twice.
        var steps = string.Concat(Enumerable.Range(0, 20).Select(static i => $"""<Object name="S{i}"> <CommonActiveLogicStatusStep stepName="{i}" gameObjectsDrivingStep="../../{(i < 10 ? "First" : i < 15 ? "Second" : "Third")}" /> </Object>"""));
        foreach (var (name, ending) in new[] { ("one", "iani"), ("two", "iani"), ("tour", "cms") })
            Pack(name, ending, "Asset", $"""
                <Object name="{name}"> {(ending == "iani" ? "<InterAniSrcBody />" : "")} <CommonMissionSrc nameOfMission="{name}" defaultIsPracticeMode="false" defaultIsLockView="false" />
                  <Object name="First" active="false" /> <Object name="Second" active="false" /> <Object name="Third" active="false" /> <Object name="Steps"> {steps} </Object>
                </Object>
                """);
        // The panorama has no steps of its own; it refers to the "tour" mission packed just above,
        // so both must keep that name.
        Disk.Write(Path.Combine(folder, "tour.pano"), """{ "name": "tour", "commonMissionSrcUrl": "[VLVR]/tour[cms]", "panoGroups": [ { "panoNodes": [ { "id": "a", "name": "a", "url": "a.png" } ] } ] }""");
        Disk.Write(Path.Combine(folder, "tour_PanoSrc", "a.png"), new Picture(64, 32).EncodePng());
        // Full scores follow the number of steps, 10, 5 and 5 times 5, which makes 50, 25 and 25,
        // together 100. The steps share one switch, so Work can trigger whichever step is current.
        var tasks = new[] { 10, 5, 5 }.Select(static (count, task) => $"""<Object name="T{task}"> <QVTask nameOfTask="{task}" fullScoreOfTask="{count * 5}" /> {string.Concat(Enumerable.Range(0, count).Select(static i => $"""<Object name="S{i}"> <QVOperableTriggerStep stepName="{i}" myStepTrigger="/Flow/Switch" /> </Object>"""))} </Object>""");
        Pack("flow", "gtf", "Scene", $"""<Scene> <Object name="Flow"> <TaskFlowSrc nameOfMission="flow" /> <Object name="Switch"> <ClickableTrigger /> </Object> <Object name="TaskGroupContent"> <Object name="G"> <QVTaskGroup nameOfTaskGroup="G" /> {string.Concat(tasks)} </Object> </Object> </Object> </Scene>""");
        // The right answer is the first choice on each of the twenty pages, so Work answers
        // rightly with index 0 and wrongly with index 1.
        Disk.Write(Path.Combine(folder, "quiz.qzx"), $"<Quiz> {string.Concat(Enumerable.Repeat("""<Page correctAnswer="A"> <question>?</question> <select>a</select> <select>b</select> </Page>""", 20))} </Quiz>");

        // The folder name[ending] has to agree with Addresses, and the level below it with the
        // system number that the program is running under.
        void Pack(string name, string ending, string kind, string content) => QuizListTests.Write(Path.Combine(folder, $"{name}[{ending}]", $"{SystemSetting.curOSNum}", $"{name}.{ending}"), ("bundle.xml", $"<Bundle> <{kind} path=\"a.xml\" /> </Bundle>"), ("a.xml", content));
        Disk.Write(Path.Combine(folder, "SystemSetting/SystemSetting.cff"), "<Root />");
        files = new(folder);
        Disk.Write(Path.Combine(Folders.Resources, "SystemSetting/SystemSetting.cff"), "<Root />");
        // Written only now because it needs the roots of servers that already exist. The two ids
        // must equal the constants Experiments and Smart, by which the test names these servers.
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root> <ServerStaticUrlRoot>{files.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{school.Root}</ServerRequestUrlRoot> <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting>
              <ExtServerRequestUrlRoot id="ilabx">{experiments.Root}</ExtServerRequestUrlRoot> <ExtServerRequestUrlRoot id="smartedu">{smart.Root}</ExtServerRequestUrlRoot> </Root>
            """);
        school.Accounts.Add(new() { Account = "anna", Password = "sample", Name = "安娜" });
        foreach (var person in Learners)
            foreach (var platform in (OutsidePlatform[])[experiments, smart]) platform.People.Add(new() { Account = person.Outside, Password = "sample", Name = "N" + person.Outside });
        // Registers the lessons at index 1 to 3, two, flow and tour; index 0 is not added here.
        // Numbers and keys must match what InfosOf hands out, or the platforms would not know the
        // lesson.
        for (var at = 1; at < 4; at++) (experiments.Resources[$"{100400 + at}"], smart.Resources[$"XNFZ-004{2 + at}"]) = ("other", $"sample-key-4{2 + at}");
        // The lesson is read from asked at each request, so the test may change it between two
        // starts without a new hook.
        school.Between = (context, usual) => context.Request.Path.Value != "/user/getOpenSrcByID" ? Meet(School, "/user/submitSrcOpData", context, usual)
            : context.Response.WriteAsync($$"""{ "code": 1, "result": { "name": "{{asked}}", "path": "[VLVR]/{{Addresses[asked]}}", "visitorCount": 1, "extDataServerInfos": {{InfosOf(asked)}} } }""");
        experiments.Between = (context, usual) => Meet(Experiments, "/data_upload", context, usual);
        smart.Between = (context, usual) => Meet(Smart, "/result", context, usual);
    }

    public override void Dispose()
    {
        // The servers go last, so they can still answer while the base class clears up.
        base.Dispose();
        foreach (var server in (LoopbackServer[])[school, experiments, smart, files]) server.Dispose();
    }

    private static string InfosOf(string lesson)
    {
        if (lesson == "quiz") return "[]";
        // The place in Lessons gives the numbers: flow is at 2, hence appid 100402 and resource
        // code XNFZ-0044. Reordering Addresses changes them.
        var at = Array.IndexOf(Lessons, lesson);
        return $$"""[{"id":"ilabx","appid":"{{100400 + at}}","secret":"{{(at == 0 ? "kV9gy8wL7yCdK7dMt8mMfZ7zA6vUw1hGzJ0fUdJcYu0=" : "other")}}"},{"id":"smartedu","resourceCode":"XNFZ-004{{2 + at}}","accessKey":"sample-key-4{{2 + at}}","partnerId":"sample"}]""";
    }

    /// <summary>A server as it feels just now. What it is asked to take, it is owed.</summary>
    private async Task Meet(string server, string path, HttpContext context, RequestDelegate usual)
    {
        // Moods touch only the path that takes runs; signing in and everything else works even at
        // a server that refuses.
        if (context.Request.Path.Value != path)
        {
            await usual(context);
            return;
        }
        using var body = new MemoryStream();
        // The request body can be read only once, so it is copied, rewound and put back for the
        // usual handler to read from its start.
        await context.Request.Body.CopyToAsync(body);
        (body.Position, context.Request.Body) = (0, body);
        var text = System.Text.Encoding.UTF8.GetString(body.ToArray());
        // Pairs are split before the values are unescaped, so an escaped & or = inside a value
        // does no harm.
        var fields = server == Smart ? text.Split('&').Select(static pair => pair.Split('=')).ToDictionary(static pair => pair[0], static pair => Uri.UnescapeDataString(pair[1])) : [];
        var record = server == Smart ? null : JsonNode.Parse(text)!;
        // Both forms end as whole seconds, the key used in runs: a record's 1700000000123
        // milliseconds become 1700000000.
        var run = (server, record is null ? DateTimeOffset.Parse(fields["startTime"], CultureInfo.InvariantCulture).ToUnixTimeSeconds() : (long)record["startTime"]! / 1000);
        // Noted before the mood decides, so a run that is refused or cut off is still owed. If the
        // same run is sent again, its latest points replace the earlier ones.
        lock (owed) owed[run] = record is null ? int.Parse(fields["score"], CultureInfo.InvariantCulture) : (int)record["score"]!;
        while (moods[server] == Mood.IsSilent) await Task.Delay(1, context.RequestAborted);
        // The mood is read afresh after a silence, so a waiting request ends in the way of the
        // mood that broke it.
        if (moods[server] == Mood.HangsUp) context.Abort();
        else if (moods[server] == Mood.Refuses) await context.Response.WriteAsync(server == Smart ? """{"respCode":-9001}""" : """{"code":17}""");
        else if (moods[server] == Mood.Takes) await usual(context);
        else
        {
            // What it says gets lost.
            var answer = context.Response.Body;
            // The usual handler still records the run, but its answer goes into this buffer and
            // not to the sender.
            context.Response.Body = new MemoryStream();
            await usual(context);
            context.Response.Body = answer;
            context.Abort();
            // The sender may rightly send the run again, so Misplaced allows one more copy: with 1
            // here two copies pass and a third is reported.
            lock (owed) unsaid[run] = unsaid.GetValueOrDefault(run) + 1;
        }
    }

    private static string AccountAt(string server, Learner who) => server == School ? who.Account : who.Outside;

    /// <summary>
    /// A missing folder counts as empty, and files whose names begin with a dot are left out.
    /// </summary>
    private static string[] FilesIn(string place) => Directory.Exists(place) ? Array.FindAll(Directory.GetFiles(place, "*.json", SearchOption.AllDirectories), static file => !Path.GetFileName(file).StartsWith('.')) : [];

    /// <summary>What lies on the disk for a server.</summary>
    private static IEnumerable<(string Server, string Account, long Begun, int Points)> Kept()
    {
        // Read from the disk anew at each enumeration, so callers that compare before and after
        // keep a list.
        var place = Path.Combine(Folders.Persistent, "Unsent");
        foreach (var file in FilesIn(place))
        {
            JsonNode run;
            // A copy of what goes on may just be taken away.
            try { run = JsonNode.Parse(File.ReadAllText(file))!; }
            catch (IOException) { continue; }
            yield return ((string)run["receiver"]!, (string)run["account"]!, (long)run["record"]!["startTime"]! / 1000, (int)run["record"]!["score"]!);
        }
    }

    /// <summary>What the servers have, in the order in which it came.</summary>
    private IEnumerable<(string Server, string Account, long Begun, int Points, string Report)> Taken() => Learners
        .SelectMany(who => school.Accounts.Find(who.Account)!.Records.Where(static record => Lessons.Contains((string?)record["title"])).Select(record => (School, who.Account, (long)record["startTime"]! / 1000, int.Parse($"{record["score"]}", CultureInfo.InvariantCulture), (string)record["report"]!)))
        .Concat(experiments.Records.Values.Select(static record => (Experiments, (string)record["username"]!, (long)record["startTime"]! / 1000, (int)record["score"]!, (string)record["report"]!)))
        .Concat(smart.Trainings.Values.Where(static training => training.Result is not null).Select(static training =>
            (Smart, training.Account, DateTimeOffset.Parse(training.Result!["startTime"], CultureInfo.InvariantCulture).ToUnixTimeSeconds(), int.Parse(training.Result["score"], CultureInfo.InvariantCulture), "")));

    /// <summary>What counts at a server.</summary>
    private (long Begun, int Points) Last(string server, Learner who, string lesson) => Taken().Where(run => run.Server == server && runs[run.Begun] == (who, lesson)).Select(static run => (run.Begun, run.Points)).LastOrDefault();

    /// <summary>
    /// Points of the run that came last, not of the best: 75 followed by 50 gives 50. Without a run
    /// it is 0.
    /// </summary>
    private int There(string server, Learner who, string lesson) => Last(server, who, lesson).Points;

    /// <summary>Runs that are, or wait, with somebody who has not done them, or are there more often than they were handed in.</summary>
    private IEnumerable<string> Misplaced()
    {
        // One snapshot, so that the three checks judge the same state even if a server takes a run
        // meanwhile.
        var taken = Taken().ToList();
        foreach (var (server, account, begun, points) in Kept().Concat(taken.Select(static run => (run.Server, run.Account, run.Begun, run.Points))))
            if (AccountAt(server, runs[begun].Learner) != account) yield return $"{runs[begun]} {points} for {server} as {account}";
        // Runs from the smart platform carry an empty report in Taken and are passed over here.
        foreach (var (server, account, begun, points, report) in taken)
            if (report.Length > 0 && !report.Contains($"账号：{account}", StringComparison.Ordinal)) yield return $"{runs[begun]} {points} at {server} with a report of somebody else";
        foreach (var group in taken.GroupBy(static run => (run.Server, run.Begun)))
            if (group.Count() > 1 + unsaid.GetValueOrDefault(group.Key)) yield return $"{runs[group.Key.Begun]} {group.Count()} times at {group.Key.Server}";
    }
}
