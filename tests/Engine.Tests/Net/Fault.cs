using LocalServer;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace Engine.Tests;

public static class Faults
{
    /// <summary>Something to go wrong with a path such as "/a/泵.glb", from now on. The newest fault that fits holds.</summary>
    public static Fault On(this LoopbackServer server, string path)
    {
        var (fault, older) = (new Fault(path), server.Between);
        server.Between = (context, usual) => fault.Takes(context.Request) ? fault.Apply(context, usual) : older?.Invoke(context, usual) ?? usual(context);
        return fault;
    }

    /// <summary>From now on all goes well again.</summary>
    public static void Mend(this LoopbackServer server) => server.Between = null;
}

/// <summary>What goes wrong with one path, at a test's wish. The wishes can be combined.</summary>
public sealed class Fault
{
    private readonly string path;
    private string? method;
    private int left = int.MaxValue;
    private Func<Task>? before;
    private RequestDelegate? answer;
    private bool refuse, ignoreRange, changeLength;
    private long? cutAfter, length;

    internal Fault(string path) => this.path = path;

    /// <summary>Only for requests of this method.</summary>
    public Fault For(string method)
    {
        this.method = method;
        return this;
    }

    /// <summary>Only for so many requests.</summary>
    public Fault Times(int count)
    {
        left = count;
        return this;
    }

    public Fault Delay(TimeSpan time)
    {
        before = () => Task.Delay(time);
        return this;
    }

    /// <summary>Answers only when the task has ended.</summary>
    public Fault After(Task task)
    {
        before = () => task;
        return this;
    }

    /// <summary>Hangs up without an answer.</summary>
    public Fault Refuse()
    {
        refuse = true;
        return this;
    }

    /// <summary>Answers something else.</summary>
    public Fault Answer(int status, string body = "") => Answer(context =>
    {
        context.Response.StatusCode = status;
        return context.Response.WriteAsync(body);
    });

    public Fault Answer(RequestDelegate answer)
    {
        this.answer = answer;
        return this;
    }

    /// <summary>Hangs up when so many bytes of the body have gone out.</summary>
    public Fault CutAfter(long bytes)
    {
        cutAfter = bytes;
        return this;
    }

    /// <summary>Answers with the whole file to whoever asks for a piece.</summary>
    public Fault IgnoreRange()
    {
        ignoreRange = true;
        return this;
    }

    /// <summary>Tells another length than the true one, or none. A wrong one only suits HEAD.</summary>
    public Fault Length(long? bytes)
    {
        (changeLength, length) = (true, bytes);
        return this;
    }

    /// <summary>Whether the fault strikes this request; counts it if so.</summary>
    internal bool Takes(HttpRequest request) =>
        request.Path.Value == path && (method is null || method == request.Method) && Interlocked.Decrement(ref left) >= 0;

    internal async Task Apply(HttpContext context, RequestDelegate usual)
    {
        if (before is not null) await before().WaitAsync(context.RequestAborted);
        if (refuse)
        {
            context.Abort();
            return;
        }
        if (ignoreRange) context.Request.Headers.Remove("Range");
        if (changeLength) context.Response.OnStarting(() =>
        {
            context.Response.ContentLength = length;
            return Task.CompletedTask;
        });
        var cut = cutAfter is { } bytes ? new CutStream(context.Response.Body, bytes) : null;
        if (cut is not null) context.Features.Set<IHttpResponseBodyFeature>(new StreamResponseBodyFeature(cut));
        await (answer ?? usual)(context);
        // Where no length was promised, a client would take the piece for the whole.
        if (cut is { IsOver: true } && context.Response.ContentLength is null) context.Abort();
    }

    /// <summary>Lets so many bytes through. The server hangs up by itself when a body ends before its promised length.</summary>
    private sealed class CutStream(Stream inner, long left) : Stream
    {
        public bool IsOver => left == 0;

        public override async ValueTask WriteAsync(ReadOnlyMemory<byte> buffer, CancellationToken stop = default)
        {
            var count = (int)Math.Min(left, buffer.Length);
            left -= count;
            if (count > 0) await inner.WriteAsync(buffer[..count], stop);
        }

        public override Task WriteAsync(byte[] buffer, int offset, int count, CancellationToken stop) => WriteAsync(buffer.AsMemory(offset, count), stop).AsTask();
        public override Task FlushAsync(CancellationToken stop) => inner.FlushAsync(stop);
        public override bool CanRead => false;
        public override bool CanSeek => false;
        public override bool CanWrite => true;
        public override long Length => throw new NotSupportedException();
        public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }
        public override void Flush() => throw new NotSupportedException();
        public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();
        public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
        public override void SetLength(long value) => throw new NotSupportedException();
        public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    }
}
