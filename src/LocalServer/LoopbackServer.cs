using System.Net;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace LocalServer;

/// <summary>One request as it arrived; the path is unescaped.</summary>
public sealed record Call(string Method, string Path, string Query, IReadOnlyDictionary<string, string> Headers, byte[] Body);

/// <summary>
/// A web server that only this machine can reach. It runs from its creation until it is disposed, many at a time if
/// need be.
/// </summary>
public abstract class LoopbackServer : IHttpApplication<HttpContext>, IDisposable
{
    // The bare server, without a host around it: that would take over the program's Ctrl+C and read settings of its own.
    private static readonly IServiceProvider Services =
        new ServiceCollection().AddSingleton<ILoggerFactory>(NullLoggerFactory.Instance).BuildServiceProvider();

    private const string ServerName = "LoopbackServer";

    private readonly KestrelServer server;
    private readonly List<Call> calls = [];

    /// <param name="port">0 takes any free one. A port that is taken is an <see cref="IOException"/>.</param>
    protected LoopbackServer(int port)
    {
        var options = new KestrelServerOptions { ApplicationServices = Services, AddServerHeader = false };
        // Uploads of any size, and readers as slow as they like.
        (options.Limits.MaxRequestBodySize, options.Limits.MinRequestBodyDataRate, options.Limits.MinResponseDataRate) = (null, null, null);
        options.Listen(IPAddress.Loopback, port);
        var sockets = new SocketTransportFactory(Options.Create(new SocketTransportOptions()), NullLoggerFactory.Instance);
        server = new KestrelServer(Options.Create(options), sockets, NullLoggerFactory.Instance);
        Task.Run(() => server.StartAsync(this, default)).GetAwaiter().GetResult();
        Root = server.Features.GetRequiredFeature<IServerAddressesFeature>().Addresses.First() + "/";
    }

    /// <summary>Whether the server at an address of this machine is one of these, whichever program runs it.</summary>
    internal static bool Answers(Uri address)
    {
        try
        {
            using var client = new HttpClient(new SocketsHttpHandler { UseProxy = false }) { Timeout = TimeSpan.FromSeconds(1) };
            using var reply = client.Send(new(HttpMethod.Head, address));
            return reply.Headers.Server.ToString() == ServerName;
        }
        catch (Exception e) when (e is HttpRequestException or OperationCanceledException) { return false; }
    }

    /// <summary>The address that all paths follow, such as "http://127.0.0.1:9800/".</summary>
    public string Root { get; }

    /// <summary>Keeps every request with its body in <see cref="Calls"/>.</summary>
    public bool Recording { get; set; }

    public IReadOnlyList<Call> Calls
    {
        get { lock (calls) return [.. calls]; }
    }

    /// <summary>Answers in place of the server, whose own way to answer it is handed.</summary>
    public Func<HttpContext, RequestDelegate, Task>? Between { get; set; }

    /// <summary>Stops at once; whoever still waits for an answer is cut off.</summary>
    public virtual void Dispose()
    {
        Task.Run(() => server.StopAsync(new CancellationToken(true))).GetAwaiter().GetResult();
        server.Dispose();
        GC.SuppressFinalize(this);
    }

    protected abstract Task Answer(HttpContext context);

    HttpContext IHttpApplication<HttpContext>.CreateContext(IFeatureCollection features) => new DefaultHttpContext(features) { RequestServices = Services };

    void IHttpApplication<HttpContext>.DisposeContext(HttpContext context, Exception? exception) { }

    async Task IHttpApplication<HttpContext>.ProcessRequestAsync(HttpContext context)
    {
        context.Response.Headers.Server = ServerName;
        if (Recording) await Record(context.Request);
        try
        {
            await (Between?.Invoke(context, Answer) ?? Answer(context));
        }
        catch (Exception e) when (!context.RequestAborted.IsCancellationRequested)
        {
            Console.Error.WriteLine($"{GetType().Name}, {context.Request.Method} {context.Request.Path}: {e}");
            if (context.Response.HasStarted) context.Abort();
            else context.Response.StatusCode = 500;
        }
        catch (Exception) { /* The client has left. */ }
    }

    private async Task Record(HttpRequest request)
    {
        var body = new MemoryStream();
        await request.Body.CopyToAsync(body);
        var headers = request.Headers.ToDictionary(header => header.Key, header => header.Value.ToString(), StringComparer.OrdinalIgnoreCase);
        lock (calls) calls.Add(new(request.Method, request.Path.Value ?? "", request.QueryString.Value ?? "", headers, body.ToArray()));
        body.Position = 0;
        request.Body = body;
    }
}
