/*
 * Measures the glue between components: calls that go by a wired method name against direct ones,
 * a row layout over children that stand still, and a wall fed with far more pictures than it has
 * places. Each of these is handed to Measure.InEngine separately, and DeviceBench follows last.
 * The calls are reported as a ratio of two times, the rows as milliseconds and a count, and the
 * wall as the memory that stays behind.
 */
using Engine.Content.Shapes;
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Player.Bridge;

namespace Bench;

/// <summary>What it costs that a value finds its way by the name of a method, that rows keep themselves in order, and that a wall of pictures never ends.</summary>
internal static class BridgeBench
{
    private const int Hops = 1000;

    private sealed class Sender : FarWeaveBase
    {
        public SceneEvent driven = new();
        private bool flag;

        public void Send(string text) => DriveEventWithString(driven, text, ref flag);

        public void Send(bool value) => DriveEventWithBool(driven, value, ref flag);
    }

    /// <summary>
    /// Its Show does little beyond raising the two events, so that the way to it weighs in the
    /// ratio rather than the work at its end.
    /// </summary>
    private sealed class TextShower : DisplayBase
    {
        public string shown = "";

        public void Show(string text)
        {
            startingEvent.Invoke();
            shown = text;
            endedEvent.Invoke();
        }
    }

    public static void Run()
    {
        Measure.InEngine(MeasureHops);
        Measure.InEngine(MeasureRows);
        Measure.InEngine(MeasureWall);
        DeviceBench.Run();
    }

    private static void MeasureRows()
    {
        var parent = new SceneObject("rows");
        for (var i = 0; i < 1000; i++) new SceneObject("card", parent).Add<MeshRenderer>(static made => made.Mesh = Shape.Box(new(1)));
        for (var i = 0; i < 10; i++) Measure.Frame();
        // The same 1,000 boxes are timed without a layout first; subtracting that leaves what the
        // layout adds. Both figures vary, so the difference can come out below zero.
        var without = Measure.Time(Measure.Frame, 1000);
        var layouts = 0;
        parent.Add<DispTransformsToRowRank>().startingEvent.Add(() => layouts++);
        Measure.Report("1,000 children in rows that stand still, a frame", Measure.Time(Measure.Frame, 1000) - without, 0.2, "ms");
        Measure.Report("... and how often they are laid out meanwhile", layouts, 0, "times");
    }

    private static void MeasureWall()
    {
        var wall = new SceneObject("wall");
        for (var i = 0; i < 6; i++) new SceneObject("place", wall).Add<MeshRenderer>(static made => made.Mesh = Shape.Quad(1, 1));
        var display = wall.Add<DispTextureUrlsToRenderers>();
        var ended = 0;
        display.endedEvent.Add(() => ended++);
        Measure.Frame();
        var pictures = new string[20];
        for (var i = 0; i < pictures.Length; i++) Disk.Write(pictures[i] = Path.Combine(Folders.Persistent, $"{i}.png"), new Picture(512, 512).EncodePng());
        // Shows each of the 20 pictures five times before the memory is first read, so that what
        // the wall keeps once is in both readings and only growth remains.
        Feed(100);
        var before = GC.GetTotalMemory(true);
        Feed(1000);
        Measure.Report("1,000 pictures one after another on a wall, kept", (GC.GetTotalMemory(true) - before) / 1048576.0, 1, "MB");

        void Feed(int count)
        {
            for (var i = 0; i < count; i++)
            {
                // Read before Show, so that an end raised during the call itself is noticed too
                // and the wait below does not hang.
                var asked = ended;
                display.Show(pictures[i % pictures.Length]);
                while (ended == asked) Measure.Frame();
            }
        }
    }

    private static void MeasureHops()
    {
        var (text, lamp) = (new SceneObject("text").Add<TextShower>(), new SceneObject("lamp").Add<DispBoolToEvent>());
        var (toText, toLamp) = (new SceneObject().Add<Sender>(), new SceneObject().Add<Sender>());
        toText.driven.Wire(new(text, "Show"));
        toLamp.driven.Wire(new(lamp, "Show"));
        Report("a text that hops, in direct calls", () => text.Show("x"), () => toText.Send("x"));
        Report("a bool that hops, in direct calls", () => lamp.Show(true), () => toLamp.Send(true));
    }

    /// <summary>
    /// Both sides make the same number of calls, so Hops cancels out of the quotient.
    /// </summary>
    private static void Report(string name, Action direct, Action hop) => Measure.Report(name, Time(hop) / Time(direct), 10, "times");

    private static double Time(Action action) => Measure.Time(() =>
    {
        for (var i = 0; i < Hops; i++) action();
    }, 300);
}
