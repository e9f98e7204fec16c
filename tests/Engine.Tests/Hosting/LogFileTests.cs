using Engine.Base;
using Engine.Files;
using Engine.Hosting;

namespace Engine.Tests.Hosting;

public class LogFileTests : EngineTest
{
    private static string[] Kept => [.. Directory.GetFiles(Path.Combine(Path.GetDirectoryName(Folders.Persistent)!, "Logs")).Order()];

    [Fact]
    public void WhatComesAgainIsCounted()
    {
        using (new LogFile())
        {
            for (var i = 0; i < 1000; i++) Log.Info("no display");
            Log.Info("something else");
        }
        Assert.Equal(["Log: no display", "Log: something else", "Log: no display (came 999 more times)"], File.ReadAllLines(Kept.Single()).Select(line => line[13..]));
    }

    /// <summary>A thousand of them are known at a time.</summary>
    [Fact]
    public void OfALongTextOnlyItsBeginningIsKeptInMind()
    {
        var picture = new string('x', 100_000);
        using (new LogFile())
            foreach (var end in (string[])["a", "b", "a"]) Log.Info(picture + end);
        Assert.Equal([picture + "a", picture + "b"], File.ReadLines(Kept.Single()).Take(2).Select(line => line[18..]));
        Assert.InRange(File.ReadLines(Kept.Single()).Last().Length, 100, 1100);
    }

    [Fact]
    public void ALongRunKeepsItsLastTwoFiles()
    {
        using (new LogFile())
            for (var i = 0; i < 55; i++) Log.Info($"{i} {new string('x', 1 << 20)}");
        Assert.Equal(2, Kept.Length);
        Assert.All(Kept, file => Assert.InRange(new FileInfo(file).Length, 1, 22 << 20));
        Assert.Contains(" 54 ", File.ReadLines(Kept[^1]).Last()[..40]);
        // The next run starts with four older ones at most, however many files those have.
        using (new LogFile()) Log.Info("x");
        Assert.Equal(3, Kept.Length);
    }

    [Theory]
    [InlineData("2000-01-01", 0, -1)]
    [InlineData("2099-01-01", 40_000, 0)]
    public void LogsFromADayOnWhichTheClockWasWrongAreNotMistakenForOthers(string day, int daysAhead, int before)
    {
        var folder = Directory.CreateDirectory(Path.Combine(Path.GetDirectoryName(Folders.Persistent)!, "Logs")).FullName;
        string Make(string name, int days)
        {
            var log = Path.Combine(folder, name);
            File.WriteAllText(log, "");
            File.SetLastWriteTimeUtc(log, DateTime.UtcNow.AddDays(days));
            return log;
        }
        var other = Make("2026-01-01 08-00-00 1.log", before);
        for (var run = 1; run <= 5; run++) Make($"{day} 08-00-0{run} 1.log", daysAhead);
        using (new LogFile()) Log.Info("x");
        Assert.Equal((5, daysAhead > 0), (Kept.Length, File.Exists(other)));
    }
}
