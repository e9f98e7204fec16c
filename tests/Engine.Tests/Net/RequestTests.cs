using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Engine.Net;
using Engine.Scenes;
using LocalServer;

namespace Engine.Tests.Net;

public class RequestTests : ServerTest
{
    [Theory]
    [InlineData("课程 1/#Windows/[struct]/泵 a+b.glb")]
    [InlineData("100%/50%zz.txt")]
    public void Folder_marks_blanks_and_Chinese_reach_the_server_as_they_are(string name)
    {
        Serve(name, "x"u8.ToArray());
        Assert.Equal("x", Answered(Request.Get(Server.Root + name)).Text);
    }

    [Fact]
    public void Escapes_in_an_address_stay_letter_by_letter()
    {
        var line = "";
        Server.On("/a/b").Answer(context =>
        {
            line = context.Features.Get<Microsoft.AspNetCore.Http.Features.IHttpRequestFeature>()!.RawTarget;
            return Task.CompletedTask;
        });
        Answered(Request.Get(Server.Root + "a/%62?sign=%7e%2f+=&q=泵|"));
        Assert.Equal("/a/%62?sign=%7e%2f+=&q=%E6%B3%B5%7C", line);
    }

    [Theory]
    [InlineData(404, "HTTP/1.1 404 Not Found")]
    [InlineData(500, "HTTP/1.1 500 Internal Server Error")]
    public void An_error_status_is_told_by_its_line_and_keeps_its_body(int status, string error)
    {
        Server.On("/a").Answer(status, "原因");
        var request = Answered(Request.Get(Server.Root + "a"));
        Assert.Equal((Outcome.HttpError, error, status, "原因"), (request.Outcome, request.Error, request.Status, request.Text));
    }

    /// <summary>As where a whole class signs in at once, and a gateway lets only so many through.</summary>
    [Theory]
    [InlineData(503)]
    [InlineData(429)]
    public void What_a_gateway_refuses_for_a_moment_is_asked_again(int status)
    {
        var received = "";
        Server.On("/a").Answer(async context => received = await new StreamReader(context.Request.Body).ReadToEndAsync());
        Server.On("/a").Times(2).Answer(status);
        Assert.Equal((true, "password"), (Answered(Request.Post(Server.Root + "a", "password")).Succeeded, received));
    }

    [Fact]
    public void Nobody_listening_a_hang_up_and_a_line_cut_half_way_are_connection_errors()
    {
        var address = Serve("a", Noise(300_000));
        Server.On("/refused").Refuse();
        Server.On("/a").CutAfter(100_000);
        var closed = new FileServer(Folder);
        closed.Dispose();
        foreach (var request in new[] { Request.Get(closed.Root), Request.Get(Server.Root + "refused"), Request.Get(address), Request.Get("http://"), Request.Post("/no/web/address") })
        {
            Answered(request);
            Assert.Equal(Outcome.ConnectionError, request.Outcome);
            Assert.NotEmpty(request.Error);
            Assert.Empty(request.Bytes);
        }
    }

    [Fact]
    public void Headers_go_out_as_given()
    {
        Server.On("/a").Answer(200);
        Answered(Request.Get(Server.Root + "a").Header("Authorization", "raw token, no scheme").Header("Content-Type", "application/json;charset=utf-8").Header("dir", "课程"));
        Answered(Request.Post(Server.Root + "a", "{}").Header("Content-Type", "Application/json").Header("Authorization", "").Header("Content-Length", "7"));
        var (get, post) = (Server.Calls[0].Headers, Server.Calls[1].Headers);
        Assert.Equal(("raw token, no scheme", "application/json;charset=utf-8"), (get["Authorization"], get["Content-Type"]));
        Assert.Equal(("Application/json", "", "2"), (post["Content-Type"], post["Authorization"], post["Content-Length"]));
        Assert.False(get.ContainsKey("Accept-Encoding"));

        var split = Answered(Request.Get(Server.Root + "a").Header("Authorization", "x\r\nEvil: 1"));
        Assert.Equal((Outcome.ConnectionError, 2), (split.Outcome, Server.Calls.Count));
    }

    [Fact]
    public void Forms_keep_the_order_of_their_fields()
    {
        Server.On("/a").Answer(200);
        Answered(Request.Post(Server.Root + "a", new Form().Add("名", "a=b&c+d").Add("x", "")));
        var file = Path.Combine(Folder, "report.pdf");
        File.WriteAllText(file, "%PDF");
        Answered(Request.Post(Server.Root + "a", new Form().Add("b", "1").AddFile("file", "报告\"1\".pdf", new Body().AddFile(file), "application/pdf").Add("a", "2")));

        var (plain, parts) = (Server.Calls[0], Server.Calls[1]);
        Assert.Equal(("application/x-www-form-urlencoded", "%E5%90%8D=a%3Db%26c%2Bd&x="), (plain.Headers["Content-Type"], Encoding.UTF8.GetString(plain.Body)));
        var boundary = parts.Headers["Content-Type"]["multipart/form-data; boundary=".Length..];
        Assert.Equal(
            $"--{boundary}\r\nContent-Disposition: form-data; name=\"b\"\r\n\r\n1\r\n" +
            $"--{boundary}\r\nContent-Disposition: form-data; name=\"file\"; filename=\"报告%221%22.pdf\"\r\nContent-Type: application/pdf\r\n\r\n%PDF\r\n" +
            $"--{boundary}\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n2\r\n--{boundary}--\r\n",
            Encoding.UTF8.GetString(parts.Body));
    }

    [Fact]
    public void A_large_file_is_sent_from_disk_with_progress()
    {
        const long size = 200 << 20;
        var path = Path.Combine(Folder, "large");
        using (var file = File.Create(path)) file.SetLength(size);
        Server.Recording = false;
        var (arrived, middle) = (0L, new TaskCompletionSource());
        Server.On("/up").Answer(async context =>
        {
            var buffer = new byte[1 << 20];
            for (int count; (count = await context.Request.Body.ReadAsync(buffer)) > 0;)
                if ((arrived += count) > size / 2) await middle.Task;
        });
        var before = GC.GetTotalAllocatedBytes();
        using var request = Request.Post(Server.Root + "up", new Body().Add("<").AddFile(path).Add(">")).Send();
        Until(() => request.UploadProgress > 0.5f);
        Assert.InRange(request.UploadProgress, 0.5f, 0.9f);
        middle.SetResult();
        Until(() => request.IsDone);

        Assert.Equal((Outcome.Success, size + 2, 1f), (request.Outcome, arrived, request.UploadProgress));
        Assert.True(GC.GetTotalAllocatedBytes() - before < size, "The file went through memory whole");
    }

    [Fact]
    public void A_head_tells_headers_and_leaves_the_body()
    {
        var request = Answered(Request.Head(Serve("a", Noise(5000))));
        Assert.Equal((Outcome.Success, "5000", 0), (request.Outcome, request.ReplyHeader("content-length"), request.Bytes.Length));
    }

    [Fact]
    public void Aborted_and_timed_out_requests_end_as_connection_errors_and_disposed_ones_in_silence()
    {
        Server.On("/a").After(new TaskCompletionSource().Task);
        var answers = new List<string>();
        var late = Request.Get(Server.Root + "a").TimeOut(0.05).Send(request => answers.Add(request.Error));
        Until(() => late.IsDone);
        var aborted = Request.Get(Server.Root + "a").Send(request => answers.Add(request.Error));
        var disposed = Request.Get(Server.Root + "a").Send(request => answers.Add("disposed"));
        disposed.Dispose();
        aborted.Abort();
        Assert.False(aborted.IsDone);
        Until(() => aborted.IsDone);
        Assert.Equal(["Request timeout", "Request aborted"], answers);
        Assert.True(disposed.IsDone);
    }

    [Fact]
    public void A_routine_waits_for_its_answer_and_takes_the_request_with_it_when_it_is_stopped()
    {
        var caller = new SceneObject("Caller").Add<Caller>();
        caller.StartRoutine(caller.Ask(Serve("a", "回答"u8.ToArray())));
        Until(() => caller.Heard.Count > 0);
        Assert.Equal(["回答"], caller.Heard);

        Server.On("/a").After(new TaskCompletionSource().Task);
        caller.StartRoutine(caller.Ask(Server.Root + "a"));
        var request = caller.Last!;
        Frames(2);
        Assert.False(request.IsDone);
        caller.Owner.Destroy();
        Frames();
        Assert.True(request.IsDone);
    }

    [Fact]
    public void Servers_on_this_machine_are_reached_past_the_systems_proxy()
    {
        var usual = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new System.Net.WebProxy("http://127.0.0.1:1");
        try { Assert.True(Answered(Request.Get(Serve("a", []))).Succeeded); }
        finally { HttpClient.DefaultProxy = usual; }
    }

    [Fact]
    public void A_failing_callback_is_logged_without_the_query_of_the_address()
    {
        var address = Serve("a", []);
        var request = Request.Get(address + "?token=secret").Send(_ => throw new InvalidOperationException("broken"));
        Until(() => request.IsDone);
        Assert.Equal([$"What follows the answer of {address} failed: broken"], Errors);
    }

    private sealed class Caller : Component
    {
        public readonly List<string> Heard = [];
        public Request? Last;

        public IEnumerator<IWait?> Ask(string address)
        {
            using var request = Last = Request.Get(address).Send();
            yield return request;
            Heard.Add(request.Text);
        }
    }

    [Fact]
    public void A_server_that_takes_everything_and_never_answers_counts_as_gone()
    {
        var usual = Request.Patience;
        Request.Patience = TimeSpan.FromSeconds(0.3);
        try
        {
            Server.On("/sign-in").Answer(context => Task.Delay(-1, context.RequestAborted));
            Assert.IsType<TimeoutException>(Answered(Request.Post(Server.Root + "sign-in", "password")).Cause);
        }
        finally { Request.Patience = usual; }
    }

    /// <summary>A film is asked for before it is shown, also of servers that know neither HEAD nor ranges.</summary>
    [Fact]
    public void Of_a_long_file_that_is_only_looked_for_no_more_than_the_beginning_comes()
    {
        Server.On("/a").Answer(async context =>
        {
            context.Response.StatusCode = context.Request.Method == "GET" ? 200 : 403;
            context.Response.ContentLength = 5_000_000_000;
            await context.Response.Body.WriteAsync(new byte[100_000]);
            await Task.Delay(Timeout.Infinite, context.RequestAborted);
        });
        Assert.True(Answered(Request.Peek(Server.Root + "a")).Succeeded);
        Assert.Equal(404, Answered(Request.Peek(Server.Root + "b")).Status);
    }

    [Fact]
    public void An_answer_without_end_is_broken_off()
    {
        Server.On("/a").Answer(async context =>
        {
            for (var piece = new byte[1 << 16]; ;) await context.Response.Body.WriteAsync(piece, context.RequestAborted);
        });
        var request = Answered(Request.Get(Server.Root + "a").AtMost(1_000_000));
        Assert.Equal((Outcome.ConnectionError, "The answer is longer than 1000000 bytes"), (request.Outcome, request.Error));
        Assert.Equal("The answer is longer than 256000000 bytes", Answered(Request.Get(Server.Root + "a").AsFile()).Error);
        // A server that sends them for one file sends them for all, and they fill the memory together.
        Request[] many = [.. Enumerable.Range(0, 4).Select(_ => Request.Get(Server.Root + "a").AsFile().Send())];
        Until(() => many.All(request => request.IsDone));
        Assert.Contains(many, request => request.Error.StartsWith("The answer does not end", StringComparison.Ordinal));

        Server.On("/a").Length(1L << 40).Answer(async context =>
        {
            await context.Response.Body.WriteAsync(new byte[1], context.RequestAborted);
            await Task.Delay(-1, context.RequestAborted);
        });
        Assert.Equal("The answer is longer than 900000000 bytes", Answered(Request.Get(Server.Root + "a").AsFile()).Error);
    }

    [Theory]
    [InlineData("POST", 307, true, "")]
    [InlineData("POST", 307, false, "POST password")]
    [InlineData("POST", 302, true, "")]
    [InlineData("POST", 302, false, "GET ")]
    [InlineData("GET", 302, true, "GET ")]
    [InlineData("GET with a token", 302, true, "")]
    [InlineData("GET with a token", 302, false, "GET ")]
    public void Account_and_record_go_to_no_other_machine(string asked, int status, bool elsewhere, string arrived)
    {
        using var other = new FileServer(Folder) { Recording = true };
        var place = elsewhere ? other.Root.Replace("127.0.0.1", "localhost") : other.Root;
        Server.On("/a").Answer(context =>
        {
            (context.Response.StatusCode, context.Response.Headers.Location) = (status, place + "b");
            return Task.CompletedTask;
        });
        Serve("b", "x"u8.ToArray());
        var request = asked == "POST" ? Request.Post(Server.Root + "a", "password") : Request.Get(Server.Root + "a");
        if (asked.EndsWith("token")) request.Header("Authorization", "token");
        Answered(request);
        Assert.Equal(arrived, string.Concat(other.Calls.Select(call => $"{call.Method} {Encoding.UTF8.GetString(call.Body)}")));
        if (arrived == "") Assert.Equal((Outcome.HttpError, status), (request.Outcome, request.Status));
    }

    /// <summary>As when it moves to HTTPS, which is another port of the same machine.</summary>
    [Theory]
    [InlineData("a", 301, "POST token password")]
    [InlineData("a", 302, "POST token password")]
    [InlineData("a", 303, "GET token ")]
    [InlineData("b", 301, "GET  ")]
    [InlineData("b", 307, "POST  password")]
    public void A_server_that_has_moved_is_asked_again_and_nobody_else_gets_the_token(string path, int status, string arrived)
    {
        using var other = new FileServer(Folder) { Recording = true };
        Server.On("/a").Answer(context =>
        {
            (context.Response.StatusCode, context.Response.Headers.Location) = (status, other.Root + path);
            return Task.CompletedTask;
        });
        Answered(Request.Post(Server.Root + "a", "password").Header("token", "token"));
        var call = Assert.Single(other.Calls);
        Assert.Equal(arrived, $"{call.Method} {call.Headers.GetValueOrDefault("token")} {Encoding.UTF8.GetString(call.Body)}");
    }

    [Fact]
    public void Of_several_addresses_the_first_that_answers_is_taken()
    {
        var tried = new List<string>();
        async Task<MemoryStream> Connect(IPAddress address, CancellationToken stop)
        {
            tried.Add($"{address}");
            if (address.ToString().EndsWith('1')) await Task.Delay(-1, stop);
            if (address.ToString().EndsWith('2')) throw new IOException("refused");
            return new();
        }
        string First(params string[] addresses)
        {
            tried.Clear();
            var first = Task.Run(() => Connection.First([.. addresses.Select(IPAddress.Parse)], Connect, default));
            Until(() => first.IsCompleted);
            if (first.Exception?.InnerException is { } problem) tried.Add(problem.GetType().Name);
            return string.Join(' ', tried);
        }
        Assert.Equal("10.0.0.1 10.0.0.2 10.0.0.3", First("10.0.0.1", "10.0.0.2", "10.0.0.3", "10.0.0.4"));
        Assert.Equal("10.0.0.2 IOException", First("10.0.0.2"));
        Assert.Equal("SocketException", First());
    }

    [Theory]
    [InlineData(1, typeof(AuthenticationException))]
    [InlineData(-1, typeof(CertificateDateException))]
    public void A_certificate_that_is_not_trusted_is_named_in_the_log(int daysLeft, Type told)
    {
        using var key = RSA.Create(2048);
        using var own = new CertificateRequest("CN=school.example", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1).CreateSelfSigned(DateTimeOffset.Now.AddDays(-2), DateTimeOffset.Now.AddDays(daysLeft));
        using var certificate = X509CertificateLoader.LoadPkcs12(own.Export(X509ContentType.Pfx), null);
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var serving = Task.Run(() =>
        {
            using var stream = new SslStream(listener.AcceptTcpClient().GetStream());
            stream.AuthenticateAsServer(certificate);
        }, TestContext.Current.CancellationToken);
        var request = Answered(Request.Get($"https://127.0.0.1:{((IPEndPoint)listener.LocalEndpoint).Port}/a"));
        Assert.Equal((HttpRequestError.SecureConnectionError, told), (((HttpRequestException)request.Cause!).HttpRequestError, request.Cause.InnerException!.GetType()));
        Assert.Contains(LogLines, line => line.Text.Contains("CN=school.example") && line.Text.Contains("127.0.0.1"));
        Until(() => serving.IsCompleted);
    }

    [Fact]
    public void Films_take_the_way_that_everything_else_takes()
    {
        var usual = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy("http://proxy:8080");
        try { Assert.Equal((null, new Uri("http://proxy:8080")), (Transport.ProxyFor(new("http://127.0.0.1:9800/a")), Transport.ProxyFor(new("http://school/a")))); }
        finally { HttpClient.DefaultProxy = usual; }
        Assert.Null(Transport.ProxyFor(new("http://school/a")));
    }

    [Fact]
    public void A_way_round_in_a_circle_is_a_failure()
    {
        Server.On("/a").Answer(context =>
        {
            (context.Response.StatusCode, context.Response.Headers.Location) = (302, "/a");
            return Task.CompletedTask;
        });
        Assert.Equal(Outcome.HttpError, Answered(Request.Get(Server.Root + "a")).Outcome);
        using var download = Download.Start(Server.Root + "a", Path.Combine(Folder, "copy"));
        Until(() => download.IsDone);
        Assert.Equal((Outcome.HttpError, false), (download.Outcome, File.Exists(download.Path)));
    }
}
