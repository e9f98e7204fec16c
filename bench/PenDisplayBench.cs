/*
 * Measures the work of the stereoscopic head in a scene with 100 canvases and 1,000 things, and
 * again with 10,000. Passes calls the three steps that are timed together; LayAll is also timed
 * alone, and PlaceVersion shows whether layouts were rebuilt in the frames after it.
 */
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Bench;

/// <summary>What the stereoscopic display does in every frame: it must not grow with the scene.</summary>
internal static class PenDisplayBench
{
    private const int Canvases = 100, Things = 1000;

    public static void Run() => Measure.InEngine(() =>
    {
        // Set before the controls are created and the first frames run, after which
        // OcuviaHead.Instance has to be there.
        Launch.Current.Rig = $"{InteractiveType.OcuviaCtrller}";
        Store.Create("DesktopControls");
        for (var i = 0; i < Canvases; i++)
        {
            var canvas = new SceneObject("Canvas");
            canvas.Add<Rect>();
            canvas.Add<Canvas>();
            Store.Create("Button", canvas);
        }
        Add(Things);
        for (var i = 0; i < 5; i++) Measure.Frame();
        var head = OcuviaHead.Instance!.Owner;
        var (windows, panorama) = (head.Get<OcuviaZeroPlaneCanvas>()!, head.Get<OcuviaPanoFit>()!);
        var small = Measure.Time(Passes, 500);
        Measure.Report($"laying {Canvases} canvases onto the glass", Measure.Time(windows.LayAll, 500), 0.5, "ms");
        var version = Rect.PlaceVersion;
        for (var i = 0; i < 10; i++) Measure.Frame();
        Measure.Report("layouts rebuilt by that in 10 frames", Rect.PlaceVersion - version, 0, "");
        // Nine times as many more make 10,000 things, ten times those that small was timed with;
        // the canvases stay 100.
        Add(Things * 9);
        for (var i = 0; i < 5; i++) Measure.Frame();
        // With 1.0 ms before, up to 1.2 ms now is within the bound.
        Measure.Report("the display's passes in a scene ten times as large, times", Measure.Time(Passes, 500) / small, 1.2, "");

        void Passes()
        {
            windows.LayAll();
            panorama.Fit();
            OcuviaHead.Instance!.ViewWin();
        }
    });

    private static void Add(int count)
    {
        for (var i = 0; i < count; i++) new SceneObject("Thing").Add<Engine.Physics.BoxCollider>();
    }
}
