using System.Net;
using System.Net.Http.Headers;
using Engine.Base;

namespace Engine.Net;

/// <summary>How a file is to be fetched.</summary>
internal readonly record struct TransferOptions()
{
    /// <summary>Is content with the file at the path if it has the server's length, or if the server cannot be asked.</summary>
    public bool Reuse { get; init; }

    /// <summary>A file that spares asking the server when there is none at the path.</summary>
    public string? Shipped { get; init; }

    /// <summary>Continues the file at the path itself in place of a temporary one.</summary>
    public bool InPlace { get; init; }

    public long BytesPerRequest { get; init; } = long.MaxValue;
}

/// <summary>The work behind downloads: one at a time for each path.</summary>
internal sealed class Transfer
{
    /// <summary>How long a server may take to say whether it has something newer than the file that is here already.</summary>
    internal static TimeSpan Patience = TimeSpan.FromSeconds(10);

    private static readonly Dictionary<string, Transfer> Running = new(OperatingSystem.IsWindows() ? StringComparer.OrdinalIgnoreCase : StringComparer.Ordinal);

    public readonly string Address;
    public readonly List<Download> Callers = [];
    public long Loaded, Length = -1;

    private readonly string target, part;
    private readonly TransferOptions options;
    private readonly CancellationTokenSource stop = new();
    private Task work = Task.CompletedTask;

    private Transfer(string address, string path, TransferOptions options)
    {
        (Address, target, Path, this.options) = (address, path, path, options);
        part = options.InPlace ? path : path + ".part";
    }

    public string Path { get; private set; }

    public bool Found { get; private set; }

    /// <summary>The running transfer of this address to this path, or a new one that begins when the path is free.</summary>
    public static Transfer Join(string address, string path, TransferOptions options)
    {
        path = System.IO.Path.GetFullPath(path);
        if (Running.TryGetValue(path, out var other) && other.Address == address && !other.stop.IsCancellationRequested) return other;
        var transfer = new Transfer(address, path, options);
        Running[path] = transfer;
        transfer.work = Task.Run(() => transfer.Run(other?.work ?? Task.CompletedTask));
        return transfer;
    }

    public void Leave(Download caller)
    {
        Callers.Remove(caller);
        if (Callers.Count == 0) stop.Cancel();
    }

    /// <summary>Stops everything and waits until no file is open any more.</summary>
    public static void Reset()
    {
        var all = Running.Values.ToArray();
        Running.Clear();
        foreach (var transfer in all)
        {
            foreach (var caller in transfer.Callers.ToArray()) caller.Dispose();
        }
        Task.WaitAll(all.Select(transfer => transfer.work).ToArray(), TimeSpan.FromSeconds(2));
    }

    private async Task Run(Task before)
    {
        await before;
        (Outcome Outcome, string Error) end;
        try
        {
            end = await Fetch();
            if (end.Outcome == Outcome.Success) Volatile.Write(ref Loaded, new FileInfo(Path).Length);
        }
        catch (Exception e) { end = (Outcome.ConnectionError, Transport.Describe(e)); }
        MainThread.Post(() => Finish(end.Outcome, end.Error));
    }

    private void Finish(Outcome outcome, string error)
    {
        if (Running.TryGetValue(target, out var current) && current == this) Running.Remove(target);
        foreach (var caller in Callers.ToArray())
            if (!caller.IsDone) caller.Finish(outcome, error);
    }

    private async Task<(Outcome, string)> Fetch()
    {
        var kept = options.Reuse && File.Exists(target);
        if (!kept && File.Exists(options.Shipped))
        {
            Path = options.Shipped;
            return (Outcome.Success, "");
        }

        DateTimeOffset? changed;
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(stop.Token);
        // Networks that swallow everything would hold up what could open at once.
        if (kept) limit.CancelAfter(Patience);
        try
        {
            using var head = await Ask(HttpMethod.Head, null, limit.Token);
            if ((int)head.StatusCode >= 400) return kept ? (Outcome.Success, "") : (Outcome.HttpError, Transport.StatusLine(head));
            Found = true;
            changed = head.Content.Headers.LastModified;
            // The length of something packed says nothing about the file.
            if (head.Content.Headers.ContentEncoding.Count == 0) Volatile.Write(ref Length, head.Content.Headers.ContentLength ?? -1);
        }
        catch (Exception) when (kept && !stop.IsCancellationRequested)
        {
            return (Outcome.Success, "");
        }
        if (kept && (Length < 0 || new FileInfo(target).Length == Length)) return (Outcome.Success, "");

        // What was begun before the server's file last changed is the beginning of another file.
        var begun = new FileInfo(part);
        if (begun.Exists && begun.Length != Length && (Length < 0 || changed > begun.LastWriteTimeUtc)) begun.Delete();
        do
        {
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(part)!);
            while (await FetchPiece() is { } end)
                if (end.Outcome != Outcome.None) return end;
        }
        // Somebody has emptied the folder meanwhile.
        while (!File.Exists(part));
        if (!options.InPlace) File.Move(part, target, overwrite: true);
        return (Outcome.Success, "");
    }

    /// <summary>Asks for what is lacking. None when the file is whole, no outcome when more is to be asked for.</summary>
    private async Task<(Outcome Outcome, string Error)?> FetchPiece()
    {
        await using var file = new FileStream(part, FileMode.OpenOrCreate, FileAccess.Write, FileShare.Read | FileShare.Delete, 0);
        if (Length >= 0 && file.Length > Length) file.SetLength(0);
        if (file.Length == Length) return null;

        using var reply = await Ask(HttpMethod.Get, Length < 0 ? null : file.Length, stop.Token);
        if (reply.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable) file.SetLength(0);
        if ((int)reply.StatusCode >= 400) return (Outcome.HttpError, Transport.StatusLine(reply));
        if (reply.Content.Headers.ContentEncoding.Count > 0) return (Outcome.DataError, "The server has packed the file");
        if (reply.StatusCode != HttpStatusCode.PartialContent) file.SetLength(0);
        else if (reply.Content.Headers.ContentRange?.From != file.Length) return (Outcome.DataError, "The server has sent another piece than asked for");

        file.Seek(0, SeekOrigin.End);
        await using var stream = await reply.Content.ReadAsStreamAsync(stop.Token);
        var buffer = new byte[1 << 17];
        // Who does not send pieces would begin anew each time.
        for (var left = reply.StatusCode == HttpStatusCode.PartialContent ? options.BytesPerRequest : long.MaxValue; left > 0;)
        {
            Volatile.Write(ref Loaded, file.Position);
            var count = await stream.ReadAsync(buffer.AsMemory(0, (int)Math.Min(left, buffer.Length)), stop.Token);
            if (count == 0 && (Length < 0 || file.Position == Length)) return null;
            if (count == 0 || (Length >= 0 && file.Position + count > Length)) return (Outcome.DataError, $"The server has announced {Length} bytes and sent {(count == 0 ? "fewer" : "more")}");
            await file.WriteAsync(buffer.AsMemory(0, count), stop.Token);
            left -= count;
        }
        return (Outcome.None, "");
    }

    private async Task<HttpResponseMessage> Ask(HttpMethod method, long? from, CancellationToken stop)
    {
        using var message = new HttpRequestMessage(method, WebAddress.Escape(Address));
        message.Headers.AcceptEncoding.Add(new StringWithQualityHeaderValue("identity"));
        if (from is not null) message.Headers.Range = new RangeHeaderValue(from, null);
        return await Transport.Client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, stop);
    }
}
