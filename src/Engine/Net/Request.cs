using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Engine.Net;

/// <summary>
/// One question to a web server, or for a local file. The answer comes on the main thread in a later frame, never inside
/// the call that sends: through the callback, or to a routine that waits for the request. To be used on the main thread.
/// </summary>
public sealed class Request : IWait, IDisposable
{
    /// <summary>After so long without a byte either way a server counts as gone.</summary>
    internal static TimeSpan Patience = TimeSpan.FromSeconds(60);

    private const long MostOfServer = 64_000_000;

    /// <summary>All answers together that do not tell their lengths get no more room than this. Whoever needs little finds it all the same.</summary>
    private const long MostUntold = 256_000_000, Little = 16_000_000;

    private static long untold;

    private static readonly HashSet<Request> Running = [];

    private readonly string method;
    private readonly List<(string Name, string Value)> headers = [];
    private readonly CancellationTokenSource stop = new();
    private Body? body;
    private Func<byte[], object?>? decode;
    private double? timeOut, silence;
    private long? most;
    private Action<Request>? done;
    private Answer answer = new(Outcome.None);
    private string? text;
    private bool sending, disposed, outlives, isData, isFile, isPeek;
    private Task running = Task.CompletedTask;
    private readonly Decoder letters = Encoding.UTF8.GetDecoder();
    private MemoryStream? arriving;
    private int told;
    private long received, length = -1, sent, toSend;

    private Request(string method, string address) => (this.method, Address) = (method, address);

    public static Request Get(string address) => new("GET", address);

    /// <summary>Asks for the headers only.</summary>
    public static Request Head(string address) => new("HEAD", address);

    /// <summary>Asks whether a file is there, also of servers made safe by the book, which answer to GET only. No more than its beginning comes, however long it is.</summary>
    public static Request Peek(string address) => new Request("GET", address) { isPeek = true }.Header("Range", "bytes=0-0");

    /// <summary>Posts bytes, a text or files as they stand.</summary>
    public static Request Post(string address, Body? body = null) => new("POST", address) { body = body };

    public static Request Put(string address, Body? body = null) => Of("PUT", address, body);

    /// <summary>A request of a kind that somebody else names.</summary>
    public static Request Of(string method, string address, Body? body = null) => new(method, address) { body = body };

    public static Request Post(string address, Form form)
    {
        var (body, type) = form.Encode();
        return Post(address, body).Header("Content-Type", type);
    }

    /// <summary>Sets a header, which goes out exactly as given.</summary>
    public Request Header(string name, string value)
    {
        headers.RemoveAll(header => header.Name.Equals(name, StringComparison.OrdinalIgnoreCase));
        headers.Add((name, value));
        return this;
    }

    /// <summary>Gives up after so many seconds, whatever arrives meanwhile.</summary>
    public Request TimeOut(double seconds)
    {
        timeOut = seconds;
        return this;
    }

    /// <summary>Gives up when for so many seconds no byte has gone either way, in place of the usual 60; however long the whole may take.</summary>
    public Request Silence(double seconds)
    {
        silence = seconds;
        return this;
    }

    /// <summary>Takes an answer of so many bytes at most, in place of the usual 64 million of a server.</summary>
    public Request AtMost(long bytes)
    {
        most = bytes;
        return this;
    }

    /// <summary>Reaches its server even when the program ends meanwhile, which waits a moment for it.</summary>
    public Request Outliving()
    {
        outlives = true;
        return this;
    }

    /// <summary>What is fetched is a file: it may be long, and comes at once or not at all.</summary>
    public Request AsFile()
    {
        isFile = true;
        return Silence(30).AtMost(900_000_000).NoPage();
    }

    /// <summary>The answer is data: a page in its place comes from a network that wants a sign-in, and fails the request.</summary>
    public Request NoPage()
    {
        isData = true;
        return this;
    }

    /// <summary>Makes the answer into something ready to use, on another thread; an exception or none is a data error.</summary>
    public Request Decode(Func<byte[], object?> decode)
    {
        this.decode = decode;
        return this;
    }

    /// <summary>Sends the request, once. The callback runs once, whatever the outcome, unless the request is disposed before.</summary>
    public Request Send(Action<Request>? done = null)
    {
        if (sending) throw new InvalidOperationException("A request is sent once");
        sending = true;
        if (disposed) return this;
        this.done = done;
        Running.Add(this);
        running = Task.Run(Run);
        return this;
    }

    public string Address { get; }

    public bool IsDone => disposed || answer.Outcome != Outcome.None;

    public Outcome Outcome => answer.Outcome;

    public bool Succeeded => answer.Outcome == Outcome.Success;

    /// <summary>What went wrong; empty after a success. Of an HTTP error always the status line, as "HTTP/1.1 404 Not Found".</summary>
    public string Error => answer.Error;

    /// <summary>What broke it off on this machine or on the way; none after an answer of the server.</summary>
    public Exception? Cause => answer.Cause;

    /// <summary>The status that the server answered with; 0 if it did not.</summary>
    public int Status => answer.Status;

    /// <summary>A header of the answer; none if it lacks it.</summary>
    public string? ReplyHeader(string name) => answer.Headers?.GetValueOrDefault(name);

    /// <summary>The body of the answer, also that of an HTTP error.</summary>
    public byte[] Bytes => answer.Bytes;

    /// <summary>The body of the answer as text, in whatever encoding it is.</summary>
    public string Text => text ??= TextBytes.Decode(Bytes);

    /// <summary>
    /// The part of the answer's text that has arrived since the last call. A character that is still on its way comes with
    /// the next part.
    /// </summary>
    public string NewText()
    {
        if (disposed || Volatile.Read(ref arriving) is not { } body) return "";
        // Asked first: what arrives after this is told the next time.
        var whole = IsDone;
        lock (body)
        {
            var part = body.GetBuffer().AsSpan(told, (int)body.Length - told);
            var text = new char[letters.GetCharCount(part, flush: whole)];
            letters.GetChars(part, text, flush: whole);
            var marked = told == 0 && text is ['\uFEFF', ..];
            told += part.Length;
            return new(text, marked ? 1 : 0, text.Length - (marked ? 1 : 0));
        }
    }

    /// <summary>What <see cref="Decode"/> made; it belongs to the caller.</summary>
    public T? Result<T>() where T : class => answer.Result as T;

    /// <summary>How much of the answer's body has arrived so far.</summary>
    public long BytesReceived => Volatile.Read(ref received);

    /// <summary>From 0 to 1; stays at 0 until the end when the server does not tell the length.</summary>
    public float DownloadProgress => Succeeded ? 1 : Share(BytesReceived, Volatile.Read(ref length));

    /// <summary>How much of the body has been sent, from 0 to 1.</summary>
    public float UploadProgress => Succeeded ? 1 : Share(Volatile.Read(ref sent), Volatile.Read(ref toSend));

    /// <summary>Ends the request as a connection error, reported like any other.</summary>
    public void Abort()
    {
        if (!IsDone) stop.Cancel();
    }

    /// <summary>Lets go of the answer, or ends the request without calling back.</summary>
    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        Running.Remove(this);
        stop.Cancel();
        answer = answer with { Bytes = [], Result = null };
        (text, done, arriving) = (null, null, null);
    }

    internal static void Reset()
    {
        Task.WaitAll([.. Running.Where(static request => request.outlives).Select(static request => request.running)], TimeSpan.FromSeconds(3));
        foreach (var request in Running.ToArray()) request.Dispose();
    }

    private static float Share(long part, long whole) => whole <= 0 ? 0 : Math.Min(1, (float)((double)part / whole));

    private async Task Run()
    {
        Answer found;
        using var limit = new CancellationTokenSource(timeOut is { } seconds ? TimeSpan.FromSeconds(seconds) : Timeout.InfiniteTimeSpan);
        using var either = CancellationTokenSource.CreateLinkedTokenSource(stop.Token, limit.Token);
        WaitForMore(either);
        try
        {
            found = WebAddress.IsWeb(Address) ? await AskServer(either) : await ReadFile(either);
        }
        catch (Exception e)
        {
            if (either.IsCancellationRequested && !stop.IsCancellationRequested) e = new TimeoutException("Request timeout", e);
            found = new(Outcome.ConnectionError, Transport.Describe(e)) { Cause = e };
        }
        if (found.Outcome == Outcome.Success && decode is not null) found = Decoded(found, decode);
        MainThread.Post(() => Finish(found));
    }

    private void Finish(Answer found)
    {
        if (stop.IsCancellationRequested)
        {
            (found.Result as IDisposable)?.Dispose();
            found = new(Outcome.ConnectionError, "Request aborted");
        }
        if (disposed) return;
        Running.Remove(this);
        answer = found;
        try { done?.Invoke(this); }
        catch (Exception e) { Log.Error($"What follows the answer of {WebAddress.WithoutQuery(Address)} failed", e); }
    }

    private void WaitForMore(CancellationTokenSource stop)
    {
        // The last piece of a body may still be on its way out when the answer is complete.
        try { stop.CancelAfter(silence is { } seconds ? TimeSpan.FromSeconds(seconds) : Patience); }
        catch (ObjectDisposedException) { }
    }

    private async Task<Answer> AskServer(CancellationTokenSource stop)
    {
        // Whoever asks for a file says nothing of himself.
        var saysNothing = body is null && method is "GET" or "HEAD" && headers.TrueForAll(static header => SaysNothing(header.Name));
        using var reply = await Transport.Ask(WebAddress.Escape(Address), saysNothing, (address, plain) => Make(address, plain, stop), stop.Token);
        var replyHeaders = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (var (name, values) in reply.Headers.NonValidated.Concat(reply.Content.Headers.NonValidated)) replyHeaders[name] = values.ToString();
        var expected = method == "HEAD" ? 0 : reply.Content.Headers.ContentLength;
        await using var stream = await reply.Content.ReadAsStreamAsync(stop.Token);
        var bytes = await Transport.Reading(isPeek ? ReadBeginning(stream, stop) : ReadAll(stream, expected, stop, expected is null ? Math.Min(most ?? MostOfServer, MostUntold) : most ?? MostOfServer));
        if (isData && reply.IsSuccessStatusCode) ForeignPageException.Check(WebAddress.Escape(Address), reply.Content.Headers, bytes, isFile || isPeek);
        // One that leads elsewhere, where nobody follows it, is no answer either.
        var failed = (int)reply.StatusCode >= 300;
        return new(failed ? Outcome.HttpError : Outcome.Success, failed ? Transport.StatusLine(reply) : "", (int)reply.StatusCode, replyHeaders, bytes);
    }

    private HttpRequestMessage Make(Uri address, bool plain, CancellationTokenSource stop)
    {
        var message = new HttpRequestMessage(plain ? HttpMethod.Get : new HttpMethod(method), address);
        if (!plain) message.Content = body?.ToContent((now, all) =>
        {
            WaitForMore(stop);
            Volatile.Write(ref sent, now);
            Volatile.Write(ref toSend, all);
        });
        // Who asks is told to the one address only, wherever on its machine the server has moved with it.
        var isSame = address.PathAndQuery == WebAddress.Escape(Address).PathAndQuery;
        Transport.AddHeaders(message, headers.FindAll(header => IsOfBody(header.Name) ? !plain : isSame || SaysNothing(header.Name)));
        return message;
    }

    private static bool IsOfBody(string header) => header.StartsWith("Content-", StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether a header says nothing of who asks.</summary>
    private static bool SaysNothing(string header) => header.ToUpperInvariant() is "ACCEPT" or "ACCEPT-ENCODING" or "RANGE" or "USER-AGENT";

    private async Task<Answer> ReadFile(CancellationTokenSource stop)
    {
        if (method is not ("GET" or "HEAD")) throw new NotSupportedException($"{method} needs a web address");
        await using var file = Disk.OpenRead(WebAddress.LocalPath(Address));
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase) { ["Content-Length"] = file.Length.ToString() };
        return new(Outcome.Success, "", 200, headers, method == "HEAD" || isPeek ? [] : await ReadAll(file, file.Length, stop, most ?? long.MaxValue, end: file.Length));
    }

    /// <summary>As much as tells a file from a page; a server that knows no ranges would send all of it.</summary>
    private static async Task<byte[]> ReadBeginning(Stream stream, CancellationTokenSource stop)
    {
        var beginning = new byte[2000];
        return beginning[..await stream.ReadAtLeastAsync(beginning, beginning.Length, throwOnEndOfStream: false, stop.Token)];
    }

    private async Task<byte[]> ReadAll(Stream stream, long? expected, CancellationTokenSource stop, long limit, long end = long.MaxValue)
    {
        Volatile.Write(ref length, expected ?? -1);
        // A server may promise more than it sends, so not all that it promises is set aside at once.
        var bytes = new MemoryStream((int)Math.Min(expected ?? 0, 1 << 24));
        Volatile.Write(ref arriving, bytes);
        // An endless answer would fill the memory, and one that does not tell its length is copied again and again as it grows.
        if (expected > limit) throw new InvalidDataException($"The answer is longer than {limit} bytes");
        var buffer = new byte[65536];
        try
        {
            for (int count; (count = await stream.ReadAsync(buffer.AsMemory(0, (int)Math.Min(buffer.Length, end - bytes.Length)), stop.Token)) > 0;)
            {
                WaitForMore(stop);
                if (bytes.Length + count > limit) throw new InvalidDataException($"The answer is longer than {limit} bytes");
                lock (bytes)
                {
                    // So much has come that the rest will come as well.
                    if (bytes.Length > 1 << 26 && bytes.Capacity < expected) bytes.Capacity = (int)Math.Min(expected.Value, Array.MaxLength);
                    bytes.Write(buffer, 0, count);
                }
                Volatile.Write(ref received, bytes.Length);
                if (expected is null && Interlocked.Add(ref untold, count) > MostUntold && bytes.Length > Little) throw new InvalidDataException("The answer does not end, and others do not either");
            }
        }
        finally { if (expected is null) Interlocked.Add(ref untold, -bytes.Length); }
        return bytes.Length == bytes.Capacity ? bytes.GetBuffer() : bytes.ToArray();
    }

    private static Answer Decoded(Answer found, Func<byte[], object?> decode)
    {
        try
        {
            return decode(found.Bytes) is { } result ? found with { Result = result } : found with { Outcome = Outcome.DataError, Error = "The data cannot be read" };
        }
        catch (Exception e)
        {
            return found with { Outcome = Outcome.DataError, Error = Transport.Describe(e) };
        }
    }

    private sealed record Answer(Outcome Outcome, string Error = "", int Status = 0, Dictionary<string, string>? Headers = null, byte[]? Body = null)
    {
        public byte[] Bytes { get; init; } = Body ?? [];
        public object? Result { get; init; }
        public Exception? Cause { get; init; }
    }
}
