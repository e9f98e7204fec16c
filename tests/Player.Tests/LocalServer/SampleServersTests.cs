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
        servers.Provide(free, other);
        servers.Provide(free, "http://192.0.2.1:9801/");
        servers.Provide("", "no address");
        Assert.Contains("<server", Answer(Request.Get(free + "ServerList.lib")));

        // A second player lives on when the first one closes.
        using var second = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"));
        second.Provide(free, other);
        servers.Dispose();
        Until(() => Answer(Request.Get(free + "ServerList.lib")).Contains("<server"));
    }
}
