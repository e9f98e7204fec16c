using System.Net;
using System.Net.NetworkInformation;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Engine.Base;

namespace Engine.Net;

/// <summary>The one client below all requests and downloads.</summary>
internal static class Transport
{
    private static HttpClient? client;

    // After a change of the network, connections of before lead nowhere, and nobody says so. What is under way keeps its own.
    static Transport() => NetworkChange.NetworkAddressChanged += static (_, _) => Interlocked.Exchange(ref client, null);

    /// <summary>By which proxy a server is asked; none if directly.</summary>
    public static Uri? ProxyFor(Uri server) => new RemoteProxy().GetProxy(server) is { } proxy && proxy != server ? proxy : null;

    public static HttpClient Client
    {
        get
        {
            if (client is { } known) return known;
            var made = Make();
            return Interlocked.CompareExchange(ref client, made, null) ?? made;
        }
    }

    /// <summary>
    /// Sends a request and goes where the server leads it. To another machine it leads only who asks for a file: accounts and
    /// records are for the one that was asked. Where that is not followed, the answer that leads there is the answer.
    /// </summary>
    /// <param name="make">Makes the request for an address, each time anew; told whether its body and what speaks of that is left out.</param>
    public static async Task<HttpResponseMessage> Ask(Uri address, bool isFile, Func<Uri, bool, HttpRequestMessage> make, CancellationToken stop)
    {
        var (plain, refusals) = (false, 0);
        for (var turns = 0; ; turns++)
        {
            using var message = make(address, plain);
            var reply = await Client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, stop);
            if (IsRefusal(reply.StatusCode) && refusals++ < MostRefusals)
            {
                reply.Dispose();
                await Task.Delay(BetweenTries, stop);
                turns--;
                continue;
            }
            if (reply.StatusCode is not (HttpStatusCode.MovedPermanently or HttpStatusCode.Found or HttpStatusCode.SeeOther or HttpStatusCode.TemporaryRedirect or HttpStatusCode.PermanentRedirect)
                || reply.Headers.Location is not { } place) return reply;
            var next = new Uri(address, place);
            var stays = next.Host.Equals(address.Host, StringComparison.OrdinalIgnoreCase);
            // What was asked for in secret is not fetched in the open: it could be exchanged on the way.
            var opens = address.Scheme == Uri.UriSchemeHttps && next.Scheme != Uri.UriSchemeHttps;
            if (turns == MostTurns || next.Scheme is not ("http" or "https") || opens || !stays && !isFile) return reply;
            plain |= reply.StatusCode == HttpStatusCode.SeeOther || (int)reply.StatusCode < 303 && message.Method == HttpMethod.Post
                // A server that has moved to HTTPS wants the same once more.
                && next.PathAndQuery != address.PathAndQuery;
            address = next;
            reply.Dispose();
        }
    }

    // One that leads round in a circle would never end.
    private const int MostTurns = 10;

    // Where a whole class signs in or opens a lesson at once, gateways refuse some questions unread, and none of them a moment later.
    internal const int MostRefusals = 2;
    internal static readonly TimeSpan BetweenTries = TimeSpan.FromSeconds(0.5);

    internal static bool IsRefusal(HttpStatusCode status) => status is HttpStatusCode.ServiceUnavailable or HttpStatusCode.TooManyRequests;

    /// <summary>Ends every request and download without a word to their callers, and closes all connections.</summary>
    public static void Reset()
    {
        Request.Reset();
        Transfer.Reset();
        Interlocked.Exchange(ref client, null)?.Dispose();
    }

    /// <summary>Adds headers as they stand. The transport itself knows the body's length.</summary>
    public static void AddHeaders(HttpRequestMessage message, List<(string Name, string Value)> headers)
    {
        foreach (var (name, value) in headers)
        {
            if (name.Equals("Content-Length", StringComparison.OrdinalIgnoreCase)) continue;
            if (value.AsSpan().IndexOfAny('\r', '\n', '\0') >= 0) throw new HttpRequestException($"The header {name} holds a line break");
            if (message.Headers.TryAddWithoutValidation(name, value)) continue;
            // Headers that speak of a body need one, even on a GET.
            message.Content ??= new ByteArrayContent([]);
            if (!message.Content.Headers.TryAddWithoutValidation(name, value)) throw new HttpRequestException($"\"{name}\" cannot be the name of a header");
        }
    }

    /// <summary>The status line, always in the same words: callers compare it letter by letter.</summary>
    public static string StatusLine(HttpResponseMessage reply)
    {
        using var usual = new HttpResponseMessage(reply.StatusCode);
        return $"HTTP/1.1 {(int)reply.StatusCode} {usual.ReasonPhrase ?? reply.ReasonPhrase}".TrimEnd();
    }

    /// <summary>What went wrong, in the words of whoever noticed; never empty.</summary>
    public static string Describe(Exception e) =>
        string.IsNullOrWhiteSpace(e.Message) ? e.GetType().Name : e.InnerException is AuthenticationException inner ? $"{e.Message} {inner.Message}" : e.Message;

    private static HttpClient Make() => new(new SocketsHttpHandler
    {
        UseCookies = false,
        AllowAutoRedirect = false,
        Proxy = new RemoteProxy(),
        // Proxies of a Windows domain know the learner by his sign-in there.
        DefaultProxyCredentials = CredentialCache.DefaultCredentials,
        ActivityHeadersPropagator = null,
        RequestHeaderEncodingSelector = static (_, _) => Encoding.UTF8,
        ConnectCallback = static async (wish, stop) => new NetworkStream(await Connection.Open(wish.DnsEndPoint, stop), ownsSocket: true),
        SslOptions = { RemoteCertificateValidationCallback = IsTrusted },
    })
    {
        // Large downloads and slow answers are no faults; callers set a time-out where they want one.
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>Schools sign their servers' certificates themselves, and whoever helps a learner needs to know which one his machine lacks.</summary>
    private static bool IsTrusted(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors problems)
    {
        if (problems == SslPolicyErrors.None) return true;
        var reasons = (chain?.ChainStatus ?? []).Select(static status => status.Status).ToArray();
        Log.Warn($"The certificate of {(sender as SslStream)?.TargetHostName} is not trusted ({string.Join(", ", reasons.Select(static reason => reason.ToString()).Prepend(problems.ToString()))}): {certificate?.Subject}, issued by {certificate?.Issuer}, valid until {certificate?.GetExpirationDateString()}");
        return reasons.Contains(X509ChainStatusFlags.NotTimeValid) ? throw new CertificateDateException() : false;
    }

    /// <summary>The system's proxy, but never for servers on this machine: it could not reach them.</summary>
    private sealed class RemoteProxy : IWebProxy
    {
        public ICredentials? Credentials { get => HttpClient.DefaultProxy.Credentials; set { } }
        public Uri? GetProxy(Uri destination) => IsBypassed(destination) ? null : HttpClient.DefaultProxy.GetProxy(destination);
        public bool IsBypassed(Uri host) => host.IsLoopback || HttpClient.DefaultProxy.IsBypassed(host);
    }
}

/// <summary>The server's certificate is not valid on the day that this machine shows: it has run out, or the machine's clock is wrong.</summary>
public sealed class CertificateDateException() : AuthenticationException("The certificate is not valid on the day that this machine shows.");
