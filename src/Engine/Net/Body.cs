using System.Net;
using System.Text;
using Engine.Files;

namespace Engine.Net;

/// <summary>What a request sends, byte for byte: texts, bytes and files one after the other. Files are read while they are sent.</summary>
public sealed class Body
{
    private readonly List<(byte[]? Bytes, string? File)> pieces = [];

    public static implicit operator Body(string text) => new Body().Add(text);
    public static implicit operator Body(byte[] bytes) => new Body().Add(bytes);

    public Body Add(string text) => Add(Encoding.UTF8.GetBytes(text));

    public Body Add(byte[] bytes)
    {
        pieces.Add((bytes, null));
        return this;
    }

    public Body AddFile(string path)
    {
        pieces.Add((null, Disk.Find(path) ?? path));
        return this;
    }

    internal Body Add(Body other)
    {
        pieces.AddRange(other.pieces);
        return this;
    }

    /// <summary>The body for the transport; fails when a file is missing.</summary>
    /// <param name="sent">Told how many bytes have gone out so far, and how many there are.</param>
    internal HttpContent ToContent(Action<long, long> sent) =>
        new Content(pieces.ConvertAll(piece => (piece.Bytes, piece.File, piece.Bytes?.Length ?? new FileInfo(piece.File!).Length)), sent);

    private sealed class Content(List<(byte[]? Bytes, string? File, long Length)> pieces, Action<long, long> report) : HttpContent
    {
        private readonly long total = pieces.Sum(piece => piece.Length);

        protected override bool TryComputeLength(out long length)
        {
            length = total;
            return true;
        }

        protected override Task SerializeToStreamAsync(Stream stream, TransportContext? context) => SerializeToStreamAsync(stream, context, default);

        // Runs again from the start when the transport has to send anew.
        protected override async Task SerializeToStreamAsync(Stream stream, TransportContext? context, CancellationToken stop)
        {
            var sent = 0L;
            report(0, total);
            var buffer = new byte[65536];
            foreach (var (bytes, file, length) in pieces)
            {
                await using Stream source = bytes is not null ? new MemoryStream(bytes) : Disk.OpenExactly(file!);
                for (var left = length; left > 0;)
                {
                    var count = await source.ReadAsync(buffer.AsMemory(0, (int)Math.Min(left, buffer.Length)), stop);
                    if (count == 0) throw new IOException($"{Path.GetFileName(file)} became shorter while it was sent");
                    await stream.WriteAsync(buffer.AsMemory(0, count), stop);
                    left -= count;
                    report(sent += count, total);
                }
            }
        }
    }
}
