using Engine.Base;
using Engine.Scenes;

namespace Engine.Net;

/// <summary>
/// A file on its way from a server to this machine. Whoever asks for a file that is on its way already joins in, with
/// progress and outcome of his own. To be used on the main thread, where the outcome arrives in a later frame.
/// </summary>
public sealed class Download : IWait, IDisposable
{
    private readonly Transfer transfer;
    private readonly Action<Download>? done;
    private bool disposed;

    private Download(Transfer transfer, Action<Download>? done)
    {
        (this.transfer, this.done) = (transfer, done);
        transfer.Callers.Add(this);
    }

    /// <summary>Fetches a file anew. It appears under its path only when it is whole; until then the old one stays.</summary>
    public static Download Start(string address, string path, Action<Download>? done = null) =>
        new(Transfer.Join(address, path, new()), done);

    /// <summary>Fetches what a file at the path still lacks, and appends it there.</summary>
    /// <param name="bytesPerRequest">After so many bytes the rest is asked for anew.</param>
    public static Download Resume(string address, string path, long bytesPerRequest = long.MaxValue, Action<Download>? done = null) =>
        new(Transfer.Join(address, path, new() { InPlace = true, BytesPerRequest = bytesPerRequest }), done);

    /// <summary>Whether a file at the path was begun by <see cref="Resume"/> and lacks its end, as far as anybody knows.</summary>
    public static bool IsHalf(string path) => File.Exists(Transfer.NoteOf(path));

    internal static Download Open(string address, string path, TransferOptions options, Action<Download>? done) => new(Transfer.Join(address, path, options), done);

    public bool IsDone => disposed || Outcome != Outcome.None;

    public Outcome Outcome { get; private set; }

    public bool Succeeded => Outcome == Outcome.Success;

    /// <summary>What went wrong; empty after a success.</summary>
    public string Error { get; private set; } = "";

    /// <summary>What broke it off on this machine or on the way; none after an answer of the server.</summary>
    public Exception? Cause { get; private set; }

    /// <summary>Whether the server has said that it has the file.</summary>
    public bool Found => transfer.Found;

    /// <summary>Where the file lies after a success.</summary>
    public string Path => transfer.Path;

    /// <summary>How much of the file is on this machine.</summary>
    public long BytesLoaded => Volatile.Read(ref transfer.Loaded);

    /// <summary>The file's length; -1 until the server has told it, and if it does not.</summary>
    public long Length => Volatile.Read(ref transfer.Length);

    /// <summary>From 0 to 1; stays at 0 until the end when the server does not tell the length.</summary>
    public float Progress => Succeeded ? 1 : Length <= 0 ? 0 : Math.Min(1, (float)((double)BytesLoaded / Length));

    /// <summary>Takes no further part: nothing is called any more, and the download stops when nobody else wants it.</summary>
    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        transfer.Leave(this);
    }

    internal void Finish(Outcome outcome, string error, Exception? cause)
    {
        (Outcome, Error, Cause) = (outcome, error, cause);
        try { done?.Invoke(this); }
        catch (Exception e) { Log.Error($"What follows the download of {WebAddress.WithoutQuery(transfer.Address)} failed", e); }
    }
}
