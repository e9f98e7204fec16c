using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>The platform server of the sample courses.</summary>
public static class SamplePlatform
{
    // A learner to try the program with; nobody but this machine can ask.
    private const string Account = "student", Password = "sample";

    public static PlatformServer Open(int port = 0)
    {
        var server = new PlatformServer(port);
        server.Open("POST", "/user/signIn", ask => (string?)ask.Body?["account"] == Account && (string?)ask.Body["password"] == Password
            ? Reply.Done(new JsonObject { ["token"] = server.OpenSession(Account) })
            : Reply.Refuse("账户或密码不正确"));
        server.Protect("POST", "/user/heartBeat", ask => Reply.Done($"{ask.Account} 的登录有效"));
        return server;
    }
}
