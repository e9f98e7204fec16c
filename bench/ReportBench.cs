/*
 * Opens the step window of a laboratory mission, captures its scrolled content and has it made
 * into a PDF, while a loop keeps running frames until the bytes arrive in a callback. It reports
 * the whole time, the growth of the working set and the longest frame.
 */
using System.Diagnostics;
using Player.Core;
using Player.CourseModel.Records;
using Player.Hub;
using Player.Missions;

namespace Bench;

/// <summary>The report of 300 steps becomes a PDF while frames go on.</summary>
internal static class ReportBench
{
    private const double Megabyte = 1 << 20;

    public static void Run() => Measure.InEngine(() =>
    {
        var laboratory = MissionBench.Laboratory();
        ResourceHost.Show(laboratory);
        var viewer = laboratory.Get<CommonMissionSrc>()!.myCommonStepViewer!;
        viewer.StartOrContinueMission();
        viewer.OpenWindow(2);
        for (var i = 0; i < 60; i++) Measure.Frame();
        // A capture that is thrown away keeps the costs of the first one out of the figures.
        GeneralCapturer.CaptureContent(viewer.scrollRect)!.Dispose();

        using var process = Process.GetCurrentProcess();
        GC.Collect();
        var before = Memory();
        var (begun, most, longest, size) = (Stopwatch.GetTimestamp(), before, 0.0, 0);
        GeneralSrcOpDataManager.GeneralReportBytes(GeneralCapturer.CaptureContent(viewer.scrollRect)!, bytes => size = bytes.Length, Console.Error.WriteLine);
        // The call itself counts as a frame, since whatever it does before it returns holds up the
        // caller just as long.
        longest = Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
        while (size == 0)
        {
            var frame = Stopwatch.GetTimestamp();
            Measure.Frame();
            longest = Math.Max(longest, Stopwatch.GetElapsedTime(frame).TotalMilliseconds);
            most = Math.Max(most, Memory());
            Thread.Sleep(1);
        }
        Measure.Report("a report of 300 steps as a PDF", Stopwatch.GetElapsedTime(begun).TotalSeconds, 3, "s");
        Measure.Report("memory taken meanwhile", (most - before) / Megabyte, 300, "MB");
        Measure.Report("the longest frame meanwhile", longest, 100, "ms");

        long Memory()
        {
            // A Process keeps the figures it has read, so without this the working set would stay
            // at its first value.
            process.Refresh();
            return process.WorkingSet64;
        }
    });
}
