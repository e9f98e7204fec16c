using System.Diagnostics;
using System.Globalization;
using Engine.Hosting;

namespace Bench;

/// <summary>Takes a measure and prints its line: name, value, bound, "ok" or "over".</summary>
internal static class Measure
{
    public static int Over { get; private set; }

    public static void Report(string name, double value, double bound, string unit)
    {
        var ok = value <= bound;
        if (!ok) Over++;
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name,-58} {value,10:0.####} {unit,-5} {bound,8:0.####} {(ok ? "ok" : "over")}"));
    }

    /// <summary>Milliseconds of one call: the median of three runs, each of which is long enough to mean something.</summary>
    public static double Time(Action action, int calls)
    {
        for (var i = 0; i < calls; i++) action();
        Span<double> runs = stackalloc double[3];
        for (var run = 0; run < runs.Length; run++)
        {
            GC.Collect();
            var begun = Stopwatch.GetTimestamp();
            for (var i = 0; i < calls; i++) action();
            runs[run] = Stopwatch.GetElapsedTime(begun).TotalMilliseconds / calls;
        }
        runs.Sort();
        return runs[1];
    }

    /// <summary>Bytes that one call leaves for the collector.</summary>
    public static double Allocated(Action action, int calls)
    {
        action();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < calls; i++) action();
        return (GC.GetAllocatedBytesForCurrentThread() - before) / (double)calls;
    }

    public static void Frame() => App.Frame(1 / 60.0);

    /// <summary>Runs something in an engine of its own, for a learner who was never here before.</summary>
    /// <param name="driven">False where the engine minds how long its own work takes.</param>
    public static void InEngine(Action body, Window? window = null, bool driven = true)
    {
        var learner = Directory.CreateTempSubdirectory("bench").FullName;
        App.Start(new() { DrivenClock = driven, Window = window, LearnerFolder = learner });
        try { body(); }
        finally
        {
            App.Stop();
            Directory.Delete(learner, true);
        }
    }

    /// <summary>Runs something as on a weak machine. Windows belong inside: the threads that draw for them stay on these cores.</summary>
    public static void OnTwoCores(Action body)
    {
        var all = Cores;
        Cores = Lowest(all) | Lowest(all & ~Lowest(all));
        try { body(); }
        finally { Cores = all; }
    }

    /// <summary>Those on which this process runs, a bit for each.</summary>
    private static nint Cores
    {
        get => OperatingSystem.IsLinux() || OperatingSystem.IsWindows() ? Own.ProcessorAffinity : 0;
        set
        {
            if (OperatingSystem.IsLinux() || OperatingSystem.IsWindows()) Own.ProcessorAffinity = value;
        }
    }

    private static Process Own => Process.GetCurrentProcess();

    private static nint Lowest(nint cores) => cores & -cores;
}
