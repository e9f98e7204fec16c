using Engine.Content;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Bench;

/// <summary>What the views that a learner keeps take, with their pictures.</summary>
internal static class ViewBench
{
    public static void Run()
    {
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(Keep, window);
    }

    private static void Keep()
    {
        Store.Create("DesktopControls");
        new SceneObject("Thing").Add<MeshRenderer>(shown => shown.Mesh = Assets.Load<Mesh>(Store.Source, "box 0.5"));
        for (var i = 0; i < 3; i++) Measure.Frame();
        var views = ViewManager.Instance!;
        var before = GC.GetTotalMemory(forceFullCollection: true);
        for (var i = 0; i < 50; i++)
        {
            views.AddCustomPresetView();
            Measure.Frame();
        }
        // The pictures count too: they stay in main memory until a window shows them.
        var kept = GC.GetTotalMemory(forceFullCollection: true) - before;
        Measure.Report($"{views.customViewList.Count} stored views with their pictures", kept / 1e6, 50, "MB");
    }
}
