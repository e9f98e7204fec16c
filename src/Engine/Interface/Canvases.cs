using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>All canvases with what they show, from back to front.</summary>
internal static class Canvases
{
    private static readonly Dictionary<Canvas, CanvasContent> Contents = new(ReferenceEqualityComparer.Instance);
    private static readonly List<Canvas> Found = [];
    private static (int Structure, int Place) seen = (-1, -1);

    public static readonly List<CanvasContent> Shown = [];

    /// <summary>Puts sizes and places right, and works out what is shown if anything changed.</summary>
    public static void Update()
    {
        // One that came with this frame may have been moved since it woke.
        if (seen != (Rect.StructureVersion, Rect.PlaceVersion)) World.Collect(Found);
        foreach (var canvas in Found)
            if (canvas != null) canvas.StayOnScreen();
        Layouts.Run();
        // What hangs from no element tells nobody that it was destroyed, and would be seen once more without its group.
        var isGone = Window.LetVanish() | Shown.Exists(static content => content.Canvas == null);
        if (!isGone && seen == (Rect.StructureVersion, Rect.PlaceVersion)) return;
        World.Collect(Found);
        Shown.Clear();
        foreach (var canvas in Found)
        {
            if (!canvas.Enabled || !canvas.StandsAlone) continue;
            if (!Contents.TryGetValue(canvas, out var content)) Contents[canvas] = content = new(canvas);
            try { content.Rebuild(); }
            catch (Exception e)
            {
                Log.Error($"{canvas.Owner.Name} could not be laid out", e, canvas);
                continue;
            }
            Shown.Add(content);
        }
        // Canvases with one number lie in the order in which they were found.
        for (var i = 1; i < Shown.Count; i++)
            for (var j = i; j > 0 && (Shown[j].Canvas.Order, Shown[j].Canvas.Wanted).CompareTo((Shown[j - 1].Canvas.Order, Shown[j - 1].Canvas.Wanted)) < 0; j--) (Shown[j], Shown[j - 1]) = (Shown[j - 1], Shown[j]);
        if (Contents.Count > Shown.Count)
            foreach (var (canvas, content) in Contents.ToArray())
                if (!Shown.Contains(content))
                {
                    content.Dispose();
                    Contents.Remove(canvas);
                }
        seen = (Rect.StructureVersion, Rect.PlaceVersion);
    }

    /// <summary>The grounds of all windows, lists and bars that stand on the screen, in real pixels.</summary>
    public static void CollectPanels(List<FreeArea> panels)
    {
        panels.Clear();
        foreach (var content in Shown)
        {
            if (content.Canvas.InWorld) continue;
            foreach (var (box, layer) in content.Panels)
            {
                // One that closes is as good as gone, and one that opens as good as there.
                if (box == null || !layer.BlocksPointers || box.Owner.Driver is not Rect rect) continue;
                if (box.Owner.GetAbove<Window>() is { Rank: >= WindowRank.Message } or { Passing: true }) continue;
                var (low, _, high, _) = rect.WorldCorners;
                var (min, max) = (Vector2.Max(new(low.X, low.Y), default), Vector2.Min(new(high.X, high.Y), Screen.Size));
                if (max.X > min.X && max.Y > min.Y) panels.Add(new(min, max));
            }
        }
    }

    /// <summary>Draws what changed and hands everything that can be seen to the graphics card.</summary>
    public static void Draw()
    {
        if (!Card.IsOpen) return;
        Fades.Draw();
        Composer.Begin();
        var order = 0;
        foreach (var content in Shown)
        {
            try { Composer.Compose(content, ref order); }
            catch (Exception e) { Log.Error($"{content.Canvas.Owner.Name} could not be drawn", e, content.Canvas); }
        }
        Graphics.FadesWait = Composer.IsComing;
    }

    /// <summary>Brings canvases on the screen to its new size.</summary>
    public static void ScreenResized()
    {
        foreach (var canvas in World.All<Canvas>(inactiveToo: true)) canvas.Fit();
    }

    public static void Reset()
    {
        foreach (var content in Contents.Values) content.Dispose();
        Contents.Clear();
        Shown.Clear();
        Found.Clear();
        seen = (-1, -1);
        Layouts.Reset();
        Pointers.Reset();
        Fades.Reset();
        Brush.Reset();
        Icons.Reset();
    }
}
