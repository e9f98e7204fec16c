using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

/// <summary>What a client asks of the platform server: the JSON it sent, and the account that its token stands for.</summary>
public sealed record Ask(HttpContext Context, JsonNode? Body, string? Account);

/// <summary>What the platform server answers; code 1 is success.</summary>
public sealed record Reply(int Code, string ErrMsg, JsonNode? Result)
{
    public static Reply Done(JsonNode? result = null) => new(1, "", result);

    public static Reply Refuse(string errMsg, JsonNode? result = null) => new(0, errMsg, result);
}

/// <summary>
/// The platform's request server: JSON in, JSON out. Addresses are open to all or need the token of a session, which
/// comes as it is in the header "Authorization".
/// </summary>
public sealed class PlatformServer(int port = 0) : LoopbackServer(port)
{
    // Texts stay readable for people who look at a reply.
    private static readonly JsonSerializerOptions Json = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private readonly ConcurrentDictionary<(string Method, string Path), (bool Open, Func<Ask, Reply> Answer)> routes = new();
    private readonly ConcurrentDictionary<string, string> sessions = new();

    /// <summary>Answers everybody at an address such as "/user/signIn".</summary>
    public void Open(string method, string path, Func<Ask, Reply> answer) => routes[(method, path)] = (true, answer);

    /// <summary>Answers those who are signed in; all others are refused.</summary>
    public void Protect(string method, string path, Func<Ask, Reply> answer) => routes[(method, path)] = (false, answer);

    /// <summary>Signs an account in; the result is its token.</summary>
    public string OpenSession(string account)
    {
        var token = RandomNumberGenerator.GetHexString(32, lowercase: true);
        sessions[token] = account;
        return token;
    }

    public void CloseSession(string token) => sessions.TryRemove(token, out _);

    protected override async Task Answer(HttpContext context)
    {
        var request = context.Request;
        if (!routes.TryGetValue((request.Method, request.Path.Value ?? ""), out var route))
        {
            context.Response.StatusCode = 404;
            return;
        }
        var account = sessions.GetValueOrDefault(request.Headers.Authorization.ToString());
        var reply = account is null && !route.Open ? Reply.Refuse("请先登录") : await Ask(context, account, route.Answer);
        var json = new JsonObject { ["code"] = reply.Code, ["errMsg"] = reply.ErrMsg, ["result"] = reply.Result?.DeepClone() };
        context.Response.ContentType = "application/json; charset=utf-8";
        await context.Response.WriteAsync(json.ToJsonString(Json));
    }

    private static async Task<Reply> Ask(HttpContext context, string? account, Func<Ask, Reply> answer)
    {
        JsonNode? body = null;
        if (context.Request.HasJsonContentType() && context.Request.ContentLength != 0)
        {
            try { body = await JsonNode.ParseAsync(context.Request.Body); }
            catch (JsonException) { return Reply.Refuse("请求格式不正确"); }
        }
        return answer(new(context, body, account));
    }
}
