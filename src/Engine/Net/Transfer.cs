using System.Net;
using System.Net.Http.Headers;
using Engine.Base;
using Engine.Files;

namespace Engine.Net;

/// <summary>How a file is to be fetched.</summary>
internal readonly record struct TransferOptions()
{
    /// <summary>Is content with the file at the path if it is the one that the server has, or if the server cannot be asked.</summary>
    public bool Reuse { get; init; }

    /// <summary>How long the server may take to say whether it has something newer than the file that is here already.</summary>
    public TimeSpan Patience { get; init; } = Transfer.Patience;

    /// <summary>The file at the path is damaged: only where the server has none it stays good enough.</summary>
    public bool Renew { get; init; }

    /// <summary>Where the file may lie as well, in a folder that can only be read.</summary>
    public string? Elsewhere { get; init; }

    /// <summary>A file that spares asking the server when there is none at the path.</summary>
    public string? Shipped { get; init; }

    /// <summary>Continues the file at the path itself in place of a temporary one.</summary>
    public bool InPlace { get; init; }

    public long BytesPerRequest { get; init; } = long.MaxValue;
}

/// <summary>The work behind downloads: one at a time for each path.</summary>
internal sealed partial class Transfer
{
    /// <summary>How long a server may take to say whether it has something newer than the file that is here already.</summary>
    internal static TimeSpan Patience = TimeSpan.FromSeconds(10);

    /// <summary>After so long without a byte a server counts as gone.</summary>
    internal static TimeSpan Silence = TimeSpan.FromSeconds(30);

    /// <summary>How long a network may be away in the middle of a file.</summary>
    internal static TimeSpan Absence = TimeSpan.FromSeconds(30);

    /// <summary>A file whose length the server does not tell gets no more than this, nor more than half of the room there is.</summary>
    internal static long MostUntold = 1L << 32;

    /// <summary>What a file is called until it is whole.</summary>
    internal const string Half = ".part";

    private static readonly Dictionary<string, Transfer> Running = new(OperatingSystem.IsWindows() ? StringComparer.OrdinalIgnoreCase : StringComparer.Ordinal);

    public readonly string Address;
    public readonly List<Download> Callers = [];
    public long Loaded, Length = -1;

    private readonly string target, origin;
    private string part, note;
    private readonly TransferOptions options;
    private readonly CancellationTokenSource stop = new();
    private Task work = Task.CompletedTask;
    private bool isAway;

    private Transfer(string address, string path, TransferOptions options)
    {
        (Address, target, Path, this.options) = (address, path, path, options);
        part = options.InPlace ? path : path + Half;
        note = NoteOf(path);
        origin = OriginOf(path);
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
        Disk.TryDelete(part);
        Disk.TryDelete(note);
    }

    private async Task<(Outcome, string)> Fetch(CancellationTokenSource silence)
    {
        var kept = options.Reuse && (File.Exists(target) || File.Exists(options.Elsewhere));
        if (kept && !File.Exists(target)) Path = options.Elsewhere!;
        if (!kept && !options.Renew && File.Exists(options.Shipped))
        {
            Path = options.Shipped;
            return (Outcome.Success, "");
        }

        FileVersion version;
        // Networks that swallow everything would hold up what could open at once.
        silence.CancelAfter(kept ? options.Patience : Silence);
        try
        {
            using var head = await AskForVersion(silence.Token);
            if ((int)head.StatusCode >= 300) return kept ? (Outcome.Success, "") : (Outcome.HttpError, Transport.StatusLine(head));
            Found = true;
            version = FileVersion.Of(head);
            Volatile.Write(ref Length, version.Length);
        }
        catch (Exception) when (kept && !stop.IsCancellationRequested)
        {
            return (Outcome.Success, "");
        }
        // An empty answer is a fault of the server, never the newer file.
        if (kept && (Length <= 0 || IsCurrent(version))) return (Outcome.Success, "");

        using var place = await Take(silence);
        // Another player has fetched it meanwhile.
        if (options.Reuse && File.Exists(Path) && IsCurrent(version)) return (Outcome.Success, "");
        try
        {
            var end = await Fetch(version, silence);
            if (end.Outcome == Outcome.Success) Path = target;
            return kept && !options.Renew ? (Outcome.Success, "") : end;
        }
        catch (ForeignPageException) when (kept) { return (Outcome.Success, ""); }
        // The network has gone, or there is no room for both. Whoever is to work with it is better off with the earlier one than with none.
        catch (Exception e) when (kept && !options.Renew && !stop.IsCancellationRequested)
        {
            if (Disk.IsFull(e)) GiveBack();
            return (Outcome.Success, "");
        }
    }

    private async Task<(Outcome Outcome, string)> Fetch(FileVersion version, CancellationTokenSource silence)
    {
        if (File.Exists(part) && !GoesOn(version)) Clear();
        do
        {
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(part)!);
            File.WriteAllText(note, version.ToString());
            while (true)
            {
                var (end, now) = await FetchPatiently(version, silence);
                if (end is null) break;
                if (end.Value.Outcome != Outcome.None) return end.Value;
                version = now;
            }
        }
        // Somebody has emptied the folder meanwhile.
        while (!File.Exists(part));
        if (!options.InPlace) Disk.Move(part, target, Disk.LongPatience);
        if (options.Reuse || options.InPlace || File.Exists(origin)) Note();
        Disk.TryDelete(note);
        return (Outcome.Success, "");
    }

    /// <summary>Waits while another player fetches the same file, as long as that gets on.</summary>
    private async Task<HeldPlace> Take(CancellationTokenSource silence)
    {
        silence.CancelAfter(Timeout.Infinite);
        for (long before = -1, since = Environment.TickCount64; ;)
        {
            if (HeldPlace.Take(part) is { } place) return place;
            var now = File.Exists(part) ? new FileInfo(part).Length : 0;
            if (now != before) (before, since) = (now, Environment.TickCount64);
            else if (Environment.TickCount64 - since > Silence.TotalMilliseconds) throw new FileInUseException(target, new IOException("Another player does not let go of it"));
            Volatile.Write(ref Loaded, now);
            await Task.Delay(100, stop.Token);
        }
    }

    /// <summary>
    /// Wireless networks go for seconds, and gateways refuse while the server behind them starts anew. Who has got a part of the
    /// file goes on with it as soon as they are back.
    /// </summary>
    private async Task<((Outcome Outcome, string Error)? End, FileVersion Version)> FetchPatiently(FileVersion version, CancellationTokenSource silence)
    {
        for (long furthest = 0, until = 0; ; await Task.Delay(Transport.BetweenTries, stop.Token))
        {
            var piece = FetchPiece(version, silence);
            await Task.WhenAny(piece);
            var isCutOff = piece.IsCompletedSuccessfully ? isAway && piece.Result.End?.Outcome == Outcome.HttpError
                : piece.Exception?.InnerException is HttpIOException or HttpRequestException and not ForeignPageException;
            // One that begins anew each time and never gets further would go on for ever.
            if (Loaded > furthest) (furthest, until) = (Loaded, Environment.TickCount64 + (long)Absence.TotalMilliseconds);
            if (!isCutOff || Environment.TickCount64 >= until) return await piece;
        }
    }

    /// <summary>Asks for what is lacking. No end when the file is whole, one without an outcome when more is to be asked for.</summary>
    private async Task<((Outcome Outcome, string Error)? End, FileVersion Version)> FetchPiece(FileVersion version, CancellationTokenSource silence)
    {
        await using var file = Disk.Patiently(part, () => new FileStream(part, FileMode.OpenOrCreate, FileAccess.Write, FileShare.Read | FileShare.Delete, 0), Disk.LongPatience);
        if (Length >= 0 && file.Length > Length) file.SetLength(0);
        if (file.Length == Length) return Whole();
        var room = Disk.Room(System.IO.Path.GetDirectoryName(part)!);
        CheckRoom();

        silence.CancelAfter(Silence);
        using var reply = await Ask(HttpMethod.Get, Length < 0 ? null : file.Length, version, silence.Token);
        isAway = reply.StatusCode is HttpStatusCode.BadGateway or HttpStatusCode.ServiceUnavailable or HttpStatusCode.GatewayTimeout;
        if (reply.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable) file.SetLength(0);
        if (reply.StatusCode is not (HttpStatusCode.OK or HttpStatusCode.PartialContent)) return ((Outcome.HttpError, Transport.StatusLine(reply)), version);
        if (reply.Content.Headers.ContentEncoding.Count > 0) return ((Outcome.DataError, "The server has packed the file"), version);
        var isPiece = reply.StatusCode == HttpStatusCode.PartialContent;
        if (isPiece && reply.Content.Headers.ContentRange?.From != file.Length) return ((Outcome.DataError, "The server has sent another piece than asked for"), version);

        await using var stream = await reply.Content.ReadAsStreamAsync(silence.Token);
        var buffer = new byte[1 << 17];
        var count = await Transport.Reading(stream.ReadAsync(buffer, silence.Token).AsTask());
        ForeignPageException.Check(WebAddress.Escape(Address), reply.Content.Headers, buffer.AsSpan(0, count), isFile: true);
        if (!isPiece)
        {
            file.SetLength(0);
            // The file was changed after the server was asked for its length.
            if (FileVersion.Of(reply) is var now && !now.IsLike(version))
            {
                version = now;
                Volatile.Write(ref Length, now.Length);
                await File.WriteAllTextAsync(note, now.ToString(), stop.Token);
                CheckRoom();
            }
        }

        file.Seek(0, SeekOrigin.End);
        // Who does not send pieces would begin anew each time.
        for (var left = isPiece ? options.BytesPerRequest : long.MaxValue; ;)
        {
            if (count == 0 && (Length < 0 || file.Position == Length)) return Whole();
            if (count == 0 || (Length >= 0 && file.Position + count > Length))
                return ((Outcome.DataError, $"The server has announced {Length} bytes and sent {(count == 0 ? "fewer" : "more")}"), version);
            if (Length < 0 && file.Position + count > Math.Min(MostUntold, room / 2)) throw Disk.Full($"The file is longer than {file.Position} bytes and does not end");
            count = (int)Math.Min(count, left);
            await file.WriteAsync(buffer.AsMemory(0, count), stop.Token);
            left -= count;
            Volatile.Write(ref Loaded, file.Position);
            if (left == 0) return ((Outcome.None, ""), version);
            silence.CancelAfter(Silence);
            count = await Transport.Reading(stream.ReadAsync(buffer, silence.Token).AsTask());
        }

        // It would take the last room from everybody, and fail in the end all the same.
        void CheckRoom()
        {
            if (Length - file.Length > room) throw Disk.Full($"The file has {Length} bytes, and there is room for {room}");
        }

        ((Outcome, string)?, FileVersion) Whole()
        {
            // Otherwise a power cut can leave the new name with nothing behind it.
            file.Flush(flushToDisk: true);
            return (null, version);
        }
    }

    private async Task<HttpResponseMessage> Ask(HttpMethod method, long? from, FileVersion version, CancellationToken stop, long? to = null) =>
        await Transport.Ask(WebAddress.Escape(Address), isFile: true, (address, _) => Make(method, address, from, to, version), stop);

    private static HttpRequestMessage Make(HttpMethod method, Uri address, long? from, long? to, FileVersion version)
    {
        var message = new HttpRequestMessage(method, address);
        message.Headers.AcceptEncoding.Add(new StringWithQualityHeaderValue("identity"));
        if (from is not null) message.Headers.Range = new RangeHeaderValue(from, to);
        // A file that was changed meanwhile then comes whole, instead of its end behind the old beginning.
        if (from > 0) message.Headers.IfRange = version.Condition;
        return message;
    }
}
