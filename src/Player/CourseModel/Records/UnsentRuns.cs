using System.Collections.Concurrent;
using Engine.Base;
using Engine.Files;

namespace Player.CourseModel.Records;

/// <summary>
/// Runs that were handed in and that no server has taken yet. They lie in the learner's folder, so that the end of the program
/// or a server that is gone loses none. Each keeps its receiver and its learner.
/// </summary>
internal static class UnsentRuns
{
    private const string GoneKey = "SentRuns";

    private static readonly Lock Gate = new();

    /// <summary>Those that the disk does not take, since it is full: as long as the program goes on, their learner can still hand them in. Texts by the places of their files.</summary>
    private sealed class Held
    {
        public readonly ConcurrentDictionary<string, string> Runs = new();
    }

    private static ConcurrentDictionary<string, string> Unwritten => Owners.Of<Held>().Runs;

    /// <summary>Who takes a run, and from whom.</summary>
    /// <param name="Receiver">The id of the data server.</param>
    /// <param name="Server">Its address.</param>
    /// <param name="Resource">How it knows the resource, where access is for one.</param>
    /// <param name="Account">As it knows the learner.</param>
    public sealed record Target(string Receiver, string Server, string Resource, string Account)
    {
        /// <summary>The school's own platform is the same one when it has moved to another address.</summary>
        internal bool Takes(Run run) => (run.receiver, run.account) == (Receiver, Account) && (Receiver == OwnPlatform || (run.server, run.resource) == (Server, Resource));
    }

    /// <summary>The status of a run that was cut short. Its learner may have a better result already, and should know which of them this is.</summary>
    internal const int Unfinished = 2;

    /// <summary>The id of the school's own platform.</summary>
    public const string OwnPlatform = "vlvr";

    /// <summary>As it lies on the disk. The exact points of the steps are no part of the record itself.</summary>
    public sealed class Run
    {
        /// <summary>The id of the data server, its address, and how it knows the resource where access is for one.</summary>
        public string receiver = "", server = "", resource = "";

        /// <summary>The "originId" under which that server has another run already, and takes no second one.</summary>
        public string refused = "";

        /// <summary>As that server knows the learner.</summary>
        public string account = "";

        /// <summary>What the learner knows the resource as; empty where that is the record's title, and in older files.</summary>
        public string name = "";

        public SrcOpData record = new();
        public ILabAIData? ai;
        public int stepsCount;
        public float[] points = [], fullPoints = [];

        internal string file = "";

        /// <summary>What it would replace, as far as that is known.</summary>
        internal int? scoreThere;

        internal string Name => name.Length > 0 ? name : record.title;

        /// <summary>Of two runs of one resource for one server. A national platform has other ids for each of them.</summary>
        internal bool IsOfSame(Run other) => resource.Length > 0 ? resource == other.resource : (record.appid, record.originId) == (other.record.appid, other.record.originId);

        internal bool IsFor(string address) => server.TrimEnd('/') == address.TrimEnd('/');

        /// <summary>The record as it was handed in.</summary>
        internal SrcOpData Record()
        {
            var whole = record;
            if (ai is not null)
            {
                whole = record.CopyTo(new SrcOpDataILabG1 { ai_data = ai });
                record.CopyIdsTo(whole);
                whole.steps = record.steps;
            }
            // Earlier versions kept none. Those of a damaged file may belong to other steps.
            for (var i = 0; i < whole.steps.Length && (points.Length, fullPoints.Length) == (whole.steps.Length, whole.steps.Length); i++) (whole.steps[i].OriScore, whole.steps[i].OriMaxScore) = (points[i], fullPoints[i]);
            whole.stepsCount = Math.Max(stepsCount, whole.steps.Length);
            return whole;
        }
    }

    internal static string Folder => Path.Combine(Folders.Persistent, "Unsent");

    /// <summary>Puts a record down before it goes out. Of the states of one run the best stays: a server has refused it, and a step was taken back since.</summary>
    /// <returns>What <see cref="Remove"/> wants to know; none if the end of the program would lose it, or if it belongs to nobody.</returns>
    public static string? Keep(SrcOpData record, Target target)
    {
        if (Of(record, target) is not { } run) return null;
        var place = PlaceOf(run);
        try
        {
            if (BetterThan(record, place) is { } better) run = better;
            Write(place, run);
            Unwritten.TryRemove(place, out _);
            return place;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error("The run cannot be kept until the server has it", e);
            Unwritten[place] = Json.Write(run);
            return null;
        }
    }

    /// <summary>What is kept there, if it is a better state of the run than this one.</summary>
    public static Run? BetterThan(SrcOpData record, string file)
    {
        try { return IsKept(file) && Json.Read<Run>(TextOf(file)) is { } kept && Compare(kept.record, record) > 0 ? kept : null; }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"{file} cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>The program ends, or may end next, and the learner may have made room meanwhile.</summary>
    public static void WriteHeld()
    {
        foreach (var (file, text) in Unwritten)
        {
            try
            {
                if (Json.Read<Run>(text) is { } run) Write(file, run);
                Unwritten.TryRemove(new(file, text));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Warn($"The end of the program will lose the run: {e.Message}"); }
        }
    }

    /// <summary>A record with whom it is for; none if it belongs to nobody.</summary>
    internal static Run? Of(SrcOpData record, Target target)
    {
        if (target.Account.Length == 0) return null;
        var plain = record.CopyTo(new SrcOpData());
        record.CopyIdsTo(plain);
        plain.steps = record.steps;
        return new()
        {
            receiver = target.Receiver,
            server = target.Server,
            resource = target.Resource,
            account = target.Account,
            name = record.knownAs,
            record = plain,
            ai = (record as SrcOpDataILabG1)?.ai_data,
            stepsCount = record.stepsCount,
            points = [.. record.steps.Select(step => step.OriScore)],
            fullPoints = [.. record.steps.Select(step => step.OriMaxScore)],
        };
    }

    internal static void Write(string file, Run run)
    {
        Disk.Write(file, System.Text.Encoding.UTF8.GetBytes(Json.Write(run)), ownerOnly: true);
        NoteGone(file, false);
    }

    private static string PlaceOf(Run run) => PlaceOf(run.record, new(run.receiver, run.server, run.resource, run.account));

    private static string PlaceOf(SrcOpData record, Target target) => Path.Combine(Folder, Digest.Sha256($"{target.Receiver}|{target.Server}|{target.Account}|{record.title}|{record.startTime}")[..32] + ".json");

    /// <summary>Takes over a file from elsewhere, unless a state of the same run is here that came later, or is as good: a server has refused it, and a step was taken back since.</summary>
    internal static void TakeIn(string file)
    {
        if (!IsOnDisk(file) || Json.Read<Run>(Disk.ReadText(file)) is not { } run) return;
        var place = PlaceOf(run);
        var here = IsOnDisk(place) ? Json.Read<Run>(Disk.ReadText(place)) : null;
        if (here is not null && (here.record.endTime >= run.record.endTime || Compare(here.record, run.record) >= 0)) return;
        Disk.Move(file, place);
        NoteGone(place, false);
        if (here is { refused.Length: > 0 }) Postpone(place, here.refused);
    }

    /// <summary>Which of two states of one run counts; more than 0 for the earlier one. Who has changed his mind and finished has said it.</summary>
    internal static int Compare(SrcOpData earlier, SrcOpData later) => earlier.status == Unfinished && later.status != Unfinished ? -1 : Worth(earlier).CompareTo(Worth(later));

    /// <summary>Which of two runs is the better. Who has had the rest done for him has no more points, but he has finished.</summary>
    internal static (int Score, bool IsWhole) Worth(SrcOpData record) => (record.score, record.status != Unfinished);

    /// <summary>The server takes it under another "originId" only.</summary>
    public static void Postpone(string file, string originId)
    {
        try
        {
            if (Json.Read<Run>(TextOf(file)) is not { } run) return;
            run.refused = originId;
            Write(file, run);
            Unwritten.TryRemove(file, out _);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Warn($"{file} cannot be postponed: {e.Message}"); }
    }

    /// <summary>A server has it, or its learner does not want it any more: it is never sent again, whoever holds the file.</summary>
    public static void Remove(string file)
    {
        Unwritten.TryRemove(file, out _);
        try { File.Delete(file); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Virus scanners hold fresh files for a moment. The note must be on the disk before that is over.
            NoteGone(file, true);
            Task.Run(() =>
            {
                Preferences.Save();
                Clear(file);
            });
        }
    }

    /// <summary>
    /// The learner has handed in a newer run of the same resource: an older one would only take its place. A better one may do that,
    /// if he wants it: he has perhaps tried again only because it did not arrive.
    /// </summary>
    public static void RemoveOlder(SrcOpData record, Target target)
    {
        foreach (var run in For(target))
            if (run.IsFor(target.Server) && run.record.startTime < record.startTime && run.record.score <= record.score && (target.Resource.Length > 0 || (run.record.appid, run.record.originId) == (record.appid, record.originId))) Remove(run.file);
    }

    /// <summary>What this learner still owes to a server, the oldest first.</summary>
    public static List<Run> For(Target target) => Where(target.Takes);

    internal static List<Run> Where(Predicate<Run> isWanted)
    {
        WorkingCopy.TakeInLeft();
        var runs = new List<Run>();
        foreach (var name in Disk.Names(Folder).Union(Unwritten.Keys.Select(file => Path.GetFileName(file))).Where(name => name.EndsWith(".json", StringComparison.Ordinal)))
        {
            var file = Path.Combine(Folder, name);
            if (Gone.Contains(name))
            {
                Task.Run(() => Clear(file));
                continue;
            }
            try
            {
                if (Json.Read<Run>(TextOf(file)) is not { } run || !isWanted(run)) continue;
                run.file = file;
                runs.Add(run);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error($"{file} cannot be read", e); }
        }
        return [.. runs.OrderBy(run => run.record.endTime).ThenBy(run => run.record.startTime)];
    }

    /// <summary>Nobody has taken it, and its learner has not thrown it away.</summary>
    public static bool IsKept(string file) => Unwritten.ContainsKey(file) || IsOnDisk(file);

    /// <summary>The disk has not taken it: the end of the program would lose it.</summary>
    public static bool IsHeld(SrcOpData record, Target target) => Unwritten.ContainsKey(PlaceOf(record, target));

    internal static bool IsOnDisk(string file) => File.Exists(file) && !Gone.Contains(Path.GetFileName(file));

    private static string TextOf(string file) => Unwritten.TryGetValue(file, out var text) ? text : Disk.ReadText(file);

    /// <summary>Nobody is asked about it any more, though the disk had not taken it. An earlier state of it may lie there all the same.</summary>
    public static void LetGo(SrcOpData record, Target target)
    {
        var file = PlaceOf(record, target);
        if (IsKept(file)) Remove(file);
    }

    /// <summary>The names of files that could not be deleted.</summary>
    private static string[] Gone => Preferences.GetText(GoneKey).Split('|', StringSplitOptions.RemoveEmptyEntries);

    private static void NoteGone(string file, bool isGone)
    {
        var name = Path.GetFileName(file);
        lock (Gate)
        {
            if (Gone.Contains(name) != isGone) Preferences.SetText(GoneKey, string.Join('|', isGone ? [.. Gone, name] : Gone.Where(other => other != name)));
        }
    }

    /// <summary>Waits for whoever holds the file; not for the main thread.</summary>
    private static void Clear(string file)
    {
        try
        {
            Disk.Delete(file);
            NoteGone(file, false);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Warn($"{file} was sent and cannot be removed yet: {e.Message}"); }
    }
}
