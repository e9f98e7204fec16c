using Engine.Files;

namespace Engine.Net;

/// <summary>Files of servers, kept in a folder under names made from their addresses, so that they open again without a network.</summary>
/// <param name="shipped">A second folder that came with the program and is only read.</param>
public sealed class FileCache(string folder, string? shipped = null)
{
    /// <summary>Where files may lie as well: the learner's own folder when it can only be read.</summary>
    public string? Elsewhere { get; init; }

    /// <summary>How long the server may take to say whether it has something newer than what is kept.</summary>
    public TimeSpan Patience { get; init; } = UsualPatience;

    public static TimeSpan UsualPatience => Transfer.Patience;

    /// <summary>After so many bytes the rest of a file is asked for anew.</summary>
    public long BytesPerRequest { get; init; } = long.MaxValue;

    /// <summary>The file name for an address: 32 hexadecimal digits, always the same ones.</summary>
    public static string NameOf(string key) => Digest.Md5(key);

    /// <summary>
    /// Brings the file of an address: the kept one while it is the one that the server has, or the server cannot be asked;
    /// else the shipped one, else from the server. Its place is the download's <see cref="Download.Path"/>.
    /// </summary>
    /// <param name="key">What the file is called after, if not the address.</param>
    public Download Open(string address, string? key = null, Action<Download>? done = null) => Bring(address, key, false, done);

    /// <summary>The same for a file whose copy here cannot be read: it is fetched over that one, which stays where no server has it.</summary>
    public Download Renew(string address, string? key = null, Action<Download>? done = null) => Bring(address, key, true, done);

    /// <summary>Removes what was begun and nobody has gone on with for a month: the next download would go on from there.</summary>
    public static void ClearForgotten(string folder)
    {
        var month = DateTime.UtcNow.AddDays(-30);
        foreach (var half in Directory.Exists(folder) ? Directory.GetFiles(folder, "*" + Transfer.Half) : [])
        {
            var whole = half[..^Transfer.Half.Length];
            if (!Guid.TryParseExact(Path.GetFileName(whole), "N", out _) || File.GetLastWriteTimeUtc(half) > month) continue;
            Disk.TryDelete(half);
            Disk.TryDelete(Transfer.NoteOf(whole));
        }
    }

    private Download Bring(string address, string? key, bool renew, Action<Download>? done)
    {
        var name = NameOf(key ?? address);
        return Download.Open(address, Path.Combine(folder, name), new()
        {
            Reuse = true,
            Patience = Patience,
            Renew = renew,
            Elsewhere = Elsewhere is null ? null : Path.Combine(Elsewhere, name),
            Shipped = shipped is null ? null : Path.Combine(shipped, name),
            BytesPerRequest = BytesPerRequest,
        }, done);
    }
}
