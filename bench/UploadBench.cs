/*
 * Measures the memory that three kinds of upload need for 150 MB, against a local server that
 * discards what it gets. Most runs an upload as a routine of the caller and goes through frames
 * until a callback sets ended, which all three share, so they must follow one another. It returns
 * the highest growth as a multiple of the size.
 */
using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Core;

namespace Bench;

/// <summary>A report as large as a film is handed in to an outside platform.</summary>
internal static class UploadBench
{
    private const int Size = 150 << 20;

    /// <summary>Takes whatever comes and keeps nothing, since it shares this program's memory.</summary>
    private sealed class Drain() : LoopbackServer(0)
    {
        protected override async Task Answer(HttpContext context)
        {
            // The body is read to its end in small pieces before the answer goes out, so the
            // server adds little to the measured memory.
            await context.Request.Body.CopyToAsync(Stream.Null);
            await context.Response.WriteAsync("{\"code\":0}");
        }
    }

    private sealed class Caller : Component;

    public static void Run() => Measure.InEngine(() =>
    {
        using var server = new Drain();
        var caller = new SceneObject("caller").Add<Caller>();
        var file = Path.Combine(Folders.Persistent, "report.pdf");
        Disk.Write(file, new byte[Size]);
        var ended = false;
        Measure.Report("memory to hand in a file of 150 MB, times its size", Most(() => HTTPUtility.UploadFileByFormData(server.Root + "?", file, true, null, _ => ended = true, _ => ended = true)), 2.5, "x");
        // The array is made inside the action, after the base figure is read, so it counts for 1
        // by itself.
        Measure.Report("memory to hand in a PDF of 150 MB, times its size", Most(() => HTTPUtility.UploadBytesByFormData(server.Root + "?", new byte[Size], "a.pdf", true, null, _ => ended = true, _ => ended = true)), 2.5, "x");
        // Times the size and divided by 2^20, the multiple becomes megabytes: 0.1 gives 15.
        Measure.Report("memory to put a file of 150 MB on the cloud drive", Most(() => HTTPUtility.UploadFile(server.Root, file, "", "a", "a", Size, null, _ => ended = true, _ => ended = true)) * Size / (1 << 20), 32, "MB");

        double Most(Func<IEnumerator<IWait?>> upload)
        {
            ended = false;
            var before = GC.GetTotalMemory(true);
            var most = before;
            caller.StartRoutine(upload());
            while (!ended)
            {
                Measure.Frame();
                // No collection is forced here, so garbage that still waits counts towards the
                // peak.
                most = Math.Max(most, GC.GetTotalMemory(false));
            }
            return (most - before) / (double)Size;
        }
    });
}
