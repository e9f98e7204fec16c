using System.Net;
using System.Net.Http.Headers;
using Engine.Base;
using Engine.Files;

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

    /// <summary>After so long without a byte a server counts as gone.</summary>
    internal static TimeSpan Silence = TimeSpan.FromSeconds(30);

    private static readonly Dictionary<string, Transfer> Running = new(OperatingSystem.IsWindows() ? StringComparer.OrdinalIgnoreCase : StringComparer.Ordinal);

    public readonly string Address;
    public readonly List<Download> Callers = [];
    public long Loaded, Length = -1;

    private readonly string target, part, note;
    private readonly TransferOptions options;
    private readonly CancellationTokenSource stop = new();
    private Task work = Task.CompletedTask;

    private Transfer(string address, string path, TransferOptions options)
    {
        (Address, target, Path, this.options) = (address, path, path, options);
        part = options.InPlace ? path : path + ".part";
        note = path + ".version";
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
        Exception? cause = null;
        using var silence = CancellationTokenSource.CreateLinkedTokenSource(stop.Token);
        try
        {
            end = await Fetch(silence);
            if (end.Outcome == Outcome.Success) Volatile.Write(ref Loaded, new FileInfo(Path).Length);
        }
        catch (Exception e)
        {
            cause = silence.IsCancellationRequested && !stop.IsCancellationRequested ? new TimeoutException("The server has fallen silent", e) : e;
            end = (Outcome.ConnectionError, Transport.Describe(cause));
            if (Disk.IsFull(e)) GiveBack();
        }
        MainThread.Post(() => Finish(end.Outcome, end.Error, cause));
    }

    private void Finish(Outcome outcome, string error, Exception? cause)
    {
        if (Running.TryGetValue(target, out var current) && current == this) Running.Remove(target);
        foreach (var caller in Callers.ToArray())
            if (!caller.IsDone) caller.Finish(outcome, error, cause);
    }

    /// <summary>A beginning that cannot go on only keeps others from what room there is.</summary>
    private void GiveBack()
    {
        try
        {
            File.Delete(part);
            File.Delete(note);
        }
        catch (Exception) { /* Another program has it open; the next download goes on with it. */ }
    }

    private async Task<(Outcome, string)> Fetch(CancellationTokenSource silence)
    {
        var kept = options.Reuse && File.Exists(target);
        if (!kept && File.Exists(options.Shipped))
        {
            Path = options.Shipped;
            return (Outcome.Success, "");
        }

        FileVersion version;
        // Networks that swallow everything would hold up what could open at once.
        silence.CancelAfter(kept ? Patience : Silence);
        try
        {
            using var head = await Ask(HttpMethod.Head, null, default, silence.Token);
            // Servers made safe by the book answer to GET and POST only.
            var isSilent = head.StatusCode is HttpStatusCode.Forbidden or HttpStatusCode.MethodNotAllowed or HttpStatusCode.NotImplemented;
            if ((int)head.StatusCode >= 300 && (kept || !isSilent)) return kept ? (Outcome.Success, "") : (Outcome.HttpError, Transport.StatusLine(head));
            Found = !isSilent;
            version = isSilent ? new(-1, null, null) : FileVersion.Of(head);
            Volatile.Write(ref Length, version.Length);
        }
        catch (Exception) when (kept && !stop.IsCancellationRequested)
        {
            return (Outcome.Success, "");
        }
        // An empty answer is a fault of the server, never the newer file.
        if (kept && (Length <= 0 || new FileInfo(target).Length == Length)) return (Outcome.Success, "");

        if (File.Exists(part) && !GoesOn(version)) File.Delete(part);
        do
        {
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(part)!);
            File.WriteAllText(note, version.ToString());
            while (true)
            {
                var (end, now) = await FetchPiece(version, silence);
                if (end is null) break;
                if (end.Value.Outcome != Outcome.None) return kept && end.Value.Error == NetworksPage ? (Outcome.Success, "") : end.Value;
                version = now;
            }
        }
        // Somebody has emptied the folder meanwhile.
        while (!File.Exists(part));
        if (!options.InPlace) Disk.Move(part, target);
        File.Delete(note);
        return (Outcome.Success, "");
    }

    /// <summary>Whether what has been begun is the beginning of the file that the server has now.</summary>
    private bool GoesOn(FileVersion version)
    {
        // A length alone does not tell one version from the next.
        if (File.Exists(note)) return Length >= 0 && version.Condition is not null && File.ReadAllText(note) == version.ToString();
        // Others may have begun a file in its own place; then its age is all there is to go by.
        var begun = new FileInfo(part);
        return options.InPlace && (begun.Length == Length && !(version.Changed > begun.LastWriteTimeUtc) || Length >= 0 && version.Changed <= begun.LastWriteTimeUtc);
    }

    /// <summary>Asks for what is lacking. No end when the file is whole, one without an outcome when more is to be asked for.</summary>
    private async Task<((Outcome Outcome, string Error)? End, FileVersion Version)> FetchPiece(FileVersion version, CancellationTokenSource silence)
    {
        await using var file = new FileStream(part, FileMode.OpenOrCreate, FileAccess.Write, FileShare.Read | FileShare.Delete, 0);
        if (Length >= 0 && file.Length > Length) file.SetLength(0);
        if (file.Length == Length) return (null, version);

        silence.CancelAfter(Silence);
        using var reply = await Ask(HttpMethod.Get, Length < 0 ? null : file.Length, version, silence.Token);
        if (reply.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable) file.SetLength(0);
        if (reply.StatusCode is not (HttpStatusCode.OK or HttpStatusCode.PartialContent)) return ((Outcome.HttpError, Transport.StatusLine(reply)), version);
        if (reply.Content.Headers.ContentEncoding.Count > 0) return ((Outcome.DataError, "The server has packed the file"), version);
        if (reply.StatusCode == HttpStatusCode.PartialContent)
        {
            if (reply.Content.Headers.ContentRange?.From != file.Length) return ((Outcome.DataError, "The server has sent another piece than asked for"), version);
        }
        else
        {
            file.SetLength(0);
            // The file was changed after the server was asked for its length.
            if (FileVersion.Of(reply) is var now && !now.IsLike(version))
            {
                version = now;
                Volatile.Write(ref Length, now.Length);
                await File.WriteAllTextAsync(note, now.ToString(), stop.Token);
            }
        }

        file.Seek(0, SeekOrigin.End);
        await using var stream = await reply.Content.ReadAsStreamAsync(silence.Token);
        var buffer = new byte[1 << 17];
        // Who does not send pieces would begin anew each time.
        for (var left = reply.StatusCode == HttpStatusCode.PartialContent ? options.BytesPerRequest : long.MaxValue; left > 0;)
        {
            Volatile.Write(ref Loaded, file.Position);
            silence.CancelAfter(Silence);
            var count = await stream.ReadAsync(buffer.AsMemory(0, (int)Math.Min(left, buffer.Length)), silence.Token);
            if (count > 0 && file.Position == 0 && IsNetworksPage(reply, buffer)) return ((Outcome.HttpError, NetworksPage), version);
            if (count == 0 && (Length < 0 || file.Position == Length)) return (null, version);
            if (count == 0 || (Length >= 0 && file.Position + count > Length))
                return ((Outcome.DataError, $"The server has announced {Length} bytes and sent {(count == 0 ? "fewer" : "more")}"), version);
            await file.WriteAsync(buffer.AsMemory(0, count), stop.Token);
            left -= count;
        }
        return ((Outcome.None, ""), version);
    }

    private const string NetworksPage = "The network wants a sign-in";

    /// <summary>Networks that want a sign-in answer in every server's place, with a page and as if all were well.</summary>
    private bool IsNetworksPage(HttpResponseMessage reply, byte[] beginning) =>
        reply.Content.Headers.ContentType?.MediaType == "text/html" && beginning[0] is (byte)'<' or 0xEF && !WebAddress.WithoutQuery(Address).Contains(".htm", StringComparison.OrdinalIgnoreCase);

    private async Task<HttpResponseMessage> Ask(HttpMethod method, long? from, FileVersion version, CancellationToken stop)
    {
        return await Transport.Ask(WebAddress.Escape(Address), isFile: true, (address, _) => Make(method, address, from, version), stop);
    }

    private static HttpRequestMessage Make(HttpMethod method, Uri address, long? from, FileVersion version)
    {
        var message = new HttpRequestMessage(method, address);
        message.Headers.AcceptEncoding.Add(new StringWithQualityHeaderValue("identity"));
        if (from is not null) message.Headers.Range = new RangeHeaderValue(from, null);
        // A file that was changed meanwhile then comes whole, instead of its end behind the old beginning.
        if (from > 0) message.Headers.IfRange = version.Condition;
        return message;
    }
}
