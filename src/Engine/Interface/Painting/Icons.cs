/*
 * Draws icons by name from SVG path texts stored as JSON, working in two lazy steps. The first use
 * of the names reads the whole file into one dictionary, and the first drawing of a name parses
 * its text into a path that is kept for later drawings. Reset drops both, so the next use reads
 * and parses again.
 */
using System.Text.Json;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using SkiaSharp;

namespace Engine.Interface;

/// <summary>The line icons by name, each one path on a field of 24 x 24.</summary>
public static class Icons
{
    private static Dictionary<string, string>? texts;
    private static readonly Dictionary<string, SKPath> Paths = [];

    public static bool Has(string name) => Texts.ContainsKey(name);

    public static IEnumerable<string> Names => Texts.Keys;

    /// <summary>Draws an icon into a square; the line's width follows its size.</summary>
    public static void Draw(SKCanvas canvas, string name, float x, float y, float size, Color color, float stroke = 0)
    {
        if (!Paths.TryGetValue(name, out var path))
        {
            // The empty name draws nothing and gives no warning.
            if (!Texts.TryGetValue(name, out var text) && name != "") Log.Warn($"There is no icon {name}{Nearest.Hint(name, Texts.Keys)}");
            // An empty one is kept too, so that a wrong name is reported once.
            Paths[name] = path = SKPath.ParseSvgPathData(text ?? "") ?? new SKPath();
        }
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeWidth = stroke > 0 ? stroke : size >= 48 ? 1.4f : size >= 30 ? 1.6f : size <= 20 ? 1.9f : 1.75f,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
            Color = color.ToSkia(),
        };
        canvas.Save();
        canvas.Translate(x, y);
        // The scale applies to the line too, so stroke counts in units of the 24 field: 2.6 at
        // size 18 comes out 1.95 wide.
        canvas.Scale(size / 24);
        canvas.DrawPath(path, paint);
        canvas.Restore();
    }

    internal static void Reset()
    {
        foreach (var path in Paths.Values) path.Dispose();
        Paths.Clear();
        texts = null;
    }

    private static Dictionary<string, string> Texts => texts ??= Read();

    private static Dictionary<string, string> Read()
    {
        var read = new Dictionary<string, string>();
        if (Store.Source.Read("icons/icons.json") is not { } bytes) return read;
        try
        {
            using var json = JsonDocument.Parse(bytes);
            // A later icon of the same name replaces the earlier one. An entry without "d" throws,
            // which ends the reading but keeps the icons read before it.
            foreach (var icon in json.RootElement.EnumerateObject()) read[icon.Name] = icon.Value.GetProperty("d").GetString() ?? "";
        }
        catch (Exception e) { Log.Error("The icons cannot be read", e); }
        return read;
    }
}
