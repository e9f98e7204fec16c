using System.Diagnostics;
using Engine.Content;
using Engine.Content.Shapes;
using Engine.Hosting;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>
/// A laboratory arrives on two cores while the page before it goes on: its longest frame as a part of what all of it takes
/// at once, so that it says the same on every machine.
/// </summary>
internal static class ArrivalBench
{
    public static void Run() => Measure.OnTwoCores(() =>
    {
        using var window = Window.Open("bench", 1366, 768);
        var parts = new double[5];
        for (var i = 0; i < parts.Length; i++)
        {
            double whole = 0, longest = 0;
            // Before anything was seen nobody minds a long frame.
            Measure.InEngine(() => whole = Frame(Furnish), window, driven: false);
            Measure.InEngine(() =>
            {
                var page = Store.Create("Element")!;
                page.Add<Canvas>();
                Store.Create("InputField", page);
                for (var frame = 0; frame < 10; frame++) Frame();
                Graphics.ExchangeScene();
                longest = Frame(Furnish);
                while (Graphics.IsSceneArriving) longest = Math.Max(longest, Frame());
            }, window, driven: false);
            parts[i] = longest / whole;
        }
        Array.Sort(parts);
        Measure.Report("a laboratory comes, its longest frame as a part of all", parts[parts.Length / 2], 0.5, "");
    });

    private static void Furnish()
    {
        new SceneObject("Eye") { LocalPosition = new(0, 1.6f, -6) }.Add<Camera>();
        new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        for (var i = 0; i < 400; i++)
        {
            var thing = new SceneObject("Thing") { LocalPosition = new(i % 20 * 0.4f - 4, i / 20 * 0.2f - 1, i % 7 * 0.3f) };
            thing.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.SharedMaterial) = (Shape.Sphere(0.2f), new Material { Color = new(i % 10 / 10f, 0.5f, 0.5f) }));
        }
    }

    /// <summary>Milliseconds until the card is done with a frame, and with what is begun in it.</summary>
    private static double Frame(Action? begin = null)
    {
        var begun = Stopwatch.GetTimestamp();
        begin?.Invoke();
        App.Frame();
        Card.Gl.Finish();
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }
}
