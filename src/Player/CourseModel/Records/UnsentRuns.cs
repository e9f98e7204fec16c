using Engine.Base;
using Engine.Files;
using Player.Core;

namespace Player.CourseModel.Records;

/// <summary>
/// Runs that were handed in and that no server has taken yet. They lie in the learner's folder, so that the end of the program
/// or a server that is gone loses none. Each keeps its receiver and its learner.
/// </summary>
internal static class UnsentRuns
{
    /// <summary>As it lies on the disk. The exact points of the steps are no part of the record itself.</summary>
    public sealed class Run
    {
        /// <summary>The id of the data server, its address, and how it knows the resource where access is for one.</summary>
        public string receiver = "", server = "", resource = "";

        /// <summary>As that server knows the learner.</summary>
        public string account = "";

        public SrcOpData record = new();
        public ILabAIData? ai;
        public float[] points = [], fullPoints = [];

        internal string file = "";

        /// <summary>The record as it was handed in.</summary>
        internal SrcOpData Record()
        {
            var whole = record;
            if (ai is not null)
            {
                whole = record.CopyTo(new SrcOpDataILabG1 { ai_data = ai });
                (whole.username, whole.appid, whole.originId, whole.steps) = (record.username, record.appid, record.originId, record.steps);
                (whole.group_id, whole.group_name, whole.role_in_group, whole.group_members) = (record.group_id, record.group_name, record.role_in_group, record.group_members);
            }
            for (var i = 0; i < whole.steps.Length && i < points.Length; i++) (whole.steps[i].OriScore, whole.steps[i].OriMaxScore) = (points[i], fullPoints[i]);
            return whole;
        }
    }

    private static string Folder => Path.Combine(Folders.Persistent, "Unsent");

    /// <summary>Puts a record down before it goes out. A later state of the same run takes its place.</summary>
    /// <returns>What <see cref="Taken"/> wants to know.</returns>
    public static string Keep(SrcOpData record, string receiver, string server, string resource, string account)
    {
        var file = Path.Combine(Folder, Digest.Sha256($"{receiver}|{server}|{account}|{record.title}|{record.startTime}")[..32] + ".json");
        var plain = record.CopyTo(new SrcOpData());
        (plain.username, plain.appid, plain.originId, plain.steps) = (record.username, record.appid, record.originId, record.steps);
        (plain.group_id, plain.group_name, plain.role_in_group, plain.group_members) = (record.group_id, record.group_name, record.role_in_group, record.group_members);
        var run = new Run
        {
            receiver = receiver,
            server = server,
            resource = resource,
            account = account,
            record = plain,
            ai = (record as SrcOpDataILabG1)?.ai_data,
            points = [.. record.steps.Select(step => step.OriScore)],
            fullPoints = [.. record.steps.Select(step => step.OriMaxScore)],
        };
        try { Disk.Write(file, System.Text.Encoding.UTF8.GetBytes(Json.Write(run)), ownerOnly: true); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error("The run cannot be kept until the server has it", e); }
        return file;
    }

    public static void Taken(string file)
    {
        try { File.Delete(file); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error($"{file} cannot be removed; the run will be sent once more", e); }
    }

    /// <summary>What this learner still owes to a server, the oldest first.</summary>
    public static List<Run> For(string receiver, string server, string resource, string account)
    {
        var runs = new List<Run>();
        foreach (var name in Disk.Names(Folder).Where(name => name.EndsWith(".json", StringComparison.Ordinal)))
        {
            var file = Path.Combine(Folder, name);
            try
            {
                if (Json.Read<Run>(Disk.ReadText(file)) is not { } run || (run.receiver, run.server, run.resource, run.account) != (receiver, server, resource, account)) continue;
                run.file = file;
                runs.Add(run);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error($"{file} cannot be read", e); }
        }
        return [.. runs.OrderBy(run => run.record.endTime)];
    }
}
