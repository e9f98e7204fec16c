using Engine.Scenes;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>Requests of all kinds, and answers that come too late.</summary>
public sealed class HttpPortTests : PlayerTest
{
    private readonly FileServer server = new(Path.GetTempPath());
    private readonly HTTPDataPort port = new SceneObject().Add<HTTPDataPort>();
    private readonly List<string> told = [];
    private TaskCompletionSource held = new();

    public HttpPortTests()
    {
        held.SetResult();
        server.Between = async (context, _) =>
        {
            using var body = new StreamReader(context.Request.Body);
            var text = await body.ReadToEndAsync();
            await held.Task;
            if (context.Request.Path == "/none") context.Response.StatusCode = 404;
            await context.Response.WriteAsync($"{context.Request.Method} {context.Request.Path}{context.Request.QueryString} {context.Request.ContentType} {context.Request.Headers["X-Lab"]} {text}");
        };
        port.InitializePort(server.Root, new Dictionary<string, string> { ["X-Lab"] = "1" }, 0);
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
    }

    private void Done(HTTPResponseResult result) => told.Add(result.text);

    private string Ask(IEnumerator<IWait?> steps)
    {
        var routine = port.StartRoutine(steps);
        Until(() => routine.IsDone);
        return told[^1];
    }

    [Fact]
    public void EveryKindOfRequestArrivesAsItWasMeant()
    {
        Assert.Equal("GET /a?x=1&%E5%8E%8B=a%20b  1 ", Ask(port.SendGet("/a?x=1", new Dictionary<string, string?> { ["压"] = "a b" }, done: Done)));
        Assert.Equal("POST /a application/json 1 {}", Ask(port.SendPostJson("a", "{}", done: Done)));
        Assert.Equal("POST /a application/octet-stream 2 raw", Ask(port.SendPostRaw("a", "raw"u8.ToArray(), "", headers: new Dictionary<string, string?> { ["X-Lab"] = "2" }, done: Done)));
        var form = new Dictionary<string, string?> { ["k"] = "a b" };
        Assert.Equal("POST /a application/x-www-form-urlencoded 1 k=a%20b", Ask(port.SendRequest("a", "put", null, null, form, "{}", null, null, Done, null)));
        Assert.Equal("PUT /a text/plain 1 x", Ask(port.SendRequest(server.Root + "a", "put", null, null, null, "x", null, "text/plain", Done, null)));
        Assert.Contains("404", Ask(port.SendGet("none", done: Done, failed: told.Add)));
        Assert.Equal((30, told[0]), (port.timeoutSeconds, port.GetLatestResponseText()));
    }

    [Fact]
    public void WhatComesAfterTheClosingIsDropped()
    {
        held = new();
        var routine = port.StartRoutine(port.SendGet("a", done: Done, failed: told.Add));
        Frames(5);
        port.ClosePort();
        held.SetResult();
        Until(() => routine.IsDone);
        Assert.Empty(told);
        Assert.Null(port.GetLatestResponse());
        Assert.Equal("HTTP 数据站未启用", Ask(port.SendGet("a", failed: told.Add)));
        // Another one closes none.
        port.InitializePort("");
        new SceneObject().Add<HTTPDataPort>();
        Assert.True(port.IsOpen);
    }
}
