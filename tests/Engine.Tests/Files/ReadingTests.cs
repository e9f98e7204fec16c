/*
 * Makes sure that reading ends and yields nothing for paths that are no regular files, whichever
 * way they are read: by Request, Disk or FolderSource. A second test holds Request to its limit of
 * bytes.
 */
using System.Diagnostics;
using Engine.Content;
using Engine.Files;
using Engine.Net;

namespace Engine.Tests.Files;

/// <summary>Whoever makes a lesson names the files that are read.</summary>
public sealed class ReadingTests : EngineTest
{
    [Fact]
    public void OnlyRealFilesAreRead()
    {
        // Needs mkfifo and /dev/zero.
        if (!OperatingSystem.IsLinux()) return;
        var folder = Path.Combine(Folders.Persistent, "taken");
        Disk.Write(Path.Combine(folder, "real.txt"), "real");
        File.CreateSymbolicLink(Path.Combine(folder, "link.txt"), Path.Combine(folder, "real.txt"));
        // This one never ends, so a plain read to the end would never come back.
        File.CreateSymbolicLink(Path.Combine(folder, "zero.txt"), "/dev/zero");
        // Nobody ever writes into it.
        Process.Start("mkfifo", Path.Combine(folder, "pipe.txt")).WaitForExit();
        using var source = new FolderSource(folder);
        foreach (var (name, text) in new[] { ("real.txt", "real"), ("link.txt", "real"), ("zero.txt", ""), ("pipe.txt", "") })
        {
            var path = Path.Combine(folder, name);
            using var request = Request.Get("file://" + path).Send();
            Until(() => request.IsDone);
            // A link to a real file is followed, but the device and the pipe read as empty in all
            // three ways.
            Assert.Equal((name, text, text, text), (name, request.Text, Disk.ReadText(path), TextBytes.Decode(source.Read(name)!)));
        }
        // The sum covers the same folder, so it too must get past the pipe and the device.
        Assert.Equal(64, source.Sum().Length);
        Assert.Throws<FileNotFoundException>(() => Disk.ReadBytes(Path.Combine(folder, "none.txt")));
    }

    [Fact]
    public void AFileThatIsLongerThanAskedForIsNotRead()
    {
        var path = Path.Combine(Folders.Persistent, "long.txt");
        Disk.Write(path, "0123456789");
        // Ten bytes against a limit of nine: the request fails with no bytes at all, not with the
        // first nine.
        using var request = Request.Get(path).AtMost(9).Send();
        Until(() => request.IsDone);
        Assert.Equal((Outcome.ConnectionError, 0), (request.Outcome, request.Bytes.Length));
    }
}
