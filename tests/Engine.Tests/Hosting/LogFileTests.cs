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
}
