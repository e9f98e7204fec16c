/*
 * Measures what small changes cost in a picture that otherwise stands still. Room fills a scene
 * with boxes, a light and an input field, and divides the median time of each change by that of
 * turning the sun, which has the whole room drawn anew. Panorama opens a single picture and reads
 * how much processor time the program uses at rest. Both share one window, one after the other,
 * and Room's figures all come from Median.
 */
using System.Diagnostics;
using System.Numerics;
using Engine.Content;
using Engine.Content.Shapes;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Panorama;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>
/// What changes a little while the rest stands still, on two cores without a graphics card: each as a part of drawing the whole
/// room anew, so that it says the same on every machine.
/// </summary>
internal static class StillBench
{
    public static void Run() => Measure.OnTwoCores(() =>
    {
        using var window = Window.Open("bench", 1366, 768);
        Measure.InEngine(Room, window);
        Measure.InEngine(Panorama, window, driven: false);
    });

    private static void Room()
    {
        var camera = new SceneObject("Eye") { LocalPosition = new(0, 1.6f, -6) }.Add<Camera>();
        var sun = new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        // The boxes stand in 20 columns and 20 rows, each with its own material. The divisions by
        // 20 are whole: i = 45 is column 5 in row 2, at x = -2, y = -0.6 and z = 0.9.
        for (var i = 0; i < 400; i++) Thing(new(i % 20 * 0.4f - 4, i / 20 * 0.2f - 1, i % 7 * 0.3f), Shape.Box(new(0.3f, 0.15f, 0.3f)), new Material { Color = new(i % 10 / 10f, 0.5f, 0.5f) });
        var glow = new Material();
        Thing(new(0, 1.5f, -2), Shape.Box(new(0.05f)), glow);
        var part = Thing(new(1, 1.5f, -2), Shape.Box(new(0.2f)), new Material());
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>();
        var field = Store.Create("InputField", screen)!.Get<InputField>()!;
        for (var i = 0; i < 30; i++) Measure.Frame();

        // All the changes below share this counter, and its steps make each new value differ from
        // the one before, so that there is always something to draw.
        var count = 0;
        // While the view moves, less fine pictures do; the sun changes all of a fine one.
        var whole = Median(() => sun.Owner.LocalEuler = new(50, count++ % 2 == 0 ? 30 : 31, 0));
        // The move and the first frame after it belong to the change and are not timed; the 20
        // frames that follow are, and their sum is divided by 20.
        var stopping = Median(() =>
        {
            camera.Owner.LocalPosition += new Vector3(0.001f, 0, 0);
            Measure.Frame();
        }, frames: 20) / 20;
        // The view has just moved, so these frames let the picture come to rest before the next
        // changes are measured.
        for (var i = 0; i < 60; i++) Measure.Frame();
        // A change that takes 5 ms where the whole takes 20 ms reports 0.25.
        Measure.Report("a lamp blinks, part of drawing the room anew", Median(() => glow.Color = count++ % 2 == 0 ? new(1, 0, 0) : new(0, 1, 0)) / whole, 0.3, "");
        Measure.Report("a part in the hand moves, the same", Median(() => part.LocalPosition += new Vector3(0, count++ % 2 == 0 ? 0.02f : -0.02f, 0)) / whole, 0.3, "");
        Measure.Report("a letter is typed, the same", Median(() => field.Text = $"{count++ % 10}") / whole, 0.15, "");
        Measure.Report("the view has stopped, each of the next 20 frames", stopping / whole, 0.25, "");
    }

    private static SceneObject Thing(Vector3 at, Mesh mesh, Material material)
    {
        var thing = new SceneObject("Thing") { LocalPosition = at };
        thing.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.SharedMaterial) = (mesh, material));
        return thing;
    }

    /// <summary>Milliseconds until the card is done with what follows a change.</summary>
    private static double Median(Action change, int frames = 1)
    {
        var times = new double[21];
        for (var i = 0; i < times.Length; i++)
        {
            // The change runs before the clock starts, so only the frames that show it are timed.
            change();
            var begun = Stopwatch.GetTimestamp();
            for (var frame = 0; frame < frames; frame++) Measure.Frame();
            // Drawing commands are only queued by a frame; without this wait the clock would stop
            // before the card has carried them out.
            Card.Gl.Finish();
            times[i] = Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
        }
        Array.Sort(times);
        // 21 runs have a true middle, index 10, which a few disturbed runs cannot shift far.
        return times[times.Length / 2];
    }

    private static void Panorama()
    {
        BuiltInScenes.AddMain();
        var file = Path.Combine(Folders.Persistent, "still.pano");
        // The picture lies in a folder named after the source file, while the source itself gives
        // only the name 0.jpg.
        Disk.Write(Path.Combine(Folders.Persistent, "still_PanoSrc", "0.jpg"), new Picture(4096, 2048).EncodeJpeg());
        Disk.Write(file, Json.Write(new PanoSrc { panoGroups = [new() { panoNodes = [new PanoNode { id = "0", url = "0.jpg", thumbnail = "0.jpg" }] }] }));
        ActiveSrcListManager.Instance!.OpenSrcCell(CourseSrcUtility.MakeSrcCell(Xml.Parse($"""<src name="tour" url="{file}"/>""").DocumentElement!, ""));
        while (PanoSourcePlayer.Instance!.curPanoSrc is not { } tour || tour.panoGroups[0].panoNodes[0].imagePanoNodeTexture2D is null) App.Run(0.1);
        // Until it has faded in.
        App.Run(4);
        // This counts the processor time of all threads of the program: 0.15 s of work within 3 s
        // reports 0.05.
        var worked = Environment.CpuUsage.TotalTime;
        var begun = Stopwatch.GetTimestamp();
        App.Run(3);
        Measure.Report("a panorama at rest, part of a core", (Environment.CpuUsage.TotalTime - worked) / Stopwatch.GetElapsedTime(begun), 0.1, "");
    }
}
