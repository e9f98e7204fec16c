/*
 * Measures what slide decks and a large film cost in managed memory and frame time when the
 * player's own windows show them. Run writes a deck of 20 pages and one of 200, opens them in
 * turn, and then plays a film file of a gigabyte. Open and Film both read the memory while their
 * window is still open and close it afterwards.
 */
using System.Diagnostics;
using System.IO.Compression;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Player.Media;

namespace Bench;

internal static class MediaBench
{
    public static void Run()
    {
        Measure.InEngine(() =>
        {
            Engine.Base.Screen.Resize(1920, 1080);
            var screen = Store.Create("Element")!;
            screen.Add<Canvas>();
            Store.Create("ContentWindows", screen);
            Measure.Frame();
            WriteDeck("small.qvppt", 20);
            WriteDeck("large.qvppt", 200);
            // The base is taken before either deck is open and subtracted from both, so that only
            // the decks are compared: 10 MB empty, 30 with the small one and 40 with the large one
            // give 1.5, under the bound of 2.
            var empty = GC.GetTotalMemory(true);
            var (few, _) = Open("small.qvppt", 20);
            var (many, longest) = Open("large.qvppt", 200);
            Measure.Report("memory of a deck of 200 pages, times one of 20", (many - empty) / (few - empty), 2, "x");
            Measure.Report("the longest frame while its 200 pages load", longest, 50, "ms");
            Measure.Report("a film of 1 GB adds to the memory", Film() / (1 << 20), 50, "MB");
        });
    }

    /// <summary>Opens a deck and leafs through it; gives the memory in use then and the longest frame.</summary>
    private static (double Bytes, double Longest) Open(string name, int pages)
    {
        var longest = 0.0;
        var window = (QVPptWindow)MultiMediaWindowController.instance!.OpenPPTWindow(name, "", defaultMaxWindow: true, listShow: false);
        Until(() => window.mainImg.Texture is not null);
        window.showHidePreview();
        for (var i = 0; i < 60; i++) Frame();
        window.switchPpt(pages - 1);
        for (var i = 0; i < 60; i++) Frame();
        var bytes = GC.GetTotalMemory(true);
        window.closeSelf();
        return (bytes, longest);

        void Until(Func<bool> condition) { while (!condition()) Frame(); }

        void Frame()
        {
            var begun = Stopwatch.GetTimestamp();
            Measure.Frame();
            longest = Math.Max(longest, Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
            // The pause lies outside the measured span, so it does not count as part of the frame.
            Thread.Sleep(5);
        }
    }

    private static void WriteDeck(string name, int pages)
    {
        var page = new Picture(1920, 1080);
        // Noise in the upper 100 rows, four bytes a pixel, keeps the JPEG from shrinking to almost
        // nothing; the fixed seed makes it the same in each run.
        new Random(1).NextBytes(page.Pixels.AsSpan(0, 1920 * 4 * 100));
        var bytes = page.EncodeJpeg();
        Directory.CreateDirectory(Folders.Persistent);
        using var zip = ZipFile.Open(Path.Combine(Folders.Persistent, name), ZipArchiveMode.Create);
        for (var i = 1; i <= pages; i++)
        {
            // An archive in Create mode lets one entry be open at a time, so each is closed at the
            // end of its turn.
            using var entry = zip.CreateEntry($"{i}.jpg", CompressionLevel.NoCompression).Open();
            entry.Write(bytes);
        }
    }

    /// <summary>A short film whose file is filled up to a gigabyte.</summary>
    private static double Film()
    {
        var path = Path.Combine(Folders.Persistent, "long.mp4");
        using (var making = Process.Start("ffmpeg", ["-loglevel", "error", "-nostdin", "-f", "lavfi", "-i", "testsrc=s=1280x720:r=25:d=20", path])) making.WaitForExit();
        // Only the file's length grows here, to 1,073,741,824 bytes; the film in it stays 20
        // seconds long.
        using (var file = File.OpenWrite(path)) file.SetLength(1 << 30);
        var before = GC.GetTotalMemory(true);
        var window = (QVVideoWindow)MultiMediaWindowController.instance!.OpenVideoWindow("long.mp4");
        while (window.mediaPlayer.Position < 3)
        {
            Measure.Frame();
            Thread.Sleep(5);
        }
        var bytes = GC.GetTotalMemory(true) - before;
        window.closeSelf();
        return bytes;
    }
}
