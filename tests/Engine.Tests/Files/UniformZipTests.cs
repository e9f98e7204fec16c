using System.IO.Compression;
using Engine.Files;

namespace Engine.Tests.Files;

public class UniformZipTests
{
    /// <summary>Windows and Linux note other attributes.</summary>
    [Fact]
    public void AnArchiveIsTheSameFileOnWhateverSystemItIsMade()
    {
        var (here, there) = (Made(null), Made(0));
        Assert.Equal(here, there);
        using var zip = new ZipArchive(new MemoryStream(there));
        using var text = new StreamReader(zip.GetEntry("图/b.txt")!.Open());
        Assert.Equal("图/b.txt", text.ReadToEnd());
    }

    private static byte[] Made(int? attributes)
    {
        var stream = new MemoryStream();
        UniformZip.Write(stream, zip =>
        {
            foreach (var name in (string[])["a.txt", "图/b.txt"])
            {
                var entry = zip.CreateEntry(name);
                entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
                entry.ExternalAttributes = attributes ?? entry.ExternalAttributes;
                using var text = new StreamWriter(entry.Open());
                text.Write(name);
            }
        });
        return stream.ToArray();
    }
}
