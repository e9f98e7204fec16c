/*
 * Answers GET and HEAD from disk and refuses other methods with 405. Answer tries its sources in
 * turn: a film to be streamed through LiveStream, the drives folder if a space was given, and
 * otherwise the main folder. A path that leads to no file ends as 404.
 */
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.StaticFiles;
using Microsoft.Extensions.FileProviders;

namespace LocalServer;

/// <summary>Serves the files of one folder, whole or in pieces, and the films of "courses/live" as live streams: "live/sports".</summary>
/// <param name="space">Where the cloud drives lie, which stand below "VLSpace".</param>
public sealed class FileServer(string folder, int port = 0, string? space = null) : LoopbackServer(port)
{
    private static readonly FileExtensionContentTypeProvider Types = new();

    // Keeps requests inside the folder.
    private readonly PhysicalFileProvider files = new(Path.GetFullPath(folder));
    /// <summary>
    /// The folder is created first, because the provider throws on a root that does not exist.
    /// </summary>
    private readonly PhysicalFileProvider? drives = space is null ? null : new(Directory.CreateDirectory(Path.Combine(Path.GetFullPath(space), SampleDrive.Place)).FullName);

    protected override Task Answer(HttpContext context)
    {
        if (!HttpMethods.IsGet(context.Request.Method) && !HttpMethods.IsHead(context.Request.Method))
        {
            context.Response.StatusCode = 405;
            return Task.CompletedTask;
        }
        // For "/live/sports" film is "/sports", which gives "courses/live/sports.mp4". Without
        // such a film the request goes on as one for an ordinary file.
        if (context.Request.Path.StartsWithSegments("/live", out var film) && files.GetFileInfo($"courses/live{film}.mp4") is { Exists: true, PhysicalPath: { } camera }) return LiveStream.Send(camera, context);
        var file = drives is not null && context.Request.Path.StartsWithSegments("/" + SampleDrive.Place, out var own) ? drives.GetFileInfo(own.Value ?? "") : files.GetFileInfo(context.Request.Path.Value ?? "");
        if (!file.Exists || file.PhysicalPath is null)
        {
            context.Response.StatusCode = 404;
            return Task.CompletedTask;
        }
        var type = Types.TryGetContentType(file.Name, out var known) ? known : "application/octet-stream";
        // Ranges let a player jump within a film without loading what lies before.
        return TypedResults.PhysicalFile(file.PhysicalPath, type, lastModified: file.LastModified, enableRangeProcessing: true).ExecuteAsync(context);
    }
}
