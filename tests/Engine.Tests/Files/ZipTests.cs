using System.IO.Compression;
using System.Text;
using Engine.Files;

namespace Engine.Tests.Files;

public class ZipTests : EngineTest
{
    private string Target => Path.Combine(Folders.Persistent, "Custom", "A");

    [Theory]
    [InlineData("GB18030")]
    [InlineData("utf-8")]
    public void All_that_lies_inside_is_unpacked_over_what_is_there(string names)
    {
        Disk.Write(Path.Combine(Target, "图", "old.txt"), "old");
        Disk.Write(Path.Combine(Target, "图", "泵.TXT"), "much longer than the new one");
        var archive = Path.Combine(Folders.Persistent, "a.zip");
        Disk.Write(archive, Packed(Encoding.GetEncoding(names), ("图/泵.txt", "new"), ("../../out.txt", "x"), ("/out.txt", "x"), (@"C:\out.txt", "x"), (@"b\c.txt", "back"), ("B/d.txt", "one folder")));

        var progress = new List<float>();
        using (var zip = Zip.Open(archive))
        {
            Assert.Equal(["图/泵.txt", "b/c.txt", "B/d.txt"], zip.Names);
            Assert.Equal(3, zip.Refused.Count);
            Assert.Equal("back"u8, zip.Read("B/C.TXT")!);
            Assert.Null(zip.Read("none"));
            zip.Unpack(Target, progress.Add);
        }

        Assert.Equal(["A/b/c.txt", "A/b/d.txt", "A/图/old.txt", "A/图/泵.TXT"],
            Directory.GetFiles(Path.Combine(Folders.Persistent, "Custom"), "*", SearchOption.AllDirectories).Select(path => Path.GetRelativePath(Path.GetDirectoryName(Target)!, path)).Order(StringComparer.Ordinal));
        Assert.Equal("new", Disk.ReadText(Path.Combine(Target, "图", "泵.txt")));
        Assert.Equal((3, 1f), (progress.Count, progress[^1]));
    }

    [Fact]
    public void A_bomb_and_a_damaged_archive_are_refused()
    {
        var bomb = Packed(Encoding.UTF8, [.. Enumerable.Range(0, 12).Select(i => ($"{i}", new string('0', 1 << 23)))]);
        using (var zip = new Zip(new MemoryStream(bomb))) Assert.Throws<InvalidDataException>(() => zip.Unpack(Target));
        Assert.False(Directory.Exists(Target));
        Assert.ThrowsAny<Exception>(() => new Zip(new MemoryStream(bomb[..^30])));
    }

    [Fact]
    public void Of_what_finds_no_room_nothing_is_left_but_what_was_there()
    {
        if (!File.Exists("/dev/full")) Assert.Skip("This system has no device that is always full");
        Disk.Write(Path.Combine(Target, "old.txt"), "old");
        File.CreateSymbolicLink(Path.Combine(Target, "last.txt"), "/dev/full");
        using var zip = new Zip(new MemoryStream(Packed(Encoding.UTF8, ("new.txt", "new"), ("old.txt", "newer"), ("last.txt", "last"))));
        Assert.True(Disk.IsFull(Assert.ThrowsAny<IOException>(() => zip.Unpack(Target))));
        Assert.Equal(["last.txt", "old.txt"], Directory.GetFiles(Target).Select(Path.GetFileName).Order());
    }

    /// <summary>Unmarked, and in bytes that both character sets allow.</summary>
    [Theory]
    [InlineData("图片/1.jpg", "GB18030", 0, "图片/1.jpg")]
    [InlineData("25°C.jpg", "utf-8", 0x81A4, "25°C.jpg")]
    [InlineData("α/β.png", "utf-8", 0x81A4, "α/β.png")]
    [InlineData("图片/1.jpg", "utf-8", 0, "图片/1.jpg")]
    public void Short_Chinese_names_are_told_from_those_of_a_Mac(string name, string written, int rights, string read)
    {
        using var bytes = new MemoryStream();
        using (var packing = new ZipArchive(bytes, ZipArchiveMode.Create, true, Encoding.Latin1))
            packing.CreateEntry(Encoding.Latin1.GetString(Encoding.GetEncoding(written).GetBytes(name))).ExternalAttributes = rights << 16;
        using var zip = new Zip(bytes);
        Assert.Equal([read], zip.Names);
    }

    [Fact]
    public void A_file_that_was_damaged_inside_is_not_handed_out()
    {
        using var bytes = new MemoryStream();
        using (var packing = new ZipArchive(bytes, ZipArchiveMode.Create, true))
        using (var stream = packing.CreateEntry("a", CompressionLevel.NoCompression).Open()) stream.Write("12.8 MPa"u8);
        bytes.GetBuffer()[bytes.GetBuffer().AsSpan().IndexOf("12.8"u8)] ^= 1;
        using var zip = new Zip(bytes);
        Assert.Throws<InvalidDataException>(() => zip.Read("a"));
    }

    [Fact]
    public void Names_that_Windows_refuses_are_exchanged_there_and_found_by_what_they_were()
    {
        FileNames.OfWindows = true;
        try
        {
            string[] names = ["为什么?.txt", "1:2/con.txt", "1:2/LPT1", "c./d .", "plain.txt"];
            using (var zip = new Zip(new MemoryStream(Packed(Encoding.UTF8, [.. names.Select(name => (name, name))])))) zip.Unpack(Target);
            Assert.Equal(["1：2/LPT1_", "1：2/con_.txt", "c_/d _", "plain.txt", "为什么？.txt"],
                Directory.GetFiles(Target, "*", SearchOption.AllDirectories).Select(path => Path.GetRelativePath(Target, path)).Order(StringComparer.Ordinal));
            Assert.All(names, name => Assert.Equal(name, Disk.ReadText(Path.Combine(Target, name))));
            Assert.Equal(@"C:\a\..\b？", FileNames.Holdable(@"C:\a\..\b?"));
        }
        finally { FileNames.OfWindows = OperatingSystem.IsWindows(); }
    }

    /// <summary>An author would be told that what he packed himself last time is another one's.</summary>
    [Fact]
    public void A_folder_is_known_on_Windows_however_its_letters_were_typed()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Target, "Lessons", "Pump[iani]")).FullName;
        var typed = Path.Combine(Target, "LESSONS", "pump[IANI]") + Path.DirectorySeparatorChar;
        FileNames.OfWindows = true;
        try
        {
            Assert.Equal(folder, FileNames.Spelled(typed));
            Assert.Equal(Path.Combine(folder, "New"), FileNames.Spelled(typed + "New"));
        }
        finally { FileNames.OfWindows = OperatingSystem.IsWindows(); }
    }

    private static byte[] Packed(Encoding names, params (string Name, string Text)[] files)
    {
        using var bytes = new MemoryStream();
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create, true, names))
            foreach (var (name, text) in files)
            {
                using var stream = zip.CreateEntry(name, CompressionLevel.Optimal).Open();
                stream.Write(Encoding.UTF8.GetBytes(text));
            }
        return bytes.ToArray();
    }
}
