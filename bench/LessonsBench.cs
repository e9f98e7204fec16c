using System.Diagnostics;
using System.Globalization;
using System.Runtime;
using Engine.Hosting;
using Engine.Rendering;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>
/// All sample lessons are worked on two cores without a graphics card. Each frame counts as a part of drawing the same
/// picture whole, so that it says the same on every machine; those that take too long are named. Words after "lessons" take
/// only those with one of them in their names.
/// </summary>
internal static class LessonsBench
{
    /// <summary>Of drawing the picture whole, which no frame may take as long as. In plain scenes the interface and the window are a good part of each.</summary>
    private const double Most = 1;

    private static readonly List<(double Took, string Of)> times = [];
    private static double longest;

    public static void Run(string[] words) => Measure.OnTwoCores(() =>
    {
        using var window = Window.Open("bench", 1366, 768);
        foreach (var folder in LessonScript.Folders(words))
        {
            longest = 0;
            Measure.InEngine(() => new LessonScript(Frame, Time).Work(folder), window, driven: false);
            Measure.Report($"{Path.GetFileName(folder)}, its longest frame, part of all", longest, Most, "");
        }
    });

    private static void Frame()
    {
        var (collected, compiled, pages) = Beside();
        var taken = Draw();
        var (collectedThen, compiledThen, pagesThen) = Beside();
        times.Add((taken, string.Create(CultureInfo.InvariantCulture, $"collector {collectedThen - collected:0.0}, compiling {compiledThen - compiled:0.0}, {pagesThen - pages} new pages of memory")));
        if (taken < 16) Window.Wait((16 - taken) / 1000);
    }

    /// <summary>What takes time in a frame beside drawing: milliseconds of the collector and of compiling, and pages of memory used for the first time.</summary>
    private static (double Collected, double Compiled, long Pages) Beside() => (
        GC.GetTotalPauseDuration().TotalMilliseconds,
        JitInfo.GetCompilationTime(currentThread: true).TotalMilliseconds,
        // Behind the program's name, which ends with the last bracket: the eighth value.
        OperatingSystem.IsLinux() ? long.Parse(File.ReadAllText("/proc/self/stat").Split(')')[^1].Split(' ')[8], CultureInfo.InvariantCulture) : 0);

    private static void Time(string doing, Action action)
    {
        times.Clear();
        action();
        // While the view moves, less fine pictures do: it may still be on its way.
        for (var i = 0; i < 60; i++) Frame();
        var all = times.ToArray();
        var whole = Whole();
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"  {doing,-24} usual {all.Select(x => x.Took).Order().ElementAt(all.Length / 2),6:0.0} ms, longest {all.Max().Took,6:0.0}, whole {whole,6:0.0}"));
        for (var i = 0; i < all.Length; i++)
            if (all[i].Took > whole * Most) Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"    frame {i + 1}: {all[i].Took:0.0} ms, {all[i].Took / whole:0.00} of all ({all[i].Of})"));
        longest = Math.Max(longest, all.Max().Took / whole);
    }

    /// <summary>Milliseconds that all of the present picture takes.</summary>
    private static double Whole()
    {
        var runs = new double[3];
        for (var i = 0; i < runs.Length; i++)
        {
            Graphics.RenderScale = 0.5f;
            DrawAll();
            Graphics.RenderScale = 1;
            runs[i] = DrawAll();
        }
        Array.Sort(runs);
        return runs[1];
    }

    /// <summary>The same where a picture is made over several frames.</summary>
    private static double DrawAll()
    {
        var taken = Draw();
        while (Graphics.IsHeld) taken += Draw();
        return taken;
    }

    /// <summary>Milliseconds until the picture is there.</summary>
    private static double Draw()
    {
        var begun = Stopwatch.GetTimestamp();
        App.Frame();
        Card.Gl.Finish();
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }
}
