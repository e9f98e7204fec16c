/*
 * Times the interface alone on a list of 300 rows: while it scrolls, while one label changes, and
 * while nothing happens. The first two call Draw, which does layout and drawing without the rest
 * of a frame. The last runs the whole application and compares processor time with time passed.
 */
using System.Diagnostics;
using Engine.Content;
using Engine.Hosting;
using Engine.Interface;
using Window = Engine.Hosting.Window;

namespace Bench;

internal static class InterfaceBench
{
    public static void Run()
    {
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(() =>
        {
            var screen = Store.Create("Element")!;
            screen.Add<Canvas>();
            var view = Store.Create("ScrollView", screen)!.Get<ScrollView>()!;
            view.Owner.Get<Rect>()!.SetSize(new(520, 852));
            var list = view.content!.Owner;
            for (var i = 0; i < 300; i++)
            {
                var row = Store.Create("Row", list)!;
                row.Get<Rect>()!.Height = 52;
                Store.Create("Icon", row)!.Get<Icon>()!.Glyph = "flag";
                Store.Create("Label", row)!.Get<Label>()!.Text = $"第 {i} 步：滴入酚酞指示剂 2 滴，摇匀";
            }
            // Lets the first layout and drawing of all rows pass before the timing.
            Measure.Frame();
            Measure.Frame();
            var way = 0;
            Measure.Report("scrolling 300 rows, the interface's part of a frame", Measure.Time(() =>
            {
                // 200 steps one way, then 200 back, so the list moves at each call.
                view.ScrollBy(0, way++ % 400 < 200 ? 12 : -12);
                Draw();
            }, 200), 2, "ms");

            var label = list.Child(5).Find("Label")!.Get<Label>()!;
            view.VerticalPosition = 1;
            // Settles the jump of the list, so that it is not counted with the label.
            Measure.Frame();
            var number = 0;
            Measure.Report("one text of a page changed, the same", Measure.Time(() =>
            {
                // The text differs from the one before at each call, so there is always something
                // to redraw.
                label.Text = (number++ % 100).ToString();
                Draw();
            }, 200), 1, "ms");

            // Until the first frames, which draw, are over.
            App.Run(1);
            var worked = Environment.CpuUsage.TotalTime;
            var begun = Stopwatch.GetTimestamp();
            App.Run(3);
            // Processor time of all threads over time passed: 0.15 seconds of work in 3 would give
            // 0.05.
            Measure.Report("a page at rest, part of a core", (Environment.CpuUsage.TotalTime - worked) / Stopwatch.GetElapsedTime(begun), 0.05, "");
        }, window);
    }

    /// <summary>What a frame does for the interface: layout, drawing what changed, handing it to the card.</summary>
    private static void Draw()
    {
        Canvases.Update();
        Canvases.Draw();
    }
}
