/*
 * Plays the platform's side of a virtual experiment in memory. A ticket or an account with
 * password is exchanged for an access token in Open, and that token then admits records, their
 * reports and the query for them. Answer picks the method by path; refusals come back as a number
 * in "code", with 0 for success. A report needs a record taken before it, since both are tied
 * together by "originId".
 */
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>The national platform for virtual experiments: access by ticket or account, records with their attachments.</summary>
public sealed class ExperimentPlatform(int port = 0) : OutsidePlatform(port)
{
    private sealed record Access(SampleAccount Person, string AppId)
    {
        /// <summary>
        /// Counts accepted records only; a refused one uses nothing up. The count belongs to the
        /// token, so a new access starts again at 0.
        /// </summary>
        public int Records;
    }

    /// <summary>Lets the sample learner in as often as somebody wants to try it.</summary>
    private const string SampleTicket = "sample";

    private const int MostUses = 10, FewestSteps = 10, MostSteps = 200, LargestReport = 5 << 20;

    private readonly Dictionary<string, string> tickets = [];
    private readonly Dictionary<string, Access> accesses = [];

    /// <summary>The secrets of the resources that the platform knows, by their ids there.</summary>
    public Dictionary<string, string> Resources { get; } = new() { ["100400"] = "kV3bq0mT8cYwZ1rLx7uDfN5hJ2gPs9aEoR6iWyCtXk4=" };

    /// <summary>What was taken, by its "originId". Always a new table, since others read it while the server answers.</summary>
    public IReadOnlyDictionary<string, JsonObject> Records { get; private set; } = new Dictionary<string, JsonObject>();

    public IReadOnlyDictionary<string, (string Title, string FileName, byte[] Content)> Reports { get; private set; } = new Dictionary<string, (string, string, byte[])>();

    /// <summary>Sends somebody to a resource: the ticket stands in the address that opens it, and lets him in once.</summary>
    public string HandOver(string account)
    {
        // The ending has signs with a meaning in addresses, so a caller has to escape and unescape
        // properly: "+/=" travels as "%2B%2F%3D". The table keeps the unescaped form, which is
        // also what the signature is made from.
        var ticket = RandomNumberGenerator.GetHexString(16) + "+/=";
        tickets[ticket] = account;
        return Uri.EscapeDataString(ticket);
    }

    /// <summary>All accesses run out.</summary>
    public void EndAccesses() => accesses.Clear();

    protected override JsonObject? Answer(Arrived request) => request.Path switch
    {
        "/token" => TakeTicket(request),
        "/user/validate" => TakeAccount(request),
        "/data_upload" => Say(TakeRecord(request)),
        "/attachment_upload" => Say(TakeReport(request)),
        "/data_get" => Find(request),
        _ => null,
    };

    private JsonObject TakeTicket(Arrived request)
    {
        var ticket = request["ticket"];
        // The signature is checked before the ticket is touched, so a wrongly signed request does
        // not use it up.
        if (!Resources.TryGetValue(request["appid"], out var secret) || request["signature"] != Md5(ticket + request["appid"] + secret)) return Say(2, "signature不匹配");
        if (ticket == SampleTicket) return Open(People.Find("student")!, request["appid"]);
        // Remove both looks up and spends the ticket, so a second try gets 3. The sample ticket
        // returns earlier and is never spent.
        return tickets.Remove(ticket, out var account) && People.Find(account) is { } person ? Open(person, request["appid"]) : Say(3, "ticket无效或已使用");
    }

    private JsonObject TakeAccount(Arrived request)
    {
        var (nonce, cnonce) = (request["nonce"], request["cnonce"]);
        if (nonce.Length != 16 || cnonce.Length != 16 || !Resources.TryGetValue(request["appid"], out var secret)
            || request["signature"] != Md5(nonce + cnonce + request["appid"] + secret)) return Say(2, "signature不匹配");
        // The password itself is not sent: its hash is hashed again between the two nonces. The
        // inner hash goes in as capital hex digits, and small ones would give another result.
        return People.Find(request["username"]) is { } person && request["password"] == Sha256(nonce + Sha256(person.Password) + cnonce)
            ? Open(person, request["appid"]) : Say(4, "用户名或密码不正确");
    }

    private JsonObject Open(SampleAccount person, string appId)
    {
        var token = RandomNumberGenerator.GetHexString(24) + "+/=";
        accesses[token] = new(person, appId);
        return new() { ["code"] = 0, ["access_token"] = token, ["un"] = person.Account, ["dis"] = person.Name };
    }

    /// <summary>
    /// Gives the number of the first rule that is broken, so the order of the checks decides what a
    /// client sees. Five steps of which one lacks "seq" give 11, not 14.
    /// </summary>
    private int TakeRecord(Arrived request)
    {
        if (request["access_token"] == "") return 1;
        if (!accesses.TryGetValue(request["access_token"], out var access)) return 5;
        // Stands before the body is parsed: after ten accepted records even an unreadable one gets
        // 18.
        if (access.Records >= MostUses) return 18;
        JsonObject record;
        try { record = JsonNode.Parse(request.Body) as JsonObject ?? throw new JsonException(); }
        catch (JsonException) { return 6; }
        if ((string?)record["appid"] != access.AppId) return 3;
        if ((string?)record["username"] != access.Person.Account) return 4;
        if ((int?)record["status"] is not (1 or 2)) return 7;
        // Equal times pass; a missing or zero start does not.
        if ((long?)record["startTime"] is not > 0 || (long)record["endTime"]! < (long)record["startTime"]!) return 8;
        if ((int?)record["score"] is not (>= 0 and <= 100)) return 9;
        if (record["steps"] is not JsonArray { Count: <= MostSteps } steps) return 10;
        if (steps.Any(step => step?["seq"] is null || step["title"] is null || step["maxScore"] is null)) return 11;
        if (steps.Count < FewestSteps) return 14;
        if (record["ai_data"] is not JsonObject) return 19;
        var originId = (string?)record["originId"] ?? "";
        // A missing id and one already taken give the same number, so sending a record twice never
        // replaces the first.
        if (originId == "" || Records.ContainsKey(originId)) return 15;
        Records = new Dictionary<string, JsonObject>(Records) { [originId] = record };
        access.Records++;
        return 0;
    }

    private int TakeReport(Arrived request)
    {
        if (request["originId"] == "" || !request["filename"].Contains('.')) return 1;
        if (!accesses.TryGetValue(request["access_token"], out var access)) return 5;
        if (access.AppId != request["appid"]) return 4;
        if (!Records.ContainsKey(request["originId"])) return 7;
        // Exactly 5 << 20 = 5242880 bytes are still taken; an empty or missing file is refused.
        if (request.File is not { Length: > 0 and <= LargestReport } content) return 8;
        if (Reports.ContainsKey(request["originId"])) return 6;
        // The table is copied and swapped, as with Records, so a reader holding the old one is not
        // disturbed. The title arrives escaped and is stored readable.
        Reports = new Dictionary<string, (string, string, byte[])>(Reports) { [request["originId"]] = (Uri.UnescapeDataString(request["title"]), request["filename"], content) };
        return 0;
    }

    private JsonObject Find(Arrived request)
    {
        if (!accesses.TryGetValue(request["access_token"], out var access)) return Say(5);
        if (access.AppId != request["appid"]) return Say(4);
        // The indexer counts on the resource still being in the table, as it was when the access
        // was opened.
        if (request["signature"] != Md5(request["access_token"] + access.AppId + Resources[access.AppId])) return Say(2);
        // Copies are needed because a JsonNode can have only one parent: putting the stored record
        // itself into the answer would make the next query throw.
        return new() { ["code"] = 0, ["data"] = new JsonArray([.. Records.Values.Where(record => (string?)record["username"] == access.Person.Account).Select(record => record.DeepClone())]) };
    }

    private static JsonObject Say(int code, string message = "") => new() { ["code"] = code, ["msg"] = message };

    /// <summary>
    /// Gives capital hex digits, and signatures are compared exactly, so the same hash in small
    /// letters is refused.
    /// </summary>
    private static string Md5(string text) => Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    private static string Sha256(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
}
