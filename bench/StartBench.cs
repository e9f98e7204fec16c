/*
 * Times the built desktop program from its launch until it prints that it is ready, once with a
 * laboratory page and once with its usual first page. Run puts a page and its model into the
 * program's gallery and, where the tools exist, starts a hidden screen, a window manager and a
 * session bus. Time launches the program repeatedly, and Begin gives every process its
 * environment. The bus address must be known before the program is launched, and everything made
 * here is removed at the end.
 */
using System.ComponentModel;
using System.Diagnostics;

namespace Bench;

internal static class StartBench
{
    /// <summary>The built program from its call until its first page can be used: in a window under a window manager, where this machine has a screen that nobody sees.</summary>
    public static void Run()
    {
        var program = Directory.GetFiles(Path.Combine(BundleBench.Root(), "src", "Desktop", "bin", "Release"), OperatingSystem.IsWindows() ? "Desktop.exe" : "Desktop", SearchOption.AllDirectories).FirstOrDefault();
        if (program is null) return;
        var gallery = Path.Combine(Path.GetDirectoryName(program)!, "resources", "gallery");
        var home = Directory.CreateTempSubdirectory("learner").FullName;
        // Xvfb picks a free display itself and writes its number to output 1 once it takes
        // connections, so reading that line also waits for it; 99 becomes ":99".
        using var screen = Begin("Xvfb", "", home, "-displayfd", "1", "-screen", "0", "1920x1080x24");
        var display = screen is null ? "" : ":" + screen.StandardOutput.ReadLine();
        using var manager = screen is null ? null : Begin("openbox", display, home);
        // Every desktop has one; without it the program looks for one first.
        using var bus = screen is null ? null : Begin("dbus-daemon", "", home, "--session", "--nofork", "--print-address");
        // The daemon prints its address first. Without a daemon this stays null and Begin leaves
        // the variable as it is.
        busAddress = bus?.StandardOutput.ReadLine();
        var (model, page) = (Path.Combine(gallery, "laboratory.glb"), Path.Combine(gallery, "laboratory.xml"));
        try
        {
            File.Copy(Path.Combine(BundleBench.Root(), "content", "models", "laboratory.glb"), model, true);
            File.WriteAllText(page, """
                <Scene>
                  <Object tag="MainCamera" at="0 1.75 -2.55" turn="19 0 0"> <Camera /> </Object>
                  <Object turn="46 -36 0"> <Light /> <Surroundings /> </Object>
                  <Object from="gallery/laboratory.glb" />
                </Scene>
                """);
            Measure.Report("start until a laboratory alone can be used", Time(program, display, home, "--gallery", "laboratory"), 0.4, "s");
            Measure.Report("start until one can sign in", Time(program, display, home), 1.2, "s");
        }
        finally
        {
            File.Delete(page);
            File.Delete(model);
            // The window manager goes before the screen it draws on, and all helpers have ended
            // before their home folder is deleted.
            foreach (var helper in new[] { bus, manager, screen })
            {
                helper?.Kill();
                helper?.WaitForExit();
            }
            Directory.Delete(home, true);
        }
    }

    private static string? busAddress;

    /// <summary>Seconds: the median of five runs, after one that finds nothing prepared.</summary>
    private static double Time(string program, string display, string home, params string[] page)
    {
        var runs = new double[6];
        for (var run = 0; run < runs.Length; run++)
        {
            var begun = Stopwatch.GetTimestamp();
            using var player = Begin(program, display, home, [.. page, "--first-page"])!;
            // This blocks until the program prints a line; if it ends without one, the result is
            // null and the check below throws.
            var said = player.StandardOutput.ReadLine();
            runs[run] = Stopwatch.GetElapsedTime(begun).TotalSeconds;
            // Reading to the end waits for the program to close its errors; the time is already
            // taken, so its shutdown does not count.
            var wrong = player.StandardError.ReadToEnd();
            player.WaitForExit();
            if (said != "ready") throw new InvalidOperationException("The program did not start: " + wrong);
        }
        // The first of six runs is dropped. Of 0.5, 0.3, 0.4, 0.9 and 0.35 the sorted middle,
        // index 2, is 0.4.
        return runs[1..].Order().ElementAt(2);
    }

    /// <returns>Nothing where there is no such program.</returns>
    private static Process? Begin(string program, string display, string home, params string[] arguments)
    {
        var start = new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, RedirectStandardError = true };
        (start.Environment["XDG_CONFIG_HOME"], start.Environment["XDG_DATA_HOME"]) = (home, home);
        if (display != "") (start.Environment["DISPLAY"], start.Environment["SDL_VIDEODRIVER"], start.Environment["SDL_AUDIODRIVER"]) = (display, "x11", "dummy");
        if (busAddress is not null) start.Environment["DBUS_SESSION_BUS_ADDRESS"] = busAddress;
        // Starting a program that cannot be found throws this exception; null lets Run go on
        // without that helper.
        try { return Process.Start(start); }
        catch (Win32Exception) { return null; }
    }
}
