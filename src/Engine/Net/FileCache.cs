using Engine.Files;

namespace Engine.Net;

/// <summary>Files of servers, kept in a folder under names made from their addresses, so that they open again without a network.</summary>
/// <param name="shipped">A second folder that came with the program and is only read.</param>
public sealed class FileCache(string folder, string? shipped = null)
{
    /// <summary>After so many bytes the rest of a file is asked for anew.</summary>
    public long BytesPerRequest { get; init; } = long.MaxValue;

    /// <summary>The file name for an address: 32 hexadecimal digits, always the same ones.</summary>
    public static string NameOf(string key) => Digest.Md5(key);

    /// <summary>
    /// Brings the file of an address: the kept one while the server has one of the same length or cannot be asked, else
    /// the shipped one, else from the server. Its place is the download's <see cref="Download.Path"/>.
    /// </summary>
    /// <param name="key">What the file is called after, if not the address.</param>
    public Download Open(string address, string? key = null, Action<Download>? done = null)
    {
        var name = NameOf(key ?? address);
        return Download.Open(address, Path.Combine(folder, name), shipped is null ? null : Path.Combine(shipped, name), BytesPerRequest, done);
    }
}
