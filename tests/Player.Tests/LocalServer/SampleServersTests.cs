using Engine.Net;
using LocalServer;

namespace Player.Tests.LocalServer;

public class SampleServersTests : PlayerTest
{
    private static string Answer(Request request)
    {
        request.Send();
        Until(() => request.IsDone);
        return request.Succeeded ? request.Text : request.Error;
    }

    [Fact]
    public void TheyStandInWhereNobodyAnswers()
    {
        string free, other;
        using (FileServer a = new("."), b = new(".")) (free, other) = (a.Root, b.Root);
        using var servers = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"));
        foreach (var (use, root) in new[] { ("files", free), ("requests", other), ("files", free), ("requests", "http://192.0.2.1:9801/"), ("files", ""), ("requests", "no address") }) servers.Provide(use, root);
        Assert.Contains("<server", Answer(Request.Get(free + "ServerList.lib")));

        // A second player lives on when the first one closes.
        using var second = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"));
        second.Provide("files", free);
        second.Provide("requests", other);
        servers.Dispose();
        Until(() => Answer(Request.Get(free + "ServerList.lib")).Contains("<server"));
    }
}
