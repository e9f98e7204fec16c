using Engine.Base;
using Engine.Hosting;
using Engine.Rendering;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>
/// The same lessons: now and then the time stands still until the picture is as good as it can be, and what was seen before
/// that is compared. With PICTURES, a folder, both lie there side by side where they differ.
/// </summary>
internal static class PicturesBench
{
    /// <summary>Edges may be less smooth, so that squares of so many pixels are compared by their colour as a whole.</summary>
    private const int Side = 8, MostOf255 = 8;

    private const int FramesBetween = 25, FramesOfRest = 100;

    private static int frames, saved, spots;
    private static string doing = "";
    private static bool isDue;

    public static void Run(string[] words) => Measure.OnTwoCores(() =>
    {
        using var window = Window.Open("bench", 1366, 768);
        foreach (var folder in LessonScript.Folders(words))
        {
            spots = 0;
            Measure.InEngine(() => new LessonScript(Frame, static (what, action) =>
            {
                (doing, frames) = (what, 0);
                action();
            }).Work(folder), window, driven: false);
            Measure.Report($"{Path.GetFileName(folder)}, most squares that look different", spots, 100, "");
        }
    });

    private static void Frame()
    {
        // Of what was gathered in an earlier frame, the whole would tell nothing.
        var isOlder = Graphics.IsHeld;
        App.Frame();
        isDue |= ++frames % FramesBetween == 0;
        if (!isDue || isOlder) return;
        isDue = false;
        Time.Scale = 0;
        while (Graphics.IsHeld) App.Frame();
        if (Graphics.CaptureScene(683) is not { } seen) return;
        for (var i = 0; i < FramesOfRest; i++) App.Frame();
        Time.Scale = 1;
        var whole = Graphics.CaptureScene(683)!;
        var differ = 0;
        for (var y = 0; y + Side <= seen.Height; y += Side)
            for (var x = 0; x + Side <= seen.Width; x += Side)
                if (Differ(seen, whole, x, y)) differ++;
        // A turning view is drawn less finely, and what arrives is not there yet.
        if (!doing.StartsWith("the view") && doing != "it arrives") spots = Math.Max(spots, differ);
        if (differ == 0) return;
        Console.WriteLine($"  {doing}, frame {frames}: {differ}");
        if (Environment.GetEnvironmentVariable("PICTURES") is not { } folder) return;
        var both = new Picture(seen.Width * 2, seen.Height);
        both.Copy(seen, 0, 0, seen.Width, seen.Height, 0, 0);
        both.Copy(whole, 0, 0, seen.Width, seen.Height, seen.Width, 0);
        File.WriteAllBytes(Path.Combine(folder, $"{++saved:000} {doing}, {frames}.png"), both.EncodePng());
    }

    private static bool Differ(Picture a, Picture b, int x, int y)
    {
        for (var channel = 0; channel < 3; channel++)
        {
            var by = 0;
            for (var i = 0; i < Side * Side; i++)
            {
                var at = ((y + i / Side) * a.Width + x + i % Side) * 4 + channel;
                by += a.Pixels[at] - b.Pixels[at];
            }
            if (Math.Abs(by) > MostOf255 * Side * Side) return true;
        }
        return false;
    }
}
