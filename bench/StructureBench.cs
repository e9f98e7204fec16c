/*
 * Builds a model of 100 groups of parts, hands it to the structure viewer and times how long its
 * window takes to list them. Then it compares frames with the list open to frames with it closed.
 * The model is shown for a few frames before the clock starts, so only the viewer's own work is in
 * the first figure.
 */
using Engine.Content;
using Engine.Content.Shapes;
using Engine.Rendering;
using Engine.Scenes;
using Player.Hub;
using Player.Viewers;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>A model of 3,000 parts in three levels, and the window that lists them.</summary>
internal static class StructureBench
{
    /// <summary>
    /// 100 groups and 100 × 29 parts make the 3,000 bodies; the root comes on top.
    /// </summary>
    private const int Groups = 100, PartsInAGroup = 29;

    public static void Run()
    {
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(() =>
        {
            new SceneObject("Camera") { Position = new(3, 1, -3) }.Add<Camera>();
            var model = Model();
            for (var i = 0; i < 3; i++) Measure.Frame();
            var place = Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner;
            var watch = System.Diagnostics.Stopwatch.StartNew();
            var viewer = Store.Create("StructViewer", place)!.Get<StructViewer>()!;
            viewer.resource = model;
            var list = viewer.partsWin.uiContentParent;
            while (list.Count == 0 || list.Owner.ChildCount == 0) Measure.Frame();
            Measure.Report("listing 3,000 parts after the model shows", watch.ElapsedMilliseconds, 1000, "ms");
            for (var i = 0; i < 40; i++) Measure.Frame();

            // By turns, so that whatever else the machine does falls on both.
            var parts = viewer.partsWin.Owner.Get<Engine.Interface.Window>()!;
            // The shortest of six turns is kept for each state, since disturbances only make a
            // frame longer; the first turn replaces the start value.
            double with = double.MaxValue, without = double.MaxValue;
            for (var i = 0; i < 6; i++)
            {
                parts.Close(true);
                without = Math.Min(without, Measure.Time(Measure.Frame, 10));
                parts.Open(true);
                with = Math.Min(with, Measure.Time(Measure.Frame, 10));
            }
            Measure.Report("a frame with the open list of parts, in frames without", with / without, 1.3, "times");
        }, window);
    }

    private static SceneObject Model()
    {
        // The root stays inactive until the whole tree stands, so that its components become
        // active together with all parts in place.
        var root = new SceneObject("Model") { Active = false };
        var mesh = Shape.Box(new(0.05f));
        for (var i = 0; i < Groups; i++)
        {
            var group = new SceneObject($"group{i}", root) { LocalPosition = new(i % 10 * 0.3f, i / 10 * 0.3f, 0) };
            group.Add<PartBody>();
            for (var j = 0; j < PartsInAGroup; j++)
            {
                // Parts fill layers of three by three: j = 14 lies at (0.2, 0.1, 0.1), and the
                // last two, 27 and 28, begin a fourth layer.
                var part = new SceneObject($"part{i}-{j}", group) { LocalPosition = new(j % 3 * 0.1f, j / 3 % 3 * 0.1f, j / 9 * 0.1f) };
                part.Add<MeshRenderer>(renderer => renderer.Mesh = mesh);
                part.Add<PartBody>(body => body.actorName = $"六角头螺栓 {i}-{j}");
            }
        }
        root.Add<StructSrcBody>();
        root.Active = true;
        return root;
    }
}
