using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace LocalServer;

/// <summary>
/// A national education platform as the player meets it. It shares nothing with the player: it looks at what arrives, digests
/// and signatures too, by itself.
/// </summary>
public abstract class OutsidePlatform(int port) : LoopbackServer(port)
{
    private static readonly JsonSerializerOptions Json = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private readonly Lock answering = new();

    /// <summary>The people who have an account there.</summary>
    public SampleAccounts People { get; } = new SampleAccounts(_ => { }).Read();

    /// <summary>What came along with a request: its query and form, each letter as it was meant, and its file.</summary>
    protected sealed record Arrived(string Path, IReadOnlyDictionary<string, string> Query, IReadOnlyDictionary<string, string> Fields, byte[] Body, string FileName, byte[]? File)
    {
        public string this[string name] => Fields.GetValueOrDefault(name) ?? Query.GetValueOrDefault(name, "");
    }

    /// <returns>Nothing for a path that the platform does not have.</returns>
    protected abstract JsonObject? Answer(Arrived request);

    protected override async Task Answer(HttpContext context)
    {
        var arrived = await Read(context.Request);
        JsonObject? reply;
        // One at a time: what the platform keeps lies in plain lists.
        lock (answering) reply = Answer(arrived);
        if (reply is null)
        {
            context.Response.StatusCode = 404;
            return;
        }
        context.Response.ContentType = "application/json; charset=utf-8";
        await context.Response.WriteAsync(reply.ToJsonString(Json));
    }

    private static async Task<Arrived> Read(HttpRequest request)
    {
        // The server's own reader takes "+" for a blank.
        var query = (request.QueryString.Value ?? "").TrimStart('?').Split('&', StringSplitOptions.RemoveEmptyEntries).Select(pair => pair.Split('=', 2))
            .ToDictionary(pair => pair[0], pair => Uri.UnescapeDataString(pair.ElementAtOrDefault(1) ?? ""));
        if (request.HasFormContentType)
        {
            var form = await request.ReadFormAsync(new FormOptions { MultipartBodyLengthLimit = long.MaxValue, ValueLengthLimit = int.MaxValue });
            var file = form.Files.GetFile("file");
            byte[]? content = null;
            if (file is not null)
            {
                using var copy = new MemoryStream();
                await file.CopyToAsync(copy);
                content = copy.ToArray();
            }
            return new(request.Path.Value ?? "", query, form.ToDictionary(field => field.Key, field => field.Value.ToString()), [], file?.FileName ?? "", content);
        }
        using var body = new MemoryStream();
        await request.Body.CopyToAsync(body);
        return new(request.Path.Value ?? "", query, new Dictionary<string, string>(), body.ToArray(), "", null);
    }
}
