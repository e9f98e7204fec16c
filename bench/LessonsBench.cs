using System.Diagnostics;
using System.Globalization;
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
    /// <summary>Of drawing the picture whole.</summary>
    private const double Most = 0.8;

    private static readonly List<double> times = [];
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
        var taken = Draw();
        times.Add(taken);
        if (taken < 16) Window.Wait((16 - taken) / 1000);
    }

    private static void Time(string doing, Action action)
    {
        times.Clear();
        action();
        // While the view moves, less fine pictures do: it may still be on its way.
        for (var i = 0; i < 60; i++) Frame();
        var all = times.ToArray();
        var whole = Whole();
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"  {doing,-24} usual {all.Order().ElementAt(all.Length / 2),6:0.0} ms, longest {all.Max(),6:0.0}, whole {whole,6:0.0}"));
        for (var i = 0; i < all.Length; i++)
            if (all[i] > whole * Most) Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"    frame {i + 1}: {all[i]:0.0} ms, {all[i] / whole:0.00} of all"));
        longest = Math.Max(longest, all.Max() / whole);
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
