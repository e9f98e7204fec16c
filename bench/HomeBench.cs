/*
 * Fills the index with 20,000 pictures, opens the main scene and types searches into the bar,
 * keeping the longest frame of each of three runs. The texts go from many hits to few, to another
 * script, to none at all.
 */
using System.Diagnostics;
using Player.Core;
using Player.CourseModel;
using Player.Shell;

namespace Bench;

internal static class HomeBench
{
    public static void Run() => Measure.InEngine(() =>
    {
        Engine.Base.Screen.Resize(1920, 1080);
        // 2,000 of them are found by their first letters, and fewer by more of these.
        for (var i = 0; i < 20_000; i++) SrcIndex.Current.Add(new QVPicture($"[VLVR]/pictures/{(i % 10 == 0 ? "滴定曲线" : "齿轮")}{i}.png"));
        BuiltInScenes.AddMain();
        for (var i = 0; i < 60; i++) Measure.Frame();
        var bar = DesktopFunctionManager.instance!;
        Span<double> worst = stackalloc double[3];
        for (var run = 0; run < worst.Length; run++)
            foreach (var text in new[] { "dd", "ddqx1", "没有", "" })
            {
                bar.searchInputField.Text = text;
                // Each text gets 60 frames, so results that are filled in over later frames are
                // timed too.
                for (var i = 0; i < 60; i++)
                {
                    var begun = Stopwatch.GetTimestamp();
                    Measure.Frame();
                    worst[run] = Math.Max(worst[run], Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
                }
            }
        worst.Sort();
        // The middle of the three runs, so that one chance hiccup of the machine does not decide
        // the figure.
        Measure.Report("the longest frame of a search with 2,000 hits of 20,000", worst[1], 50, "ms");
    });
}
