/*
 * Measures tours of panoramas and a film fetched from a server on the same machine. Measures
 * writes a tour of 3 pictures and one of 30 and has Visit open, watch and leave each; only the
 * figures of the second are reported. Film then follows the memory while MediaFile fetches a file
 * from a FileServer. Frame times the frames for both.
 */
using System.Diagnostics;
using Engine.Files;
using Engine.Rendering;
using LocalServer;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Media;
using Player.Panorama;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>Tours of large pictures: how long frames take while they arrive, and what they hold.</summary>
internal static class PanoramaBench
{
    /// <summary>
    /// Unpacked, a picture takes 8192 x 4096 x 4 bytes, which is 128 MB, so 30 of them would be
    /// 3,840 MB; the bound of 1,536 MB leaves about 51 MB for each.
    /// </summary>
    private const int Width = 8192, Height = 4096, Few = 3, Many = 30;

    public static void Run()
    {
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(Measures, window, driven: false);
    }

    private static void Measures()
    {
        BuiltInScenes.AddMain();
        var picture = WritePicture();
        // What is loaded once for all tours does not count.
        Visit(WriteTour("few", Few, picture));
        var before = GC.GetTotalMemory(true);
        var (loading, usual, change, held) = Visit(WriteTour("many", Many, picture));
        Measure.Report("the longest frame while 30 panoramas load, times a usual one", loading / usual, 3, "x");
        Measure.Report("the longest frame on the way to a panorama that is there", change, 50, "ms");
        Measure.Report("30 panoramas of 8192 x 4096 hold", (held - before) / (1 << 20), 1536, "MB");
        Measure.Report("memory after the tour was left, times that before", GC.GetTotalMemory(true) / before, 1.1, "x");
        Measure.Report("a film of 1 GB on its way to this machine adds to the memory", Film() / (1 << 20), 50, "MB");
    }

    /// <summary>A film of a server, which is kept here before it plays; gives what it took at most.</summary>
    private static double Film()
    {
        var served = Directory.CreateDirectory(Path.Combine(Folders.Persistent, "served")).FullName;
        using (var film = File.Create(Path.Combine(served, "long.mp4"))) film.SetLength(1 << 30);
        using var server = new FileServer(served);
        var before = GC.GetTotalMemory(true);
        var most = before;
        using var load = MediaFile.GetMediaFromCache(PanoSourcePlayer.Instance!, server.Root + "long.mp4");
        while (!load.IsDone)
        {
            Frame();
            // Nothing is collected first, so garbage not yet cleared counts towards the peak too.
            most = Math.Max(most, GC.GetTotalMemory(false));
            Thread.Sleep(5);
        }
        // Done may also mean failed: then Take gives null, and the reason is thrown instead of a
        // figure.
        return load.Take() is not null ? most - before : throw new InvalidOperationException(load.Reason);
    }

    /// <summary>Opens a tour, waits until all is there, goes to its first node once more, and leaves.</summary>
    private static (double Loading, double Usual, double Change, double Held) Visit(string file)
    {
        var (hub, player) = (ActiveSrcListManager.Instance!, PanoSourcePlayer.Instance!);
        hub.OpenSrcCell(CourseSrcUtility.MakeSrcCell(Xml.Parse($"""<src name="tour" url="{file}"/>""").DocumentElement!, ""));
        var loading = Longest(() => player.curPanoSrc is { } tour && tour.panoGroups[0].panoNodes.TrueForAll(node => node.imagePanoNodeTexture2D is not null));
        var usual = new double[300];
        for (var i = 0; i < usual.Length; i++) usual[i] = Frame();
        Array.Sort(usual);
        // Goes to the second node of the first group, whose picture is there already; a tour needs
        // at least two nodes for this.
        player.InitializePanoNode(player.curPanoSrc!.panoGroups[0].panoNodes[1]);
        // First it gets dark, and then the picture comes.
        var change = Longest(() => player.fadeScreen.Active);
        // The first wait ends when fadeScreen becomes active, this one when it no longer is.
        // Alone, it could end at once, before the change has begun.
        change = Math.Max(change, Longest(() => !player.fadeScreen.Active));
        var held = (double)GC.GetTotalMemory(true);
        hub.ActionOfRemovingCurFocusSrcCell();
        for (var i = 0; i < 120; i++) Frame();
        return (loading, usual[usual.Length / 2], change, held);
    }

    /// <summary>
    /// The condition is checked before each frame, so the result is 0 if it holds from the start;
    /// the pauses between frames do not count.
    /// </summary>
    private static double Longest(Func<bool> reached)
    {
        var longest = 0.0;
        while (!reached())
        {
            longest = Math.Max(longest, Frame());
            Thread.Sleep(5);
        }
        return longest;
    }

    private static double Frame()
    {
        var begun = Stopwatch.GetTimestamp();
        Measure.Frame();
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }

    private static byte[] WritePicture()
    {
        var picture = new Picture(Width, Height);
        new Random(1).NextBytes(picture.Pixels.AsSpan(0, Width * 4 * 200));
        return picture.EncodeJpeg();
    }

    /// <summary>
    /// Each node gets a picture file of its own, though with the same bytes, so 30 nodes mean 30
    /// files. They lie beside the tour file, in a folder with its name and _PanoSrc.
    /// </summary>
    private static string WriteTour(string name, int nodes, byte[] picture)
    {
        var file = Path.Combine(Folders.Persistent, name + ".pano");
        for (var i = 0; i < nodes; i++) Disk.Write(Path.Combine(Folders.Persistent, name + "_PanoSrc", $"{i}.jpg"), picture);
        Disk.Write(file, Json.Write(new PanoSrc { panoGroups = [new() { panoNodes = [.. Enumerable.Range(0, nodes).Select(i => new PanoNode { id = $"{i}", url = $"{i}.jpg", thumbnail = $"{i}.jpg" })] }] }));
        return file;
    }
}
