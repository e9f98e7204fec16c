using System.ComponentModel;
using System.Diagnostics;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

/// <summary>Sends a film again and again, at the speed at which it plays, as a camera sends what it sees.</summary>
internal static class LiveStream
{
    public static async Task Send(string film, HttpContext context)
    {
        var beside = Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? "ffmpeg.exe" : "ffmpeg");
        // A form that says at its beginning what it holds: with others players look for seconds.
        string[] arguments = ["-nostdin", "-loglevel", "error", "-re", "-stream_loop", "-1", "-i", film, "-c", "copy", "-f", "matroska", "pipe:1"];
        using var sender = Start(new(File.Exists(beside) ? beside : "ffmpeg", arguments) { RedirectStandardOutput = true, CreateNoWindow = true });
        if (sender is null)
        {
            context.Response.StatusCode = 503;
            return;
        }
        try
        {
            context.Response.ContentType = "video/x-matroska";
            await sender.StandardOutput.BaseStream.CopyToAsync(context.Response.Body, context.RequestAborted);
        }
        finally
        {
            if (!sender.HasExited) sender.Kill();
        }
    }

    /// <summary>None on machines without the program that reads films.</summary>
    private static Process? Start(ProcessStartInfo program)
    {
        try { return Process.Start(program); }
        catch (Win32Exception) { return null; }
    }
}
