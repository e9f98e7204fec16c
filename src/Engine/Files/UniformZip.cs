using System.Buffers.Binary;
using System.IO.Compression;

namespace Engine.Files;

/// <summary>
/// Archives that are the same byte for byte on whatever system they are made. The list at their end tells that system: of two
/// authors who have the same lesson, the second would be told that his differs, and learners would fetch it again.
/// </summary>
// The sample servers, which know nothing of the engine, are built with this file, too.
internal static class UniformZip
{
    // As it is written on Linux, where schools make what they install.
    private const byte Unix = 3;
    private const uint PlainFile = 0x81A40000;

    public static void Write(string file, Action<ZipArchive> fill)
    {
        using var stream = File.Create(file);
        Write(stream, fill);
    }

    /// <param name="stream">Empty, and can be read.</param>
    public static void Write(Stream stream, Action<ZipArchive> fill)
    {
        using (var zip = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true)) fill(zip);
        const int closing = 22, entry = 46;
        var end = new byte[closing];
        stream.Position = stream.Length - closing;
        stream.ReadExactly(end);
        var (length, start) = (BinaryPrimitives.ReadUInt32LittleEndian(end.AsSpan(12)), BinaryPrimitives.ReadUInt32LittleEndian(end.AsSpan(16)));
        // One of more than 4 GB tells it elsewhere.
        if ((long)start + length > stream.Length) return;
        var list = new byte[length];
        stream.Position = start;
        stream.ReadExactly(list);
        // Behind each entry stand its name, what was added to it, and a comment.
        for (var at = 0; at < list.Length; at += entry + LengthAt(at + 28) + LengthAt(at + 30) + LengthAt(at + 32))
        {
            list[at + 5] = Unix;
            BinaryPrimitives.WriteUInt32LittleEndian(list.AsSpan(at + 38), PlainFile);
        }
        stream.Position = start;
        stream.Write(list);

        int LengthAt(int place) => BinaryPrimitives.ReadUInt16LittleEndian(list.AsSpan(place));
    }
}
