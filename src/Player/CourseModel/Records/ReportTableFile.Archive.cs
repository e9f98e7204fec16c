using System.Text;

namespace Player.CourseModel.Records;

/// <summary>The archive around a workbook: a zip whose files are stored as they are.</summary>
public static partial class ReportTableFile
{
    public static byte[] StoreZip(string[] names, byte[]?[] datas)
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        var now = DateTime.Now;
        var time = (ushort)(now.Hour * 2048 + now.Minute * 32 + now.Second / 2);
        var date = (ushort)((now.Year - 1980) * 512 + now.Month * 32 + now.Day);
        var entries = names.Zip(datas, (name, data) => (Name: Utf8(name), Data: data ?? [], Crc: Crc32(data ?? []))).ToArray();
        var offsets = new uint[entries.Length];

        for (var i = 0; i < entries.Length; i++)
        {
            offsets[i] = (uint)stream.Position;
            writer.Write(0x04034B50);
            WriteFacts(i);
            writer.Write(entries[i].Name);
            writer.Write(entries[i].Data);
        }

        var directory = (uint)stream.Position;
        for (var i = 0; i < entries.Length; i++)
        {
            writer.Write(0x02014B50);
            writer.Write((ushort)20); // made by
            WriteFacts(i);
            writer.Write((ushort)0); // comment
            writer.Write((ushort)0); // disk
            writer.Write((ushort)0); // internal attributes
            writer.Write(0); // external attributes
            writer.Write(offsets[i]);
            writer.Write(entries[i].Name);
        }

        var size = (uint)stream.Position - directory;
        writer.Write(0x06054B50);
        writer.Write(0); // this disk and the directory's
        writer.Write((ushort)entries.Length);
        writer.Write((ushort)entries.Length);
        writer.Write(size);
        writer.Write(directory);
        writer.Write((ushort)0); // comment
        return stream.ToArray();

        // What both headers of a file say in the same words.
        void WriteFacts(int index)
        {
            var (name, data, crc) = entries[index];
            writer.Write((ushort)20); // needed to unpack
            writer.Write((ushort)0); // flags
            writer.Write((ushort)0); // stored
            writer.Write(time);
            writer.Write(date);
            writer.Write(crc);
            writer.Write(data.Length);
            writer.Write(data.Length);
            writer.Write((ushort)name.Length);
            writer.Write((ushort)0); // extra
        }
    }

    public static uint Crc32(byte[] bytes) => Engine.Files.Crc32.Of(bytes);

    public static byte[] Utf8(string text) => Encoding.UTF8.GetBytes(text);
}
