/*
 * Serves a temporary folder over a local FileServer and measures what comes from it: a file of 1
 * GB against curl, the longest frames while a large bundle opens, and what opening and destroying
 * a small bundle 50 times leaves behind. Pack makes both bundles before they are asked for, in the
 * folder that the server serves. Frames and OpenAndClose start with Begin, since loading needs the
 * settings to be there. The folder is deleted at the end even if a part throws.
 */
using System.Diagnostics;
using System.Numerics;
using Engine.Content;
using Engine.Hosting;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using LocalServer;
using Player.Core;

namespace Bench;

/// <summary>Content that comes from a server: how fast, and what the learner's frames and the memory notice of it.</summary>
internal static class ContentBench
{
    public static void Run()
    {
        var folder = Directory.CreateTempSubdirectory("bench").FullName;
        using var server = new FileServer(folder);
        try
        {
            Measure.InEngine(() => LongDownload(folder, server.Root));
            Measure.InEngine(() =>
            {
                // Six pictures of 2048 × 2048 pixels at four bytes are about 100 MB, which is the
                // amount that the report names.
                Pack(folder, "large", models: 12, pictures: 6);
                Pack(folder, "small", models: 4, pictures: 0);
            });
            var frames = new List<double>();
            for (var run = 0; run < 3; run++) Measure.InEngine(() => frames.Add(Frames(server.Root + "large[struct]").Max()));
            // The middle one of three runs, each given by its longest frame, so that a single
            // disturbed run does not decide.
            Measure.Report("longest frame while 100 MB of models and pictures open", frames.Order().ElementAt(1), 100, "ms");
            using var window = Window.Open("bench", 64, 64);
            frames.Clear();
            for (var run = 0; run < 3; run++) Measure.InEngine(() =>
            {
                var seen = Frames(server.Root + "large[struct]");
                // The last ten frames come well after the bundle has appeared. Their middle value
                // is the cost of a frame that shows it all, and the longest frame is told as a
                // multiple of that.
                frames.Add(seen.Max() / seen[^10..].Order().ElementAt(5));
            }, window, driven: false);
            Measure.Report("a frame in which they appear, of one that shows them all", frames.Order().ElementAt(1), 3, "times");
            Measure.InEngine(() => OpenAndClose(Path.Combine(folder, "small[struct]")), window);
        }
        finally { Directory.Delete(folder, true); }
    }

    private static void LongDownload(string folder, string root)
    {
        // Setting the length is enough to make the file; its content does not matter to the
        // timing.
        using (var file = File.Create(Path.Combine(folder, "gigabyte"))) file.SetLength(1 << 30);
        var target = Path.Combine(folder, "target");
        // The time of curl takes in the start of its process. Both sides delete the target first,
        // so that neither finds a finished file.
        var plain = Measure.Time(() =>
        {
            File.Delete(target);
            using var run = Process.Start(new ProcessStartInfo("curl", ["--silent", "--output", target, root + "gigabyte"]))!;
            run.WaitForExit();
        }, 1);
        var (before, most) = (GC.GetTotalMemory(forceFullCollection: true), 0L);
        var own = Measure.Time(() =>
        {
            File.Delete(target);
            var download = Download.Start(root + "gigabyte", target);
            while (!download.IsDone)
            {
                Thread.Sleep(5);
                Measure.Frame();
                // Memory is sampled without forcing a collection, so the peak includes garbage
                // that is not yet collected. A peak between two looks goes unseen.
                most = Math.Max(most, GC.GetTotalMemory(false));
            }
            if (!download.Succeeded) throw new IOException(download.Error);
        }, 1);
        Measure.Report("a download of 1 GB, of the time that curl takes", own / plain, 1.5, "times");
        Measure.Report("more memory meanwhile", (most - before) / 1e6, 64, "MB");
        File.Delete(target);
        File.Delete(Path.Combine(folder, "gigabyte"));
    }

    /// <summary>Makes a bundle of models, and of pictures of 16 MB that no packer can make smaller.</summary>
    private static void Pack(string folder, string name, int models, int pictures)
    {
        var model = Path.Combine(BundleBench.Root(), "content", "models", "gearbox.glb");
        var source = Directory.CreateDirectory(Path.Combine(folder, "source", $"{name}[struct]", "materials")).Parent!.FullName;
        // The fixed seed gives the same pictures in every run, and random bytes leave an encoder
        // nothing to shorten.
        var random = new Random(1);
        var tree = new System.Text.StringBuilder("<Object>");
        for (var i = 0; i < models; i++)
        {
            File.Copy(model, Path.Combine(source, $"{i}.glb"));
            tree.Append($"<Object from=\"{i}.glb\" />");
        }
        for (var i = 0; i < pictures; i++)
        {
            var picture = new Picture(2048, 2048);
            random.NextBytes(picture.Pixels);
            File.WriteAllBytes(Path.Combine(source, $"{i}.png"), picture.EncodePng());
            // The tree names a material by its number, and the material names the picture: box 3
            // uses materials/3.xml, which uses 3.png.
            File.WriteAllText(Path.Combine(source, "materials", $"{i}.xml"), $"<Material texture=\"{i}.png\" />");
            tree.Append($"<Object> <MeshRenderer mesh=\"box\" material=\"{i}\" /> </Object>");
        }
        File.WriteAllText(Path.Combine(source, "All.xml"), tree.Append("</Object>").ToString());
        File.WriteAllText(Path.Combine(source, "bundle.xml"), "<Bundle><Asset path=\"All.xml\" /></Bundle>");
        Packer.Pack(source, folder);
    }

    /// <summary>How long frames take while a bundle opens and appears.</summary>
    private static List<double> Frames(string address)
    {
        Begin();
        var eye = new SceneObject("Eye") { Position = new(0, 0, -3) };
        eye.Add<Camera>();
        var (frames, done) = (new List<double>(), false);
        ResManager.Instance.LoadBundleObjFromStreamingAssetsPath(address, _ => done = true, null, problem => throw new IOException(problem));
        // Counts down only once the bundle is there: however long loading takes, 60 frames are
        // measured from then on, including those in which things appear. A load that neither
        // succeeds nor reports a problem would keep this going forever.
        for (var left = 60; left > 0; left -= done ? 1 : 0)
        {
            // Gives the loading time between frames; it lies outside the measured stretch.
            Thread.Sleep(5);
            // A picture that stays the same is not drawn again.
            eye.Position += new Vector3(0.001f, 0, 0);
            var begun = Stopwatch.GetTimestamp();
            Measure.Frame();
            frames.Add(Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
        }
        return frames;
    }

    private static void OpenAndClose(string address)
    {
        Begin();
        var second = (Heap: 0L, Things: 0);
        for (var i = 1; i <= 50; i++)
        {
            SceneObject? copy = null;
            ResManager.Instance.LoadBundleObjFromStreamingAssetsPath(address, made => copy = made, null, problem => throw new IOException(problem));
            BundleBench.Until(() => copy != null);
            // The copy is drawn a few times before it goes, so that what drawing it creates is
            // part of the round too.
            for (var shown = 0; shown < 3; shown++) Measure.Frame();
            copy!.Destroy();
            // The first round may set up things that stay, so the second is the base for the last.
            if (i == 2) second = Count();
        }
        var last = Count();
        Measure.Report("managed heap after opening models 50 times, of that after 2", last.Heap / (double)second.Heap, 1.1, "times");
        Measure.Report("textures and buffers, the same", last.Things / (double)second.Things, 1.1, "times");

        // The pattern only takes the triple apart to add textures and buffers; it matches each
        // time, so the default is not reached.
        static (long Heap, int Things) Count() => BundleBench.Count() is var (heap, textures, buffers) ? (heap, textures + buffers) : default;
    }

    /// <summary>Settings that know no server, and a loader.</summary>
    private static void Begin()
    {
        new SceneObject("Settings").Add<SystemSetting>();
        // The flag is static and set while frames run, so callers may load only after this wait.
        BundleBench.Until(() => SystemSetting.systemSettingLoaded);
    }
}
