using System.Diagnostics;

namespace Bench;

internal static class StartBench
{
    /// <summary>The built program from its call to its end after the first page, the shut-down included.</summary>
    public static void Run()
    {
        var program = Directory.GetFiles(Path.Combine(BundleBench.Root(), "src", "Desktop", "bin", "Release"), OperatingSystem.IsWindows() ? "Desktop.exe" : "Desktop", SearchOption.AllDirectories).FirstOrDefault();
        if (program is null) return;
        Measure.Report("start to first page", Measure.Time(() =>
        {
            using var run = Process.Start(new ProcessStartInfo(program, ["--seconds", "0.001"]) { RedirectStandardError = true })!;
            run.StandardError.ReadToEnd();
            run.WaitForExit();
        }, 2) / 1000, 1, "s");
    }
}
