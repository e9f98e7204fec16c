/*
 * Sends real requests to a local PlatformServer and checks both sides: what the server recorded in
 * Calls, and which reply or failure text came back. Ask covers WebRequestUtility; the other tests
 * start the routines of HTTPUtility and AudioUploader on a component, or call
 * GeneralWebRequestUtility. Results arrive in callbacks over later frames, so a test stores them
 * in reply and failure and waits with Until. Both have to be cleared before another request, or
 * the wait ends at once on the old result.
 */
using System.Net;
using System.Net.Sockets;
using Engine.Files;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Core;

namespace Player.Tests.Core;

public class HttpTests : PlayerTest
{
    /// <summary>
    /// Does nothing itself; requests run as routines and need a component to run on.
    /// </summary>
    private sealed class Caller : Component;

    private readonly PlatformServer server = new(0) { Recording = true };
    private readonly Component caller = new SceneObject("caller").Add<Caller>();
    private object? reply;
    private string? failure;

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }

    private static string TextOf(Call call) => System.Text.Encoding.UTF8.GetString(call.Body);

    /// <summary>
    /// An empty json makes it a GET, anything else a POST. It returns once one of the two callbacks
    /// has come, so a test can read the fields directly afterwards.
    /// </summary>
    private void Ask(string path, string json = "", string kind = "TEXT")
    {
        (reply, failure) = (null, null);
        WebRequestUtility.Request(caller, path, json.Length > 0 ? WebRequestUtility.MethodType.Post : WebRequestUtility.MethodType.GET, json, got => reply = got, kind, error => failure = error);
        Until(() => reply is not null || failure is not null);
    }

    /// <summary>
    /// Blanks, tabs and line breaks are taken out of the path wherever they stand, and without a
    /// host the path comes back unchanged.
    /// </summary>
    [Theory]
    [InlineData("http://a/", "/user/x", "http://a/user/x")]
    [InlineData("http://a", "/user/x", "http://a/user/x")]
    [InlineData("http://a/", "user/x", "http://a/user/x")]
    [InlineData("http://a", "user/ x\n?q=\t1", "http://a/user/x?q=1")]
    [InlineData("", "/user/x", "/user/x")]
    public void AddressesAreJoinedWithOneSlash(string host, string path, string joined) =>
        Assert.Equal(joined, WebRequestUtility.CombineHostUrlAndRelativeUrl(host, path));

    [Fact]
    public void RequestsCarryTheTokenAndRepliesArriveAsTheyAre()
    {
        (WebRequestUtility.hostUrl, WebRequestUtility.token) = (server.Root, server.OpenSession("lin"));
        // The address comes under protection before the request, which then carries the token that
        // OpenSession gave for lin.
        server.Protect("POST", "/user/echo", ask => Reply.Done("1"));
        Ask("/user/echo", "{\"a\":1}");
        Assert.Contains("\"code\":1", (string)reply!);
        var call = server.Calls[^1];
        // The token stands in the header as it is, without "Bearer" before it.
        Assert.Equal((WebRequestUtility.token, "Application/json", "{\"a\":1}"), (call.Headers["Authorization"], call.Headers["Content-Type"], TextOf(call)));
        Ask("/user/nowhere", "{}");
        // The same unknown address fails with different words: a POST reports the connection, the
        // GET below a missing file.
        Assert.Equal("网络连接失败，请检查网络，或联系管理员。", failure);
        Ask("/user/nowhere");
        Assert.Equal("服务器上没有该文件", failure);
        server.On("/user/echo").CutAfter(5);
        Ask("/user/echo", "{}");
        // A reply that breaks off after five bytes must not be passed on as if it were whole.
        Assert.Null(reply);
        // Checked at the end, so that the log lines of the failed requests are covered as well as
        // those of the good one.
        Assert.DoesNotContain(LogLines, line => line.Text.Contains(WebRequestUtility.token));
    }

    /// <summary>What stands before a server answers with pages, which tell a learner nothing.</summary>
    [Theory]
    [InlineData(200, "网络需要先登录：请打开浏览器")]
    [InlineData(302, "网络需要先登录：请打开浏览器")]
    [InlineData(407, "上网代理要求登录，请联系管理员")]
    [InlineData(413, "文件太大，服务器不接收")]
    [InlineData(502, "服务器出错")]
    public void ALearnerReadsNoPages(int status, string reason)
    {
        WebRequestUtility.hostUrl = server.Root;
        server.On("/user/x").Answer(context =>
        {
            (context.Response.StatusCode, context.Response.ContentType) = (status, "text/html");
            if (status == 302) context.Response.Headers.Location = "http://sign-in.example/";
            return context.Response.WriteAsync("<html>nginx</html>");
        });
        Ask("/user/x", "{}");
        Assert.Equal((reason, null), (failure, reply));
        (reply, failure) = (null, null);
        // Uploads take another way, through HTTPUtility, and must give the learner the same reason
        // as the request above.
        caller.StartRoutine(HTTPUtility.UploadBytesByUrlForm(server.Root + "user/x", [1], "a", null, got => reply = got, error => failure = error));
        Until(() => reply is not null || failure is not null);
        Assert.Equal(reason, failure);
    }

    /// <summary>Firewalls and wireless networks cut a line while it is being made safe, and nothing is wrong with the certificate then.</summary>
    [Fact]
    public void ALineThatIsCutIsNoDistrust()
    {
        // Port 0 lets the system choose a free one, which is then read back for the address.
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        WebRequestUtility.hostUrl = $"https://127.0.0.1:{((IPEndPoint)listener.LocalEndpoint).Port}/";
        // Accepts the connection and closes it at once, so it ends before a certificate could be
        // shown.
        var cutting = Task.Run(() => listener.AcceptTcpClient().Dispose(), TestContext.Current.CancellationToken);
        Ask("/user/x", "{}");
        // The finished task proves that a connection was made and then cut; a refused one would
        // test something else.
        Assert.Equal(("网络连接中断", true), (failure, cutting.IsCompletedSuccessfully));
    }

    [Fact]
    public void FormValuesArriveWholeAndUploadsReportTheirEnd()
    {
        server.Open("POST", "/form", ask => Reply.Done("1"));
        caller.StartRoutine(HTTPUtility.RequestPostWithFormData(server.Root + "form", "token=YWJj==&title=a b", got => reply = got, "TEXT", "", error => failure = error));
        Until(() => reply is not null || failure is not null);
        // The value is split off at the first equals sign, so the two at its end belong to it and
        // are escaped. A blank may be sent as + or as %20, hence the replacement.
        Assert.Equal("token=YWJj%3D%3D&title=a+b", TextOf(server.Calls[^1]).Replace("%20", "+"));

        var progress = new List<float>();
        Json? done = null;
        // The id in the address has to turn up as a form field too, and the quotation mark in the
        // file name must be escaped, or it would end the name early.
        caller.StartRoutine(HTTPUtility.UploadBytesByFormData(server.Root + "form?id=7", "abc"u8.ToArray(), "报告\".pdf", true, progress.Add, json => done = json, error => failure = error));
        Until(() => done is not null || failure is not null);
        var body = TextOf(server.Calls[^1]);
        Assert.Null(failure);
        Assert.Equal(1, progress[^1]);
        Assert.Contains("报告%22.pdf", body);
        // The order in the body counts: the fields of the address, then the file, then the MD5 of
        // its content in upper case.
        Assert.True(body.IndexOf("name=\"id\"") < body.IndexOf("name=\"file\"") && body.IndexOf("name=\"file\"") < body.IndexOf("900150983CD24FB0D6963F7D28E17F72"));
    }

    [Fact]
    public void AFileThatAnotherProgramHoldsOpenIsAFailure()
    {
        server.Open("POST", "/form", ask => Reply.Done("1"));
        var file = Path.Combine(Folders.Persistent, "报告.pdf");
        Disk.Write(file, "abc");
        // The file is held open just for this one call; the second Upload runs after it is
        // released.
        using (File.Open(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Upload();
        Assert.Equal("文件正被其他程序使用，无法读取", failure);
        Upload();
        // A single recorded call shows that the first attempt failed before anything was sent.
        Assert.Contains("900150983CD24FB0D6963F7D28E17F72", TextOf(Assert.Single(server.Calls)));

        void Upload()
        {
            (reply, failure) = (null, null);
            caller.StartRoutine(HTTPUtility.UploadFileByFormData(server.Root + "form?id=7", file, true, null, got => reply = got, error => failure = error));
            Until(() => reply is not null || failure is not null);
        }
    }

    [Fact]
    public void AnotherServerHasATokenOfItsOwn()
    {
        server.Open("POST", "/a", _ => Reply.Done());
        // Two different tokens are set, so a mix-up between the two utilities would show in the
        // recorded header.
        WebRequestUtility.token = "ours";
        GeneralWebRequestUtility.SetHostUrl(server.Root);
        GeneralWebRequestUtility.SetToken("theirs");
        foreach (var withToken in (bool[])[true, false])
        {
            reply = null;
            GeneralWebRequestUtility.Request(caller, "a", WebRequestUtility.MethodType.Post, "{}", got => reply = got, "TEXT", withToken, null);
            Until(() => reply is not null);
        }
        // The first request carries the token of its own utility, the second none at all; "ours"
        // appears in neither.
        Assert.Equal(["theirs", null], server.Calls.Select(call => call.Headers.GetValueOrDefault("Authorization")));
    }

    [Fact]
    public void SoundGoesToItsOwnServerOnceThatIsKnown()
    {
        server.Open("POST", "/sound", ask => Reply.Done(new System.Text.Json.Nodes.JsonObject { ["audioUrl"] = "/a.wav", ["expireTime"] = 600 }));
        var uploader = caller.Owner.Add<AudioUploader>();
        // No address is set yet: the uploader logs an error and the server hears nothing.
        uploader.StartRoutine(uploader.UploadAudioData([1], "wav"));
        Until(() => Errors.Any());
        Assert.Empty(server.Calls);

        (uploader.API_URL, uploader.authToken) = (server.Root + "sound", "t");
        // The bytes are two little-endian floats: 00 00 80 3F is 1 and 00 00 00 40 is 2, which
        // gives the [1,2] in the body.
        uploader.StartRoutine(uploader.UploadRawAudioData([0, 0, 128, 63, 0, 0, 0, 64], "wav"));
        Until(() => LogLines.Exists(line => line.Text == "音频文件可以通过以下URL访问: /a.wav"));
        Assert.Equal(("Bearer t", """{"audioData":[1,2],"format":"wav"}"""), (server.Calls[0].Headers["Authorization"], TextOf(server.Calls[0])));
    }
}
