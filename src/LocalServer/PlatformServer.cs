using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Net.Http.Headers;

namespace LocalServer;

/// <summary>What a client asks of the platform server: the JSON it sent, and the account that its token stands for.</summary>
public sealed record Ask(HttpContext Context, JsonNode? Body, string? Account)
{
    /// <summary>A member of the body as a text; empty if there is none.</summary>
    public string this[string member] => (Body as JsonObject)?[member]?.ToString() ?? "";
}

/// <summary>What the platform server answers; code 1 is success.</summary>
public sealed record Reply(int Code, string ErrMsg, JsonNode? Result)
{
    /// <summary>A further member that lies beside the result.</summary>
    public (string Name, JsonNode Value)? Beside { get; init; }

    public static Reply Done(JsonNode? result = null) => new(1, "", result);

    public static Reply Refuse(string errMsg, JsonNode? result = null) => new(0, errMsg, result);
}

/// <summary>
/// The platform's request server: JSON in, JSON out. Addresses are open to all or need the token of a session, which
/// comes as it is in the header "Authorization".
/// </summary>
public class PlatformServer(int port = 0) : LoopbackServer(port)
{
    // Texts stay readable for people who look at a reply.
    private static readonly JsonSerializerOptions Json = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private readonly Lock answering = new();
    private readonly ConcurrentDictionary<(string Method, string Path), (bool Open, Func<Ask, Reply> Answer)> routes = new();
    private readonly ConcurrentDictionary<string, (string Folder, Func<Ask, string, string, Reply> Answer)> receivers = new();

    /// <summary>By a mark of their token.</summary>
    private readonly ConcurrentDictionary<string, (string Account, long Heard)> sessions = new();

    /// <summary>Those of the sessions that ended because somebody signed in with the same account.</summary>
    private readonly ConcurrentDictionary<string, bool> followed = new();
    private string? sessionFile;
    private readonly ConcurrentDictionary<string, (string Type, Func<string, byte[]> Make)> files = new();

    /// <summary>Answers everybody at an address such as "/user/signIn".</summary>
    public void Open(string method, string path, Func<Ask, Reply> answer) => routes[(method, path)] = (true, answer);

    /// <summary>Answers those who are signed in; all others are refused.</summary>
    public void Protect(string method, string path, Func<Ask, Reply> answer) => routes[(method, path)] = (false, answer);

    /// <summary>Takes a file from those who are signed in. It has arrived, whole, before the answer is asked for, which may move it.</summary>
    /// <param name="folder">Where it lies until then.</param>
    /// <param name="answer">Gets the file's own name, and where it lies.</param>
    public void Receive(string path, string folder, Func<Ask, string, string, Reply> answer) => receivers[path] = (folder, answer);

    /// <summary>Hands out a picture for an address and its "account".</summary>
    public void OpenPicture(string path, Func<string, byte[]> draw) => files[path] = ("image/bmp", draw);

    /// <summary>Hands out a file to everybody who knows its address.</summary>
    public void OpenFile(string path, string type, byte[] content) => files[path] = (type, _ => content);

    public void CloseFile(string path) => files.TryRemove(path, out _);

    /// <summary>How long a session lasts from which nothing is heard.</summary>
    public TimeSpan Patience { get; set; } = TimeSpan.FromMinutes(15);

    /// <summary>
    /// Takes over who was signed in at the server before this one, such as that of another player which has closed, and
    /// keeps it for the next. Nobody can sign in with what stands in the file.
    /// </summary>
    protected void KeepSessions(string file)
    {
        sessionFile = file;
        if (!File.Exists(file)) return;
        try
        {
            foreach (var (mark, account) in JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(file)) ?? []) sessions[mark] = (account, Environment.TickCount64);
        }
        // Whoever was signed in does it once more.
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException) { }
    }

    private void WriteSessions()
    {
        if (sessionFile is null) return;
        try { KeptFile.Write(sessionFile, JsonSerializer.Serialize(sessions.ToDictionary(session => session.Key, session => session.Value.Account))); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { }
    }

    private static string MarkOf(string token) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(token)));

    /// <summary>Signs an account in, which ends its earlier session; the result is its token.</summary>
    public string OpenSession(string account)
    {
        foreach (var (mark, session) in sessions)
            if (session.Account == account) followed[mark] = true;
        CloseSessionsOf(account);
        var token = RandomNumberGenerator.GetHexString(32, lowercase: true);
        sessions[MarkOf(token)] = (account, Environment.TickCount64);
        WriteSessions();
        return token;
    }

    public void CloseSessionsOf(string account)
    {
        foreach (var (mark, session) in sessions)
            if (session.Account == account) sessions.TryRemove(mark, out _);
        WriteSessions();
    }

    /// <summary>Whose session it is, if it still holds.</summary>
    private string? AccountOf(string token)
    {
        var mark = MarkOf(token);
        if (!sessions.TryGetValue(mark, out var session)) return null;
        if (Environment.TickCount64 - session.Heard > Patience.TotalMilliseconds)
        {
            sessions.TryRemove(mark, out _);
            return null;
        }
        // One that has just been closed must not come to life again.
        return sessions.TryUpdate(mark, session with { Heard = Environment.TickCount64 }, session) || sessions.ContainsKey(mark) ? session.Account : null;
    }

    protected override async Task Answer(HttpContext context)
    {
        var request = context.Request;
        if (request.Method == "GET" && files.TryGetValue(request.Path.Value ?? "", out var file))
        {
            context.Response.ContentType = file.Type;
            await context.Response.Body.WriteAsync(file.Make(request.Query["account"].ToString()));
            return;
        }
        if (request.Method == "POST" && receivers.TryGetValue(request.Path.Value ?? "", out var receiver))
        {
            var sender = AccountOf(request.Headers.Authorization.ToString());
            await Write(context, sender is null ? Strange(request) : await Receive(context, sender, receiver.Folder, receiver.Answer));
            return;
        }
        if (!routes.TryGetValue((request.Method, request.Path.Value ?? ""), out var route))
        {
            context.Response.StatusCode = 404;
            return;
        }
        var account = AccountOf(request.Headers.Authorization.ToString());
        await Write(context, account is null && !route.Open ? Strange(request) : await Ask(context, account, route.Answer));
    }

    /// <summary>Whoever is thrown out of his work wants to know why.</summary>
    private Reply Strange(HttpRequest request) => Reply.Refuse(followed.ContainsKey(MarkOf(request.Headers.Authorization.ToString())) ? "该账号已在别处登录" : "请先登录");

    private static async Task Write(HttpContext context, Reply reply)
    {
        var json = new JsonObject { ["code"] = reply.Code, ["errMsg"] = reply.ErrMsg, ["result"] = reply.Result?.DeepClone() };
        if (reply.Beside is var (name, value)) json[name] = value.DeepClone();
        context.Response.ContentType = "application/json; charset=utf-8";
        await context.Response.WriteAsync(json.ToJsonString(Json));
    }

    private async Task<Reply> Ask(HttpContext context, string? account, Func<Ask, Reply> answer)
    {
        JsonNode? body = null;
        if (context.Request.HasJsonContentType() && context.Request.ContentLength != 0)
        {
            try { body = await JsonNode.ParseAsync(context.Request.Body); }
            catch (JsonException) { return Reply.Refuse("请求格式不正确"); }
        }
        // One at a time: what the answers change is kept in plain objects.
        lock (answering) return answer(new(context, body, account));
    }

    /// <summary>Uploads may take long and be large: they are read beside the others, and into a file.</summary>
    private async Task<Reply> Receive(HttpContext context, string account, string folder, Func<Ask, string, string, Reply> answer)
    {
        var boundary = MediaTypeHeaderValue.TryParse(context.Request.ContentType, out var type) ? HeaderUtilities.RemoveQuotes(type.Boundary).Value : null;
        if (string.IsNullOrEmpty(boundary)) return Reply.Refuse("请求格式不正确");
        Directory.CreateDirectory(folder);
        var file = Path.Combine(folder, Guid.NewGuid().ToString("N"));
        try
        {
            var section = await new MultipartReader(boundary, context.Request.Body).ReadNextSectionAsync();
            var name = section?.AsFileSection()?.FileName;
            if (string.IsNullOrEmpty(name)) return Reply.Refuse("请求中没有文件");
            await using (var target = File.Create(file)) await section!.Body.CopyToAsync(target);
            lock (answering) return answer(new(context, null, account), name, file);
        }
        catch (InvalidDataException) { return Reply.Refuse("请求格式不正确"); }
        finally { File.Delete(file); }
    }
}
