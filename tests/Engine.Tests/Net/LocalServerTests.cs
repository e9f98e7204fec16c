using Engine.Net;
using LocalServer;

namespace Engine.Tests.Net;

public class LocalServerTests : ServerTest
{
    [Fact]
    public void Files_outside_the_folder_are_not_served()
    {
        var outside = Path.Combine(Path.GetDirectoryName(Folder)!, "outside-" + Path.GetFileName(Folder));
        File.WriteAllText(outside, "secret");
        try
        {
            foreach (var way in new[] { "../", "%2e%2e/", "..%2f", "a/../../", "/" + Path.GetDirectoryName(Folder) + "/" })
                Assert.Equal(Outcome.HttpError, Answered(Request.Get(Server.Root + way + Path.GetFileName(outside))).Outcome);
        }
        finally { File.Delete(outside); }
    }

    [Fact]
    public void Servers_start_and_stop_many_times_on_one_port()
    {
        int port;
        using (var first = new FileServer(Folder)) port = new Uri(first.Root).Port;
        Serve("a", "x"u8.ToArray());
        for (var i = 0; i < 20; i++)
        {
            using var server = new FileServer(Folder, port);
            Assert.Equal("x", Answered(Request.Get(server.Root + "a")).Text);
            Assert.ThrowsAny<IOException>(() => new FileServer(Folder, port));
        }
    }

    [Fact]
    public void The_platform_server_answers_in_its_envelope_and_protects_addresses_by_token()
    {
        using var server = new PlatformServer();
        server.Open("POST", "/user/signIn", ask => Reply.Done(server.OpenSession((string)ask.Body!["account"]!)));
        server.Protect("GET", "/user/name", ask => Reply.Done(ask.Account));
        server.Protect("GET", "/user/broken", _ => throw new InvalidOperationException("on purpose"));
        Request Ask(string path, string token) => Answered(Request.Get(server.Root + path).Header("Content-Type", "application/json;charset=utf-8").Header("Authorization", token));

        var signedIn = Answered(Request.Post(server.Root + "user/signIn", "{\"account\":\"小明\"}").Header("Content-Type", "Application/json")).Text;
        var token = signedIn.Split('"')[^2];
        Assert.Equal($"{{\"code\":1,\"errMsg\":\"\",\"result\":\"{token}\"}}", signedIn);
        Assert.Equal("{\"code\":1,\"errMsg\":\"\",\"result\":\"小明\"}", Ask("user/name", token).Text);
        Assert.Equal("{\"code\":0,\"errMsg\":\"请先登录\",\"result\":null}", Ask("user/name", "").Text);
        Assert.Equal("{\"code\":0,\"errMsg\":\"请求格式不正确\",\"result\":null}", Answered(Request.Post(server.Root + "user/signIn", "{").Header("Content-Type", "Application/json")).Text);
        Assert.Equal("HTTP/1.1 404 Not Found", Ask("user/none", token).Error);
        Assert.Equal("HTTP/1.1 500 Internal Server Error", Ask("user/broken", token).Error);
        server.CloseSessionsOf("小明");
        Assert.Contains("请先登录", Ask("user/name", token).Text);
    }
}
