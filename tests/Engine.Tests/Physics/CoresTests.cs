using Engine.Base;

namespace Engine.Tests.Physics;

public class CoresTests
{
    [Fact]
    public async Task SharedWorkDoesNotWaitForThreadsThatAreBusyElsewhere()
    {
        using var busy = new ManualResetEventSlim();
        var others = new List<Task>();
        var (sum, isInTime) = (0, false);
        var main = new Thread(() =>
        {
            for (var i = 0; i < 200; i++) others.Add(Task.Run(busy.Wait));
            Cores.Share(100, piece => Interlocked.Add(ref sum, piece));
            isInTime = !busy.IsSet;
        });
        main.Start();
        if (!main.Join(10_000)) busy.Set();
        main.Join();
        busy.Set();
        await Task.WhenAll(others);
        Assert.Equal((4950, true), (sum, isInTime));
    }

    /// <summary>What goes wrong in one thing, or is asked for by another, must not hold up the next.</summary>
    [Fact]
    public async Task WhatIsDoneInTurnAllComes()
    {
        var all = Enumerable.Range(0, 50).Select(i => Cores.InTurn(() => i % 7 == 0 ? throw new InvalidDataException() : i)).ToList();
        await Task.WhenAll(all).ContinueWith(static _ => { }, TaskScheduler.Default);
        Assert.Equal(Enumerable.Range(0, 50).Where(static i => i % 7 > 0), all.Where(static one => one.IsCompletedSuccessfully).Select(static one => one.Result));
        Assert.Equal(7, await Cores.InTurn(() => 7));
    }

    /// <summary>Linux lets no thread take it back, and the pool's open the speaker.</summary>
    [Fact]
    public async Task OnlyTheThreadThatReadsGivesWay()
    {
        if (!OperatingSystem.IsLinux()) return;
        var (behind, others) = (0, new int[20]);
        await Cores.Behind(() =>
        {
            behind = Nice();
            Cores.Share(4, static _ => { });
        });
        await Task.WhenAll(others.Select((_, i) => Task.Run(() => others[i] = Nice())));
        Assert.True(behind > others.Max());

        static int Nice() => int.Parse(File.ReadAllText("/proc/thread-self/stat").Split(')')[^1].Split(' ')[17]);
    }
}
