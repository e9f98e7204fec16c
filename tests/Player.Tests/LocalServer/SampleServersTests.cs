using System.Net;
using System.Net.Sockets;
using Engine.Files;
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

    [Fact]
    public void WhoIsSignedInStaysSoAtTheServersThatTakeOver()
    {
        var accounts = Path.Combine(LearnerFolder, "Servers", "accounts.json");
        string token;
        using (var first = new SamplePlatform(accounts: accounts)) token = first.OpenSession("student");
        using var next = new SamplePlatform(accounts: accounts);
        string Ask(string shown) => Answer(Request.Get(next.Root + "user/getRecentSourcesList").Header("Authorization", shown));
        Assert.Contains("\"code\":1", Ask(token));
        var kept = Disk.ReadText(Path.ChangeExtension(accounts, ".sessions.json"))!;
        Assert.Contains("student", kept);
        // What stands there lets nobody in.
        Assert.Contains("\"code\":0", Ask(kept.Split('"')[1]));
    }

    [Fact]
    public void APortOfAnotherProgramIsToldAndTheOthersServe()
    {
        using var other = new TcpListener(IPAddress.Loopback, 0);
        other.Start();
        string free;
        using (var server = new FileServer(".")) free = server.Root;
        var told = new List<string>();
        using var servers = new SampleServers(Path.Combine(AppContext.BaseDirectory, "server"), told.Add);
        var port = ((IPEndPoint)other.LocalEndpoint).Port;
        servers.Provide("files", $"http://127.0.0.1:{port}/");
        servers.Provide("files", free);
        Assert.Contains(port.ToString(), told.Single());
        Assert.Contains("<server", Answer(Request.Get(free + "ServerList.lib")));
    }

    [Fact]
    public void WhatAKilledPlayerLeftGoesAtTheNextStart()
    {
        using var living = new PassingFolder();
        var killed = living.Path + "2";
        Disk.Write(Path.Combine(killed, "VLSpace", "a.txt"), "left");
        File.Create(Path.Combine(killed, Path.GetFileName(Directory.GetFiles(living.Path).Single()))).Dispose();
        using var next = new PassingFolder();
        Assert.Equal((false, true), (Directory.Exists(killed), Directory.Exists(living.Path)));
    }
}
