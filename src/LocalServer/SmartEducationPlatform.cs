using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>The national smart-education platform: each start of a resource is a training, which takes a result, steps and a report.</summary>
public sealed class SmartEducationPlatform(int port = 0) : OutsidePlatform(port)
{
    /// <summary>What was handed in of one start.</summary>
    public sealed class Training
    {
        public string Account = "", ResourceCode = "", Token = "";
        public IReadOnlyDictionary<string, string>? Result;
        public JsonArray? Steps;
        public (string FileName, byte[] Content)? Report;
    }

    private readonly Dictionary<string, string> handedOver = [];
    private readonly HashSet<string> nonces = [];

    /// <summary>The keys of the resources that the platform knows, by their codes there.</summary>
    public Dictionary<string, string> Resources { get; } = new() { ["XNFZ-0042"] = "sample-key-42", ["XNFZ-0043"] = "sample-key-43" };

    /// <summary>Always a new table, since others read it while the server answers.</summary>
    public IReadOnlyDictionary<long, Training> Trainings { get; private set; } = new Dictionary<long, Training>();

    /// <summary>Sends somebody to a resource, whose author has told the platform a public key.</summary>
    /// <returns>The "sign" that stands in the address that opens it.</returns>
    public string HandOver(string account, RSA key)
    {
        var text = new JsonObject { ["userName"] = account, ["requestId"] = "1", ["token"] = handedOver[account] = RandomNumberGenerator.GetHexString(32) }.ToJsonString();
        var blocks = Encoding.UTF8.GetBytes(text).Chunk(key.KeySize / 8 - 11).SelectMany(block => key.Encrypt(block, RSAEncryptionPadding.Pkcs1));
        return Uri.EscapeDataString(Convert.ToBase64String([.. blocks]));
    }

    protected override JsonObject? Answer(Arrived request) => request.Path switch
    {
        "/start" => Start(request),
        "/result" => Say(TakeResult(request)),
        "/process" => Say(TakeSteps(request)),
        "/reports" => new() { ["code"] = TakeReport(request) },
        _ => null,
    };

    private JsonObject Start(Arrived request)
    {
        if (!Resources.TryGetValue(request["resourceCode"], out var key)) return Say(-3001);
        var signed = string.Join('&', request.Fields.Where(field => field.Key != "sign").OrderBy(field => field.Key, StringComparer.Ordinal).Select(field => $"{field.Key}={field.Value}"));
        var sign = HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes($"{signed}&accessKey={key}"));
        // A request that was overheard must not work a second time.
        if (request["sign"] != Convert.ToHexString(sign) || !nonces.Add(request["nonce"])) return Say(-2002);
        var person = People.Find(request["userName"]);
        var known = request.Fields.ContainsKey("userPw") ? person is not null && request["userPw"] == Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(person.Password)))
            : handedOver.ContainsKey(request["userName"]);
        if (person is null || !known) return Say(-1002);
        var id = 70_000_000_000 + Trainings.Count;
        var training = new Training { Account = person.Account, ResourceCode = request["resourceCode"], Token = RandomNumberGenerator.GetHexString(24) + "+/&=" };
        Trainings = new Dictionary<long, Training>(Trainings) { [id] = training };
        var reply = Say(0);
        reply["data"] = new JsonObject { ["accessToken"] = training.Token, ["userId"] = person.Account, ["name"] = person.Name, ["trainingId"] = id };
        return reply;
    }

    private int TakeResult(Arrived request)
    {
        if (Find(request, out var training) is var problem and not 0) return problem;
        if (request["resourceCode"] != training.ResourceCode) return -3001;
        if (!int.TryParse(request["score"], out var score) || score is < 0 or > 100 || !DateTimeOffset.TryParse(request["endTime"], out _) || request["description"] == "") return -2001;
        training.Result = request.Fields;
        return 0;
    }

    private int TakeSteps(Arrived request)
    {
        if (Find(request, out var training) is var problem and not 0) return problem;
        try { training.Steps = JsonNode.Parse(request["operationRecords"]) as JsonArray; }
        catch (JsonException) { return -2001; }
        return training.Steps is null ? -2001 : 0;
    }

    private int TakeReport(Arrived request)
    {
        if (Find(request, out var training) is var problem and not 0) return problem;
        if (request.File is not { Length: > 0 } content || request["fileMD5"] != Convert.ToHexString(MD5.HashData(content))) return -2001;
        training.Report = (request.FileName, content);
        return 0;
    }

    private int Find(Arrived request, out Training training)
    {
        training = long.TryParse(request["trainingId"], out var id) && Trainings.TryGetValue(id, out var found) ? found : new();
        return training.Token == "" ? -3002 : training.Token != request["accessToken"] ? -1001 : 0;
    }

    private static JsonObject Say(int code) => new() { ["respCode"] = code, ["respMsg"] = "" };
}
