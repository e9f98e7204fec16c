/*
 * Looks for what repeated loading leaves behind: a packed bundle is opened, its first scene loaded
 * and the bundle disposed 50 times in one engine. Count is taken after the second round and after
 * the last, and the quotients of the two are reported. Count, Until and Root also serve other
 * benchmarks; the first two drive frames and so need a running engine.
 */
using Engine.Content;
using Engine.Hosting;
using Engine.Rendering;

namespace Bench;

internal static class BundleBench
{
    public static void Run()
    {
        var content = Path.Combine(Root(), "content", "laboratory[cuss]");
        var packed = Directory.CreateTempSubdirectory("bench");
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(() =>
        {
            Packer.Pack(content, packed.FullName);
            var file = Directory.GetFiles(packed.FullName, "*.cuss", SearchOption.AllDirectories)[0];
            var second = (Heap: 0L, Textures: 0, Buffers: 0);
            for (var i = 1; i <= 50; i++)
            {
                var load = BundleLoad.FromFile(file);
                Wait(load);
                Wait(load.Bundle!.LoadScene(load.Bundle.ScenePaths[0]));
                load.Bundle.Dispose();
                Measure.Frame();
                // The second round is the base, so that what the first load sets up for good is
                // not taken for growth.
                if (i == 2) second = Count();
            }
            var last = Count();
            Measure.Report("managed heap after 50 loads, of that after 2", last.Heap / (double)second.Heap, 1.1, "times");
            Measure.Report("textures and buffers after 50 loads, of those after 2", (last.Textures + last.Buffers) / (double)(second.Textures + second.Buffers), 1.1, "times");
        }, window);
        packed.Delete(true);
    }

    public static (long Heap, int Textures, int Buffers) Count()
    {
        // What only finalizers let go is gone after the second collection and the frame that sweeps it up.
        for (var i = 0; i < 3; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            Measure.Frame();
        }
        return (GC.GetTotalMemory(true), Graphics.TextureCount, Graphics.BufferCount);
    }

    private static void Wait(Engine.Scenes.IWait wait) => Until(() => wait.IsDone);

    /// <summary>
    /// Drives frames while it waits, because loading needs them to go on. There is no time limit: a
    /// condition that stays false waits forever.
    /// </summary>
    public static void Until(Func<bool> condition)
    {
        while (!condition())
        {
            Thread.Sleep(1);
            Measure.Frame();
        }
    }

    public static string Root()
    {
        // Climbs until a folder holds Player.slnx, for example from /repo/bench/bin to /repo/bench
        // to /repo. Above the root GetDirectoryName gives null, which ends the search with the
        // exception.
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "Player.slnx"))) at = Path.GetDirectoryName(at) ?? throw new DirectoryNotFoundException("run the benchmark inside its repository");
        return at;
    }
}
