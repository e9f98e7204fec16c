/*
 * Measures pointing at many meshes, the memory that hovering and holding leave behind, and a large
 * resource flying in before the eyes. Each case starts from the DesktopControls rig and fills the
 * space before it with Scatter. PointingAt and HoverAndHold drive the pointer through PointAndRun,
 * whose place on its curve comes from the static counter moves. Ratios are used where growth
 * matters more than speed: twice the meshes against once, and flying against rest.
 */
using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Hosting;
using Engine.Input;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Bench;

/// <summary>What it costs to point at things and to bring them before the eyes, with the desktop's rig.</summary>
internal static class HandBench
{
    /// <summary>
    /// Frames pointed so far. PointingAt sets it back to 0 before each round, so that all rounds
    /// follow the same curve, while HoverAndHold lets it run on.
    /// </summary>
    private static int moves;

    public static void Run()
    {
        var few = PointingAt(2000);
        Measure.Report("pointing at 2,000 meshes of a million triangles, a frame", few, 1, "ms");
        Measure.Report("pointing at twice as many, times that", PointingAt(4000) / few, 1.3, "");
        Measure.InEngine(HoverAndHold);
        using var window = Window.Open("bench", 64, 64);
        Measure.InEngine(FlyIn, window);
    }

    private static double PointingAt(int count)
    {
        // Starts at the largest value, so that the first round always replaces it.
        var time = double.MaxValue;
        Measure.InEngine(() =>
        {
            Store.Create("DesktopControls");
            Scatter(count);
            // The same way each time, and the best of several: what else the machine does only adds.
            for (var i = 0; i < 8; i++)
            {
                moves = 0;
                time = Math.Min(time, Measure.Time(PointAndRun, 1000));
            }
        });
        return time;
    }

    private static void HoverAndHold()
    {
        Store.Create("DesktopControls");
        foreach (var thing in Scatter(50)) thing.Add<Actor>();
        // Ten full cycles of press and release first, so that caches and pools that fill once are
        // not counted as growth.
        for (var i = 0; i < 500; i++) HoldAndRun(i);
        // A forced collection before and after leaves only memory that is still reachable in the
        // difference.
        var before = GC.GetTotalMemory(forceFullCollection: true);
        for (var i = 0; i < 10_000; i++) HoldAndRun(i);
        Measure.Report("10,000 frames over 50 actors, more memory", (GC.GetTotalMemory(forceFullCollection: true) - before) / 1e6, 1, "MB");

        static void HoldAndRun(int frame)
        {
            // In each 50 frames the button goes down at frame 10 and up at frame 40, so 30 frames
            // are spent holding and 20 hovering.
            if (frame % 50 == 10) ScriptedInput.Press();
            if (frame % 50 == 40) ScriptedInput.Release();
            PointAndRun();
        }
    }

    private static void FlyIn()
    {
        Store.Create("DesktopControls");
        CtrllerManager.TryGetHead(out var head);
        var resource = new SceneObject("Resource") { Position = new(0, 0, 30) };
        foreach (var part in Scatter(5000, Assets.Load<Mesh>(Store.Source, "box 0.1")!)) part.Parent = resource;
        head!.AlignGameObjectAheadOfView(resource, 2, null, true);
        for (var i = 0; i < 40; i++) Measure.Frame();
        // The picture of a scene in which nothing moves is kept, so the view turns while the resource stands still.
        var still = Measure.Time(() =>
        {
            head.Owner.Parent!.LocalEuler += new Vector3(0, 0.1f, 0);
            Measure.Frame();
        }, 30);
        var flight = 0;
        var flying = Measure.Time(() =>
        {
            // A new flight begins every 30 frames. The counter is already raised when the second
            // argument is worked out: 1 / 30 % 2 gives 2, then 31 / 30 % 2 gives 3, so the goal
            // changes by turns.
            if (flight++ % 30 == 0) head.AlignGameObjectAheadOfView(resource, 2 + flight / 30 % 2, null, true);
            Measure.Frame();
        }, 30);
        Measure.Report("5,000 renderers flying in, times the same at rest", flying / still, 2, "");
    }

    private static void PointAndRun()
    {
        // The factor 1.7 keeps height and width out of step, so the pointer sweeps an area up to
        // 400 pixels from the middle instead of tracing one circle.
        var turn = moves++ * 0.02f;
        ScriptedInput.Move(Screen.Width / 2 + MathF.Cos(turn) * 400, Screen.Height / 2 + MathF.Sin(turn * 1.7f) * 400);
        Measure.Frame();
    }

    /// <summary>Things that can be hit, in a block before the view; balls of 500 triangles if nothing else is said.</summary>
    private static List<SceneObject> Scatter(int count, Mesh? mesh = null)
    {
        mesh ??= Ball();
        // With the same seed, the first 2,000 of 4,000 things stand just where the 2,000 of the
        // smaller run do.
        var random = new Random(1);
        var made = new List<SceneObject>(count);
        for (var i = 0; i < count; i++)
        {
            var thing = new SceneObject("Thing") { Position = new(random.NextSingle() * 12 - 6, random.NextSingle() * 8 - 4, random.NextSingle() * 20) };
            thing.Add<MeshRenderer>(shown => shown.Mesh = mesh);
            thing.Add<MeshCollider>();
            made.Add(thing);
        }
        return made;
    }

    /// <summary>
    /// A grid of 17 by 17 points bent round a sphere of radius 0.1. The seam has its points twice,
    /// and the 256 squares give 512 triangles.
    /// </summary>
    private static Mesh Ball()
    {
        const int side = 16;
        var (positions, indices) = (new List<Vector3>(), new List<int>());
        for (var y = 0; y <= side; y++)
            for (var x = 0; x <= side; x++)
            {
                var (up, round) = (MathF.PI * y / side, 2 * MathF.PI * x / side);
                positions.Add(0.1f * new Vector3(MathF.Sin(up) * MathF.Cos(round), MathF.Cos(up), MathF.Sin(up) * MathF.Sin(round)));
                // The last row and column only close the squares before them.
                if (x == side || y == side) continue;
                var corner = y * (side + 1) + x;
                // Two triangles a square: for y = 1 and x = 2 the corner is 19, giving 19, 20, 36
                // and 20, 37, 36.
                indices.AddRange([corner, corner + 1, corner + side + 1, corner + 1, corner + side + 2, corner + side + 1]);
            }
        return new("ball", [.. positions], [.. indices]);
    }
}
