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
}
