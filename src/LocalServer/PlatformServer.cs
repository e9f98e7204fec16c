using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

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
    private readonly ConcurrentDictionary<string, (string Account, long Heard)> sessions = new();
    private readonly ConcurrentDictionary<string, (string Type, Func<string, byte[]> Make)> files = new();

    /// <summary>Answers everybody at an address such as "/user/signIn".</summary>
    public void Open(string method, string path, Func<Ask, Reply> answer) => routes[(method, path)] = (true, answer);

    /// <summary>Answers those who are signed in; all others are refused.</summary>
    public void Protect(string method, string path, Func<Ask, Reply> answer) => routes[(method, path)] = (false, answer);

    /// <summary>Hands out a picture for an address and its "account".</summary>
    public void OpenPicture(string path, Func<string, byte[]> draw) => files[path] = ("image/bmp", draw);

    /// <summary>Hands out a file to everybody who knows its address.</summary>
    public void OpenFile(string path, string type, byte[] content) => files[path] = (type, _ => content);

    public void CloseFile(string path) => files.TryRemove(path, out _);

    /// <summary>How long a session lasts from which nothing is heard.</summary>
    public TimeSpan Patience { get; set; } = TimeSpan.FromMinutes(15);

    /// <summary>Signs an account in, which ends its earlier session; the result is its token.</summary>
    public string OpenSession(string account)
    {
        CloseSessionsOf(account);
        var token = RandomNumberGenerator.GetHexString(32, lowercase: true);
        sessions[token] = (account, Environment.TickCount64);
        return token;
    }

    public void CloseSessionsOf(string account)
    {
        foreach (var (token, session) in sessions)
            if (session.Account == account) sessions.TryRemove(token, out _);
    }

    /// <summary>Whose session it is, if it still holds.</summary>
    private string? AccountOf(string token)
    {
        if (!sessions.TryGetValue(token, out var session)) return null;
        if (Environment.TickCount64 - session.Heard > Patience.TotalMilliseconds)
        {
            sessions.TryRemove(token, out _);
            return null;
        }
        // One that has just been closed must not come to life again.
        return sessions.TryUpdate(token, session with { Heard = Environment.TickCount64 }, session) || sessions.ContainsKey(token) ? session.Account : null;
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
        if (!routes.TryGetValue((request.Method, request.Path.Value ?? ""), out var route))
        {
            context.Response.StatusCode = 404;
            return;
        }
        var account = AccountOf(request.Headers.Authorization.ToString());
        var reply = account is null && !route.Open ? Reply.Refuse("请先登录") : await Ask(context, account, route.Answer);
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
}
