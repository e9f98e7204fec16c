/*
 * Takes in files by a lease, an upload and a registration, which have to come in this order. Lease
 * checks the signature, notes an Upload under a new id and replies with an address and a ticket;
 * TakeFile checks what is sent there against the announced digest; AddFile then enters name and
 * digest in Files. The steps are linked only by the id in uploads, and the content itself is
 * hashed but not kept.
 */
using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

// A knowledge base takes files in three steps: it names a place for one, takes it there, and puts it into its category.
public sealed partial class ModelService
{
    /// <summary>Below it lie the workspaces.</summary>
    public const string KnowledgePath = "knowledge";

    private const string Places = "/places/", Knowledges = "/" + KnowledgePath + "/";

    private readonly ConcurrentDictionary<string, Upload> uploads = new();

    /// <summary>The files that were added, by their names, with their digests.</summary>
    public ConcurrentDictionary<string, string> Files { get; } = new();

    private sealed record Upload(string Name, string Md5, string Ticket)
    {
        /// <summary>
        /// Set only once the content matched its digest; AddFile refuses the file until then.
        /// </summary>
        public bool HasArrived { get; set; }
    }

    private async Task Lease(HttpContext context)
    {
        // Read as text and parsed only after the check, because the signature covers the body
        // exactly as it was sent.
        using var reader = new StreamReader(context.Request.Body);
        var text = await reader.ReadToEndAsync();
        if (!IsSigned(context.Request, text))
        {
            context.Response.StatusCode = 403;
            await Say(context.Response, new() { ["Success"] = false, ["Message"] = "The signature does not match" });
            return;
        }
        var (ask, id) = (JsonNode.Parse(text)!, Guid.NewGuid().ToString());
        var upload = uploads[id] = new((string)ask["FileName"]!, (string)ask["Md5"]!, Guid.NewGuid().ToString("N"));
        await Say(context.Response, new()
        {
            ["Success"] = true,
            ["Data"] = new JsonObject
            {
                ["FileUploadLeaseId"] = id,
                ["Type"] = "HTTP",
                ["Param"] = new JsonObject { ["Url"] = Root.TrimEnd('/') + Places + id, ["Method"] = "PUT", ["Headers"] = new JsonObject { ["X-Ticket"] = upload.Ticket, ["Content-Type"] = "" } },
            },
        });
    }

    private async Task TakeFile(HttpContext context, string id)
    {
        // An unknown id, another method and a wrong ticket all give 403; content that does not
        // match gives 400. The digest is compared as lowercase hex, so the lease must have
        // announced it in that form.
        if (!uploads.TryGetValue(id, out var upload) || context.Request.Method != "PUT" || context.Request.Headers["X-Ticket"] != upload.Ticket) context.Response.StatusCode = 403;
        else if (Convert.ToHexStringLower(await MD5.HashDataAsync(context.Request.Body)) != upload.Md5) context.Response.StatusCode = 400;
        else upload.HasArrived = true;
    }

    private async Task AddFile(HttpResponse response, JsonNode ask)
    {
        // An unknown lease and one whose file is still missing get the same reply. A second file
        // of the same name replaces the digest of the first.
        var isThere = uploads.TryGetValue((string)ask["LeaseId"]!, out var upload) && upload.HasArrived;
        if (isThere) Files[upload!.Name] = upload.Md5;
        await Say(response, isThere
            ? new() { ["Success"] = true, ["Data"] = new JsonObject { ["FileId"] = "file_" + upload!.Md5, ["Parser"] = (string?)ask["Parser"] } }
            : new() { ["Success"] = false, ["Message"] = "The file has not arrived" });
    }

    /// <summary>Whether the one who asks knows the secret, and what he signed is what came.</summary>
    private static bool IsSigned(HttpRequest request, string body)
    {
        var headers = request.Headers;
        // The signed text holds only this digest of the body, so the digest must be compared with
        // the body itself first.
        if (headers["Content-MD5"] != Convert.ToBase64String(MD5.HashData(Encoding.UTF8.GetBytes(body)))) return false;
        // Client and server must build this text alike to the letter. The x-acs- headers come
        // sorted, with lowercase names and a line each: "X-Acs-B: 2" and "x-acs-a: 1" become
        // "x-acs-a:1\nx-acs-b:2\n".
        var text = $"{request.Method}\n{headers.Accept}\n{headers["Content-MD5"]}\n{headers.ContentType}\n{headers["Date"]}\n"
            + string.Concat(headers.Where(header => header.Key.StartsWith("x-acs-", StringComparison.OrdinalIgnoreCase)).OrderBy(header => header.Key, StringComparer.OrdinalIgnoreCase)
                .Select(header => $"{header.Key.ToLowerInvariant()}:{header.Value}\n")) + request.Path;
        // Key serves both as the name of the caller and as the secret of the HMAC.
        return headers.Authorization == $"Bearer acs {Key}:{Convert.ToBase64String(HMACSHA1.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(text)))}";
    }
}
